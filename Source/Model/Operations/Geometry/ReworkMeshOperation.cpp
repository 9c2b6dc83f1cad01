/*
 * Replaces the meshes of selected statics with ones derived from them. Both public methods pass a
 * function to one shared routine, which holds the write transaction, walks the selection, and puts
 * what the function returns into the body's model by way of the project's model store. The
 * functions get the present mesh as const and work on a copy inside a builder.
 */
#include "Model/Operations/Geometry/ReworkMeshOperation.h"

#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/Bodies/BodyModelStore.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Base/Selection/ObjectVisitor.h"

namespace Model::Operations {

using Base::BodyModel;
using Base::BodyModelBuilder;
using Base::Object;
using Base::Project;
using Base::Static;

namespace {

using Mesh = Core::Types::Ref<const BodyModel>;

/// The function makes a new mesh of the present one; null when it stays.
template <typename Function>
void Rework(Project& project, Function function) {
    const Base::DocumentWriteTransactionLock transaction(&project);
    Base::Selection::ObjectVisitor(
        [&](Object& object) {
            // Other kinds of objects end up with a null body here and leave by the same test as
            // statics that have no body or no model.
            Base::Body* const body =
                object.GetKind() == Object::Kind::Static ? static_cast<Static&>(object).body.Get() : nullptr;
            if (!body || !body->model.Get())
                return;
            const auto made = Base::StoredBodyModel::Share(
                function(static_cast<const Static&>(object), body->model.Get()->GetModel()),
                project.bodyModelStore.Get());
            // Null means that the function had nothing to change. The second test skips the case
            // where sharing gives back the very model that the body already uses.
            if (made && made != body->model.Get())
                body->model.Set(made, true);
        },
        Base::FilterMode::Selected)
        .VisitProject(project);
}

} // namespace

void ReworkMeshOperation::RefineEdges(Project& project) {
    constexpr float SmallestAngle = 0.1f;
    Rework(project, [&project](const Static&, const BodyModel& mesh) {
        BodyModelBuilder builder(mesh.Clone(project.imageStore.Get()));
        builder.GetModel().RefineEdges(SmallestAngle, false);
        return builder.Finish();
    });
}

void ReworkMeshOperation::ConvertLinesToPipes(Project& project) {
    constexpr float Diameter = 0.05f;
    Rework(project, [&project](const Static& item, const BodyModel& mesh) -> Mesh {
        // Null makes `Rework` keep the present model, so a mesh without lines isn't rebuilt for
        // nothing.
        if (mesh.lines.IsEmpty())
            return nullptr;
        BodyModelBuilder builder(mesh.CopyGeometry(project.imageStore.Get()));
        // The mesh is in drawing units, so the diameter is divided by their scale: at a scale of
        // 0.01, a pipe gets 0.05 / 0.01 = 5 units.
        const float diameter = Diameter / Base::Body::GetScale(item.drawingUnit.Get());
        for (const BodyModel::Line& line : mesh.lines)
            builder.AddCylinder({.start = line.start,
                                 .end = line.end,
                                 .startDiameter = diameter,
                                 .endDiameter = diameter,
                                 .segmentCount = 8});
        return builder.Finish();
    });
}

} // namespace Model::Operations
