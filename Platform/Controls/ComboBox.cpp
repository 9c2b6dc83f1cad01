/*
 * Shows one chosen text in a field and opens a ComboList to choose another. Messages enter at
 * Box::OnMessage(), which handles keys and focus itself and offers the rest to OnMessageOpen()
 * while there is a list; what that doesn't want, and everything else, goes to OnMessageClosed().
 * The existence of list_ is the open state: while it is set, the choice in progress is the row
 * marked in the list, and a choice of the user reaches selected_ in Close(). The list refers to
 * items_ directly, so it is closed before the items change.
 */
#include "Platform/Controls/ComboBox.h"

#include "Platform/Controls/ComboList.h"
#include "Platform/Controls/RowList.h"
#include "Platform/Drawing/Theme.h"

#include <algorithm>

#include <glib.h>

namespace Platform::Controls::ComboBox {

namespace {

namespace Theme = Drawing::Theme;

constexpr int Margin = 5;
constexpr int ArrowSide = 11;
constexpr int ArrowRoom = 22;
constexpr int PageItems = 7;

class Box : public Control {
public:
    int InsertItem(int index, std::string text);
    void RemoveAllItems();
    int Count() const { return static_cast<int>(items_.size()); }
    void Select(int index);
    int Selection() const { return list_ ? list_->Marked() : selected_; }
    void SetListWidth(int width) { listWidth_ = width; }
    void Open();
    void Close(bool take);
    bool IsOpen() const { return list_ != nullptr; }

protected:
    intptr_t OnMessage(const Message& message) override;
    void Paint(Canvas& canvas) override;

private:
    intptr_t OnMessageClosed(const Message& message);
    bool OnMessageOpen(const Message& message);
    void PressOpen(const Message& message);
    void ReleaseOpen(const Message& message);
    bool PressKey(const Message& message);
    int FindTarget(Key key) const;
    int FindLetter(char32_t letter) const;
    void MoveTo(int index); ///< in the open list, or at once

