/*
 * Puts copies of dragged objects into the project of a view, moves them along with the pointer,
 * and keeps them or takes them back. The constructor opens a group of undo by way of Change,
 * MoveTo goes on in it, and either Keep or the destructor finishes it. Between these steps the
 * copies are known by their mark alone, which is why the operations filter by it. place_ follows
 * their centre, so each step applies just the difference to the last.
 */
#include "UI/Windows/Dragging/DroppedSelection.h"

#include "Model/Base/Marking/SetVisitor.h"
#include "Model/Base/Selection/ObjectVisitor.h"
#include "Model/Base/Selection/SetVisitor.h"
#include "Model/Operations/Copies/CloneSelectionOperation.h"
#include "Model/Operations/Placement/GetExtentOperation.h"
#include "Model/Operations/Placement/TransformOperation.h"
#include "Model/Operations/Selection/AssignOperation.h"
#include "UI/Windows/SimulatorViewWindow.h"

namespace UI::Windows {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Model::Base::Document;
using Model::Base::FilterMode;
using Model::Base::Object;
using Model::Base::Project;
using Model::Operations::CloneSelectionOperation;
using Model::Operations::TransformOperation;

namespace {

Vector3f GetCentre(const std::vector<Object*>& objects) {
    // The middle of the common box, not the mean of the objects: many on one side don't pull it
    // over.
    const auto extent = Model::Operations::GetExtentOperation::GetObjectsExtent(objects);
    return (extent.minimum + extent.maximum) * 0.5f;
}

} // namespace

// Members are set in the order of their declaration, and GetPlace reads isFromHere_ and centre_,
// so place_ must stay declared after both.
DroppedSelection::DroppedSelection(SimulatorViewWindow& window, const Support::SelectablesDragAndDrop& drag,
                                   Vector2i point)
    : window_(window), isFromHere_(&drag.project == &window.GetProject()),
      isNew_(drag.isCopy && !isFromHere_), centre_(isNew_ ? Vector3f() : GetCentre(drag.GetObjects())),
      place_(GetPlace(point)) {
    Change([&](Project& project) {
        // The copies are shifted so that their centre lands at the place: from a centre at 2 to a
        // place at 5 it is 3. New objects have their centre at zero and move by the place itself.
        CloneSelectionOperation::Run(drag.GetObjects(), project,
                                     {.source = isFromHere_ ? nullptr : &drag.project,
                                      .layers = isFromHere_ || isNew_ ? CloneSelectionOperation::Layers::None
                                                                      : CloneSelectionOperation::Layers::Used,
                                      .flag = CloneSelectionOperation::Flag::Marked,
                                      .matrix = Matrix4f::CreateTranslation(place_ - centre_)});
    });
}

DroppedSelection::~DroppedSelection() {
    if (!isOpen_)
        return;
    Project& project = window_.GetProject();
    // Change has left the group without an open transaction, so it is entered once more just to be
    // rolled back.
    project.BeginWriteTransaction(Document::BeginMode::LastGroup);
    project.EndWriteTransaction(Document::EndMode::RollBack);
    window_.Redraw();
}

/// Other transactions, which each frame may have, close the group. So it is opened again, and never begun
/// anew.
template <typename Function>
void DroppedSelection::Change(Function function) {
    Project& project = window_.GetProject();
    project.BeginWriteTransaction(isOpen_ ? Document::BeginMode::LastGroup : Document::BeginMode::NewGroup);
    isOpen_ = true;
    function(project);
    project.EndWriteTransaction(Document::EndMode::LeaveOpen);
    window_.Redraw();
}

/// Objects of this project stay as far away from the eye as they are.
Vector3f DroppedSelection::GetPlace(Vector2i point) const {
    return isFromHere_ ? window_.GetPlaceAt(point, centre_) : window_.GetDropPoint(point);
}

void DroppedSelection::MoveTo(Vector2i point, bool snaps) {
    const Vector3f place = GetPlace(point);
    Change([&](Project& project) {
        // Needs no undo of its own, since the copies were made in the same group. From 5 to 7 the
        // matrix moves by 2.
        TransformOperation::Run(project,
                                {.matrix = Matrix4f::CreateTranslation(place - place_), .undo = false},
                                FilterMode::Marked);
    });
    place_ = place;
    // Looked for after the move, as it depends on where the copies are now. The correction is just
    // remembered here; Keep applies it.
    snap_ = snaps && window_.IsFacingPlane() ? window_.GetDrafterHandler().SnapObjects(FilterMode::Marked)
                                             : Support::SnapOrchestrator::Snap();
}

void DroppedSelection::Keep(Place place) {
    Project& project = window_.GetProject();
    project.BeginWriteTransaction(Document::BeginMode::LastGroup);
    // From here on the destructor leaves the copies alone.
    isOpen_ = false;
    {
        // The braces end this lock before the transaction itself ends.
        const Model::Base::DocumentWriteTransactionLock transaction(&project);
        // Back to the original place is the whole way reversed: with the centre at 2 and the
        // copies at 7, it is -5.
        const Matrix4f matrix =
            place == Place::Here ? snap_.correction : Matrix4f::CreateTranslation(centre_ - place_);
        TransformOperation::Run(project, {.matrix = matrix, .undo = false}, FilterMode::Marked);
        if (isNew_)
            Model::Operations::AssignOperation::SetLayer(project, FilterMode::Marked,
                                                         project.currentDrawingLayer.Get());
        // The selection is taken from the marks, and whatever has none is deselected. So the marks
        // may be cleared only afterwards.
        Model::Base::Selection::ObjectVisitor([&](Object& object) {
            object.SetSelected(transaction, object.marked.Get(), false);
        }).VisitProject(project);
        Model::Base::Marking::SetVisitor(false, true).VisitProject(project);
    }
    project.EndWriteTransaction();
}

} // namespace UI::Windows
