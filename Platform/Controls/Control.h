#pragma once

#include "Platform/Windows/Window.h"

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

/// What all controls share: a press gives the focus to those that are tab stops; text, font, focus and
/// enabling repaint; the pointer and the left button are followed.
class Control {
public:
    virtual ~Control() = default;
    Control() = default;
    Control(const Control&) = delete;
    Control& operator=(const Control&) = delete;

    /// Makes the window, shown unless `request.shown` is changed afterwards. 0 when it can't be.
    static Handle Create(std::shared_ptr<Control> control, Windows::WindowRequest request);

protected:
    /// What a class doesn't want goes to the class below it.
    virtual intptr_t OnMessage(const Message& message);
    virtual void Paint(Canvas& canvas) = 0;
    /// The left button went down and up inside, or a key did the same.
    virtual void Clicked() {}

    Handle Window() const { return window_; }
    Rect Client() const { return Rect::At({}, Windows::ClientSize(window_)); }
    int Scale(int length) const;
    bool HasFocus() const { return Windows::Focus() == window_; }
    /// What it looks like; a window that waits for a dialog doesn't turn grey.
    bool IsEnabled() const { return Windows::IsEnabledItself(window_); }
    bool IsUnderPointer() const { return under_; }
    bool IsPressed() const { return pressed_; } ///< and the pointer is still inside

    void Repaint() const { Windows::Invalidate(window_); }
    void Notify(uint32_t notification = 0) const; ///< a Command to the parent
    /// The parent sets text colour and background, which is then filled.
    void FillFromParent(Canvas& canvas, uint32_t code) const;

private:
    void Follow(const Message& message);

    Handle window_ = 0;
    bool under_ = false;
    bool held_ = false; ///< the left button went down here
    bool pressed_ = false;
};

} // namespace Platform::Controls
