/*
 * Carries out on the window what the navigator reports. Navigating and zooming change the view's
 * camera step by step between a begin and an end call, and each step asks for a redraw. Selecting
 * and pointing first pick what lies under the pointer, then pass it to the selection or to the
 * focus operation. Most buttons bring the command states up to date and open a popup menu through
 * RunMenu, which also dispatches the chosen action. Between calls, the handler itself keeps just
 * the selection level before the last click and the open information window.
 */
#include "UI/Windows/SimulatorViewNavigatorHandler.h"

#include "Application/Options/Configuration.h"
#include "Core/Types/Composite/Angles.h"
#include "Model/Base/Cameras/CameraPose.h"
#include "Model/Base/Document/DocumentReadLock.h"
#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Resources/MappingRegion.h"
#include "Model/Base/Universes/DmxUniverseFeedbackBuffer.h"
#include "Model/Operations/Selection/GetSelectionInformationOperation.h"
#include "Model/Operations/Selection/SelectionOperationMask.h"
#include "UI/Dialogs/InsertionPointDialog.h"
#include "UI/Support/Commands/MainMenu.h"
#include "UI/Support/View/SelectablesDragAndDrop.h"
#include "UI/Support/Widgets/GxUiButton.h"
#include "UI/Windows/InformationWindow.h"
#include "UI/Windows/SimulatorViewWindow.h"

#include <algorithm>
#include <cmath>

