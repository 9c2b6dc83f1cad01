#pragma once

#include "Model/Base/Document/DocumentNodeProperty.h"
#include "Model/Base/Scenery/SnapperHandle.h"

#include <vector>

namespace Model::Base {

/// Marks a place to which other objects snap when they are moved. Its record:
///
///   u32 11 | object | u32 snapper type | two handles | f32 radius | f32 angle | i32 sections | str match
///
/// The handles came with 2022000001, the match with 2020000012. Only rings have radius, angle and sections.
class Snapper : public Object {
public:
    enum PropertyId : uint32_t {
        FirstHandleId = 0x4D0001,
        SecondHandleId = 0x4D0002,
        RadiusId = 0x4D0003,
        AngleId = 0x4D0004,
        SectionsId = 0x4D0005,
        MatchId = 0x4D0006,
    };

    /// As projects store it.
    enum class SnapperType : uint32_t {
        Point,
        Direction, ///< A point, to which objects also turn.
        Line,      ///< Between the two handles.
        Ring,
    };

    explicit Snapper(Project* project);

    /// Of the ring, in its own space. It lies flat and begins at the back; the last point closes it when it
    /// goes all around. None for what is no ring.
    std::vector<Core::Types::Composite::Vector3f> GetRingPoints() const;
    /// Only snappers with equal keys snap to each other.
    uint32_t GetMatchKey() const;

    void PropertyChanged(uint32_t propertyId, ChangeFlags flags) override;
    std::unique_ptr<Object> Clone(Project& project) const override;
    void CopyFrom(const Object& source, uint32_t flags) override;
    void VisitParts(Visitor& visitor) override;
    Core::Types::Composite::Extent GetBounds(const BoundsRequest& request) const override;

    bool CanSerialize(const ProjectSerializationContext& context) const override;
    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const override;
    static std::unique_ptr<Object> Deserialize(ProjectDeserializationContext& context,
                                               Core::IO::StreamReader& reader, Project& project);

    DocumentNodeProperty<SnapperHandle> firstHandle{this,
                                                    FirstHandleId}; ///< Lines use them, others keep them.
    DocumentNodeProperty<SnapperHandle> secondHandle{this, SecondHandleId};
    DocumentProperty<float> radius{this, RadiusId, 1};        ///< In metres.
    DocumentProperty<float> angle{this, AngleId, 360};        ///< Of the part of the ring that is there.
    DocumentProperty<int32_t> sections{this, SectionsId, 20}; ///< Below 1, the ring has no points.
    DocumentProperty<Core::Types::String> match{this, MatchId};

    /// A change isn't announced.
    SnapperType snapperType = SnapperType::Point;

protected:
    void VisitSelf(ProjectVisitor& visitor) override;
    void AcceptParts(ProjectVisitor& visitor) override;
};

} // namespace Model::Base
