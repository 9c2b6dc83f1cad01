#pragma once

#include "Platform/Drawing/Geometry.h"

#include <memory>
#include <string>
#include <vector>

/// What the window core asks of the screen. Two forms: X11Display speaks X11; MemoryDisplay keeps its pixels
/// in memory and takes posted input, for tests and pictures.
///
/// Everything but Wake is for the main thread.
namespace Platform::Windows {

using Drawing::Pixels;
using Drawing::Point;
using Drawing::Rect;
using Drawing::Region;
using Drawing::Size;

/// A window of the server; 0 is none.
using Surface = uint64_t;

/// A window of another program.
constexpr Surface ForeignSurface = ~Surface{0};

enum class Key : uint16_t {
    None = 0,
    Backspace = 8,
    Tab = 9,
    Enter = 13,
    Escape = 27,
    Space = 32,
    // Digits and letters have the codes of '0' to '9' and 'A' to 'Z', whatever Shift makes of them.
    Plus = '+',
    Comma = ',',
    Minus = '-',
    Period = '.',
    Shift = 0x100,
    Ctrl,
    Alt,
    Menu,
    Up,
    Down,
    Left,
    Right,
    Home,
    End,
    PageUp,
    PageDown,
    Insert,
    Delete,
    F1 = 0x120, ///< to F19 in order
    F4 = F1 + 3,
    F10 = F1 + 9,
    F19 = F1 + 18,
};

constexpr bool IsLetter(Key key) {
    return key >= Key{'A'} && key <= Key{'Z'};
}

/// AltGr is neither Ctrl nor Alt.
enum Modifier : uint32_t { ModifierShift = 1, ModifierCtrl = 4, ModifierAlt = 8 };

enum class Button : uint8_t { Left, Middle, Right };

enum class WindowState : uint8_t { Normal, Maximised, FullScreen, Minimised };

struct SurfaceRequest {
    enum class Kind : uint8_t {
        TopLevel,
        Popup,       ///< not managed by the desktop, never has its focus; always above the others
        GraphicsView ///< a part of its parent, with a visual of its own; its input goes to the parent
    };

    Kind kind = Kind::TopLevel;
    Surface parent = 0; ///< of a graphics view
    Rect place;
    uint64_t visual = 0;           ///< of a graphics view; 0 is the display's default
    Drawing::Color background = 0; ///< seen where nothing has been painted yet. Popups have none
};

struct CursorPicture {
    std::vector<uint32_t> pixels; ///< as in Drawing::Pixels, colours not multiplied by alpha
    Size size;
    Point hotSpot;
};

struct Cursor {
    enum class Kind : uint8_t { Arrow, Wait, Cross, Text, SizeHorizontal, SizeVertical, Picture, Hidden };

    Kind kind = Kind::Arrow;
    std::shared_ptr<const CursorPicture> picture; ///< for Kind::Picture; the same pointer is the same cursor

    bool operator==(const Cursor&) const = default;
};

/// One of the squares that the desktop picks from, for task lists and title bars.
using Icon = CursorPicture;

struct SurfaceState {
    Rect place; ///< of the pixels: on the screen, or in its parent for a graphics view. Sides of 1 to 32767
    bool shown = false;
    bool activate = false; ///< when it is being shown: take the desktop's focus
    std::string title;     ///< UTF-8
    Surface owner = 0;     ///< stays below this one
    bool modal = false;
    bool topMost = false;
    bool captioned = true; ///< false: no title bar and no frame
    bool sizable = true;
    bool minMaxBoxes = true;
    Size leastSize; ///< {0, 0}: none
    WindowState state = WindowState::Normal;
    std::shared_ptr<const std::vector<Icon>> icons;
};

struct Input {
    enum class Kind : uint8_t {
        None,
        Placed,  ///< place and state of a top-level changed. Never older than the last Apply: echoes are left
                 ///< out
        Exposed, ///< `place` of the surface, in its own coordinates, was uncovered: present it again
        Close,
        Activated,   ///< the program's window has the desktop's focus
        Deactivated, ///< not for focus changes that grabs cause
        KeyDown,
        KeyUp,
        ButtonDown,
        ButtonUp,
        Move,
        Wheel,
        Left,          ///< the pointer is over no window of the program
        DesktopChanged ///< DPI, monitors or work area
    };

    Kind kind = Kind::None;
    Surface surface = 0;
    Rect place;
    WindowState state = WindowState::Normal;

    Key key = Key::None;
    std::u32string
        characters;        ///< that the key press gives, by layout and dead keys; Ctrl with a letter: 1 to 26
    bool repeated = false; ///< the key was down already

    Button button = Button::Left;
    Point pointer; ///< on the screen, also outside the surface during a grab
    int wheel = 0; ///< 120 a notch, positive away from the user
    int jumps = 0; ///< how many calls of MovePointer had taken effect when this happened

    uint32_t modifiers = 0; ///< that hold after the event, the key itself included
    uint32_t time = 0;      ///< milliseconds, from any start
};

struct Monitor {
    Rect whole;
    Rect work; ///< without the desktop's panels
    Rect room; ///< for the pixels of a window, with the frame that the desktop puts around them
};

/// What the graphics device needs. All 0 without a display.
struct NativeView {
    uintptr_t connection = 0; ///< Display*
    uintptr_t window = 0;     ///< 0 when asked for surface 0
};

class Display {
public:
    virtual ~Display() = default;

    virtual Surface Create(const SurfaceRequest& request) = 0;
    virtual void Destroy(Surface surface) = 0;
    virtual void Apply(Surface surface, const SurfaceState& state) = 0;
    /// Pixels of the whole surface, of which `changed` is new. They may be changed again after the call.
    virtual void Present(Surface surface, const Pixels& pixels, const Region& changed) = 0;
    /// Raises it above its siblings, and gives it the desktop's focus when `activate`.
    virtual void Raise(Surface surface, bool activate) = 0;
    /// Another program has taken the desktop's focus from this one, although no input may have told it yet.
    virtual bool HasLostFocus() = 0;

    /// False: the time is up, or Wake was called. 0 doesn't wait, -1 waits without end.
    virtual bool WaitForInput(Input& input, int milliseconds) = 0;
    virtual void Wake() = 0; ///< from any thread. Also ends a wait that has not begun yet

    virtual Point Pointer() = 0;
    /// The topmost top-level or popup at a place of the screen; 0 where there is only the desktop.
    virtual Surface SurfaceAt(Point position) = 0;
    virtual void MovePointer(Point position) = 0; ///< a Move follows, also when it already was there
    virtual void GrabPointer(Surface surface, bool grab) = 0;
    /// Holds a pointer that is hidden over the view, a part of the surface, so that its Moves run on as far
    /// as the hand does. False: the caller has to keep it off the edge of the screen.
    virtual bool HoldPointer(Surface surface, Surface view) = 0;
    virtual void ReleasePointer() = 0; ///< before it is put back and shown
    virtual void SetCursor(Surface surface, const Cursor& cursor) = 0;
    virtual void ResetScreenSaver() {} ///< as if the user had done something

    virtual std::vector<Monitor> Monitors() = 0; ///< never empty
    virtual int Dpi() = 0;                       ///< one value for all monitors

    virtual std::string ReadClipboard() = 0;
    virtual void WriteClipboard(std::string text) = 0;

    virtual NativeView Native(Surface surface) = 0;
};

} // namespace Platform::Windows
