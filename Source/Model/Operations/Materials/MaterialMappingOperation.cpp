/*
 * Changes and reads how pictures lie on the selected objects. Callers give and get matrices in the
 * world, while objects keep their mapping without the motion of fixtures; with `isMoved_`, each
 * object's motion is therefore taken out on the way in and added on the way out. Products apply
 * from left to right. Changes run in a write transaction and queries under a read lock; `FitTo`
 * only computes a matrix and leaves the change to `SetTransformation`, as `GetExtent` relies on
 * `GetPicturePlaces`.
 */
#include "Model/Operations/Materials/MaterialMappingOperation.h"

#include "Model/Base/Document/DocumentReadLock.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Resources/MappingRegion.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Base/Selection/ObjectVisitor.h"
#include "Model/Wizards/Wizard.h"

#include <algorithm>
#include <cmath>

namespace Model::Operations {

using Base::MaterialProperty;
using Base::Object;
using Core::Types::Composite::Extent;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

template <typename Function>
void ForEachSelected(Base::Project& project, Function function) {
    Base::Selection::ObjectVisitor(function, Base::FilterMode::Selected).VisitProject(project);
}

// Inverts its own copy. A matrix without an inverse gives the identity, so the motion then isn't
// taken out.
Matrix4f GetInverse(Matrix4f matrix) {
    return matrix.Invert() ? matrix : Matrix4f();
}

} // namespace

// The identity when the world is shown without motion, which makes the products in the other
// methods leave the mapping as it is.
Matrix4f MaterialMappingOperation::GetMotion(const Object& object) const {
    return isMoved_ ? object.GetRelativeTransformation() : Matrix4f();
}

void MaterialMappingOperation::SetStyle(MaterialProperty::MappingStyle style) const {
    const Base::DocumentWriteTransactionLock transaction(&project_);
    // A property that already has the style isn't written again.
    const auto set = [style](MaterialProperty& property) {
        if (property.mappingStyle.Get() != style)
            property.mappingStyle.Set(style, true);
    };
    ForEachSelected(project_, [&set](Object& object) {
        if (object.GetKind() == Object::Kind::Static)
            set(static_cast<Base::Static&>(object).material);
        if (object.GetKind() != Object::Kind::Wizard)
            return;
        // The parts of a wizard carry materials of their own; those without a mapping are passed
        // over.
        for (Wizards::WizardPart* const part : static_cast<Wizards::Wizard&>(object).GetParts()) {
            if (part->HasMapping())
                set(part->material);
        }
    });
}

void MaterialMappingOperation::Transform(const Matrix4f& matrix, bool undo) const {
    const Base::DocumentWriteTransactionLock transaction(&project_);
    ForEachSelected(project_, [&](Object& object) {
        const Matrix4f motion = GetMotion(object);
        // Takes the picture to where the object is seen, changes it there, and goes back. With a
        // motion of 2 along x and a matrix that doubles, x = 1 becomes 3, then 6, then 4.
        object.TransformMaterialMapping(motion * matrix * GetInverse(motion), undo);
    });
}

void MaterialMappingOperation::SetTransformation(const Matrix4f& matrix, bool fit) const {
    const Base::DocumentWriteTransactionLock transaction(&project_);
    ForEachSelected(project_, [&](Object& object) {
        // The matrix starts at the picture and not at the object, so the motion is only taken out
        // at the end.
        object.SetMaterialMappingTransformation(matrix * GetInverse(GetMotion(object)), fit, true);
    });
}

void MaterialMappingOperation::FitTo(const Extent& box, const Vector3f& forwards,
                                     const Base::MappingRegion* region) const {
    // The six directions along the axes, each with the direction that is up in the picture.
    // Looking along y, up can't be y as well, so it is z or its opposite.
    const struct {
        Vector3f forwards, up;
    } sides[] = {{{0, -1, 0}, {0, 0, -1}}, {{0, 1, 0}, {0, 0, 1}},  {{0, 0, -1}, {0, 1, 0}},
                 {{0, 0, 1}, {0, 1, 0}},   {{-1, 0, 0}, {0, 1, 0}}, {{1, 0, 0}, {0, 1, 0}}};
    // The smallest angle wins: {0.2, 0, -0.9} chooses {0, 0, -1}, whose right side is then {1, 0,
    // 0}.
    const auto& side = *std::ranges::min_element(
        sides, {}, [&forwards](const auto& each) { return forwards.AngleTo(each.forwards); });
    const Vector3f right = side.forwards.Cross(side.up);
    const Vector3f size = box.maximum - box.minimum;
    // The axes have one component of 1 or -1, so this picks one side of the box and keeps the
    // sign: for a size of {4, 3, 2}, the axis {-1, 0, 0} gives {-4, 0, 0}.
    const auto getEdge = [&size](const Vector3f& axis) { return axis * std::abs(axis.Dot(size)); };
    const Vector3f width = getEdge(right);
    const Vector3f height = getEdge(side.up);
    // The lower left corner that is nearest to the eye.
    const Vector3f away = right + side.up + side.forwards;
    // The three directions are perpendicular axes, so each component of `away` is 1 or -1. Looking
    // along -z it is {1, 1, -1}, which gives the smallest x and y and the largest z.
    const Vector3f corner{away.x > 0 ? box.minimum.x : box.maximum.x,
                          away.y > 0 ? box.minimum.y : box.maximum.y,
                          away.z > 0 ? box.minimum.z : box.maximum.z};
    // The unit square goes to the box: (0, 0) lands on the corner, (1, 0) a width and (0, 1) a
    // height away from it. The third axis points back to the eye.
    const Matrix4f place{{width.x, width.y, width.z, 0, height.x, height.y, height.z, 0, -side.forwards.x,
                          -side.forwards.y, -side.forwards.z, 0, corner.x, corner.y, corner.z, 1}};
    Matrix4f toRegion = region ? region->GetPlace() : Matrix4f();
    // The inverse makes the region, rather than the whole picture, fill the box: for a region half
    // as wide as the picture, the picture becomes twice as wide as the box. Nothing happens if the
    // box has no width or height in this view, or if the region's place has no inverse.
    if (width.GetLength() > 0 && height.GetLength() > 0 && toRegion.Invert())
        SetTransformation(toRegion * place, true);
}

void MaterialMappingOperation::Reset() const {
    const Base::DocumentWriteTransactionLock transaction(&project_);
    ForEachSelected(project_, [](Object& object) { object.ResetMaterialMappingTransformation(true); });
}

std::vector<Matrix4f> MaterialMappingOperation::GetPicturePlaces(const Base::MappingRegion* region) const {
    const Base::DocumentReadLock lock(&project_);
    std::vector<Matrix4f> places;
    ForEachSelected(project_, [&](const Object& object) {
        for (const Matrix4f& place : object.GetPicturePlaces(region))
            places.push_back(place * GetMotion(object));
    });
    return places;
}

Extent MaterialMappingOperation::GetExtent(const Base::MappingRegion* region) const {
    Extent extent;
    for (const Matrix4f& place : GetPicturePlaces(region)) {
        // The corners of the unit square are enough, since the rest of a picture lies between
        // them.
        for (const Vector3f& corner : {Vector3f{0, 0, 0}, {0, 1, 0}, {1, 0, 0}, {1, 1, 0}})
            extent.Include(place.TransformPoint(corner));
    }
    return extent;
}

} // namespace Model::Operations
