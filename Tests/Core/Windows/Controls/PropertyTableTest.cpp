/*
 * Tests a table of properties in which cells are edited, sorted, selected and removed, often at
 * the same moment. Input goes through the display to the native list inside the table; the rows
 * and the handler count what comes back. The table owns the rows, while the fixture keeps plain
 * pointers in the order of adding. Many tests let a changed value remove rows or close the window
 * while the table is still busy with it. Tests that compare counts rely on the fixture's
 * constructor, which resets them.
 */
#include "Core/Windows/Controls/PropertyTable.h"

#include "Core/Types/AlternativesProperty.h"
#include "Core/Types/ColorProperty.h"
#include "Core/Types/ExpressionProperty.h"
#include "Core/Types/IntProperty.h"
#include "Core/Types/StringFormatter.h"
#include "Core/Types/StringProperty.h"
#include "Core/Windows/Controls/EditBox.h"
#include "Core/Windows/Controls/PropertyTableSectionRow.h"
#include "Core/Windows/Controls/PushButton.h"
#include "Core/Windows/WindowFixture.h"
#include "Platform/Controls/ListView.h"

#include <vector>

namespace Core::Windows::Controls {

namespace ListView = Platform::Controls::ListView;
using Platform::Drawing::Point;
using Platform::Drawing::Rect;
using Platform::Windows::Key;
using namespace Types;

namespace {

// The numbers are the columns of the table and also index the array in Row::GetProperty, so both
// must keep the same order.
enum Column : int32_t { Name, Number, Mode, Height, Tint };

struct CountedNumber : IntProperty {
    using IntProperty::IntProperty;
    // Counts how often a sort compares two numbers; the result is that of the base class.
    int Compare(const Property& other) const override {
        ++comparisons;
        return IntProperty::Compare(other);
    }
    // Shared by all rows, so a test sets it to 0 before it measures.
    static inline int comparisons = 0;
};

struct Row : PropertyTableRow {
    explicit Row(int32_t value)
        : name(U"Name", Format(U"Row {0}", value), this), number(U"", value, 0, 100'000, this) {
        // The name, the number and the mode get the row as their handler when they are made. The
        // height has to be given it here.
        height.AddHandler(*this);
        mode.AddAlternative(U"Dimmed", 2, false);
        mode.AddAlternative(U"On", 1);
        mode.AddAlternative(U"Off", 0);
        // Sorted by text, the choices stand as Dimmed, Off, On, whatever their values are.
        mode.SetSorted(true);
    }
    ~Row() override { ++deleted; }

    // A row with the number 0 has the empty id. As the id follows the number, it changes when the
    // number is edited.
    Uuid GetId() const override {
        return number.GetValue() ? Uuid::CreateNameBased({}, static_cast<uint32_t>(number.GetValue()))
                                 : Uuid();
    }
    Property* GetProperty(int32_t column) const override {
        const Property* const properties[] = {&name, &number, &mode, &height, &tint};
        return const_cast<Property*>(properties[column]);
    }
    // With several rows selected, a name can't be edited, but the other columns can.
    bool AllowsMultipleEdit(int32_t column) const override { return column != Name; }
    std::unique_ptr<DragAndDrop> GetDragItem() override { return std::make_unique<DragAndDrop>(7); }
    void OnSelected() override { ++selected; }
    void OnDeselected() override { --selected; }

    StringProperty name;
    CountedNumber number;
    AlternativesProperty mode{U"", 0, this};
    ExpressionProperty height{U"", Expression::Kind::Length, 2, 0, 0};
    // Answers at once where a user would choose: 0xFF0000 and true, or an unchanged colour and
    // false, as if the choice had been cancelled.
    ColorProperty tint{U"", 0xFF, [](const WindowHandle&, Color& color) {
                           color = isColorChosen ? 0xFF0000 : color.value;
                           return isColorChosen;
                       }};
    static inline bool isColorChosen = true;
    static inline int deleted = 0;
    // Goes up and down, so it is the number of rows selected now.
    static inline int selected = 0;
};

class PropertyTables : public WindowFixture, protected PropertyTableHandler {
protected:
    PropertyTables() {
        table->Move({}, {300, 200});
        // Five columns of 100 don't fit into a width of 300, so the right ones must be scrolled
        // to.
        const std::vector<PropertyTableColumn> columns(5, {U"Title", 100});
        table->SetColumns(columns, true);
        list = Platform::Windows::GetChildren(table->GetHandle()).front();
        // These are static and would carry over from the test before.
        Row::deleted = 0;
        Row::selected = 0;
        Row::isColorChosen = true;
    }
    // Ends the windows while the handler they call, this fixture, is still whole.
    ~PropertyTables() override { system.reset(); }

