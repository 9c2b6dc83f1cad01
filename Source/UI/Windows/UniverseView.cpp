/*
 * Shows a DMX universe through a page that can be taller than the window and is moved up and down
 * as the scroll window scrolls. The setters write into state_, which the page shares by reference,
 * and then either lay everything out again with Rebuild or just ask for a new frame. Rebuild
 * measures the client area, lets the page arrange itself and passes the resulting height to the
 * scroll window. Changed levels arrive through levelsTrigger_, which follows the universe in
 * state_.
 */
#include "UI/Windows/UniverseView.h"

#include "UI/Windows/UniverseViewChannels.h"

namespace UI::Windows {

using Core::Types::MakeRef;
using Core::Windows::Rectangle;
using Model::Base::DmxUniverse;
using Model::Base::DocumentNodePropertiesTrigger;
using Model::Base::DocumentTrigger;
using Model::Base::DocumentTriggerHandler;

namespace {

constexpr uint32_t OfLevels[] = {DmxUniverse::OutputMixed, DmxUniverse::OutputReceived};

} // namespace

UniverseView* UniverseView::Create(ScrollWindow& scrollWindow, Gx::RenderResources& resources,
                                   Model::Base::Project& project, Support::ProjectCoordinator& coordinator) {
    return Window::Create(std::make_unique<UniverseView>(scrollWindow, resources, project, coordinator),
                          scrollWindow, U"", Flags);
}

UniverseView::UniverseView(ScrollWindow& scrollWindow, Gx::RenderResources& resources,
                           Model::Base::Project& project, Support::ProjectCoordinator& coordinator)
    : GxUiSpaceWindow(resources, UniverseViewMetrics::BackgroundColor), scrollWindow_(scrollWindow),
      coordinator_(coordinator), state_(project),
      levelsTrigger_(MakeRef<DocumentNodePropertiesTrigger>(static_cast<DocumentTriggerHandler*>(this),
                                                            std::span(OfLevels))) {}

UniverseView::~UniverseView() = default;

bool UniverseView::OnCreate(Event& event) {
    if (!GxUiSpaceWindow::OnCreate(event))
        return false;
    // The space is asked for after the base class has succeeded. Until page_ is set, Rebuild and
    // OnScrolled return at once.
    page_ = MakeRef<ChannelsWindow>(*GetSpace(), state_);
    scrollWindow_.SetContent(this);
    return true;
}

void UniverseView::OnDestroy(Event& event) {
    scrollWindow_.SetContent(nullptr);
    // Without a page, the Rebuild at the end of SetUniverse returns early, so nothing is laid out
    // in a window that is going away.
    page_ = nullptr;
    SetUniverse(nullptr);
    GxUiSpaceWindow::OnDestroy(event);
}

// What is shown

void UniverseView::SetUniverse(DmxUniverse* universe) {
    // The trigger has to leave the old universe before the pointer is replaced, or the old one
    // could no longer be found here.
    if (DmxUniverse* const previous = GetUniverse())
        levelsTrigger_->Detach(*previous);
    state_.universe = universe;
    if (universe)
        levelsTrigger_->Attach(*universe);
    Rebuild(ScrollPosition::Reset);
}

void UniverseView::SetMode(Mode mode) {
    mode_ = mode;
    Rebuild(ScrollPosition::Reset);
}

void UniverseView::SetShowDmxValues(bool showDmxValues) {
    state_.showsDmxValues = showDmxValues;
    Redraw();
}

/// Levels change in the middle of something else, so they are read in the next frame.
void UniverseView::TriggerFired(DocumentTrigger&, uint8_t) {
    Redraw();
}

void UniverseView::Rebuild(ScrollPosition position) {
    if (!page_)
        return;
    // Arrange works with these metrics, so they come first. They follow the DPI: Scale(4) gives 4
    // pixels at 96 DPI and 6 at 144.
    state_.metrics = UniverseViewMetrics(GetDpi());
    const Core::Windows::Vector2i size = GetClientSize();
    state_.viewHeight = size.y;
    const int32_t height = page_->Arrange(size.x);
    page_->SetBounds(Rectangle::FromSize({0, -scrollWindow_.GetPosition()}, {size.x, height}));
    scrollWindow_.SetRange(height, static_cast<uint32_t>(size.y), position);
    Redraw();
}

// The scroll window

void UniverseView::OnSize(Event& event, uint32_t width, uint32_t height) {
    GxUiSpaceWindow::OnSize(event, width, height);
    Rebuild(ScrollPosition::Keep);
}

void UniverseView::OnViewResized(const Rectangle& view) {
    Move({view.left, view.top}, {view.GetWidth(), view.GetHeight()});
}

void UniverseView::OnScrolled(int32_t position) {
    if (!page_)
        return;
    page_->SetBounds(Rectangle::FromSize({0, -position}, {page_->GetWidth(), page_->GetHeight()}));
    Redraw();
}

void UniverseView::OnMouse(Event& event, MouseKind kind, Vector2i point, Vector2f wheel, uint32_t modifiers) {
    GxUiSpaceWindow::OnMouse(event, kind, point, wheel, modifiers);
    if (event.handled || kind != MouseKind::Wheel)
        return;
    event.handled = true;
    // A positive wheel.y scrolls back towards the top, hence the sign. At 96 DPI the step is 20,
    // so a wheel.y of 1 scrolls by -20.
    scrollWindow_.ScrollBy(static_cast<int32_t>(-wheel.y * static_cast<float>(state_.metrics.wheelStep)));
}

} // namespace UI::Windows
