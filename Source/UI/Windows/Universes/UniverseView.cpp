/*
 * Shows a universe on one of two pages, channels or fixtures, and lets devices be dropped on
 * channels to patch them. The pages share state_ by reference: the view fills it, and Rebuild then
 * has the page arrange itself and tells the scroll window the height. Changes come in through
 * three triggers. Levels just set a flag that the next Render looks at, while changes of patch and
 * selection are gathered into one posted refresh. During a drag, OnDragHover stores the place on
 * the channels page, and OnDrop patches to that place.
 */
#include "UI/Windows/Universes/UniverseView.h"

#include "Core/Windows/DragAndDrop.h"
#include "Model/Base/Resources/Material.h"
#include "Model/Base/Resources/TextureGenerator.h"
#include "Model/Operations/Fixtures/PatchOperation.h"
#include "UI/PromptHandlers/PatchPromptHandler.h"
#include "UI/Support/View/ItemDragAndDrop.h"
#include "UI/Support/View/SelectablesDragAndDrop.h"
#include "UI/Windows/Universes/UniverseViewChannelsWindow.h"
#include "UI/Windows/Universes/UniverseViewFixturesWindow.h"

namespace UI::Windows {

using namespace Model::Base;
using Core::Types::MakeRef;
using Core::Windows::DragAndDrop;
using Core::Windows::DropEffect;
using Core::Windows::Rectangle;
using Core::Windows::Vector2i;
using Support::ItemDragAndDrop;
using Support::SelectablesDragAndDrop;

namespace {

constexpr DocumentPropertiesTrigger::Property OfSelection[] = {{0, Selectable::SelectedId}};
constexpr uint32_t OfPatch[] = {DmxUniverse::PatchUsersChanged};
constexpr uint32_t OfLevels[] = {DmxUniverse::OutputMixed, DmxUniverse::OutputReceived};

/// What follows a universe when this is dropped there. Null: nothing in the project.
UniversePatchable* FindDraggedPatchable(const DragAndDrop& drag, const Project& project) {
    const bool isMaterial = drag.GetKind() == ItemDragAndDrop::Material;
    if (!isMaterial && drag.GetKind() != ItemDragAndDrop::Patchable)
        return nullptr;
    DocumentNode* const item = static_cast<const ItemDragAndDrop&>(drag).GetItem();
    // Items of another project are refused, as a patch can't lead from one document into another.
    if (!item || item->GetDocument() != &project)
        return nullptr;
    // A material follows a universe through its texture generator; without one, the result is null
    // and the drop is refused.
    if (isMaterial)
        return static_cast<Material*>(item)->textureGenerator.Get();
    return dynamic_cast<UniversePatchable*>(item);
}

} // namespace

UniverseView* UniverseView::Create(ScrollWindow& scrollWindow, Gx::RenderResources& resources,
                                   Project& project, Support::ProjectCoordinator& coordinator) {
    return Window::Create(std::make_unique<UniverseView>(scrollWindow, resources, project, coordinator),
                          scrollWindow, U"", Flags);
}

UniverseView::UniverseView(ScrollWindow& scrollWindow, Gx::RenderResources& resources, Project& project,
                           Support::ProjectCoordinator& coordinator)
    : GxUiSpaceWindow(resources, UniverseViewMetrics::BackgroundColor), scrollWindow_(scrollWindow),
      coordinator_(coordinator), state_(project),
      selectionTrigger_(new DocumentPropertiesTrigger(this, OfSelection)),
      patchTrigger_(new DocumentNodePropertiesTrigger(this, OfPatch)),
      levelsTrigger_(new DocumentNodePropertiesTrigger(this, OfLevels)) {}

UniverseView::~UniverseView() = default;

bool UniverseView::OnCreate(Event& event) {
    if (!GxUiSpaceWindow::OnCreate(event))
        return false;
    // The selection belongs to the project, so this trigger stays attached for the life of the
    // window. The other two change with the universe.
    selectionTrigger_->Attach(state_.project);
    coordinator_.handlers.AddUnowned(this);
    if (coordinator_.console)
        coordinator_.console->AddHandler(*this);
    // Makes the first page and lays it out, so the scroll window gets a view that is already
    // filled.
    SetMode(mode_);
    scrollWindow_.SetContent(this);
    return true;
}

void UniverseView::OnDestroy(Event& event) {
    // A page exists only after OnCreate got past the base class, so this tells whether there is
    // anything to undo. As page_ is null from here on, the Rebuild in SetUniverse does nothing.
    if (std::exchange(page_, nullptr)) {
        scrollWindow_.SetContent(nullptr);
        if (coordinator_.console)
            coordinator_.console->RemoveHandler(*this);
        coordinator_.handlers.Remove(this);
        selectionTrigger_->Detach(state_.project);
        SetUniverse(nullptr);
    }
    GxUiSpaceWindow::OnDestroy(event);
}

// What is shown

void UniverseView::SetUniverse(DmxUniverse* universe) {
    // Both triggers leave the old universe before the pointer is replaced. Otherwise, they would
    // go on firing for a universe that is no longer shown.
    if (const DmxUniverse* const previous = GetUniverse()) {
        patchTrigger_->Detach(*previous);
        levelsTrigger_->Detach(*previous);
    }
    state_.universe = universe;
    if (universe) {
        patchTrigger_->Attach(*universe);
        levelsTrigger_->Attach(*universe);
    }
    Rebuild(ScrollPosition::Reset);
}

void UniverseView::SetMode(Mode mode) {
    mode_ = mode;
    // Set before the page is made, so that the page finds the right value from its start.
    state_.areLevelsEditable = CanEditLevels();
    // Lets go of the old page first, so that the view doesn't hold two pages in one space.
    page_ = nullptr;
    if (mode == Mode::Channels)
        page_ = MakeRef<ChannelsWindow>(*GetSpace(), state_);
    else
        page_ = MakeRef<FixturesWindow>(*GetSpace(), state_);
    Rebuild(ScrollPosition::Reset);
}

void UniverseView::SetShowDmxValues(bool showDmxValues) {
    state_.showsDmxValues = showDmxValues;
    Redraw();
}

void UniverseView::Rebuild(ScrollPosition position) {
    if (!page_)
        return;
    const Vector2i size = GetClientSize();
    // Groups, metrics and view height go into the shared state before Arrange, so the page is laid
    // out with current values. Collect also counts the selected objects.
    state_.patchables.Collect(state_.project, GetUniverse());
    state_.metrics = UniverseViewMetrics(GetDpi());
    state_.viewHeight = size.y;
    const int32_t height = page_->Arrange(size.x);
    // The page is moved up by the scroll position: at 100, its top lies at -100, and the client
    // area shows what comes after the first 100 pixels.
    page_->SetBounds(Rectangle::FromSize({0, -scrollWindow_.GetPosition()}, {size.x, height}));
    scrollWindow_.SetRange(height, static_cast<uint32_t>(size.y), position);
    Redraw();
}

// Changes

/// Levels change in the middle of something else, so the next frame looks at them.
void UniverseView::TriggerFired(DocumentTrigger& trigger, uint8_t) {
    // Patch and selection take the posted way, because a new layout or count reads the project,
    // which may still be in the middle of the change.
    if (&trigger != levelsTrigger_.Get())
        return PostRefresh(&trigger == patchTrigger_.Get() ? RefreshPatch : RefreshSelection);
    // Set before Redraw, so the frame that it asks for finds the flag. Many changes between two
    // frames cost one update.
    areLevelsNew_ = true;
    Redraw();
}

void UniverseView::PostRefresh(uint32_t what) {
    // Bits that were already set mean that a callback is on its way and will see the new ones too.
    // Two selection changes and one patch change before it runs thus lead to a single refresh.
    if (postedRefresh_.fetch_or(what) != 0)
        return;
    Post([this] {
        // Taken and cleared in one step before the work, so a change that comes in meanwhile posts
        // a new callback and isn't lost.
        const uint32_t due = postedRefresh_.exchange(0);
        // Rebuild includes the count of selected objects, so a selection change that is due as
        // well needs no step of its own.
        if (due & RefreshPatch)
            Rebuild(ScrollPosition::Keep);
        else if (due & RefreshSelection)
            state_.patchables.CountSelected();
        if (due & RefreshControls) {
            // Updated before the page follows, so that its controls see whether they may be used.
            state_.areLevelsEditable = CanEditLevels();
            page_->FollowLevels();
        }
        Redraw();
    });
}

bool UniverseView::CanEditLevels() const {
    // Levels can't be edited while a snapshot is active or the console drives itself. The result
    // is kept in state_ and has to be refreshed when either changes.
    return !coordinator_.isSnapshotActive &&
           coordinator_.GetConsoleState() != Support::ConsoleFeedback::State::DrivesItself;
}

void UniverseView::Render(bool waitForScreen) {
    // Runs before the base class draws, so the frame already shows the new levels. The flag is
    // cleared first, and a change during the update leads to another one in the next frame.
    if (areLevelsNew_.exchange(false))
        page_->FollowLevels();
    GxUiSpaceWindow::Render(waitForScreen);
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
    // Scrolling moves the page and keeps its size, so nothing has to be arranged again.
    page_->SetBounds(Rectangle::FromSize({0, -position}, {page_->GetWidth(), page_->GetHeight()}));
    Redraw();
}

void UniverseView::OnMouse(Event& event, MouseKind kind, Vector2i point, Vector2f wheel, uint32_t modifiers) {
    GxUiSpaceWindow::OnMouse(event, kind, point, wheel, modifiers);
    // The page gets the first chance at the event; the view scrolls only if the wheel wasn't used
    // there.
    if (event.handled || kind != MouseKind::Wheel)
        return;
    event.handled = true;
    scrollWindow_.ScrollBy(static_cast<int32_t>(-wheel.y * static_cast<float>(state_.metrics.wheelStep)));
}

// Drops

uint32_t UniverseView::CountDraggedChannels(const DragAndDrop& drag) const {
    if (drag.GetKind() == SelectablesDragAndDrop::Kind) {
        const auto& selection = static_cast<const SelectablesDragAndDrop&>(drag);
        // A selection from another project counts as 0 channels, which OnDragHover refuses.
        // Otherwise, the operation that would do the patching tells how many channels it needs.
        return &selection.project == &state_.project
                   ? Model::Operations::PatchOperation(state_.project, selection.GetPatchables())
                         .GetRequiredChannelCount()
                   : 0;
    }
    const UniversePatchable* const patchable = FindDraggedPatchable(drag, state_.project);
    return patchable ? patchable->GetChannelCount() : 0;
}

int32_t UniverseView::OnDragHover(DragAndDrop& drag, Vector2i point, uint32_t modifiers) {
    GxUiSpaceWindow::OnDragHover(drag, point, modifiers);
    auto* const channels = dynamic_cast<ChannelsWindow*>(page_.Get());
    // Stays 0 on the fixtures page, without a universe, or when nothing in the drag can be
    // patched.
    const uint32_t count = channels && GetUniverse() ? CountDraggedChannels(drag) : 0;
    if (count == 0)
        return DropEffect::RefuseOnce;
    // Next to the channels, the drop is refused for this point, but the drag may still move on to
    // a channel.
    const std::optional<uint32_t> channel = channels->FindChannel(point);
    channels->dropPlace = channel ? ChannelsWindow::DropPlace{*channel, count} : ChannelsWindow::DropPlace();
    Redraw();
    return channel ? DropEffect::Accept : DropEffect::Refuse;
}

void UniverseView::OnDragLeave() {
    GxUiSpaceWindow::OnDragLeave();
    // Takes away the mark of the drop place, which would otherwise stay on the page after the drag
    // has left.
    if (auto* const channels = dynamic_cast<ChannelsWindow*>(page_.Get()))
        channels->dropPlace = {};
    Redraw();
}

void UniverseView::OnDrop(DragAndDrop& drag, Vector2i, uint32_t) {
    const auto* const channels = dynamic_cast<const ChannelsWindow*>(page_.Get());
    // The place comes from the last hover and not from the point of the drop, so what was marked
    // is what gets patched.
    if (!channels || channels->dropPlace.count == 0)
        return;
    const auto channel = static_cast<uint16_t>(channels->dropPlace.channel);
    if (drag.GetKind() == SelectablesDragAndDrop::Kind) {
        // The user is asked, so the drag has to end first.
        Post([this, channel, selection = static_cast<const SelectablesDragAndDrop&>(drag)] {
            // Works on its own copy of the selection, since the drag is over by then. The universe
            // is read in Patch, so it is the one shown at that time.
            Patch(selection.GetPatchables(), channel);
        });
    } else if (UniversePatchable* const patchable = FindDraggedPatchable(drag, state_.project)) {
        // A single item is patched without questions. Channel and universe change in one
        // transaction, so they belong together as one change.
        const DocumentWriteTransactionLock transaction(&state_.project);
        patchable->GetPatchProperty().channel.Set(channel, true);
        patchable->GetPatchProperty().universe.Set(GetUniverse(), true);
    }
}

void UniverseView::Patch(const std::vector<UniversePatchable*>& patchables, uint16_t channel) {
    PromptHandlers::PatchPromptHandler prompts(Platform::Windows::GetRoot(GetHandle()));
    // Asked again here, because the universe may have been taken away between the drop and this
    // call; then nothing is patched.
    if (DmxUniverse* const universe = GetUniverse())
        Model::Operations::PatchOperation(state_.project, patchables).Run(prompts, universe, channel);
}

} // namespace UI::Windows