namespace UI::Windows {

using Core::Types::Composite::Degree;
using Core::Types::Composite::Vector2f;
using Model::Base::Camera;
using Model::Operations::FocusOperation;

// Camera

void SimulatorViewNavigatorHandler::BeginNavigation() {
    // Has to be matched by EndNavigation, which ends the interaction again. Zooming uses a pair of
    // its own in the same way.
    window_.BeginInteraction();
}

// The way is the distance in pixels of this one step. Panning turns it into a length by the pixel
// size, the other two into angles: 90 pixels sideways orbit by 45 degrees, but look around by
// 22.5. The signs for looking around are the reverse of those for orbiting.
void SimulatorViewNavigatorHandler::Navigate(NavigationType type, Vector2i way) {
    const Vector2f pixels{static_cast<float>(way.x), static_cast<float>(way.y)};
    const float scale = window_.GetPixelSize();
    Camera& camera = *window_.GetView().camera.Get();
    // Another view may have been recalled since the last step.
    Model::Base::CameraPose pose{camera.GetTransformation(), camera.focalDistance};
    switch (type) {
    case NavigationType::FreeFlight:
        pose.Pan({-pixels.x * scale, pixels.y * scale});
        break;
    case NavigationType::Orbit:
        pose.Orbit(-pixels.x * Degree / 2, pixels.y * Degree / 2);
        // Without perspective the pose is straightened after each orbit step; in perspective it
        // stays as the orbit leaves it.
        if (!window_.GetView().IsPerspective())
            pose.Straighten();
        break;
    case NavigationType::LookAround:
        pose.Tilt(pixels.x * Degree / 4, -pixels.y * Degree / 4);
        break;
    }
    // Only the transformation goes back to the camera. The focal distance was merely an input for
    // the pose.
    camera.SetTransformation(pose.transformation, false);
    window_.Redraw();
}

void SimulatorViewNavigatorHandler::EndNavigation() {
    window_.EndInteraction();
}

void SimulatorViewNavigatorHandler::BeginZoom() {
    window_.BeginInteraction();
}

void SimulatorViewNavigatorHandler::ZoomAt(NavigationType type, Vector2i point, int32_t amount) {
    // Looking around zooms by the field of view and does not move the camera, so there is no point
    // to move towards. It takes the plain zoom, as does everything while zoomToCursor is off.
    if (type == NavigationType::LookAround || !window_.GetConfiguration().zoomToCursor.GetValue()) {
        Zoom(type, amount);
        return;
    }
    const Vector2i size = window_.GetClientSize();
    // Measured from the middle of the window: in one of 800 by 600, the point (500, 200) gives
    // (100, -100).
    const Vector2i fromCentre{point.x - size.x / 2, point.y - size.y / 2};
    // The amount keeps its sign here, whereas Zoom negates it for moving and dollying. Whoever
    // reverses the direction has to do so in both places.
    window_.GetView().camera->MoveTowards(static_cast<float>(amount) * window_.GetPixelSize(),
                                          window_.ScreenDeltaToWorld(fromCentre));
    window_.Redraw();
}

void SimulatorViewNavigatorHandler::Zoom(NavigationType type, int32_t amount) {
    Camera& camera = *window_.GetView().camera.Get();
    const auto pixels = static_cast<float>(amount);
    switch (type) {
    case NavigationType::FreeFlight:
        camera.MoveAlongAxis(-pixels * window_.GetPixelSize());
        break;
    case NavigationType::Orbit:
        camera.Dolly(-pixels * window_.GetPixelSize());
        break;
    case NavigationType::LookAround: {
        const float angle = camera.verticalFieldOfView.Get();
        // The step shrinks with the angle, so that zooming stays fine when the view is narrow. Ten
        // pixels take about 0.58 degrees off an angle of 60, but only about 0.09 off an angle of
        // 10.
        const float narrower = angle - std::tan(angle * Degree / 2) * pixels * 0.1f;
        // The lower limit keeps the angle above 0, where the tangent and with it every further
        // step would be 0 and the view could not widen again. The upper one stays well below 180,
        // where the tangent of the half angle has no bound.
        camera.verticalFieldOfView.Set(std::clamp(narrower, 0.1f, 120.0f), false);
        break;
    }
    }
    window_.Redraw();
}

void SimulatorViewNavigatorHandler::EndZoom() {
    window_.EndInteraction();
}

// Selection

bool SimulatorViewNavigatorHandler::SelectInRectangle(Vector2i from, Vector2i to, SelectionMode mode,
                                                      SelectionShape shape, bool withLocked) {
    // The result says whether something was hit, not whether the selection has changed.
    const SimulatorViewWindow::Picks picks = window_.PickObjects(from, to, withLocked);
    std::vector<Model::Base::Object*> hits;
    for (const Support::PickResult::Item& item : picks.result.items)
        hits.push_back(item.object);
    // The first click of a double click selects the outermost group again.
    const uint32_t deeper = levelBeforeClick_ + 1;
    const bool isClick = mode == SelectionMode::Replace && hits.size() == 1;
    // Has to be read before SelectHits changes the selection, and after deeper was taken from the
    // old value. If the object is selected at level 1, this click stores 1 and the next one passes
    // 2 as deeper. Anything but a replacing click on a single object sets it back to 0.
    levelBeforeClick_ = isClick ? Model::Base::Selection::GetSelectedLevel(*hits[0]) : 0;
    SelectHits(window_.GetProject(), hits, mode, shape, picks.toPicture, deeper);
    return !hits.empty();
}

// Pointing

FocusOperation::Lamps SimulatorViewNavigatorHandler::GetPointedLamps() const {
    // BeginPoint and Point both ask here, so what is checked beforehand matches what is then
    // turned.
    return window_.GetEditingLevel() == SimulatorViewWindow::EditingLevel::Everything
               ? FocusOperation::Lamps::All
               : FocusOperation::Lamps::Moving;
}

bool SimulatorViewNavigatorHandler::BeginPoint() {
    if (!window_.GetView().IsSolid())
        return false;
    using Mask = Model::Operations::SelectionOperationMask;
    // Held until the method returns, as the mask is worked out from the project and must not see
    // it change meanwhile.
    const Model::Base::DocumentReadLock lock(&window_.GetProject());
    const Mask mask(window_.GetProject(), {});
    // Moving lamps are enough at any editing level. Fixed ones count only where everything may be
    // edited.
    return mask.Allows(Mask::FocusMoving) ||
           (GetPointedLamps() == FocusOperation::Lamps::All && mask.Allows(Mask::FocusFixed));
}

bool SimulatorViewNavigatorHandler::BeginPointAt(Vector2i point) {
    using Model::Base::Fixture;
    using Model::Base::Object;
    // A lighting fixture or a focus plane under the pointer is there to be picked itself, so
    // pointing must not begin on it. The kind is compared before the cast, which is valid for
    // fixtures only.
    const auto isChosen = [](const Support::PickResult::Item& item) {
        const Object& object = *item.object;
        return object.GetKind() == Object::Kind::FocusPlane ||
               (object.GetKind() == Object::Kind::Fixture &&
                static_cast<const Fixture&>(object).GetFixtureKind() == Fixture::FixtureKind::Lighting);
    };
    // The cheaper question comes first: if pointing is not possible at all, nothing is picked. The
    // pick uses one point as both corners of its rectangle.
    return BeginPoint() &&
           std::ranges::none_of(window_.PickObjects(point, point, false).result.items, isChosen);
}

void SimulatorViewNavigatorHandler::Point(Vector2i point) {
    // With nothing under the pointer there is no target, and the step is dropped without aiming
    // anywhere.
    const std::optional<SimulatorViewWindow::Vector3f> target = window_.PickWorldPosition(point);
    if (!target)
        return;
    // One buffer for this step: the operation receives it first, and then the coordinator delivers
    // it.
    Model::Base::DmxUniverseFeedbackBuffer levels;
    FocusOperation::Run(window_.GetProject(), GetPointedLamps(), *target, levels);
    window_.GetCoordinator().DeliverAim(levels);
}

void SimulatorViewNavigatorHandler::Invalidate() {
    window_.Redraw();
}

// What opens beside a button

void SimulatorViewNavigatorHandler::ToggleControlPane() {
    Support::ControlPane::PaneWindow& pane = window_.GetControlPane();
    pane.SetOpen(!pane.IsOpen());
    window_.Redraw();
}

void SimulatorViewNavigatorHandler::ShowSelectionInformation(Support::GxUiButton& button) {
    // The left edge comes from the button's parent, the lower one from the button itself. The
    // handle of the window is kept so that HideSelectionInformation can destroy it.
    const int32_t left = button.GetParent()->GetScreenRect().left;
    const int32_t bottom = button.GetScreenRect().bottom + 1;
    const auto information = Model::Operations::GetSelectionInformationOperation::Run(window_.GetProject());
    selectionInformation_ =
        InformationWindow::Open(window_, information.ToText(), window_.ToScreen({left, bottom}));
}

void SimulatorViewNavigatorHandler::ChangeSelection(Support::GxUiButton& button) {
    using Support::MainMenu;
    window_.GetCommands().UpdateStates(); // Without a menu bar, nobody has asked for them.
    Core::Windows::Menu menu;
    MainMenu::AddSelectionActions(menu, window_.GetActions(), MainMenu::Choice::Offered);
    RunMenu(menu, button);
}

void SimulatorViewNavigatorHandler::ModifySelection(Support::GxUiButton& button) {
    window_.GetCommands().UpdateStates();
    // While materials are mapped, the mapping menu takes the place of the object menu altogether.
    if (window_.GetEditMode() == SimulatorViewWindow::EditMode::MapMaterial) {
        ShowMappingMenu(button);
        return;
    }
    Core::Windows::Menu menu;
    Support::MainMenu::AddObjectActions(menu, window_.GetActions());
    RunMenu(menu, button);
}

void SimulatorViewNavigatorHandler::ShowMappingMenu(const Support::GxUiButton& button) {
    using Core::Windows::UserAction;
    // Owns the actions made for the regions, which must outlive the menu and the dispatch in
    // RunMenu. As each is allocated separately, the plain pointers in regions stay valid while
    // this vector grows.
    std::vector<std::unique_ptr<UserAction>> owned;
    std::vector<UserAction*> regions;
    for (const Model::Base::MappingRegion* const region : window_.GetProject().mappingRegions) {
        owned.push_back(std::make_unique<UserAction>(region->name.Get(), true));
        // Compares addresses, so with no edited region none is checked.
        owned.back()->checked = region == window_.GetEditedRegion();
        regions.push_back(owned.back().get());
    }
    Core::Windows::Menu menu;
    Support::MainMenu::AddMappingActions(menu, window_.GetActions(), regions);
    // The actions stand in the order of the project's regions, so the position found is the index
    // of the region: the third gives 2. Null or an action from the registry is not among them and
    // leaves the edited region alone.
    const auto chosen = std::ranges::find(regions, RunMenu(menu, button));
    if (chosen != regions.end())
        window_.SetEditedRegion(
            window_.GetProject().mappingRegions.At(static_cast<uint32_t>(chosen - regions.begin())));
}

void SimulatorViewNavigatorHandler::LeaveEditMode() {
    window_.SetEditMode(SimulatorViewWindow::EditMode::None);
}

void SimulatorViewNavigatorHandler::SetInsertionPoint(Support::GxUiButton&) {
    Dialogs::InsertionPointDialog::Run(window_, window_.GetView());
}

void SimulatorViewNavigatorHandler::BeginSelectionDrag() {
    // A drag that is already under way is kept instead of starting a second one.
    if (!window_.IsDragging())
        window_.StartDrag(std::make_unique<Support::SelectablesDragAndDrop>(window_.GetProject(), 0, false));
}

void SimulatorViewNavigatorHandler::HandlePlotAdjustmentChanged() {
    window_.RestartEditing();
}

void SimulatorViewNavigatorHandler::ShowViewOptions(Support::GxUiButton& button) {
    window_.GetCommands().UpdateStates();
    Core::Windows::Menu menu;
    Support::MainMenu::AddViewActions(menu, window_.GetActions(), false);
    RunMenu(menu, button);
}

// The action is dispatched before this returns, so a caller that looks at the result acts after
// it. Actions that the caller made for the menu have to stay alive until then. If nothing is
// chosen, nothing is dispatched and the result is null.
Core::Windows::UserAction* SimulatorViewNavigatorHandler::RunMenu(Core::Windows::Menu& menu,
                                                                  const Support::GxUiButton& button) {
    const auto place = button.GetScreenRect();
    const Core::Windows::WindowHandle view = window_;
    Core::Windows::UserAction* const action = menu.TrackPopup(view, view.ToScreen({place.left, place.top}));
    if (action)
        Core::Windows::DispatchUserAction(view, *action);
    return action;
}

} // namespace UI::Windows
