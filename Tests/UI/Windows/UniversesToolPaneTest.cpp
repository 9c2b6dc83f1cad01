/*
 * Opens the pane with the table of universes and operates it like a user: it edits cells, clicks
 * buttons, chooses from menus and answers dialogs. OpenPane stores the handle of the pane, from
 * which the helpers reach the table, its rows and the buttons by their position among the child
 * windows. Results are read from the table's cells, from the window titles and from the project
 * itself. Live sources are imitated by test universes that exist as long as their objects do.
 */
#include "UI/Windows/Universes/UniversesToolPane.h"

#include "Core/Phrases.h"
#include "LiveSources.h"
#include "Model/Base/Project/Project.h"
#include "Platform/Controls/ListView.h"
#include "UI/Support/Tables/UIProperty.h"
#include "UI/Support/WidgetFixture.h"

#include <thread>

using Core::Types::String;
using Core::Windows::WindowHandle;
using Core::Windows::Controls::PropertyTable;
using Core::Windows::Controls::PropertyTableRow;
using Model::Base::DmxUniverse;
using Platform::Windows::FindChild;

namespace {

// Positions of the columns in the table, counted from 0.
enum Column : int32_t { Name, ExternalUniverse = 3 };

/// The pane of a project with the universes "Stage" and "House".
class GxUniversesToolPane : public WidgetFixture {
protected:
    GxUniversesToolPane() {
        // Phrases come back as their keys, so the tests don't depend on a language. It must be set
        // before the pane opens and asks for its texts.
        Core::SetPhraseSource([](const String&, const String& key) { return key; });
        OpenPane();
    }
    ~GxUniversesToolPane() override {
        // The window goes before the phrase source is taken away, and before the members it refers
        // to are destroyed.
        slot.window.Destroy();
        Core::SetPhraseSource(nullptr);
    }

    DmxUniverse& Add(const String& name) {
        DmxUniverse& universe = *project->universes.Append(std::make_unique<DmxUniverse>(project.get()));
        universe.name.Set(name, false);
        // The count already includes the new universe, so "Stage" gets 1 and "House" gets 2.
        universe.patchBase.Set(project->universes.GetCount(), false);
        return universe;
    }
    void OpenPane(UI::Windows::EditingLevel editingLevel = UI::Windows::EditingLevel::Presentation) {
        UI::Windows::UniversesToolPane::Open(top, slot, {*resources, *project, coordinator, registry},
                                             {links.GetConfiguration(), *links, actions}, editingLevel);
        // Has to be fetched after each opening, because the handle of a destroyed pane is of no
        // use.
        pane = Platform::Windows::GetChildren(slot.window.GetHandle()).front();
        Settle();
    }

    PropertyTable& GetTable() const {
        return *dynamic_cast<PropertyTable*>(
            Core::Windows::GetWindowObject(Platform::Windows::GetChildren(pane)[1]));
    }
    // Rows are counted as they are displayed, so after sorting the same number can mean another
    // universe.
    PropertyTableRow& GetRow(int row) const {
        const auto list = Platform::Windows::GetChildren(GetTable().GetHandle()).front();
        return *static_cast<PropertyTableRow*>(Platform::Controls::ListView::GetRow(list, row));
    }
    String GetCell(int row, int32_t column) const {
        return static_cast<const UI::Support::UIProperty*>(GetRow(row).GetProperty(column))->GetText();
    }
    /// When "House" has another partner than before. It takes a moment.
    bool SortsItself() {
        // Ends as soon as another universe is in the first row, or after 10000 rounds of at least
        // 1 ms.
        for (int i = 0; i < 10000 && GetCell(0, Name) == String(U"Stage"); ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            Settle();
        }
        return GetCell(0, Name) == String(U"House");
    }
    /// Other buttons have the same number, in a window of their own.
    WindowHandle GetEditButton() const {
        // DeleteButton below is 102 as well. The search therefore covers the children of the pane,
        // while Click looks in the window of the list buttons.
        constexpr uint32_t Id = 102;
        const auto controls = Platform::Windows::GetChildren(pane);
        return *std::ranges::find(controls, Id, Platform::Windows::GetId);
    }
    /// True: it has opened another window.
    bool Edit() {
        // An editor that is already open is only brought to the front, which leaves the number of
        // top-level windows the same.
        const size_t before = Platform::Windows::GetTopLevels().size();
        Platform::Windows::Send(GetEditButton().GetHandle(), Platform::Windows::Code::Click);
        Settle();
        return Platform::Windows::GetTopLevels().size() > before;
    }
    enum ListButton : uint32_t { AddButton = 101, DeleteButton, MoreButton };
    /// And then something in its menu.
    void Click(ListButton button, int place) {
        const auto buttons = Platform::Windows::GetChildren(pane)[2];
        const auto corner = WindowHandle(FindChild(buttons, button)).ToScreen({5, 5});
        display->Click({corner.x, corner.y});
        // Place 0 is a plain click. Place 1 presses Down once and so takes the first entry of the
        // menu, place 2 the second.
        for (int i = 0; i < place; ++i)
            display->Press(Key::Down);
        if (place > 0)
            display->Press(Key::Enter);
        Settle();
    }
    void ChooseMore(int place) { Click(MoreButton, place); }
    /// With their patch bases.
    std::string GetUniverses() const {
        std::string text;
        for (const DmxUniverse* const universe : project->universes)
            text +=
                universe->name.Get().ToStdString() + ' ' + std::to_string(universe->patchBase.Get()) + ' ';
        return text;
    }

