#pragma once

#include "Model/Base/Document/DocumentNodeProperty.h"
#include "Model/Base/Records/TypeValue.h"
#include "Model/Base/Scenery/Object.h"
#include "Model/Base/Scenery/UnitAnnotation.h"

namespace Model::Base {

/// Objects that are selected, moved, hidden and put into scenes together. Its members may be groups. Its
/// record:
///
///   u32 13 | object | u32 count, objects ... | label | str drawing name | str drawing block name
///
/// Before 2022000002 it has no place of its own, and nothing else of an object:
///
///   u32 1 | u32 count, objects ...
///
/// The label came with 2022000013, both texts with 2024000007.
class Group : public Object {
public:
    enum PropertyId : uint32_t {
        MembersId = 0x20001,
        AnnotationId = 0x20002,
        DrawingNameId = 0x20003,
        DrawingBlockNameId = 0x20004,
    };

    explicit Group(Project* project);

    uint32_t GetSelectedMemberCount() const;

    /// Of all objects inside.
    Core::Types::Composite::Extent GetMembersBounds(const BoundsRequest& request = {}) const;
    /// Puts the group's own place between its members, which stay.
    void CenterOnMembers();

    void PropertyChanged(uint32_t propertyId, ChangeFlags flags) override;
    void SetSelected(const DocumentWriteTransactionLock& context, bool state, bool cascade) override;
    /// With copies of all members that can be copied.
    std::unique_ptr<Object> Clone(Project& project) const override;
    void CopyFrom(const Object& source, uint32_t flags) override;
    void VisitParts(Visitor& visitor) override;
    Core::Types::String GetDrawingBlockName() const override { return drawingBlockName.Get(); }
    /// A cube of one metre at the group's own place.
    Core::Types::Composite::Extent GetBounds(const BoundsRequest& request) const override;

    /// A group is stored with the members that the version knows, or not at all.
    bool CanSerialize(const ProjectSerializationContext& context) const override;
    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const override;
    static std::unique_ptr<Object> Deserialize(ProjectDeserializationContext& context,
                                               Core::IO::StreamReader& reader, Project& project);
    /// From a block that holds blocks of objects.
    static std::unique_ptr<Object> DeserializeBlockTree(ProjectDeserializationContext& context,
                                                        const Core::IO::BlockTree& block, Project& project);

    DocumentNodeList<Object> members{this, MembersId};
    DocumentNodeProperty<UnitAnnotation> annotation{this, AnnotationId};
    DocumentProperty<Core::Types::String> drawingName{this, DrawingNameId};
    DocumentProperty<Core::Types::String> drawingBlockName{this, DrawingBlockNameId};

protected:
    void BeginAccept(ProjectVisitor& visitor) override;
    void VisitSelf(ProjectVisitor& visitor) override;
    void AcceptParts(ProjectVisitor& visitor) override;
    void EndAccept(ProjectVisitor& visitor) override;

private:
    void PassMotionToMembers();
    /// For groups that were stored without a place.
    void TakePlaceFromMembers();

    bool isToBeCentred_ = false; ///< As soon as it is attached.
};

} // namespace Model::Base
