/*
 * Runs one simulator view: it follows the document, draws the picture with the tools over it and
 * answers what lies under the pointer. Document changes enter through TriggerFired, which notes as
 * bits what is due; a single posted task then brings settings, selection and control pane up to
 * date. Drawing and picking both start from PreparePicture, so what is hit agrees with what is
 * seen. Code that draws or picks takes the frame lock of the resources first, and the read lock of
 * the document inside it. Edit mode, kept plane and the pivot flag are shared state, on which the
 * tools offered for a selection depend.
 */
#include "UI/Windows/SimulatorViewWindow.h"

#include "Core/Types/Composite/Angles.h"
#include "Core/Types/PackedColor.h"
#include "Model/Base/Cameras/RenderingSettings.h"
#include "Model/Base/Document/DocumentReadLock.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/MotionFixture.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Resources/MappingRegion.h"
#include "Model/Base/Selection/ExistsVisitor.h"
#include "Model/Base/Universes/DmxUniverse.h"
#include "Model/Operations/Placement/GetExtentOperation.h"
#include "Model/Operations/Placement/ViewAxes.h"
#include "Model/Operations/Selection/GetSelectionOperation.h"
#include "Model/Operations/Selection/SelectionOperationMask.h"
#include "Model/Plots/PlotStyle.h"
#include "UI/Gx/View/PictureSize.h"
#include "UI/Support/View/ProjectInformation.h"

#include <cmath>
#include <numbers>

