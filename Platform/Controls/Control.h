#pragma once

#include "Platform/Windows/Window.h"

#include <functional>
#include <memory>
#include <type_traits>
#include <utility>

/// Native controls: they paint, take input and notify their parent. A control is a window whose work is done
/// by an object of one of these classes; it lives as long as its window, and while one of its handlers runs.
namespace Platform::Controls {

using Drawing::Canvas;
using Drawing::Color;
using Drawing::Point;
using Drawing::Rect;
using Drawing::Size;
using Windows::Code;
using Windows::Handle;
using Windows::Key;
using Windows::Message;

/// What a control tells its parent: the `notification` of a Command, with the control as `sender`. Only what
/// the user does is told, unless the control says otherwise.
struct Notice {
    enum : uint32_t {
        Clicked,          ///< buttons; a check box has changed already
        Edited,           ///< edit box: the text changed
        SelectionChanged, ///< combo box, list box, tabs. List view: pointer is a ListView::Change
        DoubleClicked,    ///< list box, list view. point: in the list
        Moved,            ///< track bar
        ListOpens,        ///< combo box, before its list is there
        ListClosed,       ///< combo box, after the choice, also of the same item
        ListLeft,         ///< combo box, without a choice
        FocusGained,      ///< combo box
        FocusLost,        ///< combo box
        ColumnClicked,    ///< list view. value: column
        DragBegun         ///< list view. value: row; point: where the button went down, in the list
    };
};

/// Messages that only controls know.
struct ControlCode {
    enum : uint32_t {
        FindControl = Code::FirstOfControls + 0x100, ///< answer: the Control. What Control::Find asks

        // To the control's own window, so that a wrapper sees them first
        TextEdited,           ///< edit box: the user changed the text. Default: Notice::Edited to the parent
        DividerDoubleClicked, ///< list view. value: the column left of the divider

        // From lists to their parent
        DrawRow,    ///< canvas, rect, value: row; pointer: what it carries; notification: RowState
        MeasureRow, ///< answer: height of all rows in pixels; 0: as the list likes
        KeyInList   ///< from list boxes. key, modifiers; value: row. Answer: 0 go on, 1 done
    };
};

/// Any together.
enum RowState : uint32_t {
    RowSelected = 1,
    RowFocused = 2 ///< the keys act on it, and the list has the focus
};

/// What all controls share: a press gives the focus to those that are tab stops; text, font, focus and
/// enabling repaint; the pointer and the left button are followed.
class Control : public std::enable_shared_from_this<Control> {
public:
    virtual ~Control() = default;
    Control() = default;
    Control(const Control&) = delete;
    Control& operator=(const Control&) = delete;

    /// Makes the window, and shows it. 0 when it can't be made.
    static Handle Create(std::shared_ptr<Control> control, Windows::WindowRequest request);
    /// The same for one that the Tab key reaches.
    static Handle Create(std::shared_ptr<Control> control, Handle parent, uint32_t id,
                         Windows::WindowRequest request = {});

    /// The control behind a window; null when it is another one or none.
    template <typename T>
    static std::shared_ptr<T> Find(Handle window) {
        Control* const control = FindAny(window);
        return control ? std::dynamic_pointer_cast<T>(control->shared_from_this()) : nullptr;
    }

protected:
    /// What a class doesn't want goes to the class below it.
    virtual intptr_t OnMessage(const Message& message);
    virtual void Paint(Canvas& canvas) = 0;
    /// The left button went down and up inside, or a key did the same.
    virtual void Clicked() {}

    Handle Window() const { return window_; }
    Rect Client() const { return Rect::At({}, Windows::GetClientSize(window_)); }
    int Scale(int length) const;
    bool HasFocus() const { return Windows::GetFocus() == window_; }
    /// What it looks like; a window that waits for a dialog doesn't turn grey.
    bool IsEnabled() const { return Windows::IsEnabledItself(window_); }
    bool IsUnderPointer() const { return under_; }
    bool IsPressed() const { return pressed_; } ///< and the pointer is still inside

    void Repaint() const { Windows::Invalidate(window_); }
    void Notify(uint32_t notification = 0, Message details = {}) const; ///< a Command to the parent
    void AskForColors(Canvas& canvas, uint32_t code) const; ///< the parent sets those of text and background
    /// The same, and the background is filled.
    void FillFromParent(Canvas& canvas, uint32_t code) const;
    /// A line of text, on one height with the label beside the control.
    void PaintLine(Canvas& canvas, std::string_view text, const Rect& place, uint32_t style = 0) const;
    int LineTop(Canvas& canvas) const; ///< where it begins

private:
    static Control* FindAny(Handle window);
    void Follow(const Message& message);

    Handle window_ = 0;
    bool under_ = false;
    bool held_ = false; ///< the left button went down here
    bool pressed_ = false;
};

// The functions that others call by the window do their work through these two. They take an operation of the
// control with its arguments, or any function of it.

/// Nothing when the control is another one or none.
template <typename T, typename Action, typename... Arguments>
void Do(Handle window, Action action, Arguments&&... arguments) {
    if (const auto control = Control::Find<T>(window))
        std::invoke(action, *control, std::forward<Arguments>(arguments)...);
}

/// `otherwise` when the control is another one or none.
template <typename T, typename Action, typename... Arguments>
auto With(Handle window, std::invoke_result_t<Action, T&, Arguments...> otherwise, Action action,
          Arguments&&... arguments) {
    const auto control = Control::Find<T>(window);
    return control ? std::invoke(action, *control, std::forward<Arguments>(arguments)...) : otherwise;
}

} // namespace Platform::Controls
