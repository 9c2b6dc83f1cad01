/*
 * Lists the project's universes in a table, with commands to add, delete and reset them, and a
 * live preview of the selected one. When the list of universes changes, Rebuild makes the rows
 * anew and restores the selection; SelectionChanged then decides which commands are enabled and
 * what the preview shows. Calls from the trigger and from the connections are posted to the pane.
 * One timer delays the refresh of external universes, the other polls the status of the links.
 * OnCreate reads the table's state and the view's options from the project, and OnDestroy writes
 * them back.
 */
#include "UI/Windows/Universes/UniversesToolPane.h"

#include "Communication/Base/CommunicationManager.h"
#include "Core/IO/MemoryStreamReader.h"
#include "Core/IO/MemoryStreamWriter.h"
#include "Core/Phrases.h"
#include "Core/Types/StringFormatter.h"
#include "Core/Windows/Controls/ListEditButtons.h"
#include "Core/Windows/Controls/Static.h"
#include "Model/Base/Document/DocumentWriteTransactionLock.h"
#include "Model/Base/Project/Project.h"
#include "UI/Dialogs/AddUniversesDialog.h"
#include "UI/Dialogs/ConnectivityStatusDialog.h"
#include "UI/Support/Tables/AlternativesUIProperty.h"
#include "UI/Support/Tables/ExternalUniverseUIProperty.h"
#include "UI/Support/Tables/PatchBaseUIProperty.h"
#include "UI/Support/Tables/StringUIProperty.h"
#include "UI/Support/Tables/TableState.h"
#include "UI/Windows/Universes/UniverseViewSettingsWindow.h"

#include <algorithm>
#include <array>

namespace UI::Windows {

using namespace Core::Windows::Controls;
using Communication::Base::Provider;
using Core::GetPhrase;
using Core::Types::String;
using Core::Windows::Orientation;
using Core::Windows::UserAction;
using Core::Windows::Vector2i;
using Core::Windows::WindowFlags;
using Core::Windows::WindowHandle;
using Model::Base::DmxUniverse;
using Model::Base::UISettings;
using Support::TableState;

namespace {

enum ButtonId : uint32_t { LinkStatusId = 101, EditId };
enum TimerId : uint32_t { UniversesTimer = 101, LinkStatusTimer };
constexpr uint32_t UniversesDelay = 250; ///< ms

constexpr char32_t TableStateName[] = U"FloatingUniversesToolPaneTableState";
/// u32 1 | u32 shows fixtures | u32 shows DMX values
constexpr char32_t ViewOptionsName[] = U"FloatingUniversesToolPaneUniverseViewOptions";

// Only the list of universes is watched, so a change within one of them doesn't rebuild the table.
constexpr uint32_t WatchedIds[] = {Model::Base::Project::UniversesId};

} // namespace

// One line of the table, with a property for each column. It may outlive its universe for a short
// time, until a posted Rebuild removes it. Its identity is a copy that stays valid meanwhile, and
// by which the table's state finds the row again after a rebuild.
class UniversesToolPane::UniverseRow : public PropertyTableRow {
public:
    UniverseRow(const WindowHandle& table, DmxUniverse& universe);

    Core::Types::Uuid GetId() const override { return identity_; }
    Core::Types::Property* GetProperty(int32_t column) const override {
        // The column is the index, so the cells must stand in the order in which AddTable sets the
        // columns.
        return cells_[static_cast<size_t>(column)];
    }

    /// Null when it has gone, and the row will go soon.
    DmxUniverse* GetUniverse() const { return static_cast<DmxUniverse*>(universe_.Get()); }

private:
    using PatchStyle = DmxUniverse::PatchStyle;
    using BlindMode = DmxUniverse::BlindLevelsMode;

