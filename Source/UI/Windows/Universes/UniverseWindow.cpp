/*
 * Shows one universe in a window that follows the model. Open creates the window, enters it in the
 * registry and among the coordinator's handlers, and then gives it its options and its place.
 * Changes to the universe fire the trigger, which posts a call to FollowUniverse; that sets the
 * title or destroys the window. OnDestroy stores the place and takes the window out of the
 * coordinator's handlers.
 */
#include "UI/Windows/Universes/UniverseWindow.h"

#include "Core/Phrases.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Project/Project.h"
#include "UI/Windows/Universes/UniverseViewSettingsWindow.h"

namespace UI::Windows {

using Core::Windows::WindowFlags;
using Core::Windows::WindowPlacementState;
using Core::Windows::Controls::ScrollWindow;

namespace {

constexpr char32_t PlacementName[] = U"UniverseWindow";
constexpr uint32_t WatchedIds[] = {Model::Base::DmxUniverse::NameId,
                                   Model::Base::DocumentNode::AttachmentChanged};

} // namespace

void UniverseWindow::Open(const WindowHandle& owner, const Surroundings& surroundings, DmxUniverse& universe,
                          UniverseView::Mode mode, bool showsDmxValues) {
    // A window that is open already keeps its own mode and units; those given here are dropped.
    if (surroundings.registry.BringToTop(universe))
        return;
    auto* const window = Create(std::make_unique<UniverseWindow>(surroundings, universe), owner, U"",
                                WindowFlags::TopMost | WindowFlags::DialogKeys, Default, Default, 800, 500);
    if (!window)
        return;
    surroundings.registry.Add(universe, *window);
    surroundings.coordinator.handlers.AddUnowned(window);
    // The settings window exists by now, since OnCreate runs within Create. This sets the view as
    // well.
    window->settings_->SetSettings(mode, showsDmxValues);
    WindowPlacementState placement;
    // Without a stored place, the default position and 800 by 500 stand.
    if (surroundings.project.uiSettings.LoadWindowPlacement(PlacementName, window->identity_, placement))
        window->ApplyPlacementState(placement);
    window->Show();
}

UniverseWindow::UniverseWindow(const Surroundings& surroundings, DmxUniverse& universe)
    : surroundings_(surroundings), universe_(&universe), identity_(universe.GetIdentity()),
      trigger_(new Model::Base::DocumentNodePropertiesTrigger(this, WatchedIds)) {
    trigger_->Attach(universe);
}

bool UniverseWindow::OnCreate(Event&) {
    auto* const scrollWindow = ScrollWindow::Create(*this, Core::Windows::Orientation::Vertical, true);
    view_ = UniverseView::Create(*scrollWindow, surroundings_.resources, surroundings_.project,
                                 surroundings_.coordinator);
    if (!view_)
        return false;
    view_->SetUniverse(static_cast<DmxUniverse*>(universe_.Get()));
    layout_.AddWindow(*scrollWindow, {}, {1, 1});
    auto* const row = layout_.AddBoxLayout(Core::Windows::Orientation::Horizontal);
    row->stretch = {1, 0};
    // The spacer takes the spare width and so pushes the settings to the right.
    row->AddSpacer({}, {1, 0});
    // The view has to exist first, as the settings keep a reference to it.
    settings_ = UniverseViewSettingsWindow::Create(*this, *view_);
    row->AddWindow(*settings_, settings_->GetPreferredSize(), {0, 0});
    FollowUniverse();
    return true;
}

void UniverseWindow::OnFocusChanged(Event&) {
    // Only when the window itself has the focus; otherwise it would be taken away from a child.
    if (Platform::Windows::GetFocus() == GetHandle())
        view_->SetFocus();
}

void UniverseWindow::OnSize(Event&, uint32_t, uint32_t) {
    layout_.Place(*this, {}, GetContentSize());
}

void UniverseWindow::OnDestroy(Event&) {
    // The identity is a copy, so the place can be stored even when the universe has gone.
    surroundings_.project.uiSettings.SaveWindowPlacement(PlacementName, identity_, GetPlacementState());
    surroundings_.coordinator.handlers.Remove(this);
}

void UniverseWindow::HandleNodeClosing(const Model::Base::DocumentNode* project) {
    // The view and the surroundings refer to the project, so the window can't stay without it.
    if (project == &surroundings_.project)
        Destroy();
}

void UniverseWindow::TriggerFired(Model::Base::DocumentTrigger&, uint8_t) {
    // Windows belong to their own thread, so the title and Destroy are left to a posted call.
    Post([this] { FollowUniverse(); });
}

void UniverseWindow::FollowUniverse() {
    const auto* const universe = static_cast<DmxUniverse*>(universe_.Get());
    // The pointer may still lead to a universe that has been taken out of the project, so a check
    // for null isn't enough.
    if (!universe || !universe->IsAttached())
        return Destroy();
    SetTitle(Core::Types::Format(U"{0} - {1}", Core::GetPhrase(U"DMXUniverse", U"Universe"),
                                 universe->name.Get()));
}

} // namespace UI::Windows