    std::vector<std::string> items_;
    int selected_ = -1;
    int listWidth_ = 0;
    std::unique_ptr<ComboList> list_;
    /// The pointer moved or was pressed in the list: a release there takes the item.
    bool hasEntered_ = false;
};

int Box::InsertItem(int index, std::string text) {
    if (index < 0 || index > Count())
        return -1;
    Close(false);
    items_.insert(items_.begin() + index, std::move(text));
    // Adds 1 when the new item lands at or before the chosen one: with 2 chosen, inserting at 1
    // gives 3, inserting at 3 leaves 2. A choice of -1 stays, since index is at least 0.
    selected_ += selected_ >= index;
    return index;
}

void Box::RemoveAllItems() {
    Close(false);
    items_.clear();
    Select(-1);
}

void Box::Select(int index) {
    // What is out of range becomes -1: of 3 items, 2 stays 2, while 3 and -5 both choose nothing.
    selected_ = index < Count() ? std::max(index, -1) : -1;
    if (list_)
        list_->Mark(selected_, true);
    Repaint();
}

void Box::Open() {
    if (list_)
        return;
    Notify(Notice::ListOpens);
    // The parent's handler has just run and may have destroyed the window or opened the list
    // itself, so both are asked again.
    if (!Windows::Exists(Window()) || list_)
        return;
    list_ = std::make_unique<ComboList>(Window(), items_, Windows::GetPlaceOnScreen(Window()), listWidth_);
    list_->Mark(selected_, true);
    hasEntered_ = false;
    // With the capture, presses outside the list arrive here too, and PressOpen() can close it.
    Windows::SetCapture(Window());
    Repaint();
}

void Box::Close(bool take) {
    if (!list_)
        return;
    // The mark has to be read before the list goes. The list goes before the capture is released,
    // so that a CaptureLost that follows finds no list and doesn't close a second time.
    const int marked = list_->Marked();
    list_.reset();
    if (Windows::GetCapture() == Window())
        Windows::ReleaseCapture();
    // With 2 chosen and 4 marked, taking gives 4, then SelectionChanged, then ListClosed. With the
    // same item marked only ListClosed is sent; without taking, ListLeft.
    const bool isChanged = take && marked != selected_;
    selected_ = isChanged ? marked : selected_;
    Repaint();
    if (isChanged)
        Notify(Notice::SelectionChanged);
    Notify(take ? Notice::ListClosed : Notice::ListLeft);
}

void Box::MoveTo(int index) {
    // Callers pass what they found without checking it: -1 from FindLetter(), or a wheel step past
    // either end, does nothing here and notifies nobody.
    if (index < 0 || index >= Count() || index == Selection())
        return;
    if (list_) {
        list_->Mark(index, true);
        return;
    }
    Select(index);
    Notify(Notice::SelectionChanged);
}

int Box::FindTarget(Key key) const {
    const Key upright = key == Key::Left ? Key::Up : key == Key::Right ? Key::Down : key;
    return FindRow(upright, Selection(), Count(), list_ ? list_->PageItems() : PageItems);
}

/// The next item that begins with it, round and round.
int Box::FindLetter(char32_t letter) const {
    const int count = Count();
    // The search starts after the current item and tests that one last: from 3 of 4 items the
    // first index is (3 + 1) % 4 = 0. With nothing chosen it also starts at 0, and without items
    // the loop doesn't run, so nothing is divided by 0.
    for (int i = 1; i <= count; ++i) {
        const int index = (Selection() + i) % count;
        const gunichar first = g_utf8_get_char_validated(items_[static_cast<size_t>(index)].c_str(), -1);
        if (g_unichar_tolower(first) == g_unichar_tolower(letter))
            return index;
    }
    return -1;
}

bool Box::PressKey(const Message& message) {
    const bool isUpOrDown = message.key == Key::Up || message.key == Key::Down;
    // Alt with Up or Down works as F4 does; without Alt these keys go on to FindTarget() and move
    // the choice.
    if (message.key == Key::F4 || (isUpOrDown && message.modifiers & Windows::ModifierAlt)) {
        list_ ? Close(true) : Open();
        return true;
    }
    if (list_ && (message.key == Key::Enter || message.key == Key::Escape)) {
        Close(message.key == Key::Enter);
        return true;
    }
    const int target = FindTarget(message.key);
    MoveTo(target);
    // A key with a target counts as used even when MoveTo() had nothing to change.
    return target >= 0;
}

intptr_t Box::OnMessage(const Message& message) {
    switch (message.code) {
    case Code::KeysWanted:
        if (message.key == Key::Tab) // takes the choice and goes on
            Close(true);
        // Enter and Escape are claimed only while the list is open. After Tab it is closed
        // already, so they aren't claimed then.
        return Windows::NeedsArrows | Windows::NeedsCharacters |
               (list_ ? Windows::NeedsEnter | Windows::NeedsEscape : 0);
    case Code::KeyDown:
        if (PressKey(message))
            return 0;
        break;
    case Code::Character:
        MoveTo(FindLetter(message.character));
        return 0;
    case Code::FocusGained:
        Repaint();
        Notify(Notice::FocusGained);
        return 0;
    case Code::FocusLost:
        Close(false);
        Repaint();
        Notify(Notice::FocusLost);
        return 0;
    case Code::Destroy:
    case Code::DpiChangedBeforeParent:
        // The list must not outlive its owner, and its row height and width were measured for the
        // old DPI.
        Close(false);
        break;
    default:
        break;
    }
    return list_ && OnMessageOpen(message) ? 0 : OnMessageClosed(message);
}

intptr_t Box::OnMessageClosed(const Message& message) {
    switch (message.code) {
    case Code::LeftDown:
    case Code::LeftDoubleClick:
        Control::OnMessage(message);
        Open();
        return 0;
    case Code::Wheel:
        if (HasFocus()) {
            // Turning up goes to the item before. Without the focus the wheel is left to the base
            // class, so the choice doesn't change by chance.
            MoveTo(Selection() + (message.wheel > 0 ? -1 : 1));
            return 0;
        }
        break;
    default:
        break;
    }
    return Control::OnMessage(message);
}

/// Everything that the pointer does comes here while the list is open.
bool Box::OnMessageOpen(const Message& message) {
    switch (message.code) {
    case Code::PointerMoved:
        if (const int item = list_->ItemAt(message.screen); item >= 0) {
            hasEntered_ = true;
            // Marks without scrolling; otherwise a row that is cut off at the edge would jump away
            // under the pointer. Outside the rows the last mark stays.
            list_->Mark(item, false);
        }
        return true;
    case Code::LeftDown:
    case Code::LeftDoubleClick:
    case Code::MiddleDown:
    case Code::RightDown:
        PressOpen(message);
        return true;
    case Code::LeftUp:
        ReleaseOpen(message);
        return true;
    case Code::Wheel:
        list_->Scroll(message.wheel > 0 ? -3 : 3);
        return true;
    case Code::CaptureLost:
        // Pressing the list's scroll bar moves the capture there, and the list has to stay open
        // for that. Without a bar GetBar() is 0 and would equal an empty sender, hence the second
        // test.
        if (message.sender != list_->GetBar() || !message.sender)
            Close(false);
        return false;
    default:
        return false;
    }
}

void Box::PressOpen(const Message& message) {
    const bool isLeft = message.code == Code::LeftDown || message.code == Code::LeftDoubleClick;
    // The field itself counts as outside, so a press on it closes the list; OnMessageOpen() then
    // reports it as done, and it doesn't open again.
    if (!list_->Contains(message.screen)) {
        Close(false);
        if (isLeft) // The release belongs to this press.
            Windows::SetCapture(Window());
        return;
    }
    // The bar is asked first: a press on it scrolls and neither marks an item nor sets
    // hasEntered_.
    if (isLeft && !list_->PressBar(message)) {
        hasEntered_ = true;
        list_->Mark(list_->ItemAt(message.screen), false);
    }
}

void Box::ReleaseOpen(const Message& message) {
    // The release of the click that opened the list takes nothing unless the pointer has been in
    // the list. So one can click twice, or press, drag and release.
    if (hasEntered_ && list_->ItemAt(message.screen) >= 0)
        Close(true);
}

void Box::Paint(Canvas& canvas) {
    const Rect client = Client();
    const int dpi = canvas.Dpi();
    const int radius = Scale(Theme::FieldRadius);
    const bool hasFocus = HasFocus() || list_;
    FillFromParent(canvas, Code::LabelColors);
    canvas.FillRound(client, radius, IsEnabled() ? Theme::Window : Theme::DisabledFace);
    canvas.FrameRound(client, radius, hasFocus ? Theme::FocusWidth(dpi) : Theme::LineWidth(dpi),
                      hasFocus      ? Theme::Highlight
                      : IsEnabled() ? Theme::Border
                                    : Theme::Line);

    const int side = Scale(ArrowSide);
    const int room = Scale(ArrowRoom);
    // Centres the arrow in its room: at 96 DPI it begins (22 + 11) / 2 = 16 pixels from the right
    // edge and ends 5 from it.
    const Point arrow{client.right - (room + side) / 2, (client.Height() - side) / 2};
    canvas.Draw(Drawing::Mark::ArrowDown, Rect::At(arrow, {side, side}),
                IsEnabled() ? Theme::GreyText : Theme::DisabledText);
    // Paints selected_, not Selection(): the field keeps the old text while another row is marked
    // in the open list.
    if (selected_ >= 0) {
        canvas.SetTextColor(IsEnabled() ? Theme::Text : Theme::DisabledText);
        PaintLine(canvas, items_[static_cast<size_t>(selected_)],
                  {Scale(Margin), 0, client.right - room, client.bottom});
    }
}

} // namespace

Handle Create(Handle parent, uint32_t id) {
    return Control::Create(std::make_shared<Box>(), parent, id);
}

int InsertItem(Handle box, int index, std::string text) {
    return With<Box>(box, -1, &Box::InsertItem, index, std::move(text));
}

int AddItem(Handle box, std::string text) {
    return InsertItem(box, CountItems(box), std::move(text));
}

void RemoveAllItems(Handle box) {
    Do<Box>(box, &Box::RemoveAllItems);
}

int CountItems(Handle box) {
    return With<Box>(box, 0, &Box::Count);
}

void Select(Handle box, int index) {
    Do<Box>(box, &Box::Select, index);
}

int GetSelection(Handle box) {
    return With<Box>(box, -1, &Box::Selection);
}

void SetListWidth(Handle box, int width) {
    Do<Box>(box, &Box::SetListWidth, width);
}

void ShowList(Handle box, bool shown) {
    // Hiding takes the marked row as F4 does, so the parent gets the notices of Close().
    if (const auto control = Control::Find<Box>(box))
        shown ? control->Open() : control->Close(true);
}

bool IsListShown(Handle box) {
    return With<Box>(box, false, &Box::IsOpen);
}

} // namespace Platform::Controls::ComboBox
