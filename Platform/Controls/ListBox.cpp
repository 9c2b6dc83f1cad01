/*
 * Shows rows of which one at most is selected, leaving layout and painting to RowList. Keys and
 * clicks pass through Choose, which calls Select and notifies; a call from the program goes to
 * Select directly and stays silent. The parent is offered each key before the list acts on it.
 */
#include "Platform/Controls/ListBox.h"

#include "Platform/Controls/RowList.h"

#include <algorithm>

namespace Platform::Controls::ListBox {

namespace {

class Box : public RowList {
public:
    int AddRow(void* row);
    void RemoveAllRows();
    void Select(int index);
    int Selection() const { return selected_; }
    void SetContentWidth(int width);

protected:
    intptr_t OnMessage(const Message& message) override;
    int ContentWidth() const override { return contentWidth_; }
    // Rows fill the view when the content is narrower: 50 in a client of 200 gives 200, while 300
    // stays 300.
    int RowWidth() const override { return std::max(contentWidth_, Client().Width()); }
    uint32_t StateOf(int index) const override;
    bool HasFocusedRow() const override { return Has(selected_); }

private:
    bool AskParent(const Message& message) const;
    void Choose(int index); ///< as the user does

    int selected_ = -1;
    int contentWidth_ = 0;
};

int Box::AddRow(void* row) {
    rows_.push_back({row, 0});
    Arrange();
    // The new row is the last, so this is its index.
    return CountRows() - 1;
}

void Box::RemoveAllRows() {
    rows_.clear();
    // Reset before Arrange, so the list isn't laid out with a selection that no longer exists.
    selected_ = -1;
    Arrange();
}

void Box::SetContentWidth(int width) {
    contentWidth_ = width;
    Arrange();
}

uint32_t Box::StateOf(int index) const {
    return index != selected_ ? 0 : HasFocus() ? RowSelected | RowFocused : RowSelected;
}

void Box::Select(int index) {
    // An index without a row clears the selection.
    selected_ = Has(index) ? index : -1;
    ShowRow(selected_);
    Repaint();
}

void Box::Choose(int index) {
    // A click beside the rows gives -1 and keeps the selection, and choosing the same row again
    // sends no second notice.
    if (index != selected_ && Has(index)) {
        Select(index);
        Notify(Notice::SelectionChanged);
    }
}

// Sends a copy of the key message with the list as sender and the selected row, or -1, as value.
// Any answer but zero means that the parent has used the key.
bool Box::AskParent(const Message& message) const {
    Message question = message;
    question.code = ControlCode::KeyInList;
    question.sender = Window();
    question.value = selected_;
    return Windows::Send(Windows::GetParent(Window()), std::move(question)) != 0;
}

intptr_t Box::OnMessage(const Message& message) {
    switch (message.code) {
    case Code::KeyDown:
        if (AskParent(message))
            return 0;
        // A key that leads to the row already selected is still used up here; a negative target
        // passes it on to RowList.
        if (const int target = FindTarget(message.key, selected_); target >= 0) {
            Choose(target);
            return 0;
        }
        break;
    case Code::LeftDown:
    case Code::LeftDoubleClick: {
        Control::OnMessage(message);
        const int row = RowAt(message.point);
        // Comes before the double click's notice, so whoever receives that finds the clicked row
        // selected.
        Choose(row);
        if (row >= 0 && message.code == Code::LeftDoubleClick) {
            Windows::ReleaseCapture(); // an editor may open now
            Notify(Notice::DoubleClicked);
        }
        return 0;
    }
    default:
        break;
    }
    return RowList::OnMessage(message);
}

} // namespace

Handle Create(Handle parent, uint32_t id) {
    Windows::WindowRequest request;
    request.border = true;
    request.scrollUpright = true;
    request.scrollLevel = true;
    return Control::Create(std::make_shared<Box>(), parent, id, std::move(request));
}

int AddRow(Handle list, void* row) {
    return With<Box>(list, -1, &Box::AddRow, row);
}

void RemoveAllRows(Handle list) {
    Do<Box>(list, &Box::RemoveAllRows);
}

int CountRows(Handle list) {
    return With<Box>(list, 0, &Box::CountRows);
}

void* GetRow(Handle list, int index) {
    return With<Box>(list, nullptr, &Box::GetRow, index);
}

void Select(Handle list, int index) {
    Do<Box>(list, &Box::Select, index);
}

int GetSelection(Handle list) {
    return With<Box>(list, -1, &Box::Selection);
}

void SetRowHeight(Handle list, int height) {
    Do<Box>(list, &Box::SetRowHeight, height);
}

void SetContentWidth(Handle list, int width) {
    Do<Box>(list, &Box::SetContentWidth, width);
}

Rect GetRowPlace(Handle list, int index) {
    return With<Box>(list, Rect{}, &Box::RowPlace, index);
}

void Scroll(Handle list, Point by) {
    Do<Box>(list, &Box::Scroll, by);
}

} // namespace Platform::Controls::ListBox
