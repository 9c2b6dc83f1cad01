/*
 * Checks a list with columns whose rows are measured and drawn by its parent. OnTop() plays that
 * parent: it answers the height of a row, records which rows it is asked to draw and writes the
 * changes of selection and focus into a string. State() reads the same from the list itself, so
 * the tests can compare what is told with what is so. Inside its edge the list is 300 by 150,
 * which leaves 126 below the header for 200 of rows. Many of the expected numbers follow from
 * this.
 */
#include "Platform/Controls/ListView.h"

#include "Tests/Platform/Windows/Desk.h"

namespace Platform::Controls {

namespace {

using Windows::ModifierCtrl;
using Windows::ModifierShift;

/// Ten rows that carry numbers, in a list with two columns; rows are 20 high below a header of 24.
class ListViewTest : public Windows::Desk {
protected:
    ListViewTest() {
        Windows::WindowRequest request;
        request.positioned = true;
        request.position = {100, 100};
        request.size = {500, 400};
        request.shown = true;
        // The program is handed over with the request, so it is in place to answer MeasureRow when
        // the list gets its rows.
        request.program = [this](Handle window, const Message& message) { return OnTop(window, message); };
        top = Windows::Create(std::move(request));
        list = ListView::Create(top);
        Windows::SetPlace(list, {0, 0, 302, 152});
        ListView::AddColumn(list, "Name", 100);
        ListView::AddColumn(list, "Value", 80);
        for (int i = 0; i < 10; ++i) {
            // Gives 0, 7, 4, 1, 8, 5, 2, 9, 6, 3: each number once and out of order, so a row can
            // be told from its index.
            numbers[i] = (i * 7) % 10;
            ListView::InsertRow(list, i, &numbers[i]);
        }
        Windows::SetFocus(list);
        Drain();
        notes.clear();
    }

    // The window's program uses this object, so the window has to go while the members it writes
    // to still exist.
    ~ListViewTest() override { Windows::Destroy(top); }

    intptr_t OnTop(Handle window, const Message& message) {
        if (message.code == Code::Command) {
            notes.push_back({"top", message});
            if (message.notification == Notice::SelectionChanged) {
                const auto& change = *static_cast<ListView::Change*>(message.pointer);
                // One entry for each notice, as "1+f " for row 1, now selected and focused; a
                // minus stands for a row that is no longer selected.
                changes += std::to_string(change.index) + (change.now & ListView::Selected ? "+" : "-");
                if (change.now & ListView::Focused)
                    changes += "f";
                changes += " ";
            }
            return 0;
        }
        if (message.code == ControlCode::DrawRow) {
            drawn.push_back(*static_cast<int*>(message.pointer));
            return 0;
        }
        // The list asks its parent for the height; the rows in all the tests are 20 high because
        // of this answer.
        return message.code == ControlCode::MeasureRow ? 20 : Windows::CallDefault(window, message);
    }

    // The middle of a row on the screen, as long as nothing is scrolled: row 1 is at 100 + 1 + 24
    // + 20 + 10 = 155.
    Point Row(int index) const { return {110, 100 + 1 + 24 + index * 20 + 10}; }
    void Click(int row, uint32_t modifiers = 0) {
        display->Click(Row(row), modifiers);
        Drain();
    }

    /// The selected rows, the focused one in brackets.
    std::string State() const {
        std::string result;
        for (int i = 0; i < ListView::CountRows(list); ++i) {
            const uint32_t state = ListView::GetState(list, i);
            // A row with the focus but no selection shows as empty brackets, as in "3()5".
            const std::string number = state & ListView::Selected ? std::to_string(i) : "";
            result += state & ListView::Focused ? "(" + number + ")" : number;
        }
        return result;
    }

    size_t Count(uint32_t notice) const {
        return static_cast<size_t>(std::ranges::count_if(
            notes, [&](const Noted& note) { return note.message.notification == notice; }));
    }

