/*
 * Fills a table with commands and their keys, and keeps the marks and the two buttons in step with
 * it. `OnCreate` builds the rows section by section through `AddRow`, which takes only what the
 * menu bar holds. An edit in a cell, Clear and Reset all change a `KeyBindingProperty`, which
 * reports to `PropertyChanged`; there the conflicts are searched anew and the table is repainted.
 * `conflicts_` is shared by reference with the rows, so one search serves them all.
 */
#include "UI/Windows/KeyBindingsTab.h"

#include "Core/Phrases.h"
#include "Core/Types/StringFormatter.h"
#include "Core/Types/TextProperty.h"
#include "Core/Windows/Controls/PropertyTableSectionRow.h"

#include <utility>

namespace UI::Windows {

using namespace Core::Windows::Controls;
using Core::GetPhrase;
using Core::Imaging::Image;
using Core::Types::Property;
using Core::Types::String;
using Core::Windows::Orientation;

namespace {

enum ButtonId : uint32_t { ClearId = 101, ResetId };
enum Column : int32_t { CommandColumn, KeysColumn };

/// It can't be edited, but isn't grey.
class CommandProperty : public Core::Types::TextProperty {
public:
    explicit CommandProperty(String text) : TextProperty(String()), text_(std::move(text)) {}

protected:
    String GetShownText() const override { return text_; }

private:
    String text_;
};

} // namespace

class KeyBindingsTab::Row : public PropertyTableRow {
public:
    Row(const String& command, std::unique_ptr<KeyBindingProperty> binding)
        : keys(std::move(binding)), command_(std::make_unique<CommandProperty>(command)) {
        // `binding` is empty by now, so the call goes through the member. `AddRow` has already
        // added the tab as a handler, so the row is the second one.
        keys->AddHandler(*this);
    }

    Property* GetProperty(int32_t column) const override {
        return column == KeysColumn ? static_cast<Property*>(keys.get()) : command_.get();
    }