    void SelectionChanged(PropertyTable&) override { ++selections; }
    // The table calls this once for an edit; giving the new number to the other selected rows is
    // left to the handler. Other columns are just counted.
    void CellEdited(PropertyTable&, PropertyTableRow& row, int32_t column) override {
        ++edits;
        table->ForEachSelectedRow([&](PropertyTableRow& other) {
            if (column == Number && &other != &row)
                static_cast<Row&>(other).number.SetValue(static_cast<Row&>(row).number.GetValue());
        });
    }

    void ContextMenu(PropertyTable&, Vector2i screen) override { menuPlace = {screen.x, screen.y}; }

    void AddRows(std::vector<int32_t> values) {
        table->BeginUpdate();
        // The pointers stay in the order of adding however the table sorts. Each is good until its
        // row is removed.
        for (const int32_t value : values)
            rows.push_back(table->AddRow(std::make_unique<Row>(value)));
        table->EndUpdate();
        Settle();
    }
    Rect PlaceOf(const PropertyTableRow& row, int32_t column) const {
        return table->GetCellPlace(row, column);
    }
    void Click(const PropertyTableRow& row, int32_t column, uint32_t modifiers = 0) {
        display->Click(Platform::Windows::ToScreen(list, PlaceOf(row, column).Centre()), modifiers);
        Settle();
    }
    // Two presses at the same place with no Settle between them make the double click.
    void DoubleClick(Point place) {
        display->Click(place);
        display->Press();
        display->Release();
        Settle();
    }
    // Reads the rows as the native list shows them. Each is taken for a Row, so a section row must
    // be gone before.
    std::vector<int32_t> GetOrder() const {
        std::vector<int32_t> order;
        for (int i = 0; i < ListView::CountRows(list); ++i)
            order.push_back(static_cast<const Row*>(static_cast<PropertyTableRow*>(ListView::GetRow(list, i)))
                                ->number.GetValue());
        return order;
    }
    // The focus is inside the list but not on the list itself, so an editor has it.
    bool IsEditing() const { return Platform::Windows::GetFocus() != list && WindowHandle(list).HasFocus(); }