    const Model::Base::DocumentNodePointer universe_;
    const Core::Types::Uuid identity_;
    Support::StringUIProperty name_;
    Support::AlternativesUIProperty<PatchStyle> patchStyle_;
    Support::PatchBaseUIProperty patchBase_;

public:
    // Public, because the pane refreshes it on a timer and resets it on command.
    Support::ExternalUniverseUIProperty externalUniverse;

private:
    Support::AlternativesUIProperty<BlindMode> blindLevels_;
    // These point into the row itself, so a row must stay at the address where it was made.
    const std::array<Support::UIProperty*, 5> cells_{&name_, &patchStyle_, &patchBase_, &externalUniverse,
                                                     &blindLevels_};
};

UniversesToolPane::UniverseRow::UniverseRow(const WindowHandle& table, DmxUniverse& universe)
    : universe_(&universe), identity_(universe.GetIdentity()),
      name_(table, GetPhrase(U"Common", U"Name"), universe.name),
      patchStyle_(table, GetPhrase(U"DMXUniverse", U"PatchStyle"), universe.patchStyle,
                  {{PatchStyle::Indexed, GetPhrase(U"DMXUniverse", U"PatchStyleIndexed")},
                   {PatchStyle::Contiguous, GetPhrase(U"DMXUniverse", U"PatchStyleContiguous")}}),
      patchBase_(table, GetPhrase(U"DMXUniverse", U"PatchBase"), universe),
      externalUniverse(table, GetPhrase(U"DMXUniverse", U"ExternalUniverse"), universe),
      blindLevels_(table, GetPhrase(U"DMXUniverse", U"BlindLevelsMode"), universe.blindLevelsMode,
                   {{BlindMode::Never, GetPhrase(U"Common", U"Never")},
                    {BlindMode::Automatic, GetPhrase(U"Common", U"Automatic")},
                    {BlindMode::Only, GetPhrase(U"Common", U"Only")}}) {
    for (Support::UIProperty* const cell : cells_)
        cell->AddHandler(*this);
}

// Creation

void UniversesToolPane::Open(const WindowHandle& mainWindow, ToolPaneSlot& slot,
                             const Surroundings& surroundings, const OptionsWindow::Subjects& options,
                             EditingLevel editingLevel) {
    const String title = GetPhrase(U"UniversesToolPane", U"Title");
    // The function captures by value and so has its own copies of the title, the surroundings and
    // the options. What those refer to must live on by itself.
    ToolPaneWindow::Open(
        mainWindow, slot, title, surroundings.coordinator, [=](const WindowHandle& parent) -> WindowHandle {
            const auto* const pane =
                Create(std::make_unique<UniversesToolPane>(mainWindow, surroundings, options, editingLevel),
                       parent, title, WindowFlags::Child | WindowFlags::Plain);
            return pane ? WindowHandle(*pane) : WindowHandle();
        });
}

// The commands to add depend on the editing level alone, so canEdit_ must be initialised before
// them. Those that need a selection start disabled and wait for SelectionChanged.
UniversesToolPane::UniversesToolPane(const WindowHandle& mainWindow, const Surroundings& surroundings,
                                     const OptionsWindow::Subjects& options, EditingLevel editingLevel)
    : mainWindow_(mainWindow), surroundings_(surroundings), options_(options),
      universesTrigger_(new Model::Base::DocumentNodePropertiesTrigger(this, WatchedIds)),
      canEdit_(editingLevel == EditingLevel::Everything), add_(GetPhrase(U"Common", U"Add"), canEdit_),
      addMultiple_(GetPhrase(U"UniversesToolPane", U"AddMultiple"), canEdit_),
      delete_(GetPhrase(U"Common", U"Delete"), false),
      resetExternalUniverse_(GetPhrase(U"UniversesToolPane", U"ResetExternalUniverse"), false),
      resetLevels_(GetPhrase(U"UniversesToolPane", U"ResetLevels"), false),
      connectivityOptions_(GetPhrase(U"UniversesToolPane", U"ConnectivityOptions"), true),
      configureMANet2_(GetPhrase(U"UniversesToolPane", U"ConfigureMANet2"), false),
      warning_(Image::LoadFromPack("Images/Warning.png")), error_(Image::LoadFromPack("Images/Error.png")) {}

bool UniversesToolPane::OnCreate(Event&) {
    layout_.margin = 0;
    // The order of these calls is the order of the parts in the layout.
    AddTable();
    AddButtons();
    if (!AddPreview())
        return false;
    // This must come after the table, the buttons and the preview, as it ends in SelectionChanged,
    // which uses all three.
    LoadPreferences();
    universesTrigger_->Attach(surroundings_.project);
    options_.manager.AddHandler(*this);
    StartTimer(UniversesTimer, UniversesDelay); // What has just come is followed from the next frame on.
    // Shown at once, since the timer's first tick comes a second later.
    ShowLinkStatus();
    StartTimer(LinkStatusTimer, 1000);
    return true;
}

void UniversesToolPane::AddLabel(const String& text) {
    const Static* const label = Static::Create(*this, text);
    layout_.AddWindow(*label, label->GetPreferredSize(), {1, 0});
}

void UniversesToolPane::AddTable() {
    AddLabel(GetPhrase(U"UniversesToolPane", U"Title"));
    table_ = PropertyTable::Create(*this, this);
    table_->SetColumns({{GetPhrase(U"Common", U"Name"), 100},
                        {GetPhrase(U"DMXUniverse", U"PatchStyle"), 80},
                        {GetPhrase(U"DMXUniverse", U"PatchBase"), 80},
                        {GetPhrase(U"DMXUniverse", U"ExternalUniverse"), 210},
                        {GetPhrase(U"DMXUniverse", U"BlindLevelsMode"), 90}},
                       true);
    layout_.AddWindow(*table_, {}, {1, 1});
    AddRows();
}

void UniversesToolPane::AddButtons() {
    auto* const row = layout_.AddBoxLayout(Orientation::Horizontal);
    row->stretch = {1, 0};
    buttons_ = ListEditButtons::Create(
        *this, GetPhrase(U"Common", U"AddWithOptions"), {&add_, &addMultiple_}, delete_,
        GetPhrase(U"Common", U"More"),
        {&resetExternalUniverse_, &resetLevels_, nullptr, &connectivityOptions_, &configureMANet2_});
    row->AddWindow(*buttons_, buttons_->GetPreferredSize(), {0, 0});
    row->AddSpacer({}, {1, 0});
    linkStatus_ = ImageBox::Create(*this, nullptr, nullptr, 0.25f);
    row->AddWindow(*linkStatus_, {16, 16}, {0, 0}, Core::Windows::LayoutLimitHeight);
    const PushButton* const links =
        PushButton::Create(*this, GetPhrase(U"UniversesToolPane", U"ConnectivityStatus"), LinkStatusId);
    row->AddWindow(*links, links->GetPreferredSize(), {0, 0});
}

bool UniversesToolPane::AddPreview() {
    AddLabel(GetPhrase(U"Common", U"Preview"));
    auto* const scrollWindow = ScrollWindow::Create(*this, Orientation::Vertical, true);
    preview_ = UniverseView::Create(*scrollWindow, surroundings_.resources, surroundings_.project,
                                    surroundings_.coordinator);
    if (!preview_)
        return false;
    layout_.AddWindow(*scrollWindow, {}, {1, 1});
    auto* const row = layout_.AddBoxLayout(Orientation::Horizontal);
    row->stretch = {1, 0};
    edit_ = PushButton::Create(*this, GetPhrase(U"Common", U"Edit"), EditId);
    row->AddWindow(*edit_, edit_->GetPreferredSize(), {0, 0});
    row->AddSpacer({}, {1, 0});
    // The settings keep a reference to the preview, so it has to exist by now.
    previewSettings_ = UniverseViewSettingsWindow::Create(*this, *preview_);
    row->AddWindow(*previewSettings_, previewSettings_->GetPreferredSize(), {0, 0});
    return true;
}

void UniversesToolPane::OnFocusChanged(Event&) {
    // The focus goes on to the table only when the pane itself has it, and isn't taken from
    // another child.
    if (Platform::Windows::GetFocus() == GetHandle())
        table_->SetFocus();
}

/// Table and preview share what is left over, and both round it up: without the last line it is even.
void UniversesToolPane::OnSize(Event&, uint32_t, uint32_t) {
    const Vector2i size = GetContentSize();
    layout_.Place(*this, {}, {size.x, size.y - 1});
}

void UniversesToolPane::OnDestroy(Event&) {
    // The manager knows the pane by reference and must forget it before it goes.
    options_.manager.RemoveHandler(*this);
    if (preview_) // Else it couldn't be created.
        SavePreferences();
}

// Preferences

void UniversesToolPane::LoadPreferences() {
    const UISettings& settings = surroundings_.project.uiSettings;
    TableState state = TableState::FromTable(*table_);
    // If nothing is stored, the state just taken from the table stands, with the first row
    // selected if there is one.
    if (!state.Load(settings, TableStateName) && !rows_.empty())
        state.selectedRows.Add(rows_.front()->GetId());
    state.ApplyTo(*table_);
    // Called outright, so that commands and preview are right even if the selection is empty or
    // hasn't changed.
    SelectionChanged(*table_);

    UISettings::Bytes bytes;
    if (!settings.GetData(ViewOptionsName, bytes))
        return;
    Core::IO::MemoryStreamReader reader(bytes);
    // Data that doesn't begin with 1 is left unread, and the view keeps the options it has.
    if (reader.Read<uint32_t>() != 1)
        return;
    const bool showsFixtures = reader.Read<uint32_t>();
    const bool showsDmxValues = reader.Read<uint32_t>();
    previewSettings_->SetSettings(showsFixtures ? UniverseView::Mode::Fixtures : UniverseView::Mode::Channels,
                                  showsDmxValues);
}

void UniversesToolPane::SavePreferences() {
    UISettings& settings = surroundings_.project.uiSettings;
    TableState::FromTable(*table_).Save(settings, TableStateName);
    UISettings::Bytes bytes;
    Core::IO::MemoryStreamWriter writer(bytes);
    // LoadPreferences reads the numbers in this same order. Fixtures with percentages give 1, 1,
    // 0.
    writer.Write<uint32_t>(1);
    writer.Write<uint32_t>(preview_->GetMode() == UniverseView::Mode::Fixtures);
    writer.Write<uint32_t>(preview_->ShowsDmxValues());
    settings.SetData(ViewOptionsName, bytes);
}

// Universes

void UniversesToolPane::AddRows() {
    // Updates nest: Rebuild has already begun one of its own when it comes here.
    table_->BeginUpdate();
    // The table owns the rows. The pointers in rows_ are valid until it removes them, and follow
    // the order of the project.
    for (DmxUniverse* const universe : surroundings_.project.universes)
        rows_.push_back(table_->AddRow(std::make_unique<UniverseRow>(*table_, *universe)));
    table_->EndUpdate();
}

void UniversesToolPane::TriggerFired(Model::Base::DocumentTrigger&, uint8_t) {
    // The trigger may fire on any thread, and during a write to the project, so the table is left
    // to a posted call.
    Post([this] { Rebuild(); });
}

void UniversesToolPane::Rebuild() {
    // Taken before the rows go. It holds the selection by identity, so new rows for the same
    // universes can be selected again.
    const TableState state = TableState::FromTable(*table_);
    table_->BeginUpdate();
    // The pointers go first, since the next line destroys the rows behind them.
    rows_.clear();
    table_->RemoveAllRows();
    AddRows();
    table_->EndUpdate();
    state.ApplyTo(*table_);
    // A selected universe may have been deleted, and the preview must then let go of it.
    SelectionChanged(*table_);
}

/// The project follows them in its next frame; the table may be slower.
void UniversesToolPane::HandleUniversesChanged() {
    // Changes that come close together can share one refresh, as the rows wait for the timer.
    Post([this] { StartTimer(UniversesTimer, UniversesDelay); });
}

void UniversesToolPane::OnTimer(Event&, uint32_t id) {
    if (id == LinkStatusTimer) {
        ShowLinkStatus();
        table_->Repaint(); // Posted calls wait while a dialog is open, and desks come and go beside it.
        // The status timer keeps running. Leaving here also spares a UniversesTimer that is still
        // waiting.
        return;
    }
    // One refresh for each start; without this, it would repeat every 250 ms.
    StopTimer(UniversesTimer);
    for (UniverseRow* const row : rows_)
        row->externalUniverse.Refresh();
}

void UniversesToolPane::ShowLinkStatus() {
    const auto isAny = [this](Provider::Status status) {
        return std::ranges::any_of(options_.manager.GetProviders(), [status](const auto& provider) {
            return provider->GetStatus() == status;
        });
    };
    // The worst status wins: with one provider not initialised and another maybe blocked, the
    // error is shown. With neither, there is no image.
    linkStatus_->SetImage(isAny(Provider::Status::NotInitialized) ? error_
                          : isAny(Provider::Status::MaybeBlocked) ? warning_
                                                                  : nullptr);
}

// Commands

void UniversesToolPane::ForEachSelected(const std::function<void(UniverseRow&)>& function) {
    // The cast holds because AddRows is what fills the table, and it adds only rows of this class.
    table_->ForEachSelectedRow(
        [&function](PropertyTableRow& row) { function(static_cast<UniverseRow&>(row)); });
}

void UniversesToolPane::SelectionChanged(PropertyTable&) {
    std::vector<UniverseRow*> selected;
    ForEachSelected([&selected](UniverseRow& row) { selected.push_back(&row); });
    // Only deleting needs the right to edit here; for the resets, a selection is enough.
    delete_.SetEnabled(canEdit_ && !selected.empty());
    resetExternalUniverse_.SetEnabled(!selected.empty());
    resetLevels_.SetEnabled(!selected.empty());
    // Null if no row or several are selected, or if the universe of the only one has gone. The
    // preview is then empty, and Edit is disabled.
    DmxUniverse* const universe = selected.size() == 1 ? selected.front()->GetUniverse() : nullptr;
    edit_->Enable(universe);
    // After a Rebuild it is often the same universe, and the preview is then left as it is.
    if (universe != preview_->GetUniverse())
        preview_->SetUniverse(universe);
}

void UniversesToolPane::ContextMenu(PropertyTable&, Vector2i) {
    // The commands in this menu that work on rows need a selection, so without one it doesn't
    // open.
    if (table_->GetSelectedRow())
        buttons_->ShowMoreMenuAtCursor(*this);
}

void UniversesToolPane::OnCommand(Event&, const WindowHandle&, uint32_t, uint32_t id) {
    if (id == LinkStatusId)
        Dialogs::ConnectivityStatusDialog::Run(*this, options_.manager);
    else if (id == EditId && preview_->GetUniverse())
        UniverseWindow::Open(*this, surroundings_, *preview_->GetUniverse(), preview_->GetMode(),
                             preview_->ShowsDmxValues());
}

uint32_t UniversesToolPane::FindFreePatchBase(uint32_t first) const {
    const auto& universes = surroundings_.project.universes;
    // Counts up until no universe has the number: with 1, 2 and 4 taken, a start at 1 gives 3, and
    // one at 4 gives 5.
    while (universes.FindIf([first](const DmxUniverse& item) { return item.patchBase.Get() == first; }))
        ++first;
    return first;
}

void UniversesToolPane::AddUniverses(int32_t count, std::optional<int32_t> firstName) {
    Model::Base::Project& project = surroundings_.project;
    {
        // All new universes go into one transaction. The block ends it before Rebuild reads the
        // list.
        const Model::Base::DocumentWriteTransactionLock transaction(&project);
        uint32_t patchBase = 0;
        for (int32_t i = 0; i < count; ++i) {
            // The search goes on behind the last number given. With 1 and 3 taken, three new
            // universes get 2, 4 and 5.
            patchBase = FindFreePatchBase(patchBase + 1);
            auto universe = std::make_unique<DmxUniverse>(&project);
            // Names follow the patch bases, gaps included, unless a first name is given. From 10,
            // three universes are then named 10, 11 and 12, whatever their patch bases are.
            universe->name.Store(
                Core::Types::Format(U"{0}", firstName ? *firstName + i : static_cast<int32_t>(patchBase)));
            universe->patchBase.Store(patchBase);
            // This has to come before Append, which takes the universe over and leaves the pointer
            // null.
            Model::Base::FilterSet::AddLayerToFlaggedSets(project.filterSets, *universe);
            project.universes.Append(std::move(universe));
        }
    }
    // The trigger's own Rebuild is only posted, but the new row is needed now. When the posted one
    // runs later, it keeps the selection made here.
    Rebuild();
    // Append puts new universes at the end, so the last row is the last one added.
    table_->SelectRow(*rows_.back());
    table_->SetFocus();
}

void UniversesToolPane::DeleteSelected() {
    Model::Base::Project& project = surroundings_.project;
    const Model::Base::DocumentWriteTransactionLock transaction(&project);
    // The rows stay in the table during this loop, as the trigger only posts the Rebuild that
    // removes them.
    ForEachSelected([&project](const UniverseRow& row) {
        // A universe that has gone or is no longer attached has no index in the list. The index is
        // looked up for each one, because every removal shifts those behind it.
        if (const DmxUniverse* const universe = row.GetUniverse(); universe && universe->IsAttached())
            project.universes.RemoveAt(project.universes.IndexOf(universe));
    });
    table_->SetFocus();
}

bool UniversesToolPane::OnUserAction(UserAction& action) {
    // Actions are told apart by their address, not by their text.
    if (&action == &add_) {
        AddUniverses(1, std::nullopt);
    } else if (&action == &addMultiple_) {
        // The dialog proposes the lowest free patch base. If the user keeps it, the names follow
        // the patch bases; another number becomes the first name, and the rest count on from it.
        // The patch bases are the same either way.
        const auto number = static_cast<int32_t>(FindFreePatchBase(1));
        Dialogs::AddUniversesDialog::Request request{.firstNumber = number};
        if (Dialogs::AddUniversesDialog::Run(*this, request))
            AddUniverses(request.count,
                         request.firstNumber == number ? std::nullopt : std::optional(request.firstNumber));
    } else if (&action == &delete_) {
        DeleteSelected();
    } else if (&action == &resetExternalUniverse_) {
        // One transaction spans the change to all selected rows.
        const Model::Base::DocumentWriteTransactionLock transaction(&surroundings_.project);
        ForEachSelected([](UniverseRow& row) { row.externalUniverse.ChooseAutomatically(); });
    } else if (&action == &resetLevels_) {
        ForEachSelected([](const UniverseRow& row) {
            // The row may still be there although its universe has gone, until the posted Rebuild
            // runs.
            if (DmxUniverse* const universe = row.GetUniverse())
                universe->ResetLevels();
        });
    } else if (&action == &connectivityOptions_) {
        OptionsWindow::Run(mainWindow_, options_, OptionsWindow::Tab::Connectivity);
    } else {
        return false;
    }
    return true;
}

} // namespace UI::Windows