    const std::unique_ptr<KeyBindingProperty> keys;

private:
    const std::unique_ptr<CommandProperty> command_;
};

bool KeyBindingsTab::OnCreate(Event&) {
    // Without the image `mark` stays null. Conflicts are still found then, but `DrawMark` draws
    // nothing.
    if (const auto mark = Image::LoadFromPack("Images/Error.png"))
        conflicts_.mark = Core::Imaging::ScaledImageSet::Create(mark);
    table_ = PropertyTable::Create(*this, this);
    // The order here has to match `Column`.
    table_->SetColumns(
        {{GetPhrase(U"OptionsWindow", U"Command"), 300}, {GetPhrase(U"OptionsWindow", U"Binding"), 130}},
        false);
    table_->SetEditColumn(KeysColumn);
    layout_.AddWindow(*table_, {}, {1, 1});
    table_->BeginUpdate();
    AddFileAndEditRows();
    AddOtherRows();
    // This has to wait until all rows are in, since the search covers what `listed_` holds.
    FindConflicts();
    table_->EndUpdate();

    auto* const buttons = layout_.AddBoxLayout(Orientation::Horizontal);
    buttons->stretch = {1, 0};
    clear_ = PushButton::Create(*this, GetPhrase(U"OptionsWindow", U"Clear"), ClearId);
    reset_ = PushButton::Create(*this, GetPhrase(U"OptionsWindow", U"Reset"), ResetId);
    buttons->AddButtonPair(*clear_, *reset_);
    // Both buttons are needed here and in `SelectionChanged`, so no row may be selected before
    // they exist.
    UpdateButtons();
    return true;
}

void KeyBindingsTab::OnSize(Event&, uint32_t, uint32_t) {
    layout_.Place(*this, {}, GetContentSize());
}

void KeyBindingsTab::OnFocusChanged(Event&) {
    // Passed on only if the tab itself has the focus. When a button gets it, it has to stay there.
    if (Platform::Windows::GetFocus() == GetHandle())
        table_->SetFocus();
}

// Rows

void KeyBindingsTab::AddFileAndEditRows() {
    Support::UserActionRegistry& a = actions_;
    AddSection(GetPhrase(U"Menus", U"File"));
    Add({&a.newProject, &a.openProject, &a.clearRecentProjectsMenu, &a.saveProject, &a.saveProjectAs,
         &a.importModel, &a.importFixtureData, &a.importProjectContent, &a.exportProject, &a.exportModel,
         &a.exportFixtureData, &a.exportFocusSheets, &a.exportDocumentation, &a.exportPresentation});
    // These keys can be seen but not changed, as with the other `AddReadOnly` calls.
    AddReadOnly({&a.exit});

    AddSection(GetPhrase(U"Menus", U"Edit"));
    Add({&a.undo, &a.redo});
    AddReadOnly({&a.cut, &a.copy, &a.paste});
    Add({&a.duplicate, &a.replace, &a.split});
    AddReadOnly({&a.deleteSelected});
    Add({&a.group, &a.breakOutOfGroup, &a.breakGroup, &a.transform, &a.align, &a.spreadEven, &a.mirror});
    Add({&a.enablePlotAdjustments, &a.clearPlotAdjustments}, GetPhrase(U"SimulatorView", U"PlotAdjustments"));
    Add({&a.mapMaterial});
    Add({&a.hideDistractingEdges, &a.convertLinesToPipes, &a.editModel, &a.scaleDrawingUnit},
        GetPhrase(U"SimulatorView", U"Model"));
    Add({&a.unit, &a.circuit, &a.patch, &a.channel}, GetPhrase(U"SimulatorView", U"Sequential"));
    Add({&a.focus, &a.removeFilters, &a.removeGobos, &a.unpatch, &a.measure});
    Add({&a.selectAllByLayer, &a.selectAllByLocation, &a.selectAllByModel, &a.selectAllByDrawingBlockName,
         &a.selectAllMotionControlled, &a.selectAllConnectedTruss, &a.selectAllFixturesOnTruss,
         &a.selectAllByFixtureType, &a.selectAllByFixtureGroup, &a.selectAllByCableType},
        GetPhrase(U"SimulatorView", U"SelectAllActionGroup"));
    Add({&a.selectOnlyFrontAnnotations, &a.selectOnlyCentreAnnotations, &a.selectOnlyTailAnnotations},
        GetPhrase(U"SimulatorView", U"SelectOnlyActionGroup"));
    AddReadOnly({&a.deselect});
}

void KeyBindingsTab::AddOtherRows() {
    Support::UserActionRegistry& a = actions_;
    AddSection(GetPhrase(U"Menus", U"View"));
    Add({&a.typeWireframe, &a.typePlot, &a.typeLive, &a.typeCustom});
    const String camera = GetPhrase(U"SimulatorView", U"Camera");
    Add({&a.swingToTop, &a.swingToFront, &a.swingToSection, &a.swingToSelection, &a.focusSelection,
         &a.focusAll},
        camera);
    // Each element is an action of its own and gets its own row under the same group.
    for (Action& position : a.recallPosition)
        Add({&position}, camera);
    for (Action& position : a.storePosition)
        Add({&position}, GetPhrase(U"SimulatorView", U"StoreCamera"));
    Add({&a.grid, &a.widgets, &a.hiddenObjects, &a.projectInformation, &a.fixtureInformation,
         &a.selectionNavigator, &a.viewNavigator, &a.dimBackground, &a.fullscreen, &a.saveImage,
         &a.renderImage});

    AddSection(GetPhrase(U"Menus", U"Navigate"));
    Add({&a.alphaName, &a.betaName, &a.gammaName});
    AddReadOnly({&a.selectionPane});
    Add({&a.viewsPane, &a.layersPane, &a.filtersPane, &a.fixtureGroupsPane, &a.cameraPositionsPane,
         &a.materialsPane, &a.fixtureTab, &a.universeTab});

    AddSection(GetPhrase(U"Menus", U"Tools"));
    Add({&a.editTranslation, &a.options});

    AddSection(GetPhrase(U"Menus", U"Window"));
    Add({&a.quad, &a.wide}, GetPhrase(U"Menus", U"Arrangements"));
    Add({&a.selection, &a.layers, &a.filters, &a.fixtureGroups, &a.cameraPositions, &a.materials, &a.fixtures,
         &a.universes});

    AddSection(GetPhrase(U"Menus", U"Help"));
    Add({&a.welcome, &a.webSite, &a.manual, &a.checkForUpdates, &a.about});
}

void KeyBindingsTab::AddSection(const String& title) {
    // The title is only noted. `AddRow` puts the heading in with the first command that follows,
    // so a section whose commands are all absent from the menu leaves none: the next title
    // replaces it.
    section_ = title;
}

// With the group "Camera" and the title "Top" the row reads "Camera > Top"; a null group leaves
// the title alone.
void KeyBindingsTab::Add(const std::vector<Action*>& actions, const String& group) {
    for (Action* const action : actions)
        AddRow(*action,
               group.IsNull() ? action->title : Core::Types::Format(U"{0} > {1}", group, action->title),
               false);
}

void KeyBindingsTab::AddReadOnly(const std::vector<Action*>& actions) {
    for (Action* const action : actions)
        AddRow(*action, action->title, true);
}

/// What the menu bar doesn't hold can't be used. It keeps its keys all the same.
void KeyBindingsTab::AddRow(Action& action, const String& command, bool isReadOnly) {
    // The test comes before the heading and before `listed_`, so an action outside the menu brings
    // neither a section nor a conflict.
    if (!menu_.Find(&action))
        return;
    // `std::exchange` leaves `section_` null, so the heading is added just once.
    if (!section_.IsNull())
        table_->AddRow(std::make_unique<PropertyTableSectionRow>(std::exchange(section_, {})));
    listed_.push_back(&action);
    // The property refers to `conflicts_` instead of holding a copy, so that later results of
    // `FindConflicts` reach it.
    auto keys = std::make_unique<KeyBindingProperty>(action, isReadOnly, conflicts_);
    keys->AddHandler(*this);
    table_->AddRow(std::make_unique<Row>(command, std::move(keys)));
}

// Changes

/// Another command may have the same keys now, or no longer.
void KeyBindingsTab::PropertyChanged(Property&) {
    // The search comes first, because the repaint shows its result. The whole table is painted, as
    // a change in one row can add or remove the mark of a different one.
    FindConflicts();
    table_->Repaint();
    UpdateButtons();
}

void KeyBindingsTab::ForEachSelected(const std::function<void(KeyBindingProperty&)>& function) {
    table_->ForEachSelectedRow([&](PropertyTableRow& row) {
        // The cast relies on `Row`, which gives nothing but a `KeyBindingProperty` for this
        // column. A new kind of row has to do the same or give null.
        if (auto* const keys =
                static_cast<KeyBindingProperty*>(row.GetProperty(KeysColumn))) // none in headings
            function(*keys);
    });
}

void KeyBindingsTab::UpdateButtons() {
    bool canClear = false;
    bool canReset = false;
    // One selected row that can is enough to enable a button; with nothing selected both are off.
    ForEachSelected([&](const KeyBindingProperty& keys) {
        canClear |= keys.CanClear();
        canReset |= keys.CanReset();
    });
    clear_->Enable(canClear);
    reset_->Enable(canReset);
}

void KeyBindingsTab::OnCommand(Event&, const Core::Windows::WindowHandle&, uint32_t, uint32_t id) {
    if (id != ClearId && id != ResetId)
        return;
    ForEachSelected([&](KeyBindingProperty& keys) {
        // Clear is enabled as soon as one selected row can use it, so each row is tested again
        // here, and read-only ones and those without keys are passed over. Each change comes back
        // through `PropertyChanged`.
        if (id == ResetId)
            keys.Reset();
        else if (keys.CanClear())
            keys.Clear();
    });
    // The click left the focus on a button, which `UpdateButtons` may just have disabled.
    table_->SetFocus();
}

} // namespace UI::Windows