    Handle top = 0;
    Handle list = 0;
    int numbers[10] = {};
    std::string changes;
    std::vector<int> drawn;
};

TEST_F(ListViewTest, ThePointerSelects) {
    Click(1);
    EXPECT_EQ(State(), "(1)");
    // A click tells two changes, first the selection and then the focus.
    EXPECT_EQ(changes, "1+ 1+f ");
    Click(3, ModifierCtrl);
    EXPECT_EQ(State(), "1(3)");
    // The range runs from row 3, the last one clicked without Shift, and replaces what was
    // selected, so row 1 drops out.
    Click(5, ModifierShift);
    EXPECT_EQ(State(), "34(5)");
    Click(4, ModifierCtrl);
    EXPECT_EQ(State(), "3()5");
    EXPECT_EQ(ListView::CountSelected(list), 2);
    Click(5); // selected already: the others go on release
    EXPECT_EQ(State(), "(5)");
    // The columns end 180 from the left and this point is 249 in. The selection goes but row 5
    // keeps the focus.
    display->Click({350, 150}); // beside the rows
    Drain();
    EXPECT_EQ(State(), "()");
}

TEST_F(ListViewTest, KeysSelectAndScroll) {
    struct Step {
        Key key;
        uint32_t modifiers;
        const char* state;
    };
    // Each step starts from the state the last one left. Ctrl with an arrow moves the focus alone,
    // and Ctrl+Space then adds the row. PageUp goes from 9 to 3, and Shift+Home selects from there
    // up to 0.
    for (const Step& step : std::initializer_list<Step>{
             {Key::Down, 0, "(0)"},
             {Key::Down, 0, "(1)"},
             {Key::Down, ModifierShift, "1(2)"},
             {Key::Down, ModifierCtrl, "12()"},
             {Key::Space, ModifierCtrl, "12(3)"},
             {Key::End, 0, "(9)"},
             {Key::PageUp, 0, "(3)"}, // six whole rows can be seen
             {Key::Home, ModifierShift, "(0)123"},
         }) {
        Press(step.key, step.modifiers);
        EXPECT_EQ(State(), step.state);
    }
    EXPECT_EQ(Windows::GetScroll(list, true).position, 0);
    Press(Key::End);
    EXPECT_EQ(Windows::GetScroll(list, true).position, 74); // 200 of rows in 126
    // Places count from the top of the list with its header, so a row that is scrolled away has a
    // negative top.
    EXPECT_EQ(ListView::GetRowPlace(list, 0).top, 24 - 74);
}

TEST_F(ListViewTest, TheFirstRangeBeginsWhereTheFocusIs) {
    // No click or key has set the start of a range yet, so it has to be the focused row 2. It
    // stays there for both clicks below, once with the range downwards and once upwards.
    ListView::SetState(list, 2, ListView::Selected | ListView::Focused, 3);
    Press(Key::Down, ModifierShift);
    EXPECT_EQ(State(), "2(3)");
    Click(5, ModifierShift);
    EXPECT_EQ(State(), "234(5)");
    Click(1, ModifierShift);
    EXPECT_EQ(State(), "(1)2");
}

TEST_F(ListViewTest, SortingKeepsSelectionWithTheRows) {
    ListView::SetState(list, 1, ListView::Selected | ListView::Focused, 3); // carries 7
    ListView::Sort(list, 0, [](void* first, void* second, int) {
        // Halving makes pairs such as 6 and 7 equal. As 7 comes before 6 in the rows, a sort that
        // keeps the order of equals has to leave it there.
        return *static_cast<int*>(first) / 2 - *static_cast<int*>(second) / 2;
    });
    std::string order;
    for (int i = 0; i < 10; ++i)
        order += std::to_string(*static_cast<int*>(ListView::GetRow(list, i)));
    EXPECT_EQ(order, "0123457689"); // pairs as they were
    // The row that carries 7 went from index 1 to 6, and its selection and focus went with it.
    EXPECT_EQ(State(), "(6)");
    ListView::RemoveRow(list, 0);
    EXPECT_EQ(State(), "(5)");
    ListView::InsertRow(list, 0, &numbers[0]);
    // Starting at -1 searches from the first row. Taking out a row above moved the focus to 5, and
    // putting one in moved it back to 6.
    EXPECT_EQ(ListView::FindNext(list, -1, ListView::Focused), 6);
    // Index -1 means all rows; the last argument names the bits to change, so the focus is left as
    // it is.
    ListView::SetState(list, -1, 0, ListView::Selected);
    EXPECT_EQ(ListView::CountSelected(list), 0);
}

TEST_F(ListViewTest, ColumnsAreClickedAndDragged) {
    display->Click({150, 110});
    Drain();
    EXPECT_EQ(Last(Code::Command)->notification, Notice::ColumnClicked);
    EXPECT_EQ(Last(Code::Command)->value, 0);
    // The border of the first column is at 100 + 1 + 100 = 201. Pulling it 60 to the right widens
    // the column from 100 to 160.
    display->PointAt({201, 110});
    display->Press();
    Drain();
    display->PointAt({261, 110});
    display->Release();
    Drain();
    EXPECT_EQ(ListView::GetColumnWidth(list, 0), 160);
    // Dragging a border must not count as a click on the title.
    EXPECT_EQ(Count(Notice::ColumnClicked), 1u);
    EXPECT_EQ(ListView::GetCellPlace(list, 1, 1), (Rect{160, 44, 240, 64}));
    const auto cell = ListView::FindCell(list, {170, 50});
    EXPECT_EQ(cell.row, 1);
    EXPECT_EQ(cell.column, 1);
    ListView::RemoveLastColumn(list);
    // The second call finds a single column and leaves it, so one always stays.
    ListView::RemoveLastColumn(list);
    EXPECT_EQ(ListView::CountColumns(list), 1);
}

TEST_F(ListViewTest, ADragTakesAllSelectedRows) {
    Click(1);
    Click(2, ModifierCtrl);
    // Pressing a row that is selected already must keep the others until the release, or the drag
    // would take only this one.
    display->PointAt(Row(1));
    display->Press();
    Drain();
    // Three pixels are still taken for an unsteady click; the drag begins somewhere between that
    // and 30.
    display->PointAt(Row(1) + Point{3, 0});
    Drain();
    EXPECT_EQ(Count(Notice::DragBegun), 0u);
    display->PointAt(Row(1) + Point{30, 0});
    Drain();
    EXPECT_EQ(Count(Notice::DragBegun), 1u);
    EXPECT_EQ(Last(Code::Command)->value, 1);
    // The list gives up the pointer when it tells of the drag, so that the parent can take it
    // over.
    EXPECT_EQ(Windows::GetCapture(), 0u);
    EXPECT_EQ(ListView::CountSelected(list), 2);
}

TEST_F(ListViewTest, AnEditorThatOpensTakesTheReleaseAndNothingElse) {
    Handle editor = 0;
    Windows::SetProgram(top, [&](Handle window, const Message& message) -> intptr_t {
        if (message.code == Code::Command && message.notification == Notice::DoubleClicked)
            editor = AddChild(list, "editor", {0, 64, 100, 84});
        return OnTop(window, message);
    });
    display->Click(Row(2));
    display->Press();
    display->Release();
    Drain();
    EXPECT_EQ(Who(Code::LeftUp), "editor");
    Windows::Destroy(editor);
    ListView::SetState(list, 4, ListView::Selected | ListView::Focused, 3);
    // The list never saw that release. If it still waited for it, this one would drop the other
    // rows and leave a single one selected.
    display->Click({150, 110}); // a title
    Drain();
    EXPECT_EQ(State(), "2(4)");
}

TEST_F(ListViewTest, TheMarkOfTheWholeListGoesWhenARowTakesTheFocus) {
    // The first line of pixels below the header. The parent draws nothing into the rows, so only
    // the list's own mark can change it.
    const auto getEdge = [this] { return display->PixelAt({250, 100 + 1 + 24}); };
    const uint32_t marked = getEdge();
    ListView::SetState(list, 3, ListView::Focused, ListView::Focused);
    Drain();
    const uint32_t unmarked = getEdge();
    EXPECT_NE(marked, unmarked);
    // Taking the focus from every row must bring the mark back, since the list itself still has
    // the keyboard.
    ListView::SetState(list, -1, 0, ListView::Focused);
    Drain();
    EXPECT_EQ(getEdge(), marked);
}

TEST_F(ListViewTest, OnlyWhatCanBeSeenIsDrawnAndBarsComeWhenNeeded) {
    drawn.clear();
    Windows::Invalidate(list);
    Drain();
    // Six whole rows and a strip of the seventh fit into 126, so seven are asked for and no more.
    EXPECT_EQ(drawn, (std::vector<int>{0, 7, 4, 1, 8, 5, 2}));
    EXPECT_EQ(Windows::GetClientSize(list).width, 300 - 14);
    EXPECT_EQ(Windows::GetClientSize(list).height, 150);
    ListView::SetColumnWidth(list, 0, 400);
    // Columns of 400 and 80 no longer fit into 286, so a bar appears at the bottom and takes 14.
    EXPECT_EQ(Windows::GetClientSize(list).height, 150 - 14);
    ListView::SetColumnWidth(list, 0, 100);
    // The bar on the right is looked at again even though the rows went while painting was off.
    ListView::SetPainting(list, false);
    ListView::RemoveAllRows(list);
    ListView::SetPainting(list, true);
    EXPECT_EQ(Windows::GetClientSize(list).width, 300);
}

TEST_F(ListViewTest, WhoIsToldMayDestroyTheList) {
    Windows::SetProgram(top, [&](Handle window, const Message& message) -> intptr_t {
        if (message.code == Code::Command) {
            Windows::Destroy(list);
            return 0;
        }
        return OnTop(window, message);
    });
    // Selecting all ten rows would tell of each, but the list is gone after the first notice, so
    // the loop inside must notice and stop.
    ListView::SetState(list, -1, ListView::Selected, ListView::Selected);
    EXPECT_FALSE(Windows::Exists(list));
    // A handle whose window is gone finds no row.
    EXPECT_EQ(ListView::FindNext(list, -1, 0), -1);
}

} // namespace

} // namespace Platform::Controls
