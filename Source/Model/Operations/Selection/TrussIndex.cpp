/*
 * Tells which truss an object hangs on by measuring distances to the chords of the trusses. The
 * constructor walks the project once and stores the chords in world coordinates, with a box around
 * those of each truss. FindTrussFor then reduces the object to a point with a radius and asks
 * FindNearest, group by group from the inside out. Entries keep plain pointers, so the trusses
 * must outlive the index.
 */
#include "Model/Operations/Selection/TrussIndex.h"

#include "Model/Base/Project/Project.h"
#include "Model/Base/Selection/ObjectVisitor.h"
#include "Model/Base/Trusses/Truss.h"

#include <algorithm>

namespace Model::Operations {

using Base::Object;
using Base::Truss;
using Core::Types::Composite::Extent;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

struct Reach {
    Vector3f centre;
    // Stays the least reach, for objects that are smaller or have no valid bounds.
    float radius = 0.5f;
};

Reach GetReach(const Object& object) {
    Reach reach{.centre = object.GetTransformation().GetTranslation()};
    const Extent bounds = object.GetBounds({});
    if (!bounds.valid)
        return reach;
    if (object.GetKind() == Object::Kind::Measure)
        reach.centre = (bounds.minimum + bounds.maximum) * 0.5f;
    // The whole diagonal counts, so the reach covers the bounds even from one of their corners: 3
    // by 4 by 0 gives 5.
    reach.radius = std::max(reach.radius, (bounds.maximum - bounds.minimum).GetLength());
    return reach;
}

/// Whether any point of the box may be as near. The ends of a chord are rounded otherwise than the points
/// between them, so the answer is generous.
bool IsNear(const Extent& box, const Vector3f& point, float radius) {
    const auto getGap = [](float value, float minimum, float maximum) {
        // Zero within the range, otherwise the distance to the closer end: 3 against 0 to 2 gives
        // 1.
        return std::max({minimum - value, value - maximum, 0.0f});
    };
    const Vector3f gap{getGap(point.x, box.minimum.x, box.maximum.x),
                       getGap(point.y, box.minimum.y, box.maximum.y),
                       getGap(point.z, box.minimum.z, box.maximum.z)};
    const float limit = radius * 1.001f + 0.001f;
    return gap.Dot(gap) <= limit * limit;
}

} // namespace

TrussIndex::TrussIndex(Base::Project& project) {
    Base::Selection::ObjectVisitor([this](Object& object) {
        if (object.GetKind() == Object::Kind::Truss)
            Add(static_cast<const Truss&>(object));
    }).VisitProject(project);
}

void TrussIndex::Add(const Truss& truss) {
    const Base::StoredBodyModel* const mesh = truss.body->model.Get().Get();
    if (!mesh)
        return;
    const Matrix4f& place = truss.GetTransformation();
    Entry entry{&truss, {}, {}};
    for (const Base::BodyModel::Segment& chord : mesh->GetModel().chordSegments) {
        const Base::BodyModel::Segment placed{place.TransformPoint(chord.start),
                                              place.TransformPoint(chord.end)};
        // A truss whose chords all have no length gets no entry.
        if (placed.start == placed.end)
            continue;
        entry.bounds.Include(placed.start);
        entry.bounds.Include(placed.end);
        entry.chords.push_back(placed);
    }
    if (!entry.chords.empty())
        entries_.push_back(std::move(entry));
}

const Truss* TrussIndex::FindTrussFor(const Object& object) const {
    const Object* searched = &object;
    while (searched->GetOwner() && searched->GetOwner()->GetTypeValue() == Base::TypeValue::Group) {
        const Reach reach = GetReach(*searched);
        // A truss directly in this group wins, even if one outside is nearer. Without one in
        // reach, the group takes the object's place, with its own centre and bounds.
        if (const Truss* const truss = FindNearest(reach.centre, reach.radius, searched->GetOwner(), nullptr))
            return truss;
        searched = static_cast<const Object*>(searched->GetOwner());
    }
    const Reach reach = GetReach(*searched);
    const bool isGroup = searched->GetKind() == Object::Kind::Group;
    // Here a truss counts whatever group it stands in. Only a group's own descendants are
    // excluded, or it would hang on itself.
    return FindNearest(reach.centre, reach.radius, nullptr, isGroup ? searched : nullptr);
}

const Truss* TrussIndex::FindNearest(const Vector3f& point, float radius, const Base::DocumentNode* owner,
                                     const Base::DocumentNode* excluded) const {
    const Truss* nearest = nullptr;
    for (const Entry& entry : entries_) {
        if (!IsNear(entry.bounds, point, radius) || (owner && entry.truss->GetOwner() != owner) ||
            (excluded && entry.truss->IsDescendantOf(excluded)))
            continue;
        for (const auto& [start, end] : entry.chords) {
            const float distance = (point - point.ClosestPointOnSegment(start, end)).GetLength();
            if (distance > radius)
                continue;
            nearest = entry.truss;
            // Each hit shrinks the radius, so the box test rejects more of the later trusses and
            // the last hit is the nearest. At equal distance the later chord wins.
            radius = distance;
        }
    }
    return nearest;
}

} // namespace Model::Operations
