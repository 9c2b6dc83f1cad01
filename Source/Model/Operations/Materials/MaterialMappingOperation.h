#pragma once

#include "Core/Types/Composite/Extent.h"
#include "Core/Types/Composite/Matrix4f.h"
#include "Model/Base/Resources/MaterialProperty.h"

#include <vector>

namespace Model::Base {
class Object;
class Project;
} // namespace Model::Base

namespace Model::Operations {

/// How the pictures of materials lie on the selected objects. Those without a material don't take part.
class MaterialMappingOperation {
public:
    using Matrix4f = Core::Types::Composite::Matrix4f;

    /// With `isMoved`, the world is as a live view shows it: the objects are where motion fixtures have taken
    /// them.
    explicit MaterialMappingOperation(Base::Project& project, bool isMoved = false)
        : project_(project), isMoved_(isMoved) {}

    void SetStyle(Base::MaterialProperty::MappingStyle style) const;
    /// Moves the pictures in the world.
    void Transform(const Matrix4f& matrix, bool undo = true) const;
    /// From the picture, in metres, to the world. With `fit` the matrix gives the place of one whole picture.
    void SetTransformation(const Matrix4f& matrix, bool fit) const;
    /// Lays one picture, or a region of it, over the whole box: upright for somebody who looks in about this
    /// direction.
    void FitTo(const Core::Types::Composite::Extent& box, const Core::Types::Composite::Vector3f& forwards,
               const Base::MappingRegion* region) const;
    void Reset() const;
    /// Where one picture lies on each surface, or a region of it: from the unit square to the world.
    std::vector<Matrix4f> GetPicturePlaces(const Base::MappingRegion* region) const;
    /// What all of them cover. Not valid without pictures.
    Core::Types::Composite::Extent GetExtent(const Base::MappingRegion* region) const;

private:
    Matrix4f GetMotion(const Base::Object& object) const;

    Base::Project& project_;
    const bool isMoved_;
};

} // namespace Model::Operations
