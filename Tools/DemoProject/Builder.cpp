/*
 * Fills one project step by step and hands it over at the end. A new node gets the next number
 * through Identify and is then appended without an undo step, so the order of calls decides the
 * identities. Finish comes last: it numbers what is left and takes the project out of the builder,
 * which is empty from then on.
 */
#include "DemoProject/Builder.h"

#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/Resources/Material.h"
#include "Model/Base/Scenery/FocusPlane.h"
#include "Model/Base/Scenery/SceneState.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Base/Selection/ObjectVisitor.h"
#include "Model/Base/Universes/DmxUniverse.h"

#include <algorithm>

using namespace Model::Base;
using Core::Types::String;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

SimulatorView& Builder::AddView(const Vector3f& eye, const Vector3f& target) {
    std::unique_ptr<SimulatorView> view =
        SimulatorView::Create(project.get(), project->views.GetCount() + 1, eye, target);
    // The camera takes the number here, not the view.
    Identify(*view->camera.Get());
    view->type.Store(SimulatorView::Types::Live);
    return *project->views.AppendWithoutUndo(std::move(view));
}

FocusPlane& Builder::AddPlane(DocumentNodeList<Object>& list, const Vector3f& position, float width,
                              float height) {
    auto& plane = Add<Object, FocusPlane>(list);
    plane.width.Set(width, false);
    plane.height.Set(height, false);
    plane.SetTransformation(Matrix4f::CreateTranslation(position), false);
    return plane;
}

// The box has no identity yet; AddBox gives it one before the project's list takes it.
std::unique_ptr<Static> Builder::MakeBox(Project& project, const Vector3f& size, const Matrix4f& place) {
    BodyModelBuilder mesh;
    mesh.AddBox(size);
    auto box = std::make_unique<Static>(&project);
    box->body->model.Store(StoredBodyModel::Share(mesh.Finish(), project.bodyModelStore.Get()));
    box->SetTransformation(place, false);
    return box;
}

Static& Builder::AddBox(const Vector3f& centre, const Vector3f& size) {
    std::unique_ptr<Static> box = MakeBox(*project, size, Matrix4f::CreateTranslation(centre));
    Static& added = Identify(*box);
    project->objects.AppendWithoutUndo(std::move(box));
    return added;
}

Measure& Builder::AddMeasure(Measure::MeasureType type, std::initializer_list<Vector3f> points) {
    auto& measure = AddObject<Measure>(type);
    // A new measure may have handles of its own. If it has two and three points come, one handle
    // and one label are added.
    while (measure.handles.GetCount() < points.size()) {
        measure.handles.AppendWithoutUndo(std::make_unique<MeasureHandle>(measure));
        measure.labels.AppendWithoutUndo(measure.CreateLabel(MeasureAnnotation::Place::Segment));
    }
    uint32_t index = 0;
    for (const Vector3f& point : points)
        measure.handles.At(index++)->SetTransformation(Matrix4f::CreateTranslation(point), false);
    return measure;
}

Material& Builder::FindMaterial(const String& name) const {
    return **std::ranges::find_if(project->materials,
                                  [&name](const Material* material) { return material->name.Get() == name; });
}

void Builder::SetLevels(uint32_t address, std::initializer_list<uint8_t> levels) const {
    for (const uint8_t level : levels)
        project->universes.At(0)->SetChannelLevel(address++ - 1, level);
}

std::unique_ptr<Project> Builder::Finish() {
    // Done at the end, so that sets see the universes added after them, too.
    for (FilterSet* const set : project->filterSets) {
        for (const DmxUniverse* const universe : project->universes)
            set->AddLayer(*universe, false);
    }
    // Numbered after the other nodes, so the number of states doesn't shift the identities given
    // before.
    Selection::ObjectVisitor([this](Object& object) {
        for (SceneState* const state : object.sceneStates)
            Identify(*state);
    }).VisitProject(*project);
    project->GetUndo().Clear();
    return std::move(const_cast<std::unique_ptr<Project>&>(project));
}