namespace UI::Windows {

using Core::Types::Composite::Degree;
using Core::Types::Composite::Extent;
using Model::Base::BoundsMode;
using Model::Base::Camera;
using Model::Base::DmxUniverse;
using Model::Base::DocumentPropertiesTrigger;
using Model::Base::DocumentReadLock;
using Model::Base::FilterSet;
using Model::Base::Fixture;
using Model::Base::FixtureController;
using Model::Base::FrameList;
using Model::Base::Layer;
using Model::Base::LightingFixture;
using Model::Base::LightingFixtureLightSource;
using Model::Base::LightingFixtureWheel;
using Model::Base::MotionFixture;
using Model::Base::Object;
using Model::Base::SimulatorView;
using Model::Plots::PlotStyle;
namespace TypeValue = Model::Base::TypeValue;

namespace {

using Property = DocumentPropertiesTrigger::Property;

// Changes of these lead to UpdateSettings, which ends in UpdateSelection. A property missing here
// leaves style, tools and pane as they were until something else refreshes them.
constexpr Property OfView[] = {
    {TypeValue::SimulatorView, SimulatorView::TypeId},
    {TypeValue::SimulatorView, SimulatorView::CustomPerspectiveId},
    {TypeValue::SimulatorView, SimulatorView::CustomSolidId},
    {TypeValue::SimulatorView, SimulatorView::CustomSpaceId},
    {TypeValue::SimulatorView, SimulatorView::LayerSetId},
    {TypeValue::SimulatorView, SimulatorView::PlotStyleId},
    {TypeValue::SimulatorView, SimulatorView::WidgetsId},
    {TypeValue::SimulatorView, SimulatorView::HiddenObjectsId},
    {TypeValue::SimulatorView, SimulatorView::ProjectInformationId},
    {TypeValue::SimulatorView, SimulatorView::FixtureInformationId},
    {TypeValue::SimulatorView, SimulatorView::SelectionNavigatorId},
    {TypeValue::SimulatorView, SimulatorView::ViewNavigatorId},
    {TypeValue::SimulatorView, SimulatorView::GridId},
    {TypeValue::SimulatorView, SimulatorView::GridWidthId},
    {TypeValue::SimulatorView, SimulatorView::GridHeightId},
    {TypeValue::FilterSet, FilterSet::RecordsId},
    {TypeValue::PlotStyle, PlotStyle::StyleChanged},
    {TypeValue::Camera, Camera::AspectRatioId},
    {TypeValue::Camera, Camera::AspectFillId},
};

// This trigger alone marks the pivot as outdated, and it gets its full refresh even in the middle
// of a drag.
constexpr Property OfSelection[] = {{0, Object::SelectedId}};

// While something is dragged, these bring a redraw at most, and that only with live updates
// configured. At other times they refresh extent and tools, for a changed drawing may have changed
// the bounds.
constexpr Property OfObjects[] = {
    {0, Object::DrawingChanged},
    {0, Object::HighlightedId},
    {TypeValue::Layer, Layer::LockedId},
};

// TriggerFired drops these unless the view shows a plot.
constexpr Property OfPlots[] = {{0, Object::PlotAppearanceChanged}};

// What decides which columns the control pane has. The selection is in OfSelection as well, so one
// change of it fires two triggers: this one for the pane, the other for the tools in the picture.
constexpr Property OfColumns[] = {
    {0, Object::SelectedId},
    {TypeValue::FixtureController, FixtureController::PatchId},
    {TypeValue::FixtureController, FixtureController::ActiveModeId},
    {TypeValue::LightingFixtureWheel, LightingFixtureWheel::FrameListId},
    {TypeValue::FrameList, FrameList::FramesId},
    {TypeValue::LightingFixture, LightingFixture::InternalAccessoryId},
    {TypeValue::LightingFixture, LightingFixture::ExternalAccessoryId},
};

// These alter what existing columns say, not which ones there are, so UpdateWells is enough for
// them.
constexpr Property OfWells[] = {
    {0, Fixture::ChannelId},
    {TypeValue::DmxUniverse, DmxUniverse::NameId},
    {TypeValue::DmxUniverse, DmxUniverse::PatchBaseId},
    {TypeValue::DmxUniverse, DmxUniverse::PatchStyleId},
    {TypeValue::LightingFixtureLightSource, LightingFixtureLightSource::ActiveOpticsId},
    {TypeValue::FrameList, FrameList::NameId},
    {TypeValue::LightingFixture, LightingFixture::LimitPanStartId},
    {TypeValue::LightingFixture, LightingFixture::LimitPanEndId},
    {TypeValue::LightingFixture, LightingFixture::LimitTiltStartId},
    {TypeValue::LightingFixture, LightingFixture::LimitTiltEndId},
    {TypeValue::MotionFixture, MotionFixture::XRangeId},
    {TypeValue::MotionFixture, MotionFixture::YRangeId},
    {TypeValue::MotionFixture, MotionFixture::ZRangeId},
    {TypeValue::MotionFixture, MotionFixture::RotationRangeId},
    {TypeValue::MotionFixture, MotionFixture::RotationOriginId},
};

} // namespace

// The triggers are made here but hear nothing until OnCreate attaches them. Tools and viewport
// come later still, which is why OnSize tests for the tools.
SimulatorViewWindow::SimulatorViewWindow(const Application::Configuration& configuration,
                                         Gx::RenderResources& resources, Support::UserActionRegistry& actions,
                                         Support::ProjectCoordinator& coordinator, SimulatorView& view,
                                         EditingLevel editingLevel)
    : GxUiSpaceWindow(resources, 0xFF000000), configuration_(configuration), actions_(actions),
      coordinator_(coordinator), view_(view), editingLevel_(editingLevel), viewTrigger_(MakeTrigger(OfView)),
      selectionTrigger_(MakeTrigger(OfSelection)), lookTrigger_(MakeTrigger(OfObjects)),
      plotTrigger_(MakeTrigger(OfPlots)), columnTrigger_(MakeTrigger(OfColumns)),
      wellTrigger_(MakeTrigger(OfWells)) {}

SimulatorViewWindow::~SimulatorViewWindow() = default;

SimulatorViewWindow::Trigger SimulatorViewWindow::MakeTrigger(std::span<const Property> properties) {
    DocumentTriggerHandler* const handler = this;
    return Core::Types::MakeRef<DocumentPropertiesTrigger>(handler, properties);
}

// When the base class fails, nothing has been attached yet and there is nothing to undo. Navigator
// and control pane have to exist before UpdateSettings at the end, which uses both without a test.
bool SimulatorViewWindow::OnCreate(Event& event) {
    if (!GxUiSpaceWindow::OnCreate(event))
        return false;
    // This trigger hangs on the view itself, those of the next loop on the project. OnDestroy
    // detaches them from the same two places.
    viewTrigger_->Attach(view_);
    for (const Trigger* const trigger : GetProjectTriggers())
        (*trigger)->Attach(GetProject());
    coordinator_.handlers.AddUnowned(this);
    if (coordinator_.console)
        coordinator_.console->AddHandler(*this);

    using Support::NavigationType;
    navigator_ = Core::Types::MakeRef<Support::Navigator>(*GetSpace(), navigatorHandler_, configuration_,
                                                          &dragHandler_);
    // A size that came before the tools existed has passed them by in OnSize, so each gets the
    // present one here.
    navigator_->SetViewportSize(GetClientSize());
    controlPane_ = Core::Types::MakeRef<Support::ControlPane::PaneWindow>(*GetSpace(), GetProject(),
                                                                          coordinator_, *view_.camera.Get());
    PlaceControlPane();
    debugPane_ = Core::Types::MakeRef<Support::DebugPane>(*GetSpace());
    debugPane_->SetViewportSize(GetClientSize());
    if (configuration_.freeFlightNavigation.GetValue())
        navigator_->SetNavigationMode(NavigationType::FreeFlight, NavigationType::Orbit);
    UpdateSettings();
    return true;
}

// OnDestroy takes a viewport as the sign that there are triggers and handlers to detach.
bool SimulatorViewWindow::InitializeGx() {
    viewport_ = std::make_unique<Gx::ViewportRenderer>(GetProject(), GetResources());
    return GxUiSpaceWindow::InitializeGx();
}

void SimulatorViewWindow::OnDestroy(Event& event) {
    // Without a viewport the detaching is left out. As the pointer is cleared below, a second call
    // doesn't detach again.
    if (viewport_) {
        viewTrigger_->Detach(view_);
        for (const Trigger* const trigger : GetProjectTriggers())
            (*trigger)->Detach(GetProject());
        coordinator_.handlers.Remove(this);
        if (coordinator_.console)
            coordinator_.console->RemoveHandler(*this);
    }
    // The panes and the navigator were built on the space of the base class, so they go before the
    // base class cleans up. The listeners are gone by now, so no change reaches half a window.
    drafterHandler_.Close();
    debugPane_ = nullptr;
    controlPane_ = nullptr;
    navigator_ = nullptr;
    viewport_ = nullptr;
    GxUiSpaceWindow::OnDestroy(event);
}

void SimulatorViewWindow::OnSize(Event& event, uint32_t width, uint32_t height) {
    GxUiSpaceWindow::OnSize(event, width, height);
    // The camera needs the aspect even before there are tools. 1920 by 1080 gives about 1.78; a
    // height of zero, as in a minimized window, gives 1 instead of a division by zero.
    view_.camera->viewportAspect = height ? static_cast<float>(width) / static_cast<float>(height) : 1;
    const Vector2i size{static_cast<int32_t>(width), static_cast<int32_t>(height)};
    if (navigator_)
        navigator_->SetViewportSize(size);
    if (controlPane_)
        PlaceControlPane();
    if (debugPane_)
        debugPane_->SetViewportSize(size);
    // The drafter comes and goes while the window lives, so it is asked for at each change of
    // size.
    if (Support::Drafter* const drafter = drafterHandler_.GetDrafter())
        drafter->SetViewportSize(size);
}

/// It leaves room for the buttons at the right, and for the hints at the top.
void SimulatorViewWindow::PlaceControlPane() {
    // At a scale of 1, a window of 1280 by 720 gives an area at (0, 80) of 1130 by 640. In one
    // only 50 high, the top stops at 50 and the height becomes 0 rather than negative.
    const Vector2i size = GetClientSize();
    const int32_t top = std::min(GetSpace()->Scale(80), size.y);
    controlPane_->SetArea(
        Support::Rectangle::FromSize({0, top}, {size.x - GetSpace()->Scale(150), size.y - top}));
}

// Changes

void SimulatorViewWindow::TriggerFired(Model::Base::DocumentTrigger& trigger, uint8_t) {
    // Marked before the refresh is posted, so that the task finds the flag set when it looks for a
    // new pivot.
    if (&trigger == selectionTrigger_.Get())
        isPivotOutdated_ = true;
    // Triggers are told apart by their address. The order counts: settings, columns and wells are
    // refreshed during a drag too, and changes of plots are sorted out before the question whether
    // there is a drag.
    if (&trigger == viewTrigger_.Get())
        PostRefresh(RefreshSettings);
    else if (&trigger == columnTrigger_.Get())
        PostRefresh(RefreshColumns);
    else if (&trigger == wellTrigger_.Get())
        PostRefresh(RefreshWells);
    else if (&trigger == plotTrigger_.Get() && view_.GetShownType() != SimulatorView::Types::Plot)
        return;
    else if (coordinator_.isManipulating && &trigger != selectionTrigger_.Get()) {
        // The rest follows at the end of the drag, for it looks at the whole project.
        if (configuration_.liveUpdateTransformations.GetValue())
            Redraw();
    } else
        PostRefresh(RefreshSelection);
}

void SimulatorViewWindow::PostRefresh(uint32_t what) {
    // The old bits tell whether a task is on its way. If so, it takes the new bit along: a change
    // of selection that fires two triggers in a row sets two bits but posts one task.
    if (postedRefresh_.fetch_or(what) != 0)
        return;
    Post([this] {
        // The bits are taken before the work begins. A change that comes during the work finds
        // zero and posts another task, so it isn't lost.
        const uint32_t due = postedRefresh_.exchange(0);
        // UpdateSettings calls UpdateSelection itself, so doing both would be double work.
        if (due & RefreshSettings)
            UpdateSettings();
        else if (due & RefreshSelection)
            UpdateSelection();
        // Following the selection stands in for the smaller update of the wells when both are due.
        if (due & RefreshColumns)
            controlPane_->FollowSelection();
        else if (due & RefreshWells)
            controlPane_->UpdateWells();
        // Apart from the two above, because neither of them stands in for it.
        if (due & RefreshControls)
            controlPane_->RefreshWells();
    });
}

// Expects navigator and control pane to exist. The selection comes last, for its tools depend on
// the edit mode and on the kind of view settled before.
void SimulatorViewWindow::UpdateSettings() {
    if (view_.IsPerspective())
        drafterHandler_.Close();
    ShowControlPaneIfLive();
    // The mode is set directly, not through SetEditMode, because UpdateSelection follows below
    // anyway.
    if (editMode_ == EditMode::Focus && !GetSettings().live)
        editMode_ = EditMode::None; // Nobody sees where the lamps point.
    const bool isPaper = view_.GetShownType() == SimulatorView::Types::Plot;
    GetSpace()->style = isPaper ? Support::GxUiStyle::CreateLight() : Support::GxUiStyle();
    navigator_->SetViewToolsVisible(view_.viewNavigator.Get());
    navigator_->selectionFaces =
        IsLive() ? Support::SelectionBox::Faces::Frames : Support::SelectionBox::Faces::Filled;
    UpdateSelection();
}

/// Whoever looks at a plan for a moment finds it as it was.
void SimulatorViewWindow::ShowControlPaneIfLive() {
    if (!IsLive()) {
        // Or-ed, not assigned: the first call for a plan finds the pane open, notes it and closes
        // it. A second call finds it closed, and a plain assignment would forget that it has to
        // come back.
        isControlPaneWaiting_ |= controlPane_->IsOpen();
        controlPane_->SetOpen(false);
    } else if (std::exchange(isControlPaneWaiting_, false)) {
        // Read before the pane opens and put back afterwards, so that opening it has no say in
        // whether the fixture area shows.
        const bool hasFixtures = controlPane_->IsFixtureAreaShown();
        controlPane_->SetOpen(true);
        controlPane_->SetFixtureAreaShown(hasFixtures);
    }
}

// The state has an empty rectangle and no scales. It serves questions about style and flags; for
// drawing and picking there is PreparePicture.
Gx::ViewState SimulatorViewWindow::GetSettings() const {
    Gx::ViewState settings(configuration_, {});
    GetViewSettings(view_, settings);
    return settings;
}

// Bounds have to match what is drawn: those of the plot on paper, those of moved parts in a live
// view, and the plain ones in the world otherwise. With the wrong mode, the selection box would
// not fit the picture.
Object::BoundsRequest SimulatorViewWindow::GetBoundsRequest(const Gx::ViewState& settings) {
    const auto mode = settings.style == Gx::RenderStyle::Plot   ? BoundsMode::Plot
                      : settings.style == Gx::RenderStyle::Live ? BoundsMode::Moved
                                                                : BoundsMode::World;
    return {.view = settings.GetPlotView(), .mode = mode, .style = settings.plotStyle};
}

Dialogs::EditedView SimulatorViewWindow::GetEditedView() const {
    const Gx::ViewState settings = GetSettings();
    // Both are needed: in a plot whose adjusting is off, edits go to the world and not to the
    // plot's own space.
    const bool isAdjustingPlot = settings.style == Gx::RenderStyle::Plot && navigator_->IsAdjustingPlots();
    return {.saved = view_,
            .request = GetBoundsRequest(settings),
            .includeHidden = settings.hiddenObjects,
            .space = isAdjustingPlot ? view_.GetPlotView() : Model::Base::PlotSpace::World};
}

// Needed where the selection stays the same but its extent doesn't, as when the mode changes to
// the mapping of pictures. Without the flag, the pivot would stay at the old place.
void SimulatorViewWindow::RestartEditing() {
    isPivotOutdated_ = true;
    UpdateSelection();
}

Extent SimulatorViewWindow::GetSelectionExtent() const {
    using Model::Operations::GetExtentOperation;
    // It visits the whole project and takes no lock itself; UpdateSelection holds the read lock
    // around it. Hidden objects count only if the view shows them, and with nothing to measure the
    // extent isn't valid.
    const Gx::ViewState state = GetSettings();
    GetExtentOperation extent(GetBoundsRequest(state),
                              GetExtentOperation::IncludeSpecialKinds |
                                  (state.hiddenObjects ? GetExtentOperation::IncludeHidden : 0u),
                              Model::Base::FilterMode::Selected);
    extent.VisitProject(GetProject());
    return extent.GetExtent();
}

void SimulatorViewWindow::RequestCommandUpdate() {
    // Commands belong to the window at the root. If that has no window object, the request is
    // dropped.
    if (Window* const main = Core::Windows::GetWindowObject(Platform::Windows::GetRoot(GetHandle())))
        main->RequestActionUpdate();
}

// Brings pivot, tools and box in line with the selection and the edit mode. It may call itself
// once, when the mode has lost what it worked on.
void SimulatorViewWindow::UpdateSelection() {
    RequestCommandUpdate();
    Redraw();
    // An edit mode shows its tools whatever the settings say. Otherwise the user must want the
    // navigator, and a selection made by the console counts only if that is configured.
    const bool isWanted =
        editMode_ != EditMode::None ||
        (view_.selectionNavigator.Get() &&
         (!GetProject().isSelectedByConsole || configuration_.navigatorOnExternalSelection.GetValue()));
    if (isPivotOutdated_)
        navigatorHandler_.HideSelectionInformation();
    Extent extent;
    Support::Navigator::SelectionTools tools;
    if (isWanted || CanEdit()) {
        // The lock covers measuring and counting, and is released before the navigator is changed.
        // An editable view is measured even when no tools are wanted, so that the pivot is right.
        const DocumentReadLock lock(&GetProject());
        extent = editMode_ == EditMode::MapMaterial ? GetPictures().GetExtent(GetEditedRegion())
                                                    : GetSelectionExtent();
        if (extent.valid)
            tools = GetSelectionTools();
    }
    // A drag of what was selected before ends here.
    if (extent.valid && isPivotOutdated_.exchange(false)) {
        // The pivot is the middle of the extent: corners (0, 0, 0) and (4, 2, 6) give (2, 1, 3).
        // The flag is cleared only with a valid extent, so an empty selection leaves it set for
        // the next one.
        navigator_->SetPivot((extent.minimum + extent.maximum) * 0.5f);
        // An offered insertion point belongs to the selection that has just got its pivot. Taking
        // the offer back at once makes the next new pivot start without one.
        hasInsertion_ = std::exchange(isInsertionPending_, false);
    }
    tools.hasInsertionPoint = hasInsertion_ && editMode_ == EditMode::None;
    if (isWanted && extent.valid)
        navigator_->SetSelection(extent, tools);
    else
        navigator_->ClearSelection();
    // The exchange leaves the mode at None before the call, so the inner call can't come here
    // again.
    if (!extent.valid && std::exchange(editMode_, EditMode::None) != EditMode::None)
        UpdateSelection(); // There is nothing left for the mode to work on.
}

Support::Navigator::SelectionTools SimulatorViewWindow::GetSelectionTools() const {
    Model::Base::Selection::ExistsVisitor selection;
    selection.VisitProject(GetProject());
    using Mask = SimulatorViewCommands::Mask;
    // The mask is asked for only where something could be done. Without one, allows() refuses each
    // command.
    const std::optional<Mask> mask =
        CanEdit() || IsLive() ? std::optional(commands_.GetMask()) : std::nullopt;
    const auto allows = [&mask](Mask::Command command) { return mask && mask->Allows(command); };
    const bool canMove = CanEdit() && allows(Mask::Transform);
    const bool hasPlanes = selection.selectedFocusPlanes > 0;
    // The special modes return their own short lists; only the ordinary mode goes on to look at
    // alignment and units. What a list doesn't name keeps its default.
    switch (editMode_) {
    case EditMode::Replace:
        return {.hasMenu = true, .hasExit = true};
    case EditMode::MapMaterial:
        return {.hasEditing = true, .hasExit = true, .canMove = true, .canRotate = true, .canScale = true};
    case EditMode::Focus:
        // Moving is for focus planes alone here: with two things selected and one of them a plane,
        // 1 is not 2, and moving stays off. Pointing stays on either way.
        return {.hasMenu = true,
                .hasControl = allows(Mask::ControlFixture),
                .hasFocusPlanes = selection.focusPlanes > 0,
                .hasExit = true,
                .canMove = canMove && hasPlanes && selection.selectedFocusPlanes == selection.selected,
                .canPoint = true};
    case EditMode::None:
        break;
    }
    const bool isAligned = view_.GetPlotView() != Model::Base::PlotSpace::World;
    const bool canRotate = CanEdit() && IsFacingPlane() && allows(Mask::Rotate);
    // A group with its members, or a lamp with its labels, is one thing.
    const bool areSeveral = selection.selected > 1 &&
                            Model::Operations::GetSelectionOperation::GetUnits(GetProject()).size() != 1;
    // Scaling asks most: moving allowed, an aligned view and more than one unit. A group selected
    // with its five members counts six objects but one unit, so it can be moved, but not scaled or
    // rotated each for itself.
    return {.hasMenu = true,
            .hasEditing = editingLevel_ != EditingLevel::Presentation,
            .hasControl = IsLive() && allows(Mask::ControlFixture),
            .hasDragOut = editingLevel_ != EditingLevel::Presentation,
            .hasInformation = true,
            .hasPlotAdjustment = CanEdit() && isAligned && view_.GetShownType() == SimulatorView::Types::Plot,
            .hasFocusPlanes = GetSettings().live && hasPlanes,
            .canMove = canMove,
            .canRotate = canRotate,
            .canRotateEach = canRotate && areSeveral,
            .canScale = canMove && isAligned && areSeveral,
            .canSnap = IsFacingPlane()};
}

void SimulatorViewWindow::SetEditMode(EditMode mode) {
    // Also to be used for the mode already set; the pivot is then found anew.
    editMode_ = mode;
    RestartEditing();
}

const Model::Base::MappingRegion* SimulatorViewWindow::GetEditedRegion() const {
    // The region is looked up by its identity at each call, so no pointer to it has to outlive a
    // change of the project.
    return GetProject().mappingRegions.Find(editedRegion_);
}

void SimulatorViewWindow::SetEditedRegion(const Model::Base::MappingRegion* region) {
    editedRegion_ = region ? region->GetIdentity() : Core::Types::Uuid();
    RestartEditing();
}

int32_t SimulatorViewWindow::OnDragHover(Core::Windows::DragAndDrop& drag, Vector2i point,
                                         uint32_t modifiers) {
    GxUiSpaceWindow::OnDragHover(drag, point, modifiers);
    // The answer to the drag comes from the drop target, after the base class has heard of it.
    return dropTarget_.Hover(drag, point, modifiers);
}

void SimulatorViewWindow::OnDrop(Core::Windows::DragAndDrop& drag, Vector2i point, uint32_t) {
    dropTarget_.Drop(drag, point);
}

void SimulatorViewWindow::OnDragLeave() {
    GxUiSpaceWindow::OnDragLeave();
    dropTarget_.Leave();
}

bool SimulatorViewWindow::PlaceItems(std::span<const Communication::Base::FixtureData> fixtures) {
    using Core::Types::Composite::Matrix4f;
    if (!CanEdit())
        return false;
    // Rotation comes first in the product and the position second, so a fixture turns about its
    // own origin: at (3, 0, 5) its origin stays there whatever the rotation. A missing rotation
    // counts as zero. With no fixtures at all the answer is still true, for it only tells that
    // editing is allowed.
    Support::ConsolePatch::Create(GetProject(), fixtures, [](const auto& data, int32_t) {
        return Matrix4f::CreateFromEulerAngles(data.rotation.value_or(Core::Types::Composite::Vector3f())) *
               Matrix4f::CreateTranslation(data.position);
    });
    return true;
}

// Has to be paired with EndInteraction. The flag is in the coordinator, so other windows that
// share it hold back their refreshes too, and notices of geometry wait until the end.
void SimulatorViewWindow::BeginInteraction() {
    coordinator_.isManipulating = true;
    GetProject().SetGeometryNoticeDeferred(true);
}

void SimulatorViewWindow::EndInteraction() {
    // Cleared first, so that what the handlers and the deferred notices set off gets a full
    // refresh and isn't taken for part of the drag. The notices are let go last.
    coordinator_.isManipulating = false;
    for (Support::ProjectCoordinatorHandler* const handler : coordinator_.handlers)
        handler->SelectionChanged();
    GetProject().SetGeometryNoticeDeferred(false);
}

void SimulatorViewWindow::OnKey(Event& event, uint32_t keyCode, bool pressed, uint32_t modifiers) {
    GxUiSpaceWindow::OnKey(event, keyCode, pressed, modifiers);
    // Only a plain Escape, on its way down and not used by the base class, ends a mode. Without a
    // mode the event stays unhandled, so others can have it.
    if (event.handled || keyCode != Core::Windows::KeyCode::Escape || !pressed || modifiers != 0 ||
        editMode_ == EditMode::None)
        return;
    SetEditMode(EditMode::None);
    event.handled = true;
}

void SimulatorViewWindow::UpdateUserActions(Event& event, Window& menuWindow) {
    GxUiSpaceWindow::UpdateUserActions(event, menuWindow);
    commands_.UpdateStates();
}

void SimulatorViewWindow::KeepPlane() {
    // Axis 2 of the camera is its line of sight, and so the normal of the plane that it faces.
    planeNormal_ = view_.camera->GetTransformation().GetAxis(2);
}

bool SimulatorViewWindow::IsOnKeptPlane() const {
    // One degree is allowed: a view turned by half a degree is still on the plane, one turned by
    // two is not. Seen from behind, the angle is 180 degrees and the answer is no.
    return planeNormal_ && planeNormal_->AngleTo(view_.camera->GetTransformation().GetAxis(2)) <= Degree;
}

bool SimulatorViewWindow::IsFacingPlane() const {
    // An aligned view faces its plane without one being kept.
    return IsOnKeptPlane() || view_.GetPlotView() != Model::Base::PlotSpace::World;
}

void SimulatorViewWindow::HandleSnapshotRestarted(bool isLooped) {
    // A loop that starts again keeps the exposure. Otherwise only a flag is set here, and Render
    // acts on it under the frame lock.
    if (!isLooped)
        isExposureOutdated_ = true;
}

/// The project's renderer goes, too. Changes of the document, of which it hears, have to wait meanwhile.
void SimulatorViewWindow::HandleDrawingsLost() {
    const DocumentReadLock lock(&GetProject());
    // Copied, because the viewport that owns it goes in the next step.
    const Gx::QualityGovernor governor = viewport_->GetGovernor();
    viewport_ = nullptr; // First: it refers to the other.
    GetProject().ReleaseExtensions(Model::Base::DocumentNodeExtension::Kind::ProjectRenderer);
    viewport_ = std::make_unique<Gx::ViewportRenderer>(GetProject(), GetResources());
    viewport_->GetGovernor() = governor; // Pictures are as fine as before.
    RenewPrimitives();
}

void SimulatorViewWindow::SetRenderingSuspended(bool isSuspended) {
    isSuspended_ = isSuspended;
    // On suspending this has no effect in Render, which returns at once; it matters when drawing
    // goes on again.
    Redraw(); // What has changed meanwhile.
}

void SimulatorViewWindow::OnPaint(Event& event, Core::Windows::PaintContext& context) {
    GxUiSpaceWindow::OnPaint(event, context);
    // ShowTitle returns this, so its caller learns whether the window has been painted yet.
    isOnScreen_ = true;
}

// Frames

bool SimulatorViewWindow::ShowTitle() {
    const Vector2i size = GetClientSize();
    // A window without an area has no picture to draw into, so there is nothing to show.
    if (size.x == 0 || size.y == 0)
        return false;
    const Core::CriticalSectionGuard guard(GetResources().frameLock);
    const Gx::ViewState state = PreparePicture().state;
    Support::ProjectInformation::Draw(GetProject(), GetResources(), GetPrimitives(), state);
    // Paper is white, other views are black. The pass clears to this and then draws just the
    // project information, without the viewport and its scene.
    const float paper = state.style == Gx::RenderStyle::Plot ? 1 : 0;
    Gx::RenderPassDescriptor pass;
    pass.colors[0].texture = GetColorTarget();
    pass.colors[0].clearColor = {paper, paper, paper, 1};
    Gx::CommandBuffer& buffer = GetResources().GetRenderer().AcquireCommandBuffer();
    {
        Gx::RenderCommandEncoder encoder(buffer, pass);
        RenderPrimitives(encoder);
    }
    buffer.SetPresentTarget(GetSurface());
    buffer.Commit();
    return isOnScreen_;
}

bool SimulatorViewWindow::IsAlwaysDrawn() const {
    // Fixture information keeps a view drawn unless it is a plot; a live view is drawn with or
    // without it.
    const SimulatorView::Types type = view_.GetShownType();
    return type == SimulatorView::Types::Live ||
           (view_.fixtureInformation.Get() && type != SimulatorView::Types::Plot);
}

SimulatorViewWindow::Picture SimulatorViewWindow::PreparePicture() const {
    const Vector2i size = GetClientSize();
    Picture picture{Gx::ViewState(configuration_, {0, 0, size.x, size.y}), {}};
    Gx::ViewState& state = picture.state;
    state.lineScale = static_cast<float>(GetDpi()) / 96;
    state.overlayScale = std::max(state.lineScale, Gx::GetOverlayScale(size.y));
    // Callers hold the frame lock already. Taking the two in the other order elsewhere could make
    // two threads wait for each other.
    const DocumentReadLock lock(&GetProject());
    GetViewSettings(view_, state);
    state.options = Gx::GetRenderOptions(*GetProject().renderingSettings.Get());
    // After GetViewSettings, which says whether the grid is wanted. It is drawn only where the
    // view faces a plane.
    state.grid = state.grid && IsFacingPlane();
    state.focusPlanes = navigator_->GetFocusPlaneDisplay();
    state.selection = editMode_ != EditMode::Focus; // Light is what counts there.
    // A drag within the view goes before a selection that is being dropped. Either way the
    // document stays as it is, and only the picture shows the shifted place.
    if (const auto* const correction = navigator_->GetSnapCorrection()) {
        state.dragSelected = true;
        state.dragTransformation = *correction;
        state.dragInPlotPass = !navigator_->IsAdjustingPlots();
    } else if (const DroppedSelection* const dropped = dropTarget_.GetSelection()) {
        state.dragMarked = state.dragInPlotPass = true;
        state.dragTransformation = dropped->GetSnap().correction;
    }
    picture.camera = Gx::GetCameraViewParameters(*view_.camera.Get());
    return picture;
}

void SimulatorViewWindow::Render(bool) {
    // Tested before the lock is taken, so a suspended window doesn't hold up others.
    if (isSuspended_)
        return;
    const Core::CriticalSectionGuard guard(GetResources().frameLock);
    if (isExposureOutdated_.exchange(false))
        viewport_->ForgetExposure();
    controlPane_->FollowLevels();
    if (debugPane_->IsVisible())
        debugPane_->UpdateControls();
    // Once the view has turned away, the plane is forgotten, and turning back doesn't restore it.
    // It comes before PreparePicture because the grid depends on it.
    if (!IsOnKeptPlane())
        planeNormal_.reset();
    auto [state, camera] = PreparePicture();
    viewport_->Render(GetColorTarget(), state, camera, [&](Gx::RenderCommandEncoder& encoder) {
        // An open pane takes the place of the project information, so the caption is then empty
        // and the pane's bounds are reserved instead.
        const bool isPaneOpen = controlPane_->IsOpen();
        navigator_->SetCaption(isPaneOpen ? Support::Rectangle()
                                          : Support::ProjectInformation::Draw(GetProject(), GetResources(),
                                                                              GetPrimitives(), state));
        if (editMode_ == EditMode::MapMaterial)
            DrawPictureMarks(state);
        navigator_->SetReserve(isPaneOpen ? controlPane_->GetBounds() : Support::Rectangle());
        navigator_->isSelectionFlat =
            CanEdit() ? IsFacingPlane() : view_.GetPlotView() != Model::Base::PlotSpace::World;
        const DroppedSelection* const dropped = dropTarget_.GetSelection();
        // Set anew in each frame, and cleared when nothing is being dropped, so the navigator
        // doesn't keep a pointer to a snap that is gone.
        navigator_->droppedSnap = dropped ? &dropped->GetSnap() : nullptr;
        // Follows the settings above and precedes the drawing of the widgets, so that they lie
        // where this very frame has the objects.
        navigator_->UpdateFromView({state.view, state.projection, state.eye, GetClientSize()});
        RenderWidgets(encoder);
    });
    Gx::CommandBuffer& buffer = GetResources().GetRenderer().AcquireCommandBuffer();
    buffer.SetPresentTarget(GetSurface(), IsLive() && hasPicture_); // Everybody waits for the first one.
    buffer.Commit();
    // hasDrawn_ is for this frame and cleared in EndRealTimeFrame; hasPicture_ stays, as the sign
    // that there has been a first picture.
    hasDrawn_ = hasPicture_ = true;
}

/// Where pictures lie on the selected surfaces: an outline with its diagonals.
void SimulatorViewWindow::DrawPictureMarks(const Gx::ViewState& state) {
    // Twelve points make six lines, two points each: the four sides of the unit square and its two
    // diagonals. The transform of each place stretches them over the surface.
    constexpr Vector3f Lines[] = {{0, 0, 0}, {1, 0, 0}, {1, 0, 0}, {1, 1, 0}, {1, 1, 0}, {0, 1, 0},
                                  {0, 1, 0}, {0, 0, 0}, {0, 0, 0}, {1, 1, 0}, {1, 0, 0}, {0, 1, 0}};
    Support::DrawingState drawing;
    drawing.projection = state.view * state.projection;
    drawing.depthWrite = false;
    drawing.color = MakeOpaque(configuration_.navigatorColor.GetValue());
    // One above what has been added so far, so the marks lie over it.
    drawing.layer = GetPrimitives().GetHighestLayer() + 1;
    for (const Core::Types::Composite::Matrix4f& place : GetPictures().GetPicturePlaces(GetEditedRegion())) {
        drawing.transform = place;
        GetPrimitives().AddLines(drawing, Lines);
    }
}

/// The next frame shows the picture of this one. When there is none, somebody else has to.
void SimulatorViewWindow::EndRealTimeFrame() {
    if (!std::exchange(hasDrawn_, false))
        GetResources().GetRenderer().ShowWaitingPictures();
}

// Places

SimulatorViewWindow::Picks SimulatorViewWindow::PickObjects(Vector2i from, Vector2i to, bool withLocked) {
    const Core::CriticalSectionGuard guard(GetResources().frameLock);
    auto [state, camera] = PreparePicture();
    // In inspection, locked objects can be picked without being asked for, as looking at them
    // changes nothing.
    state.pickLocked = withLocked || editingLevel_ == EditingLevel::Inspection;
    state.hideMarked = dropTarget_.GetSelection() != nullptr; // It hangs under the pointer.
    Picks picks;
    // A click has the same point twice and asks for what lies there; two different points span a
    // rectangle.
    picks.result = from == to ? viewport_->PickObjectIds(state, camera, from)
                              : viewport_->PickObjectIdsInRectangle(state, camera, from, to);
    // The matrices of this very pick, so that the caller can relate the hits to the picture even
    // if the camera has moved since.
    picks.toPicture = state.view * state.projection;
    return picks;
}

std::optional<SimulatorViewWindow::Vector3f> SimulatorViewWindow::PickWorldPosition(Vector2i point) {
    const Vector2i size = GetClientSize();
    // The far edges are outside: in a width of 800, x runs from 0 to 799.
    if (point.x < 0 || point.y < 0 || point.x >= size.x || point.y >= size.y)
        return std::nullopt;
    const Core::CriticalSectionGuard guard(GetResources().frameLock);
    auto [state, camera] = PreparePicture();
    if (editMode_ == EditMode::Focus && state.focusPlanes != Gx::FocusPlaneDisplay::Off)
        state.focusPlanes = Gx::FocusPlaneDisplay::Solid; // However they look, light falls on them.
    return viewport_->PickWorldPosition(state, camera, point);
}

SimulatorViewWindow::Vector3f SimulatorViewWindow::GetPlaceAt(Vector2i point, const Vector3f& inPlane) const {
    // The ray through the pixel is cut with a plane through inPlane, so that point sets the depth
    // of the result.
    const Vector2i size = GetClientSize();
    return view_.IntersectViewRay(static_cast<float>(point.x), static_cast<float>(point.y),
                                  {static_cast<float>(size.x), static_cast<float>(size.y)}, inPlane);
}

SimulatorViewWindow::Vector3f SimulatorViewWindow::GetDropPoint(Vector2i point) const {
    using Model::Operations::Axis;
    Vector3f place = GetPlaceAt(point, view_.camera->GetFocusPoint());
    const Vector3f& insertion = GetProject().insertionPointOffset.Get();
    // In an aligned view, the pointer says nothing about depth, so that coordinate comes from the
    // insertion point: looking along Z, (3, 4, 11) with an insertion Z of 2 becomes (3, 4, 2).
    // Other views have no such axis and keep the depth of the focus point.
    const auto depth = Model::Operations::ViewAxes::FindDepth(view_.GetPlotView());
    if (depth == Axis::X)
        place.x = insertion.x;
    else if (depth == Axis::Y)
        place.y = insertion.y;
    else if (depth == Axis::Z)
        place.z = insertion.z;
    return place;
}

void SimulatorViewWindow::OfferInsertionPoint() {
    // Only an offer: UpdateSelection takes it up with the next new pivot. A view that isn't
    // aligned withdraws an earlier one.
    isInsertionPending_ = view_.GetPlotView() != Model::Base::PlotSpace::World;
}

float SimulatorViewWindow::GetPixelSize() const {
    const Camera& camera = *view_.camera.Get();
    // Degrees to radians would be pi / 180; 360 halves the angle as well. With 90 degrees the
    // tangent is 1, so at a focal distance of 10 and a height of 1000 a pixel is 0.02 wide. This
    // holds at the focal distance; nearer things cover more pixels.
    const float halfAngle = camera.verticalFieldOfView.Get() * std::numbers::pi_v<float> / 360;
    return 2 * camera.focalDistance * std::tan(halfAngle) /
           static_cast<float>(std::max(GetClientSize().y, 1));
}

/// An aligned view may be turned by half a degree. What is moved in it stays on its level all the same.
SimulatorViewWindow::Vector3f SimulatorViewWindow::ScreenDeltaToWorld(Vector2i way) const {
    const auto axes = Model::Operations::ViewAxes::Find(view_.GetPlotView());
    const Vector3f right = axes ? axes->GetRight() : view_.camera->GetTransformation().GetAxis(0);
    const Vector3f up = axes ? axes->GetUp() : view_.camera->GetTransformation().GetAxis(1);
    // Up is subtracted because y grows downwards on the screen. With pixels of 0.02, a way of (10,
    // -5) is 0.2 to the right and 0.1 up.
    return (right * static_cast<float>(way.x) - up * static_cast<float>(way.y)) * GetPixelSize();
}

} // namespace UI::Windows