    Window* window = Open(0, {}, {320, 240});
    PropertyTable* table = PropertyTable::Create(*window, this);
    Platform::Windows::Handle list = 0;
    std::vector<Row*> rows;
    int selections = 0;
    int edits = 0;
    Point menuPlace;
};

using Order = std::vector<int32_t>;

} // namespace

TEST_F(PropertyTables, EditANumberInTheSortedColumnOfManySelectedRows) {
    std::vector<int32_t> values;
    // 379 shares no factor with 1000, so this gives each multiple of 10 from 0 to 9990 once, in
    // mixed order: 0, 3790, 7580 and so on.
    for (int32_t i = 0; i < 1000; ++i)
        values.push_back(i * 379 % 1000 * 10);
    AddRows(values);
    CountedNumber::comparisons = 0;
    // A click on the header of the second column, which reaches from 100 to 200, sorts by it.
    display->Click(Platform::Windows::ToScreen(list, {150, 10}));
    Settle();
    ASSERT_EQ(table->GetSortColumn(), Number);
    // Takes the count of a whole sort and starts again from 0.
    const int comparisonsOfOneSort = std::exchange(CountedNumber::comparisons, 0);

    const auto find = [&](int32_t value) {
        return *std::ranges::find_if(rows, [=](const Row* row) { return row->number.GetValue() == value; });
    };
    Row* const edited = find(20);
    Click(*find(0), Number);
    Click(*find(50), Number, Platform::Windows::ModifierCtrl);
    Click(*edited, Number, Platform::Windows::ModifierCtrl);
    EXPECT_EQ(Row::selected, 3);
    EXPECT_EQ(selections, 3);
    Press(Key::Enter);
    // Lies between 5000 and 5010, so the three rows must move from the top to the middle.
    Type(U"5005");
    Press(Key::Enter);
    EXPECT_EQ(edits, 1);
    EXPECT_EQ(std::ranges::count(GetOrder(), 5005), 3);
    EXPECT_TRUE(std::ranges::is_sorted(GetOrder()));
    EXPECT_GT(CountedNumber::comparisons, 0);
    // Three rows have changed, but they may cost no more than one and a half sorts, so the table
    // can't sort anew for each of them.
    EXPECT_LT(CountedNumber::comparisons, comparisonsOfOneSort * 3 / 2);
    // The edited row has moved far down, and the table must have followed it into view.
    const Rect place = PlaceOf(*edited, Number);
    EXPECT_TRUE(place.top > 0 && place.bottom <= 200) << place.top;
    EXPECT_EQ(Platform::Windows::GetFocus(), list);
}

/// Others take the value when the user has confirmed it, though it may be the old one.
TEST_F(PropertyTables, OnlyConfirmedValuesAreForAllSelectedRows) {
    AddRows({1, 2});
    // One column is edited as text and the other as a choice.
    for (const int32_t column : {int32_t{Number}, int32_t{Mode}}) {
        SCOPED_TRACE(column);
        // Selects both rows, opens an editor and starts the count of edits from 0.
        const auto open = [&] {
            Click(*rows[0], column);
            Click(*rows[1], column, Platform::Windows::ModifierCtrl);
            Press(Key::Enter);
            ASSERT_TRUE(IsEditing());
            edits = 0;
        };
        open();
        Press(Key::Escape);
        EXPECT_EQ(edits, 0);
        open();
        // Leaving the editor without a change tells nothing. Shift keeps more than one row
        // selected.
        Click(*rows[1], Name, Platform::Windows::ModifierShift);
        EXPECT_EQ(edits, 0);
        open();
        rows[0]->number.SetValue(7); // by somebody else
        rows[0]->mode.SetValue(2);
        Click(*rows[1], Name, Platform::Windows::ModifierShift);
        EXPECT_EQ(edits, 0);
        // 7 * 10 + 2: both values set from outside are still there, so the closing editor hasn't
        // written its old text over them.
        EXPECT_EQ(rows[0]->number.GetValue() * 10 + rows[0]->mode.GetValue(), 72);
        open();
        // Enter confirms even an unchanged value, so the handler can give it to the other rows.
        Press(Key::Enter);
        EXPECT_EQ(edits, 1);
    }
    rows[0]->height.SetValue(1.2345678f); // Its text has fewer digits.
    table->SelectRow(*rows[0]);
    table->BeginEditCell(*rows[0], Height);
    // Reading the shown text back would round the value. Confirming it untouched must leave each
    // digit.
    Press(Key::Enter);
    EXPECT_EQ(rows[0]->height.GetValue(), 1.2345678f);
}

TEST_F(PropertyTables, KeysMoveTheEditColumnAndEdit) {
    AddRows({1, 2});
    table->SelectRow(*rows[0]);
    table->SetFocus();
    // From column 0, three steps lead to column 3.
    for (int i = 0; i < 3; ++i)
        Press(Key::Right);
    EXPECT_EQ(table->GetEditColumn(), Height);
    // This column begins at 300, just past the view. The table scrolls no further than until its
    // right edge is visible.
    EXPECT_EQ(PlaceOf(*rows[0], Height).right, WindowHandle(list).GetClientSize().x);
    Press(Key::Enter);
    EXPECT_TRUE(IsEditing());
    Type(U"3");
    Press(Key::Escape);
    EXPECT_FALSE(IsEditing());
    EXPECT_EQ(rows[0]->height.GetValue(), 2);
    Press(Key::Enter);
    Type(U"3");
    Press(Key::Enter);
    EXPECT_EQ(rows[0]->height.GetValue(), 3);
    // Two presses more than there are columns to the left: the edit column stops at the first one.
    for (int i = 0; i < 5; ++i)
        Press(Key::Left);
    EXPECT_EQ(table->GetEditColumn(), Name);
    EXPECT_EQ(PlaceOf(*rows[0], Name).left, 0);
}

TEST_F(PropertyTables, TextWithoutAValueIsRedAndDropped) {
    AddRows({1, 2});
    table->SelectRow(*rows[0]);
    table->BeginEditCell(*rows[0], Height);
    // The bracket can be typed, but the text gives no length.
    Type(U"3)");
    const Rect cell = PlaceOf(*rows[0], Height);
    const Point corner = Platform::Windows::ToScreen(list, cell.Corner());
    int reds = 0;
    // Looks at the left part of the cell, three pixels inside, so that the frame of the editor
    // isn't counted.
    for (int y = 3; y < cell.Height() - 3; ++y)
        for (int x = 3; x < 20; ++x)
            reds += display->PixelAt({corner.x + x, corner.y + y}) == Theme::InvalidText;
    EXPECT_GT(reds, 0);
    // Enter keeps the editor open, so that the text can be put right. Leaving the cell drops the
    // text, and the old 2 stays.
    Press(Key::Enter);
    EXPECT_TRUE(IsEditing());
    Click(*rows[1], Height);
    EXPECT_FALSE(IsEditing());
    EXPECT_EQ(rows[0]->height.GetValue(), 2);

    table->BeginEditCell(*rows[1], Height);
    Type(U"3");
    Click(*rows[0], Height);
    EXPECT_EQ(rows[1]->height.GetValue(), 3) << "a valid one is taken";
}

TEST_F(PropertyTables, AChoiceIsOneGesture) {
    AddRows({1, 2});
    table->SelectRow(*rows[0]);
    const Rect cell = PlaceOf(*rows[0], Mode);
    const Point centre = Platform::Windows::ToScreen(list, cell.Centre());
    DoubleClick(centre);
    ASSERT_TRUE(IsEditing());
    // A single click in the opened list both picks the entry and closes the editor. No Enter is
    // needed, and the focus is back on the list.
    display->Click({centre.x, centre.y + 2 * cell.Height()});
    Settle();
    EXPECT_EQ(rows[0]->mode.GetText(), String(U"On"));
    EXPECT_EQ(Platform::Windows::GetFocus(), list);
}

TEST_F(PropertyTables, EnterDoesNotReachTheDefaultButtonOfADialog) {
    struct Dialog : Window {
        bool OnCreate(Event&) override {
            table = PropertyTable::Create(*this, nullptr);
            table->SetColumns(std::vector<PropertyTableColumn>(5, {U"", 50}), false);
            table->Move({}, {300, 100});
            row = table->AddRow(std::make_unique<Row>(7));
            table->SelectRow(*row);
            // The button gets the id 1 and would turn an Enter that the table doesn't keep into a
            // command.
            PushButton::Create(*this, U"OK", 1)->Move({0, 100}, {80, 25});
            table->SetFocus();
            return true;
        }
        void OnCommand(Event&, const WindowHandle&, uint32_t, uint32_t) override { ++*clicks; }
        PropertyTable* table = nullptr;
        Row* row = nullptr;
        // Points to a counter of the test, since the dialog is gone when the counter is read.
        int* clicks = nullptr;
    };
    int clicks = 0;
    String name;
    auto dialog = std::make_unique<Dialog>();
    Dialog* const shown = dialog.get();
    shown->clicks = &clicks;
    // Makes a step for Play that presses and releases one key.
    const auto press = [&](Key key) {
        return [=, this] {
            display->Press(key);
            display->Release(key);
        };
    };
    // The first Enter opens the editor on the name, the text replaces the old one and the second
    // Enter confirms it. The name is copied out while the dialog still exists.
    Play({press(Key::Enter), [&] { display->Type(U"new"); }, press(Key::Enter),
          [&] { name = shown->row->name.GetValue(); }, [=] { shown->EndModal(); }});
    EXPECT_TRUE(Window::RunModal(std::move(dialog), *window, U"", 0, 400, 300));
    EXPECT_EQ(name, String(U"new"));
    EXPECT_EQ(clicks, 0);
}

TEST_F(PropertyTables, TellOnlyOfChangesThatWereMade) {
    AddRows({1, 2, 3});
    // The empty id belongs to none of these rows and is passed over.
    table->SelectRowsById({rows[0]->GetId(), rows[2]->GetId(), Uuid()});
    EXPECT_EQ(Row::selected, 2);
    table->BeginEditCell(*rows[0], Name);
    EXPECT_FALSE(IsEditing()) << "one at a time";
    table->BeginEditCell(*rows[0], Number);
    Type(U"5");
    Press(Key::Escape);
    EXPECT_EQ(edits, 0);
    Row::isColorChosen = false;
    // The choice is cancelled, so nothing has been edited.
    table->BeginEditCell(*rows[0], Tint);
    EXPECT_EQ(edits, 0);
    Row::isColorChosen = true;
    // A colour has no editor to confirm: the edit is complete as soon as the choice is made.
    table->BeginEditCell(*rows[0], Tint);
    EXPECT_EQ(edits, 1);
    EXPECT_EQ(rows[0]->tint.GetValue(), Color(0xFF0000));
}

TEST_F(PropertyTables, RemoveRowsAtAnyTime) {
    AddRows({1, 2, 3, 4, 5});
    table->SelectRow(*rows[1]);
    table->BeginEditCell(*rows[1], Number);
    Type(U"9");
    selections = 0;
    // The row goes while its editor is open and holds unconfirmed text. It is deleted at once, but
    // the changed selection is told later, after Settle.
    table->RemoveRow(*rows[1]);
    EXPECT_FALSE(IsEditing());
    EXPECT_EQ(Row::deleted, 1);
    Settle();
    EXPECT_EQ(selections, 1);
    EXPECT_EQ(GetOrder(), (Order{1, 3, 4, 5}));

    table->SelectRowsById({rows[0]->GetId(), rows[3]->GetId(), rows[4]->GetId()});
    // The selected row loses its id. It must still be found and removed as selected.
    rows[3]->number.SetValue(0);
    table->BeginUpdate();
    table->ForEachSelectedRow([&](PropertyTableRow& row) { table->RemoveRow(row); });
    table->AddRow(std::make_unique<Row>(6));
    // The selection is already empty before the update ends.
    EXPECT_EQ(table->GetSelectedRow(), nullptr);
    table->EndUpdate();
    EXPECT_EQ(GetOrder(), (Order{3, 6}));
    table->RemoveAllRows();
    // One row was removed first, then three, and now the last two.
    EXPECT_EQ(Row::deleted, 6);
    Settle();

    AddRows({7, 8});
    table->BeginUpdate();
    table->RemoveRow(*rows.back());
    // No EndUpdate follows. The row with 7 must be deleted along with the table, and the 8 removed
    // before must not be deleted twice.
    window->Destroy();
    Settle();
    EXPECT_EQ(Row::deleted, 8) << "the window closes before the update ends";
}

/// A document may throw away and make all rows while one of its values is set.
TEST_F(PropertyTables, ARowMayGoWhileItsValueIsSet) {
    struct Remover : PropertyHandler {
        explicit Remover(PropertyTable& table) : table(table) {}
        // Deletes the row and with it the property that is making this call.
        void PropertyChanged(Property&) override { table.RemoveAllRows(); }
        PropertyTable& table;
    } remover(*table);
    for (const int32_t column : {Name, Number, Mode, Height, Tint}) {
        AddRows({1});
        rows.back()->GetProperty(column)->AddHandler(remover);
        table->SelectRow(*rows.back());
        table->BeginEditCell(*rows.back(), column);
        // Moves to another choice, so that Enter has a new value to set.
        if (column == Mode)
            Press(Key::Down);
        // For the colour the row is gone already, as BeginEditCell has set the value; Enter then
        // meets an empty table.
        Press(Key::Enter);
        EXPECT_EQ(ListView::CountRows(list), 0) << column;
    }
    EXPECT_EQ(Row::deleted, 5);
}

TEST_F(PropertyTables, SortUpwardsAndWaitForAnOpenEditor) {
    table->SortByColumn(Number);
    AddRows({3, 1});
    table->AddRow(std::make_unique<PropertyTableSectionRow>(U"Section"));
    // The section must go because GetOrder can only read rows with a number.
    table->RemoveRow(*static_cast<PropertyTableRow*>(ListView::GetRow(list, 0)));
    EXPECT_EQ(GetOrder(), (Order{1, 3})) << "the section stood in front";
    table->SelectRow(*rows[0]);
    table->BeginEditCell(*rows[0], Name);
    // The row with 1 stands first and now has 5. By its number it belongs behind the 3, but the
    // order waits for the editor.
    rows[1]->number.SetValue(5);
    Settle();
    EXPECT_EQ(GetOrder(), (Order{5, 3})) << "nothing moves under the editor";
    // Closing the editor lets the delayed sort happen, even though nothing was confirmed.
    Press(Key::Escape);
    EXPECT_EQ(GetOrder(), (Order{3, 5}));
}

TEST_F(PropertyTables, ScrollingTakesWhatIsTyped) {
    AddRows(std::vector<int32_t>(50, 1));
    table->SelectRow(*rows[0]);
    table->BeginEditCell(*rows[0], Number);
    Type(U"8");
    // The editor wouldn't move along with its cell, so scrolling closes it and takes the valid
    // text as the value.
    ListView::Scroll(list, {0, 50});
    EXPECT_FALSE(IsEditing());
    EXPECT_EQ(rows[0]->number.GetValue(), 8);

    ClosingHandler closing(*window);
    rows[0]->number.AddHandler(closing);
    table->BeginEditCell(*rows[0], Number);
    Type(U"9");
    // Taking the 9 calls the handler, which closes the window in the middle of scrolling. The
    // table must not go on with a list that is gone.
    ListView::Scroll(list, {0, 50});
    EXPECT_FALSE(closing.window.Exists());
}

TEST_F(PropertyTables, AClickBesideTheEditorMayCloseTheWindow) {
    AddRows({1, 2});
    ClosingHandler closing(*window);
    rows[0]->number.AddHandler(closing);
    table->SelectRow(*rows[0]);
    table->BeginEditCell(*rows[0], Number);
    Type(U"9");
    // The press takes the typed 9, and that closes the window before the click is done.
    Click(*rows[1], Mode); // partly hidden: the table scrolls to it
    EXPECT_FALSE(closing.window.Exists());
}

TEST_F(PropertyTables, OfferRowsToMenusAndDrags) {
    AddRows({1, 2});
    const Point place = Platform::Windows::ToScreen(list, PlaceOf(*rows[1], Number).Centre());
    display->PointAt(place);
    // The right button selects the row below the pointer first, so that the menu is for that row.
    display->Press(Platform::Windows::Button::Right);
    display->Release(Platform::Windows::Button::Right);
    Settle();
    EXPECT_EQ(menuPlace, place);
    EXPECT_EQ(table->GetSelectedRow(), rows[1]);

    display->Press();
    // Moving 30 pixels with the button down is far enough to begin a drag with the item that the
    // row gives.
    display->PointAt({place.x, place.y + 30});
    Settle();
    EXPECT_TRUE(GetControlObject(list)->IsDragging());
    display->Release();
    Settle();
    EXPECT_FALSE(GetControlObject(list)->IsDragging());
}

TEST_F(PropertyTables, ColumnsKeepTheirWidthsInAnyScale) {
    // At 144 dpi this is 91.5 pixels. Whichever way that is rounded, the width must come back as
    // 61 and not drift.
    table->SetColumnWidth(Number, 61);
    display->SetDpi(144);
    Settle();
    EXPECT_EQ(table->GetColumnWidth(Number), 61);
    // 100 * 1.5: the native list counts in pixels, the table in units that don't depend on the
    // scale.
    EXPECT_EQ(ListView::GetColumnWidth(list, Name), 150);

    const auto doubleClickDivider = [&] {
        // The right edge of the name column at the height of the header is where the divider lies.
        DoubleClick(Platform::Windows::ToScreen(list, {ListView::GetCellPlace(list, 0, Name).right, 10}));
    };
    doubleClickDivider();
    EXPECT_EQ(ListView::GetColumnWidth(list, Name), 150) << "without rows";
    AddRows({1});
    rows[0]->name.SetValue(U"A name that is much longer than its column");
    doubleClickDivider();
    EXPECT_GT(ListView::GetColumnWidth(list, Name), 300);
    // The double clicks went to the divider, so they must not have sorted by the column. -1 stands
    // for no sorting.
    EXPECT_EQ(table->GetSortColumn(), -1);
}

} // namespace Core::Windows::Controls
