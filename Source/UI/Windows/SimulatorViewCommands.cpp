/*
 * Holds a table that ties each action of the menu bar to what it runs and to the tests for its
 * enabled and checked state. The constructor fills the table once; afterwards Run looks an action
 * up and carries it out, while UpdateStates walks through the rows and writes the states into the
 * actions. The rows keep closures that ask the window at the time of the call, so they follow its
 * current state. The camera's pose at construction is kept as well, and serves as a fallback for
 * stored positions.
 */
#include "UI/Windows/SimulatorViewCommands.h"

#include "Model/Base/Cameras/CameraPosition.h"
#include "Model/Base/Document/DocumentReadLock.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Selection/ExistsVisitor.h"
#include "Model/Base/Selection/SetVisitor.h"
#include "Model/Operations/Placement/FrameExtentOperation.h"
#include "Model/Operations/Placement/GetExtentOperation.h"
#include "UI/Windows/SimulatorViewEditing.h"
#include "UI/Windows/SimulatorViewStills.h"
#include "UI/Windows/SimulatorViewWindow.h"

#include <algorithm>

namespace UI::Windows {

using Model::Base::Camera;
using Model::Base::CameraPose;
using Model::Base::CameraPosition;
using Model::Base::DocumentProperty;
using Model::Base::DocumentWriteTransactionLock;
using Model::Base::FilterMode;
using Model::Base::Project;
using Model::Base::SimulatorView;
using Model::Operations::SelectAllOperation;
using Model::Operations::SelectOnlyAnnotationsOperation;

// The window's view and camera are read here, so they must exist already. The closures capture
// this object's address, so it has to stay where it is as long as the table is used.
SimulatorViewCommands::SimulatorViewCommands(SimulatorViewWindow& window)
    : window_(window), first_{window.GetView().camera->GetTransformation(),
                              window.GetView().camera->focalDistance} {
    AddSelecting();
    AddCamera();
    AddDisplay();
    AddStills();
    AddMeasuring();
    SimulatorViewEditing::AddCommands(window_, commands_);
}

// The table

void SimulatorViewCommands::AddSelecting() {
    Support::UserActionRegistry& actions = window_.GetActions();
    using By = SelectAllOperation::By;
    const struct {
        Core::Windows::UserAction& action;
        Mask::Command command;
        By property;
    } alike[] = {
        {actions.selectAllByLayer, Mask::SelectAllByLayer, By::Layer},
        {actions.selectAllByLocation, Mask::SelectAllByLocation, By::Location},
        {actions.selectAllByModel, Mask::SelectAllByModel, By::Model},
        {actions.selectAllByDrawingBlockName, Mask::SelectAllByDrawingBlockName, By::DrawingBlockName},
        {actions.selectAllMotionControlled, Mask::SelectAllMotionControlled, By::MotionFixture},
        {actions.selectAllConnectedTruss, Mask::SelectAllConnectedTruss, By::ConnectedTruss},
        {actions.selectAllFixturesOnTruss, Mask::SelectAllFixturesOnTruss, By::Truss},
        {actions.selectAllByFixtureType, Mask::SelectAllByFixtureType, By::FixtureType},
        {actions.selectAllByFixtureGroup, Mask::SelectAllByFixtureGroup, By::FixtureGroup},
        {actions.selectAllByCableType, Mask::SelectAllByCableType, By::CableType},
    };
    // The local table is gone when this method returns, so each closure copies its property. The
    // action is only pointed to, and has to outlive the row.
    for (const auto& [action, command, property] : alike)
        commands_.push_back(
            {.action = &action, .run = [this, property] { SelectAll(property); }, .onSelection = command});

    using Position = SelectOnlyAnnotationsOperation::Position;
    const struct {
        Core::Windows::UserAction& action;
        Mask::Command command;
        Position position;
    } labels[] = {
        {actions.selectOnlyFrontAnnotations, Mask::SelectOnlyFrontAnnotations, Position::Front},
        {actions.selectOnlyCentreAnnotations, Mask::SelectOnlyCentreAnnotations, Position::Centre},
        {actions.selectOnlyTailAnnotations, Mask::SelectOnlyTailAnnotations, Position::Tail},
    };
    // These rows are enabled only if both tests pass: the selection's mask allows the command, and
    // the view is shown as a plot.
    for (const auto& [action, command, position] : labels)
        commands_.push_back(
            {.action = &action,
             .run = [this, position] { SelectOnlyAnnotationsOperation::Run(window_.GetProject(), position); },
             .isEnabled =
                 [this](const Selection&) {
                     return window_.GetView().GetShownType() == SimulatorView::Types::Plot;
                 },
             .onSelection = command});

    // Names no command of the mask, so the mask can't disable it. That is why it tests for an
    // empty selection itself.
    commands_.push_back(
        {.action = &actions.deselect,
         .run = [this] { Deselect(); },
         .isEnabled =
             [this](const Selection& selection) { return !selection.isEmpty && !window_.IsToolOpen(); }});
}

void SimulatorViewCommands::AddCamera() {
    Support::UserActionRegistry& actions = window_.GetActions();
    // Makes a closure from one of the camera's methods. The camera is fetched when the closure
    // runs, not when the table is built.
    const auto turn = [this](void (Camera::*setView)()) {
        return [this, setView] { (window_.GetView().camera.Get()->*setView)(); };
    };
    commands_.push_back({.action = &actions.swingToTop, .run = turn(&Camera::SetTopView)});
    commands_.push_back({.action = &actions.swingToFront, .run = turn(&Camera::SetFrontView)});
    commands_.push_back({.action = &actions.swingToSection, .run = turn(&Camera::SetSideView)});
    commands_.push_back({.action = &actions.swingToSelection,
                         .run = [this] { SwingToSelection(); },
                         .isEnabled =
                             [this](const Selection& selection) {
                                 return selection.mask.HasOneOrientation() &&
                                        !window_.GetView().IsPerspective();
                             }});
    commands_.push_back({.action = &actions.focusSelection,
                         .run = [this] { Frame(FilterMode::Selected); },
                         .isEnabled = [](const Selection& selection) { return !selection.isEmpty; }});
    commands_.push_back({.action = &actions.focusAll, .run = [this] { Frame(FilterMode::All); }});
    // One index serves both arrays, so storePosition needs at least as many entries as
    // recallPosition. Each closure copies the index, as the loop's variable changes and then ends.
    for (uint32_t i = 0; i < actions.recallPosition.size(); ++i) {
        commands_.push_back(
            {.action = &actions.recallPosition[i],
             .run = [this, i] { RecallPosition(i); },
             .isEnabled = [this, i](const Selection&) { return FindPosition(i).has_value(); }});
        // Has no test, because storing works for an index without a position, too: StorePosition
        // makes what is missing.
        commands_.push_back({.action = &actions.storePosition[i], .run = [this, i] { StorePosition(i); }});
    }
}

void SimulatorViewCommands::AddDisplay() {
    Support::UserActionRegistry& actions = window_.GetActions();
    SimulatorView& view = window_.GetView();
    using Types = SimulatorView::Types;
    const struct {
        Core::Windows::UserAction& action;
        Types type;
    } types[] = {
        {actions.typeWireframe, Types::Wireframe},
        {actions.typePlot, Types::Plot},
        {actions.typeLive, Types::Live},
        {actions.typeCustom, Types::Custom},
    };
    // The four rows act like radio buttons: each is checked when its own type equals that of the
    // view, so choosing one takes the mark from the others.
    for (const auto& [action, type] : types)
        commands_.push_back({.action = &action,
                             .run = [&view, type] { view.type.Set(type, true); },
                             .isChecked = [&view, type] { return view.type.Get() == type; }});

    // The reference that comes back points into the vector and is valid only until the next row is
    // added, which may move the rows. Whoever wants to set isEnabled has to do it at once, as
    // below. The property is captured by reference, so the view must outlive the table.
    const auto addToggle = [this](Core::Windows::UserAction& action,
                                  DocumentProperty<bool>& property) -> Command& {
        return commands_.emplace_back(Command{.action = &action,
                                              .run = [&property] { property.Set(!property.Get(), true); },
                                              .isChecked = [&property] { return property.Get(); }});
    };
    addToggle(actions.grid, view.grid);
    addToggle(actions.widgets, view.widgets);
    addToggle(actions.hiddenObjects, view.hiddenObjects);
    // Live views show it always, others never.
    addToggle(actions.projectInformation, view.projectInformation).isEnabled = [](const Selection&) {
        return false;
    };
    addToggle(actions.fixtureInformation, view.fixtureInformation).isEnabled = [&view](const Selection&) {
        return view.GetShownType() != Types::Plot;
    };
    addToggle(actions.selectionNavigator, view.selectionNavigator);
    addToggle(actions.viewNavigator, view.viewNavigator);

    // Shared by both closures, so that the mark in the menu and the direction of the toggle can't
    // disagree.
    const auto isDebugged = [this] { return window_.GetDebugPane().IsVisible(); };
    commands_.push_back({.action = &actions.debugPane,
                         .run = [this, isDebugged] { window_.GetDebugPane().SetVisible(!isDebugged()); },
                         .isChecked = isDebugged});
}

void SimulatorViewCommands::AddStills() {
    Support::UserActionRegistry& actions = window_.GetActions();
    // Saving and rendering an image exclude each other: one is enabled when this is true, the
    // other when it is false. The settings are fetched anew in each call, as the style can change
    // between updates.
    const auto isLit = [this] {
        const Gx::ViewState settings = window_.GetSettings();
        return settings.style == Gx::RenderStyle::Live && settings.live;
    };
    commands_.push_back({.action = &actions.saveImage,
                         .run = [this] { SimulatorViewStills(window_).Save(); },
                         .isEnabled = [isLit](const Selection&) { return !isLit(); }});
    commands_.push_back({.action = &actions.renderImage,
                         .run = [this] { SimulatorViewStills(window_).Render(); },
                         .isEnabled = [isLit](const Selection&) { return isLit(); }});
}

void SimulatorViewCommands::AddMeasuring() {
    Support::UserActionRegistry& actions = window_.GetActions();
    SimulatorViewDrafterHandler& measuring = window_.GetDrafterHandler();
    commands_.push_back(
        {.action = &actions.measure,
         .run = [&measuring] { measuring.Open(); },
         .isEnabled =
             [this, &measuring](const Selection&) { return !window_.IsToolOpen() && measuring.CanOpen(); }});
    // What runs here uses the drafter without asking whether there is one, so it relies on the
    // action being disabled while nothing is measured. The test for the mark does ask, because
    // states are updated without a drafter, too.
    commands_.push_back(
        {.action = &actions.dimBackground,
         .run = [&measuring] { measuring.GetDrafter()->isBackgroundDim ^= true; },
         .isChecked =
             [&measuring] { return measuring.GetDrafter() && measuring.GetDrafter()->isBackgroundDim; },
         .isEnabled = [&measuring](const Selection&) { return measuring.GetDrafter() != nullptr; }});
}

bool SimulatorViewCommands::Run(const Core::Windows::UserAction& action) {
    // Compares addresses, so the caller has to pass the very object from the registry and not a
    // copy. The first matching row wins.
    const auto command = std::ranges::find(commands_, &action, &Command::action);
    if (command == commands_.end())
        return false;
    window_.GetNavigator().ReleaseSelection(); // Undo in a drag takes all of it back, and nothing comes after.
    // The enabled state isn't asked here; commands that depend on the selection or on a stored
    // position check again themselves.
    command->run();
    window_.Redraw(); // Some changes of the camera are announced to nobody.
    // The command may have changed what is checked or enabled, in this row or in others.
    window_.RequestCommandUpdate();
    return true;
}

SimulatorViewCommands::Mask SimulatorViewCommands::GetMask() const {
    Project& project = window_.GetProject();
    // UpdateStates already holds a read lock when it calls this, so the lock has to be one that a
    // thread can take twice for reading.
    const Model::Base::DocumentReadLock lock(&project);
    return {project,
            {.plotSpace = window_.GetEditedView().space,
             .isPlot = window_.GetView().GetShownType() == SimulatorView::Types::Plot}};
}

void SimulatorViewCommands::UpdateStates() {
    // Held over the whole loop, so that each row is judged by the same state of the document.
    const Model::Base::DocumentReadLock lock(&window_.GetProject());
    Model::Base::Selection::ExistsVisitor selected;
    selected.VisitProject(window_.GetProject());
    const Selection selection{.mask = GetMask(), .isEmpty = selected.selected == 0};
    const bool isFree = !window_.IsToolOpen();
    for (const Command& command : commands_) {
        Core::Windows::UserAction& action = *command.action;
        // True for a row without a command of the mask. Otherwise one of its two commands has to
        // pass: if onSelection fails and alternative passes, the result is true; if there is no
        // alternative, onSelection decides alone.
        const auto isAny = [&command](const auto& test) {
            return !command.onSelection || test(*command.onSelection) ||
                   (command.alternative && test(*command.alternative));
        };
        // This takes the bare flag from the mask, whereas enabling asks Allows and the row's other
        // conditions as well.
        action.updated = isAny([&](Mask::Command each) { return selection.mask.flags.test(each); });
        // The row's own test comes last and is asked only when the others have passed. Deselecting
        // with a tool open, for example: no command of the mask, so the first part is true; edits
        // is false, so the second is true; its own test then says no.
        action.SetEnabled(isAny([&](Mask::Command each) { return selection.mask.Allows(each); }) &&
                          (!command.edits || (window_.CanEdit() && isFree)) &&
                          (!command.isEnabled || command.isEnabled(selection)));
        // A row without isChecked gives false here, which takes away a mark.
        action.SetChecked(command.isChecked && command.isChecked());
    }
}

// Selecting

void SimulatorViewCommands::SelectAll(SelectAllOperation::By property) {
    // Fetched once for the whole search, so each object is judged by the same settings. The
    // closure refers to this local copy.
    const Gx::ViewState settings = window_.GetSettings();
    SelectAllOperation::Run(window_.GetProject(), property, [&settings](const Model::Base::Object& object) {
        return settings.IsObjectVisible(object, false);
    });
}

void SimulatorViewCommands::Deselect() {
    // Taken before the visitor is made, because the visitor writes under this transaction.
    const DocumentWriteTransactionLock transaction(&window_.GetProject());
    Model::Base::Selection::SetVisitor(transaction, false, true).VisitProject(window_.GetProject());
}

// Camera

void SimulatorViewCommands::SwingToSelection() {
    const Mask mask = GetMask();
    // Asked again although the action is disabled in this case: Run doesn't look at that state,
    // and the orientation is dereferenced below.
    if (!mask.HasOneOrientation())
        return;
    window_.GetView().camera->SetViewOfNearestSide(*mask.orientation);
    window_.KeepPlane();
}

void SimulatorViewCommands::Frame(FilterMode filterMode) {
    using Model::Operations::GetExtentOperation;
    const Gx::ViewState settings = window_.GetSettings();
    // Width and height are raised to at least 1 before the division below, so an empty window
    // gives the ratio 1 and not a division by zero. A window of 1600 by 800 gives 2.
    const auto size = window_.GetClientSize();
    // What isn't seen counts when the user has selected it.
    const uint32_t flags =
        (settings.hiddenObjects ? GetExtentOperation::IncludeHidden : 0u) |
        (filterMode == FilterMode::Selected ? GetExtentOperation::IncludeSpecialKinds : 0u);
    // All objects in a view without perspective get the factor 1.1. A selection gets 1.8, and so
    // does each view with perspective.
    const bool isWholeDrawing = filterMode == FilterMode::All && !window_.GetView().IsPerspective();
    Model::Operations::FrameExtentOperation::Run(
        window_.GetProject(), *window_.GetView().camera.Get(), filterMode,
        SimulatorViewWindow::GetBoundsRequest(settings), flags,
        static_cast<float>(std::max(size.x, 1)) / static_cast<float>(std::max(size.y, 1)),
        isWholeDrawing ? 1.1f : 1.8f);
}

/// Where none is stored, the first one leads back to the first view.
std::optional<CameraPose> SimulatorViewCommands::FindPosition(uint32_t index) const {
    if (const CameraPosition* const stored = window_.GetProject().cameraPositions.At(index))
        return CameraPose{stored->transformation.Get(), stored->focalDistance.Get()};
    // Index 0 therefore has a pose in each project, and its recall action stays enabled; for the
    // others, none means that the action is disabled.
    return index == 0 ? std::optional(first_) : std::nullopt;
}

void SimulatorViewCommands::RecallPosition(uint32_t index) {
    const std::optional<CameraPose> position = FindPosition(index);
    if (!position)
        return;
    Camera& camera = *window_.GetView().camera.Get();
    // Kept as a closure because it may have to run twice: closing the drafter overwrites the
    // camera in between.
    const auto recall = [&camera, &position] {
        camera.focalDistance = Camera::GetValidFocalDistance(position->focalDistance);
        camera.SetTransformation(position->transformation, true);
    };
    recall();
    // Asked after the camera has moved, since the new pose decides. If it still faces the plane,
    // measuring goes on; otherwise the drafter can't stay, as it needs a view from straight ahead.
    if (window_.GetDrafterHandler().GetDrafter() && !window_.IsFacingPlane()) {
        window_.GetDrafterHandler().Close(); // It puts the camera back to where it was.
        recall();
    }
}

/// Those before it are made, too, and lead back to the first view.
void SimulatorViewCommands::StorePosition(uint32_t index) {
    Project& project = window_.GetProject();
    const Camera& camera = *window_.GetView().camera.Get();
    // One transaction covers both the positions that are appended and the one that is changed.
    const DocumentWriteTransactionLock transaction(&project);
    // With index 2 and an empty list this appends three positions; the last is then overwritten
    // with the current camera, and 0 and 1 keep the first view. If the index exists already,
    // nothing is appended.
    while (project.cameraPositions.GetCount() <= index) {
        auto made = std::make_unique<CameraPosition>(&project);
        // Filled before it is appended, so the project never holds a position without a pose.
        made->transformation.Store(first_.transformation);
        made->focalDistance.Store(first_.focalDistance);
        project.cameraPositions.Append(std::move(made));
    }
    // Can be dereferenced without a test, since the loop has made sure that the index exists.
    CameraPosition& position = *project.cameraPositions.At(index);
    position.transformation.Set(camera.GetTransformation(), true);
    position.focalDistance.Set(camera.focalDistance, true);
}

} // namespace UI::Windows
