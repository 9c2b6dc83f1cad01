#pragma once

#include "Core/IO/BlockTree.h"
#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Core/Types/Collections/ValBuffer.h"
#include "Core/Types/Color.h"
#include "Core/Types/String.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"

#include <bit>
#include <cstdint>
#include <functional>
#include <memory>
#include <type_traits>
#include <utility>
#include <vector>

namespace Model::Wizards {

class Wizard;

struct NumberOptions {
    uint32_t since = 0;  ///< The first version that has it.
    bool isShape = true; ///< The meshes depend on it.
};

/// One entry in the record of a class of generated scenery: a number of four bytes, or how a part looks.
class WizardField {
public:
    /// The name is that of its block in old projects; null: they have none.
    template <typename Item, typename T>
    static WizardField Number(const Core::Types::String& name, Base::DocumentProperty<T> Item::*member,
                              const NumberOptions& options = {}) {
        static_assert(sizeof(T) == 4);
        WizardField field;
        field.name = name;
        field.since = options.since;
        field.isShape = options.isShape;
        field.isFloat = std::is_floating_point_v<T>;
        field.getId = [member](const Wizard& wizard) {
            return (static_cast<const Item&>(wizard).*member).GetId();
        };
        field.get = [member](const Wizard& wizard) {
            return std::bit_cast<uint32_t>((static_cast<const Item&>(wizard).*member).Get());
        };
        field.store = [member](Wizard& wizard, uint32_t bits) {
            (static_cast<Item&>(wizard).*member).Store(std::bit_cast<T>(bits));
        };
        return field;
    }

    /// Of one byte; of four in records before the version.
    template <typename Item>
    static WizardField Flag(const Core::Types::String& name, Base::DocumentProperty<bool> Item::*member,
                            uint32_t shortSince) {
        WizardField field;
        field.name = name;
        field.isShape = true;
        field.shortSince = shortSince;
        field.getId = [member](const Wizard& wizard) {
            return (static_cast<const Item&>(wizard).*member).GetId();
        };
        field.get = [member](const Wizard& wizard) -> uint32_t {
            return (static_cast<const Item&>(wizard).*member).Get();
        };
        field.store = [member](Wizard& wizard, uint32_t bits) {
            (static_cast<Item&>(wizard).*member).Store(bits != 0);
        };
        return field;
    }

    /// Whole elements after their size in bytes. Old projects have none.
    template <typename Item, typename T>
    static WizardField List(Base::DocumentProperty<Core::Types::Collections::ValBuffer<T>> Item::*member) {
        WizardField field;
        field.isShape = true;
        field.getId = [member](const Wizard& wizard) {
            return (static_cast<const Item&>(wizard).*member).GetId();
        };
        field.own = {.write =
                         [member](const Wizard& wizard, Base::ProjectSerializationContext&,
                                  Core::IO::StreamWriter& writer) {
                             writer.WriteBuffer((static_cast<const Item&>(wizard).*member).Get());
                         },
                     .read =
                         [member](Wizard& wizard, Base::ProjectDeserializationContext& context,
                                  Core::IO::StreamReader& reader) {
                             Core::Types::Collections::ValBuffer<T> list;
                             context.ReadBuffer(reader, list);
                             (static_cast<Item&>(wizard).*member).Store(std::move(list));
                         },
                     .copy =
                         [member](Wizard& wizard, const Wizard& source) {
                             (static_cast<Item&>(wizard).*member)
                                 .Store((static_cast<const Item&>(source).*member).Get());
                         }};
        return field;
    }

    /// What only one class has.
    struct OwnRecord {
        std::function<void(const Wizard&, Base::ProjectSerializationContext&, Core::IO::StreamWriter&)> write;
        std::function<void(Wizard&, Base::ProjectDeserializationContext&, Core::IO::StreamReader&)> read;
        /// Of old projects. Empty: they have nothing of it.
        std::function<void(Wizard&, Base::ProjectDeserializationContext&, const Core::IO::BlockTree&)>
            readBlock{};
        std::function<void(Wizard&, const Wizard& source)> copy;
    };
    static WizardField Own(OwnRecord record) {
        WizardField field;
        field.own = std::move(record);
        return field;
    }

    /// Written always, and never read.
    static WizardField Constant(uint32_t value) {
        WizardField field;
        field.get = [value](const Wizard&) { return value; };
        return field;
    }

    struct OldLook {
        Core::Types::String material{}; ///< The block of the material in old projects; null: it had none.
        /// In the oldest ones the part had a colour beside it. Null: never.
        Core::Types::String color{};
        Core::Types::Color defaultColor = 0xFFC8C8C8;
    };

    /// The material of a part. A part without a block for its material had a colour alone until version
    /// 240000018.
    static WizardField Look(uint32_t part, const OldLook& oldLook) {
        WizardField field;
        field.part = static_cast<int32_t>(part);
        field.oldLook = oldLook;
        return field;
    }

    bool IsLook() const { return part >= 0; }
    bool IsFlag() const { return shortSince != 0; }

    Core::Types::String name;
    uint32_t since = 0;
    uint32_t shortSince = 0; ///< Of flags.
    bool isShape = false;
    bool isFloat = false;
    int32_t part = -1; ///< Its place among the parts; -1 for numbers.
    OldLook oldLook;

    OwnRecord own;

    // Of numbers. Constants have only the second.
    std::function<uint32_t(const Wizard&)> getId;
    std::function<uint32_t(const Wizard&)> get;
    std::function<void(Wizard&, uint32_t)> store;
};

/// What tells one class of generated scenery from another.
struct WizardClass {
    /// As projects store it.
    enum class Type : uint32_t {
        Actor = 0,
        Arch = 1,
        BlackBox = 2,
        Box = 3,
        Curtain = 4,
        Cylinder = 5,
        CylinderHull = 6,
        Panel = 7,
        FlatScreen = 8,
        Proscenium = 9,
        Speaker = 10,
        Staircase = 11,
        StageDeck = 12,
        SphereHull = 13,
        Triangle = 14,
        Polygon = 15,
    };

    Type type;
    uint32_t typeValue;
    uint32_t since = 0; ///< The first version that has any.
    std::unique_ptr<Wizard> (*create)(Base::Project* project);
    Core::Types::String name;        ///< Of its blocks in old projects; null: they have none.
    uint32_t seed;                   ///< Of the keys of its meshes.
    bool isPartInKey;                ///< Where there are several.
    std::vector<WizardField> fields; ///< In the order of the record.
};

} // namespace Model::Wizards