    const LiveManager links{std::array{TestProvider::Create}};
    // Must stay above the two universes, since Add appends to it while the members are being
    // built.
    const std::unique_ptr<Model::Base::Project> project = Model::Base::Project::Create();
    DmxUniverse& stage = Add(U"Stage");
    DmxUniverse& house = Add(U"House");
    UI::Support::UserActionRegistry actions;
    UI::Support::ProjectCoordinator coordinator;
    UI::Support::ModelViewRegistry registry;
    UI::Windows::ToolPaneSlot slot;
    Platform::Windows::Handle pane = 0;
};

TEST_F(GxUniversesToolPane, OpensAWindowForEachUniverse) {
    const auto getTitle = [] { return Platform::Windows::GetText(GetLast()); };
    EXPECT_TRUE(Edit());
    EXPECT_EQ(getTitle(), "Universe - Stage");
    stage.name.Set(U"Balcony", true);
    Settle();
    EXPECT_EQ(getTitle(), "Universe - Balcony");
    // Gives the focus back to the pane, so that the check below shows that the open editor was
    // activated again.
    slot.window.SetFocus();
    EXPECT_FALSE(Edit());
    EXPECT_EQ(Platform::Windows::GetActive(), GetLast());

    const Platform::Drawing::Rect place{30, 40, 630, 440};
    Platform::Windows::SetPlace(GetLast(), place);
    // The place outlives the window: the next editor of this universe opens where this one was.
    WindowHandle(GetLast()).Destroy();
    EXPECT_TRUE(Edit());
    EXPECT_EQ(PlaceOf(GetLast()), place);

    const WindowHandle window = GetLast();
    // The editor closes along with its universe, and the selection of the pane is lost.
    project->universes.RemoveAtWithoutUndo(0);
    Settle();
    EXPECT_FALSE(window.Exists());
    EXPECT_EQ(GetCell(0, Name), String(U"House"));
    EXPECT_FALSE(GetEditButton().IsEnabled()) << "Nothing is selected.";
}

TEST_F(GxUniversesToolPane, SaysWhatUniversesFollow) {
    // Opens the list of partners in the first row, presses the keys and returns what the cell then
    // says.
    const auto choose = [&](std::initializer_list<Key> keys) {
        GetTable().BeginEditCell(GetRow(0), ExternalUniverse);
        for (const Key key : keys)
            Press(key);
        return GetCell(0, ExternalUniverse);
    };
    auto& provider = *links->GetProviders().front();
    auto first = std::make_unique<TestUniverse>(provider, 1);
    auto third = std::make_unique<TestUniverse>(provider, 3);
    EXPECT_EQ(choose({Key::End, Key::Enter}), String(U"Test Universe 3"));
    // The chosen partner disappears, but the choice stays, and the cell says that it is being
    // searched for.
    third = nullptr;
    EXPECT_EQ(GetCell(0, ExternalUniverse), String(U"SearchingForExternalUniverse"));
    EXPECT_EQ(choose({Key::Home, Key::Down, Key::Enter}), String()) << "None";
    for (int i = 0; i < 2; ++i) { // It is automatic before, too.
        ChooseMore(1);
        // Brackets mark a partner that was found automatically. The first round starts from None,
        // the second from this very state, and both must end alike.
        EXPECT_EQ(GetCell(0, ExternalUniverse), String(U"(Test Universe 1)"));
    }

    GetTable().SortByColumn(ExternalUniverse);
    first = nullptr;
    const TestUniverse second(provider, 2);
    project->ReconnectUniverses();
    // Read directly after the reconnection, when the rows still have their old order; the table
    // sorts itself a little later.
    EXPECT_EQ(GetCell(0, Name), String(U"Stage"));
    EXPECT_TRUE(SortsItself());
}

/// The next frame has the project follow it.
TEST_F(GxUniversesToolPane, ShowsWhatHasJustComeWhenItOpens) {
    // OpenPane would otherwise return to the window that is already open, and nothing would be
    // built anew.
    slot.window.Destroy();
    const TestUniverse second(*links->GetProviders().front(), 2);
    OpenPane();
    GetTable().SortByColumn(ExternalUniverse);
    project->ReconnectUniverses();
    EXPECT_TRUE(SortsItself());
}

TEST_F(GxUniversesToolPane, ResetsLevels) {
    stage.SetChannelLevel(511, 7);
    house.SetChannelLevel(0, 7);
    // Only the selected universe is reset, which is "Stage" after opening; "House" keeps its 7.
    ChooseMore(2);
    EXPECT_EQ(stage.GetOutput()[511], 0);
    EXPECT_EQ(house.GetOutput()[0], 7);
}

TEST_F(GxUniversesToolPane, IsAsItWasWhenItOpensAgain) {
    const WindowHandle first = slot.window;
    OpenPane();
    // Opening a pane that is already open keeps its window.
    EXPECT_EQ(slot.window, first);

    // Selects "House", which the editor's title confirms after the pane has been closed and opened
    // again.
    display->Press(Key::Down);
    Settle();
    const Platform::Drawing::Rect place{30, 40, 630, 440};
    Platform::Windows::SetPlace(slot.window.GetHandle(), place);
    for (auto* const handler : coordinator.handlers)
        handler->HandleNodeClosing(project.get());
    EXPECT_FALSE(first.Exists());
    OpenPane();
    EXPECT_EQ(PlaceOf(slot.window), place);
    EXPECT_TRUE(Edit());
    EXPECT_EQ(Platform::Windows::GetText(GetLast()), "Universe - House");
}

TEST_F(GxUniversesToolPane, AddsAndDeletesUniversesWhereOneMayEdit) {
    // The default level of OpenPane is Presentation, where neither button may change the project.
    Click(AddButton, 1);
    Click(DeleteButton, 0);
    EXPECT_EQ(GetUniverses(), "Stage 1 House 2 ");

    slot.window.Destroy();
    OpenPane(UI::Windows::EditingLevel::Everything);
    Click(AddButton, 1);
    // The new universe is named after its number, and the first free one is 3.
    EXPECT_EQ(GetUniverses(), "Stage 1 House 2 3 3 ");
    Click(DeleteButton, 0); // The new one is selected.
    EXPECT_EQ(GetUniverses(), "Stage 1 House 2 ");
    // Starts with an empty history, so CanUndo shows below whether the cancelled dialog left a
    // step behind.
    project->GetUndo().Clear();

    // The step keeps only a view of the text, so the text must last until it is played; literals
    // do.
    const auto type = [this](std::u32string_view text) { return [this, text] { TypeInstead(text); }; };
    const auto press = [this](Key key) { return [this, key] { display->Press(key); }; };
    // Play comes before the click, since these keys are meant for the dialog that the second menu
    // entry opens.
    Play({type(U"5"), press(Key::Escape)});
    Click(AddButton, 2);
    EXPECT_FALSE(project->GetUndo().CanUndo());
    // Three universes from number 10 on: the names become 10, 11 and 12, while the patch bases go
    // on from 2 with 3, 4 and 5.
    Play({type(U"3"), press(Key::Tab), type(U"10"), press(Key::Enter)});
    Click(AddButton, 2);
    EXPECT_EQ(GetUniverses(), "Stage 1 House 2 10 3 11 4 12 5 ");
    EXPECT_EQ(GetCell(4, Name), String(U"12"));
    // One step takes back all three, and nothing is left to undo after it.
    project->GetUndo().Undo();
    EXPECT_EQ(GetUniverses(), "Stage 1 House 2 ");
    EXPECT_FALSE(project->GetUndo().CanUndo());

    // Zero is raised to 1 in both fields, so one universe named "1" appears, with the next free
    // base 3.
    Play({type(U"0"), press(Key::Tab), type(U"0"), press(Key::Enter)});
    Click(AddButton, 2);
    EXPECT_EQ(GetUniverses(), "Stage 1 House 2 1 3 ");
    project->GetUndo().Undo();

    // With bases 1 and 3 in use, the gap at 2 is filled. Counting the universes would give 3,
    // which is taken.
    house.patchBase.Set(3, false); // Another one was deleted.
    auto& seen = *project->filterSets.Append(std::make_unique<Model::Base::FilterSet>(project.get()));
    // A filter set with this option has to contain the new universe without further action.
    seen.addNewLayers.Set(true, false);
    Click(AddButton, 1);
    EXPECT_EQ(GetUniverses(), "Stage 1 House 3 2 2 ");
    EXPECT_TRUE(seen.Contains(*project->universes.At(2)));
}

} // namespace
