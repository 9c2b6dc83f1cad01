#pragma once

#include "Core/Types/Composite/Matrix4f.h"
#include "Model/Base/Project/Visitor.h"

namespace Model::Operations {

/// Carries the selected objects to the other side of a plane. They turn accordingly, but none becomes its own
/// mirror image: a group moves as it is, and corners of trusses turn until they fit again.
class MirrorOperation : public Base::Visitor {
public:
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using Vector3f = Core::Types::Composite::Vector3f;

    /// The normal of the plane has unit length.
    static void Run(Base::Project& project, const Vector3f& pointOnPlane, const Vector3f& normal);

protected:
    bool Filter(const Base::Object& object) const override;
    void Visit(Base::Object& object) override;

private:
    MirrorOperation(const Vector3f& pointOnPlane, const Vector3f& normal);

    /// The mirrored place, with its x axis turned back.
    Matrix4f GetMirrored(const Matrix4f& place) const;
    /// Those that a user would draw anew: in the views in which the plane is a line.
    void MirrorPlotOffsets(Base::Object& object) const;

    const Vector3f normal_;
    Matrix4f reflection_;
    Matrix4f memberMatrix_; ///< For everything in the present group.
};

} // namespace Model::Operations
