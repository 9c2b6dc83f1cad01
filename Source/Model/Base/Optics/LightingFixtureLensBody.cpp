/*
 * Builds the mesh of a lens from the four numbers of its shape and shows it on the body.
 * `SetShape` keeps the shape, makes a key from its numbers and asks the project's store of body
 * models for the mesh, handing it `Build` as the way to generate one.
 */
#include "Model/Base/Optics/LightingFixtureLensBody.h"

#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/Project/Project.h"

namespace Model::Base {

using Core::Types::Composite::Matrix4f;

namespace {

Core::Types::Ref<const BodyModel> Build(const LightingFixtureLensBody::Shape& shape) {
    BodyModelBuilder builder;
    builder.transform = true;
    builder.pointMatrix = Matrix4f::CreateTranslation(0, shape.offset, 0);
    BodyModelBuilder::Cylinder cylinder{.start = {-shape.diameter / 2, 0, 0},
                                        .end = {shape.diameter / 2, 0, 0},
                                        .startDiameter = 2 * shape.thickness,
                                        .endDiameter = 2 * shape.thickness,
                                        .segmentCount = 10};
    if (shape.angle >= 270)
        builder.AddCylinder(cylinder);
    // A flat lens is a box of no height that covers what the cylinder would: a diameter of 1 and a
    // thickness of 0.1 give 1 by 0.2.
    if (shape.angle <= 0) {
        builder.AddBox({shape.diameter, 0, 2 * shape.thickness});
        return builder.Finish();
    }
    cylinder.openFraction = 0.5f;
    cylinder.segmentCount = 5;
    cylinder.rollAngle = 180;
    builder.AddCylinder(cylinder);
    return builder.Finish();
}

} // namespace

void LightingFixtureLensBody::SetShape(const Shape& shape) {
    shape_ = shape;
    MeshKey key(0x0BE80795);
    // Whatever `Build` reads must be in the key, or two different shapes would share one mesh.
    key.Add(shape.offset, shape.diameter, shape.thickness, shape.angle);
    ShowMesh(StoredBodyModel::Generate(key, Project::GetBodyModelStore(GetProject()),
                                       [&shape] { return Build(shape); }));
}

} // namespace Model::Base
