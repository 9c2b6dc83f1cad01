/*
 * Fills a page with list views and list boxes in different states: selected, too small, empty and
 * disabled. The rows hold pointers into one shared table of fixtures instead of texts, so the
 * page's program Run gets the requests to draw them and passes them to DrawRow. Run also turns a
 * click on a column's head into a call of Sort. Fill has to run before Pose, which puts the focus
 * on the list that Fill has stored.
 */
#include "Core/Windows/Controls/EditBox.h"
#include "Gallery/Page.h"
#include "Platform/Controls/Label.h"
#include "Platform/Controls/ListBox.h"
#include "Platform/Controls/ListView.h"
#include "Platform/Drawing/Theme.h"

#include <array>

namespace Gallery {

using namespace Platform;
using namespace Platform::Controls;
using Drawing::Rect;
using Drawing::Theme::Scale;
using Windows::Code;
using Windows::Message;
namespace Theme = Drawing::Theme;

namespace {

using Fixture = std::array<const char*, 3>;

// The rows of all lists point at these entries, so the table has to outlive the lists and must not
// move. A change to an entry shows in each list that has it.
Fixture fixtures[] = {
    {"Spot 1", "1.001", "Front truss"},
    {"Spot 2", "1.033", "Front truss"},
    {"Wash 1", "1.065", "Second truss"},
    {"Wash 2", "1.081", "Second truss"},
    {"Beam 1", "2.001", "Floor, left"},
    {"Beam 2", "2.021", "Floor, right"},
    {"Strobe", "2.041", "Behind the drums"},
    {"Smoke machine & fan", "2.045", "Under the stage, near the lift"},
    {"Cyc 1", "3.001", "Back wall"},
    {"Cyc 2", "3.009", "Back wall"},
    {"Cyc 3", "3.017", "Back wall"},
    {"House light", "4.001", "Auditorium"},
};

Handle focused = 0;

void DrawRow(const Message& message) {
    Drawing::Canvas& canvas = *message.canvas;
    const bool isSelected = message.notification & RowSelected;
    // Only the list with the focus paints its selection in the strong colours; elsewhere a
    // selected row gets the face colour and keeps its usual text colour.
    const bool isStrong = isSelected && Windows::GetFocus() == message.sender;
    if (isSelected)
        canvas.Fill(message.rect, isStrong ? Theme::Highlight : Theme::Face);
    const bool isEnabled = Windows::IsEnabledItself(message.sender);
    // Disabled comes first, so the selected row of the disabled list box has grey text too.
    canvas.SetTextColor(!isEnabled ? Theme::DisabledText : isStrong ? Theme::HighlightText : Theme::Text);
    const Fixture& fixture = *static_cast<const Fixture*>(message.pointer);
    const int margin = Scale(6, canvas.Dpi());
    constexpr uint32_t Style = Drawing::TextOneLine | Drawing::TextMiddle | Drawing::TextEllipsis;
    // No columns means a list box: the name alone gets the whole row.
    if (ListView::CountColumns(message.sender) == 0) {
        canvas.Text(fixture[0], {margin, message.rect.top, message.rect.right, message.rect.bottom}, Style);
        return;
    }
    for (int column = 0; column < 3; ++column) {
        const Rect cell = ListView::GetCellPlace(message.sender, static_cast<int>(message.value), column);
        canvas.Text(fixture[static_cast<size_t>(column)],
                    {cell.left + margin, cell.top, cell.right - margin, cell.bottom}, Style);
    }
}

void Sort(Handle list, int column) {
    ListView::SetSortMark(list, column);
    ListView::Sort(list, column, [](void* first, void* second, int column) {
        const auto text = [&](void* row) {
            return std::string((*static_cast<Fixture*>(row))[static_cast<size_t>(column)]);
        };
        // Compares as text. The addresses still come in the order of their numbers, since each has
        // one digit before the dot and three after it.
        return text(first).compare(text(second));
    });
}

intptr_t Run(Handle window, const Message& message) {
    switch (message.code) {
    case ControlCode::DrawRow:
        DrawRow(message);
        return 0;
    case Code::Command:
        if (message.notification == Notice::ColumnClicked) {
            Sort(message.sender, static_cast<int>(message.value));
            return 0;
        }
        // Other commands take the same way as the remaining messages, to RunButtons.
        break;
    default:
        break;
    }
    return RunButtons(window, message);
}

// Divides the place into a title of 18 units and the list, with 4 units between them. For {12, 12,
// 312, 188}, the title reaches from 12 to 30 and the list from 34 to 188. Places are given
// unscaled, and the lambda fits them to the page's dpi.
Handle Add(Handle page, const char* title, Rect place, Handle (*create)(Handle, uint32_t)) {
    const int dpi = Windows::GetDpi(page);
    const auto scale = [&](const Rect& rect) {
        return Rect{Scale(rect.left, dpi), Scale(rect.top, dpi), Scale(rect.right, dpi),
                    Scale(rect.bottom, dpi)};
    };
    Windows::SetPlace(Label::Create(page, title),
                      scale({place.left, place.top, place.right, place.top + 18}));
    const Handle list = create(page, 0);
    Windows::SetPlace(list, scale({place.left, place.top + 22, place.right, place.bottom}));
    return list;
}

// The columns are 282 units wide together: they fit into the first list with its 300, but not into
// the narrow one with 230. There may be at most 12 rows, one for each fixture, as the loop doesn't
// check the index.
Handle AddListView(Handle page, const char* title, Rect place, int rows) {
    const int dpi = Windows::GetDpi(page);
    const Handle list = Add(page, title, place, ListView::Create);
    ListView::AddColumn(list, "Name", Scale(100, dpi));
    ListView::AddColumn(list, "Address", Scale(70, dpi));
    ListView::AddColumn(list, "Place", Scale(112, dpi));
    for (int i = 0; i < rows; ++i)
        ListView::InsertRow(list, i, &fixtures[i]);
    return list;
}

Handle AddListBox(Handle page, const char* title, Rect place) {
    const Handle list = Add(page, title, place, ListBox::Create);
    for (Fixture& fixture : fixtures)
        ListBox::AddRow(list, &fixture);
    ListBox::Select(list, 1);
    return list;
}

/// With a text that is no length.
void AddEditor(Handle list, int row, int column) {
    using Core::Windows::Controls::EditBox;
    // The cell is already in the list's own pixels and the editor becomes a child of the list, so
    // the place is used without scaling.
    const Rect cell = ListView::GetCellPlace(list, row, column);
    // The editor is a child of the list, so its request for colours arrives at the list and not at
    // the page. The default answers first, and the mark for invalid text is put on top of that.
    Windows::SetProgram(list, [](Handle window, const Message& message) {
        const intptr_t answer = Windows::CallDefault(window, message);
        if (message.code == Code::FieldColors)
            EditBox::MarkInvalid(message);
        return answer;
    });
    EditBox* const box = EditBox::CreateMeasure(Core::Windows::WindowHandle(list), nullptr,
                                                Core::Types::Expression::Kind::Length, 0);
    box->SetText(U"2.5 m )");
    Windows::SetPlace(box->GetHandle(), cell);
}

void Fill(Handle page) {
    Windows::SetProgram(page, Run);
    focused = AddListView(page, "Several rows selected, sorted by name", {12, 12, 312, 188}, 7);
    // Sorted before the rows are selected, as the states go by position: rows 1, 2 and 4 are now
    // Beam 2, Spot 1 and Strobe.
    Sort(focused, 0);
    ListView::SetState(focused, 1, ListView::Selected, ListView::Selected);
    ListView::SetState(focused, 2, ListView::Selected, ListView::Selected);
    ListView::SetState(focused, 4, ListView::Selected | ListView::Focused, 3);

    const Handle narrow =
        AddListView(page, "Too narrow and too low, with an editor", {330, 12, 560, 188}, 12);
    ListView::SetState(narrow, 1, ListView::Selected | ListView::Focused, 3);
    // This list is not sorted, so row 3 is the fourth fixture, Wash 2, and the editor covers its
    // name.
    AddEditor(narrow, 3, 0);

    AddListView(page, "Empty", {12, 200, 312, 296}, 0);
    AddListBox(page, "List box", {330, 200, 440, 296});
    Windows::Enable(AddListBox(page, "Disabled", {450, 200, 560, 296}), false);
}

// The focus has to be set before the picture is taken, because DrawRow looks it up while painting;
// without it, no selection would have the strong colours.
void Pose(const std::function<void()>& shoot) {
    Windows::Show(Windows::GetTopLevels().front(), true);
    Windows::SetFocus(focused);
    shoot();
}

const AddPage lists{{"lists", {572, 308}, Fill, Pose}};

} // namespace

} // namespace Gallery
