/*
 * Keeps a native drop-down list and a list of item objects in step, and turns the control's
 * notices into calls of a handler. An index means the same place in both lists, so Insert has to
 * change both. OnCommand follows whether the list is open and holds back changes until it closes.
 */
#include "Core/Windows/Controls/ComboBox.h"

#include "Platform/Controls/ComboBox.h"

namespace Core::Windows::Controls {

namespace Native = Platform::Controls::ComboBox;
using Platform::Controls::Notice;

ComboBox* ComboBox::Create(const WindowHandle& parent, ComboBoxHandler* handler, bool sorted) {
    return Window::Create(std::make_unique<ComboBox>(handler, sorted), parent, U"",
                          WindowFlags::Child | WindowFlags::Plain);
}

WindowHandle ComboBox::MakeControl() {
    return Native::Create(handle_);
}

bool ComboBox::Insert(std::unique_ptr<ComboBoxItem> item) {
    const uint32_t place = sorted_ ? FindPlace(item->text_) : items_.GetCount();
    // The control comes first: if it refuses, items_ is still unchanged and the item is destroyed
    // on return.
    const int index =
        Native::InsertItem(GetControl().GetHandle(), static_cast<int>(place), item->text_.ToStdString());
    if (index < 0)
        return false;
    items_.Insert(place, std::move(item));
    // The items behind the new one have moved by one place, so their indices are renewed too.
    for (uint32_t i = place; i < items_.GetCount(); ++i)
        items_[i]->index_ = static_cast<int32_t>(i);
    return true;
}

/// Behind equal texts.
uint32_t ComboBox::FindPlace(const Types::String& text) const {
    // Relies on the items being sorted already. With "Universe 2" and "Universe 10" present,
    // "Universe 3" gets place 1.
    uint32_t place = 0;
    while (place < items_.GetCount() && items_[place]->text_.CompareNatural(text) <= 0)
        ++place;
    return place;
}

void ComboBox::SelectItem(int32_t index) {
    Native::Select(GetControl().GetHandle(), index);
}

ComboBoxItem* ComboBox::GetSelectedItem() const {
    const int index = Native::GetSelection(GetControl().GetHandle());
    return index < 0 ? nullptr : items_[static_cast<uint32_t>(index)];
}

void ComboBox::OpenList() {
    Native::ShowList(GetControl().GetHandle(), true);
}

void ComboBox::OnCommand(Event&, const WindowHandle&, uint32_t notification, uint32_t) {
    switch (notification) {
    case Notice::SelectionChanged:
        // With the list open the choice isn't final yet; closing it reports the selection.
        if (!isListOpen_)
            Report(Closed::No);
        break;
    case Notice::ListOpens:
        isListOpen_ = true;
        break;
    case Notice::ListClosed:
    case Notice::ListLeft:
        isListOpen_ = false;
        Report(notification == Notice::ListClosed ? Closed::ByChoice : Closed::Without);
        break;
    case Notice::FocusGained:
    case Notice::FocusLost:
        NotifyAncestorsOfFocus(*this, notification == Notice::FocusGained);
        break;
    default:
        break;
    }
}

/// The control has finished with its notice by then. A handler may destroy the box.
void ComboBox::Report(Closed closed) {
    if (!handler_)
        return;
    Post([this, closed] {
        // Handle and handler are copied to the stack, because the first call may destroy the box
        // and its members with it. The second call is made only if the window still exists.
        const WindowHandle self = *this;
        ComboBoxHandler* const handler = handler_;
        handler->OnSelectionChanged(*this);
        if (closed != Closed::No && self.Exists())
            handler->OnListClosed(*this, closed == Closed::ByChoice);
    });
}

} // namespace Core::Windows::Controls
