/*
 * Reflects the selected objects at a plane without changing their handedness, by pairing the
 * reflection with a second one along the object's own x axis. The constructor builds the
 * reflection matrix once, and the visit then applies it to one object after another. An outermost
 * group sets a matrix that its members share, so it must be visited before them. Matrices act on
 * row vectors: the leftmost factor works first, and the last row holds the translation.
 */
#include "Model/Operations/Placement/MirrorOperation.h"

#include "Model/Base/Project/Project.h"
#include "Model/Base/Trusses/Truss.h"

#include <numbers>

namespace Model::Operations {

using Base::Object;
using Base::PlotSpace;
using Base::Truss;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Kind = Object::Kind;

namespace {

// Stands leftmost in its product, so it turns the truss about its own y axis before anything else;
// the angle comes in degrees.
Matrix4f CreateTurn(const Truss& truss) {
    return Matrix4f::CreateRotationY(truss.GetTurnOfMirrored() * std::numbers::pi_v<float> / 180);
}

} // namespace

void MirrorOperation::Run(Base::Project& project, const Vector3f& pointOnPlane, const Vector3f& normal) {
    const Base::DocumentWriteTransactionLock transaction(&project);
    MirrorOperation(pointOnPlane, normal).VisitProject(project);
}

MirrorOperation::MirrorOperation(const Vector3f& pointOnPlane, const Vector3f& normal)
    : Visitor(Base::FilterMode::Selected), normal_(normal) {
    const auto reflect = [&normal](const Vector3f& vector) {
        return vector - normal * (2 * vector.Dot(normal));
    };
    const Vector3f x = reflect({1, 0, 0});
    const Vector3f y = reflect({0, 1, 0});
    const Vector3f z = reflect({0, 0, 1});
    // Keeps the plane itself in place: with the normal (1, 0, 0) and the point (2, 0, 0) it is (4,
    // 0, 0), so x = 5 goes to -5 + 4 = -1, three to either side of 2.
    const Vector3f offset = pointOnPlane - reflect(pointOnPlane);
    reflection_ = {{x.x, x.y, x.z, 0, y.x, y.y, y.z, 0, z.x, z.y, z.z, 0, offset.x, offset.y, offset.z, 1}};
}

/// Groups always, since their members may be selected.
bool MirrorOperation::Filter(const Object& object) const {
    return object.GetKind() == Kind::Group || (Visitor::Filter(object) && !object.GetHost());
}

Matrix4f MirrorOperation::GetMirrored(const Matrix4f& place) const {
    constexpr Matrix4f TurnedX{{-1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}};
    // Both outer factors have the determinant -1, so the product keeps the sign of the place.
    return TurnedX * place * reflection_;
}

void MirrorOperation::Visit(Object& object) {
    const bool isGroup = object.GetKind() == Kind::Group;
    const bool isInGroup = GetGroupDepth() > 0;
    // Comes before the filter, so that no matrix of an earlier group is left for these members.
    if (isGroup && !isInGroup)
        memberMatrix_ = {};
    if (!Visitor::Filter(object))
        return;
    const Matrix4f place = object.GetTransformation();
    if (isGroup && !isInGroup) {
        Matrix4f back = place;
        // Solves place * memberMatrix_ = mirrored place. A place that can't be inverted leaves the
        // default matrix, and the group stays.
        if (back.Invert())
            memberMatrix_ = back * GetMirrored(place);
    }
    if (isGroup || isInGroup) {
        if (memberMatrix_ != Matrix4f())
            object.Transform(PlotSpace::World, memberMatrix_, Object::TransformMode::AboutOrigin, true);
    } else if (object.GetKind() == Kind::Truss) {
        object.SetTransformation(CreateTurn(static_cast<Truss&>(object)) * GetMirrored(place), true);
    } else if (object.GetKind() != Kind::Annotation) { // Those follow.
        object.SetTransformation(GetMirrored(place), true);
    }
    MirrorPlotOffsets(object);
}

void MirrorOperation::MirrorPlotOffsets(Object& object) const {
    const struct {
        PlotSpace space;
        Vector3f axis; ///< the direction in which the view looks
        float (Matrix4f::*getAngle)() const;
        Vector3f right;
        Vector3f up;
    } views[] = {{PlotSpace::Top, {0, 1, 0}, &Matrix4f::GetAngleY, {1, 0, 0}, {0, 0, -1}},
                 {PlotSpace::Front, {0, 0, 1}, &Matrix4f::GetAngleZ, {1, 0, 0}, {0, 1, 0}},
                 {PlotSpace::Section, {1, 0, 0}, &Matrix4f::GetAngleX, {0, 0, 1}, {0, 1, 0}}};
    for (const auto& [space, axis, getAngle, right, up] : views) {
        auto& property = *object.FindPlotTransformation(space);
        const Matrix4f offset = property.Get();
        if (offset == Matrix4f() || (normal_ != right && normal_ != up))
            continue;
        const Vector3f place = offset.GetTranslation();
        // An offset is a displacement, so the point on the plane plays no part: (3, 0, 1) becomes
        // (-3, 0, 1) for the normal (1, 0, 0), and the turn changes its sense.
        property.Set(Matrix4f::CreateRotation(axis, -(offset.*getAngle)()) *
                         Matrix4f::CreateTranslation(place - normal_ * (2 * place.Dot(normal_))),
                     true);
    }
}

} // namespace Model::Operations
