#pragma once

#include "Core/Types/Color.h"
#include "Core/Types/String.h"
#include "Model/Base/Document/DocumentNodeList.h"
#include "Model/Base/Document/DocumentNodeProperty.h"
#include "Model/Base/Records/TypeValue.h"
#include "Model/Base/Resources/PlotSymbol.h"
#include "Model/Plots/PlotKey.h"

#include <memory>

namespace Model::Plots {

/// Says which symbol stands for which fixtures. Its record adds:
///
///   uuid layer set | u32 count | rows ... | title | text
///
/// When the user chooses another layer set, the rows are counted anew from what lies in it.
class PlotSymbolKey : public PlotKey {
public:
    enum PropertyId : uint32_t { ConfigurationsId = 0x1D0004 };

    class SymbolConfiguration;

    explicit PlotSymbolKey(Base::Project* project)
        : PlotKey(project, Base::TypeValue::PlotSymbolKey, Kind::SymbolKey) {}

    void Accept(Base::ProjectVisitor& visitor) override;

    void PropertyChanged(uint32_t propertyId, Base::ChangeFlags flags) override;
    void ChildItemPropertyChanged(DocumentNode& child, uint32_t propertyId, Base::ChangeFlags flags) override;

    Base::DocumentNodeList<SymbolConfiguration> configurations{this, ConfigurationsId};

private:
    bool IsSeen(uint32_t propertyId) const override {
        return propertyId != layerSet.GetId() && PlotKey::IsSeen(propertyId);
    }

    /// With undo. What the user has said about a row stays when its symbol, colours and names do.
    void Refresh();

    void SerializeContent(Writing& context, StreamWriter& writer) const override;
    void DeserializeContent(Reading& context, StreamReader& reader) override;
    void DeserializeContent(Reading& context, const BlockTree& block) override;
    void CopyContent(const PlotItem& source) override;
};

/// A row: all fixtures with one symbol on layers of one look. Its record:
///
///   symbol | rgba outline | rgba solid | i32 option | u32 count | str names | str custom text
///
/// The count came with 230000017.
class PlotSymbolKey::SymbolConfiguration : public Base::ProjectItem {
public:
    enum PropertyId : uint32_t {
        SymbolId = 0x380001,
        OutlineColorId = 0x380002,
        SolidColorId = 0x380003,
        DisplayOptionId = 0x380004,
        CountId = 0x380005,
        NamesTextId = 0x380006,
        CustomTextId = 0x380007,
    };
    static constexpr bool IsRowId(uint32_t id) {
        return OutlineColorId <= id && id <= CustomTextId && id != CountId;
    }

    SymbolConfiguration(Base::Project* project, std::unique_ptr<Base::PlotSymbol> ownSymbol);

    std::unique_ptr<SymbolConfiguration> Clone(Base::Project* target) const;
    /// Whether both say the same, apart from the count and what the user has added.
    bool IsAbout(const SymbolConfiguration& other) const;

    void Serialize(Base::ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    // Null when the context has failed, for a block of another name, and for a block that has no symbol of
    // its own: this edition comes without the library that it names.
    static std::unique_ptr<SymbolConfiguration> Deserialize(Base::ProjectDeserializationContext& context,
                                                            Core::IO::StreamReader& reader,
                                                            Base::Project* project);
    static std::unique_ptr<SymbolConfiguration>
    DeserializeBlockTree(Base::ProjectDeserializationContext& context, const Core::IO::BlockTree& block,
                         Base::Project* project);

    Base::DocumentNodeProperty<Base::PlotSymbol> symbol{this, SymbolId}; ///< Never null.

    // Of the layer

    Base::DocumentProperty<Core::Types::Color> outlineColor{this, OutlineColorId, 0xFF000000};
    Base::DocumentProperty<Core::Types::Color> solidColor{this, SolidColorId, 0xFFFFFFFF};

    Base::DocumentProperty<int32_t> displayOption{this, DisplayOptionId};
    Base::DocumentProperty<uint32_t> count{this, CountId};
    Base::DocumentProperty<Core::Types::String> namesText{this, NamesTextId, U""}; ///< Of all fixtures.
    Base::DocumentProperty<Core::Types::String> customText{this, CustomTextId, U""};
};

} // namespace Model::Plots
