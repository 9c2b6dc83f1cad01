/*
 * Shifts the label from where the base puts it to the centre of the mesh's bounding sphere;
 * without a mesh it stays there.
 */
#include "Model/Base/Scenery/StaticAnnotation.h"

#include "Model/Base/Scenery/Static.h"

namespace Model::Base {

using Core::Types::Composite::Matrix4f;

StaticAnnotation::StaticAnnotation(Static& annotated)
    : UnitAnnotation(TypeValue::StaticAnnotation, annotated), static_(annotated) {}

Matrix4f StaticAnnotation::GetPlotPlacement(PlotView view, const Scene* scene) const {
    const Matrix4f placement = UnitAnnotation::GetPlotPlacement(view, scene);
    const StoredBodyModel* const mesh = static_.body->model.Get().Get();
    if (!mesh)
        return placement;
    // The centre is in units of the drawing, so it is scaled before it is turned: {2, 0, 0} at
    // scale 0.5 moves the label by 1.
    const auto centre = mesh->GetModel().boundingSphere.centre * static_.body->scale.Get();
    return placement *
           Matrix4f::CreateTranslation(static_.GetTransformation(scene).TransformDirection(centre));
}

} // namespace Model::Base
