#pragma once

#include "Core/Types/Composite/Vector3f.h"
#include "Core/Types/String.h"
#include "Model/Base/Document/DocumentNodeList.h"
#include "Model/Base/Document/DocumentNodeProperty.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Records/SynchronizedItem.h"
#include "Model/Base/Records/TypeValue.h"
#include "Model/Base/Resources/Filter.h"
#include "Model/Base/Resources/Gobo.h"

#include <memory>

namespace Model::Base {

class ProjectVisitor;

/// What stands in the slots of a wheel, in order. Its record:
///
///   uuid | uuid original | u32 count in the original | str make | str name
///        | u32 count | { u8 0 | filter    or    u8 1 | gobo    or    u8 2 } ...
class FrameList : public SynchronizedItem {
public:
    enum PropertyId : uint32_t {
        MakeId = 0xE0001,
        NameId = 0xE0002,
        FramesId = 0xE0003,
    };

    /// Whether an edit of the list reaches its copies. The list hears of their edits in any case.
    enum class PassEdits : uint8_t { No, Yes };

    class Frame;

    explicit FrameList(Project* project, PassEdits passEdits = PassEdits::Yes);

    /// Which frames a copy takes. It takes the open ones in any case.
    struct Contents {
        bool filters = true;
        bool gobos = true;
    };
    /// A copy that stays in step with this one.
    std::unique_ptr<FrameList> Clone(Project* target, Contents contents) const;

    bool HasGobo() const;
    /// What the light passes when it goes through all filters: linear in the primaries AP1 (ACEScg).
    Core::Types::Composite::Vector3f GetCombinedFilterColor() const;

    /// The list, and then what its frames hold.
    void Accept(ProjectVisitor& visitor);

    void PropertyChanged(uint32_t propertyId, ChangeFlags flags) override;
    void ChildItemPropertyChanged(DocumentNode& child, uint32_t propertyId, ChangeFlags flags) override;

    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    // Null when the context has failed, and for a block of another name.
    static std::unique_ptr<FrameList> Deserialize(ProjectDeserializationContext& context,
                                                  Core::IO::StreamReader& reader, Project* project,
                                                  PassEdits passEdits = PassEdits::Yes);
    static std::unique_ptr<FrameList> DeserializeBlockTree(ProjectDeserializationContext& context,
                                                           const Core::IO::BlockTree& block, Project* project,
                                                           PassEdits passEdits = PassEdits::Yes);

    DocumentProperty<Core::Types::String> make{this, MakeId, U""};
    DocumentProperty<Core::Types::String> name{this, NameId, U""};
    DocumentNodeList<Frame> frames{this, FramesId};

    Core::Types::Uuid originalIdentity; ///< Of the list in the library.
    uint32_t originalFrameCount = 0;

private:
    friend class SynchronizedItem;

    template <typename Function>
    static void ForEachSharedProperty(Function function) {
        function(&FrameList::name);
    }

    /// For a copy that was equal until a frame was added to the source or removed from it.
    void FollowFrames(const FrameList& source, bool undo);

    const PassEdits passEdits_;
};

/// Holds a filter, a gobo, or nothing: then it is open.
class FrameList::Frame : public ProjectItem {
public:
    enum PropertyId : uint32_t {
        FilterId = 0xF0001,
        GoboId = 0xF0002,
    };

    explicit Frame(Project* project) : ProjectItem(project, TypeValue::Frame) {}

    std::unique_ptr<Frame> Clone(Project* target) const;
    /// Gobos are equal when they are copies that stay in step.
    bool IsEqual(const Frame& other) const;

    DocumentNodeProperty<Filter> filter{this, FilterId};
    DocumentNodeProperty<Gobo> gobo{this, GoboId};
};

} // namespace Model::Base
