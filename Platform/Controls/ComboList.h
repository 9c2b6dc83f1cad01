#pragma once

#include "Platform/Controls/Control.h"

namespace Platform::Controls {

/// The open list of a combo box: a window of its own, above everything and kept on the monitor. The combo box
/// has the focus and the capture, and hands on what concerns the list.
class ComboList {
public:
    /// `field` is the place of the combo box on the screen.
    ComboList(Handle owner, const std::vector<std::string>& items, const Rect& field, int leastWidth);
    ~ComboList();
    ComboList(const ComboList&) = delete;
    ComboList& operator=(const ComboList&) = delete;

    bool Contains(Point screen) const;
    int ItemAt(Point screen) const; ///< -1: none
    int Marked() const { return marked_; }
    void Mark(int index, bool bringIntoView);
    int PageItems() const;
    void Scroll(int items);

    /// The scroll bar takes the press, and the capture until the button is released.
    bool PressBar(const Message& message);
    Handle GetBar() const { return bar_; }

private:
    void AddBar();
    void ScrollTo(int position);
    intptr_t OnBarMessage(const Message& message) const;
    Rect RowPlace(int index) const; ///< in the window
    void Paint(Canvas& canvas) const;

    Handle owner_;
    const std::vector<std::string>& items_;
    Handle window_ = 0;
    Handle bar_ = 0; ///< 0: all items can be seen
    int rowHeight_ = 0;
    int marked_ = -1;
};

} // namespace Platform::Controls
