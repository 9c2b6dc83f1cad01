#pragma once

#include "Platform/Drawing/Canvas.h"
#include "Platform/Drawing/Theme.h"
#include "Platform/Windows/Message.h"

/// The tree of windows. Top-levels, popups and graphics views are windows of the display; all others are
/// rectangles in their top-level, painted into its pixels from back to front.
///
/// Who does what: the core here keeps tree, focus, capture, timers and painting; a Display shows the pixels
/// and brings the input; controls (Platform/Controls) and the menu bar are windows like any other, whose work
/// is a Procedure; the program's classes stand on top with a Procedure of their own, which sees each message
/// first.
///
/// Places are in pixels, right and bottom exclusive. A top-level's place is that of its client area with what
/// we draw around it (menu bar, thin border); the desktop's frame doesn't count.
namespace Platform::Windows {

/// Handles a message. What it doesn't want goes to CallDefault.
using Procedure = std::function<intptr_t(Handle window, const Message& message)>;

/// Begins with a display; null when there is none. Ends with Stop, which destroys all windows.
void Start(std::unique_ptr<Display> display);
void Stop();
Display* GetDisplay(); ///< null without one

struct WindowRequest {
    enum class Kind : uint8_t { TopLevel, Popup, Child, GraphicsView };

    Kind kind = Kind::TopLevel;
    Handle parent = 0; ///< of a child; else the owner: the window stays above it and dies with it
    std::string text;
    Point position;
    bool positioned = false; ///< else a top-level is centred in the work area of its owner or of the pointer
    Size size;               ///< with border and bars
    uint32_t id = 0;         ///< of a control

    bool border = false; ///< a thin line, inside the size
    bool captioned = true;
    bool sizable = true;
    bool minMaxBoxes = true;
    bool topMost = false;
    bool modal = false; ///< told to the desktop; the caller disables the other windows
    bool shown = false;
    bool tabStop = false;
    bool transparent = false; ///< the pointer goes through it, as with labels
    bool scrollUpright = false;
    bool scrollLevel = false;
    uint64_t visual = 0;                              ///< of a graphics view
    Drawing::Color background = Drawing::Theme::Face; ///< where nothing has been painted yet

    Procedure program; ///< sees each message first
    Procedure control; ///< what CallDefault does; empty for windows of the program
};

/// Sends Create before it returns. 0: refused, by the display or by an answer of -1.
Handle Create(WindowRequest request);
/// With its children and the windows it owns. From another thread it only asks for it, like RequestDestroy.
void Destroy(Handle window);
bool Exists(Handle window);

/// The program's own object for a window. Not owned.
void SetObject(Handle window, void* object);
void* GetObject(Handle window);
bool IsControl(Handle window); ///< made with a `control` procedure
/// Puts a procedure in front of the one that is there so far.
void SetProgram(Handle window, Procedure program);

// The tree
Handle GetParent(Handle window); ///< of a child; the owner of a popup or uncaptioned top-level; else 0
Handle GetOwner(Handle window);  ///< of a top-level
Handle GetRoot(Handle window);   ///< its top-level or popup
bool IsInside(Handle window, Handle ancestor);  ///< the same, or a descendant
std::vector<Handle> GetChildren(Handle window); ///< in order of creation
std::vector<Handle> GetTopLevels();             ///< without popups, in order of creation
Handle FindChild(Handle window, uint32_t id);
uint32_t GetId(Handle window);
bool IsTabStop(Handle window);

// Looks and state
void SetText(Handle window, std::string text);
std::string GetText(Handle window);
void StoreText(Handle window, std::string text); ///< for a control that changed it itself: no TextChanged
void SetFont(Handle window, const Drawing::Font& font);
Drawing::Font GetFont(Handle window); ///< the system font for its DPI, unless set
int GetDpi(Handle window);
void Show(Handle window, bool shown, bool activate = true);
bool IsShown(Handle window); ///< with all its ancestors
bool IsShownItself(Handle window);
void Enable(Handle window, bool enabled);
bool IsEnabled(Handle window); ///< with all its ancestors
bool IsEnabledItself(Handle window);
void SetState(Handle window, WindowState state);
WindowState GetState(Handle window);
void SetIcon(Handle window, const Pixels& picture); ///< a square of 256 pixels, with alpha
void BringToTop(Handle window);                     ///< above its siblings
void BringToForeground(Handle window);              ///< and makes it the active window

// Places
void SetPlace(Handle window, const Rect& place); ///< on the screen, or in the parent's client area
Rect GetPlace(Handle window);
Rect GetNormalPlace(Handle window); ///< also while it is maximised or fills the screen
Rect GetPlaceOnScreen(Handle window);
Size GetClientSize(Handle window);
Point ToScreen(Handle window, Point client);
Point ToClient(Handle window, Point screen);
void SetLeastSize(Handle window, Size client); ///< {0, 0}: none
Monitor GetMonitorAt(Point screen);            ///< the nearest
/// Moved into its work area, there with room for a frame. What is too large begins there.
Rect KeepOnMonitor(Rect place, bool hasFrame = false);

// Painting
void Invalidate(Handle window);
void Invalidate(Handle window, const Rect& client);
/// Paints all that is invalid, without waiting for the loop.
void PaintNow();

// Focus and pointer
void SetFocus(Handle window); ///< makes its top-level the active one too; 0: nothing has it
Handle GetFocus();
Handle GetActive();
void SetCapture(Handle window); ///< all pointer input goes to it, until ReleaseCapture
void ReleaseCapture();
Handle GetCapture();
uint32_t GetModifiers();        ///< with the event that is being handled
Point GetPointer();             ///< on the screen, now
void MovePointer(Point screen); ///< a PointerMoved follows
void RefreshPointer();          ///< as if it had moved, for what lies under it now
/// The deepest shown, enabled window there; ForeignSurface: another program's; 0: none.
Handle GetWindowAt(Point screen);
void SetCursor(const Cursor& cursor); ///< until the next free move, and through a whole capture
void HidePointer(Handle view);        ///< over a graphics view; calls are counted
void ShowPointer(Handle view);
/// What the graphics device draws into; made when it is asked for, although nothing may be shown yet.
NativeView GetNativeView(Handle view);
bool IsDrag(Point from, Point to); ///< far enough to begin one

/// While it is set, the pointer stays near the anchor, and the reported positions run on freely.
struct PointerLock {
    bool locked = false;
    bool anchored = false;
    Point anchor; ///< on the screen
    Point shift;  ///< what re-centring has taken from the positions so far
};
void SetAnchor(Handle window, Point screen); ///< where unlocking puts the pointer
void LockPointer(Handle window); ///< keeps an anchor that is there, else takes the pointer's place
void UnlockPointer(Handle window);
PointerLock GetPointerLock(Handle window);

// Timers: Timer messages in every loop, at most one pending for each id
void StartTimer(Handle window, uint32_t id, int milliseconds);
void StopTimer(Handle window, uint32_t id);

/// The bar is a child that answers BarHeight. 0 takes it off; it stays alive, hidden. Each change resizes the
/// client area. Keys for it come as MenuKey.
void SetMenuBar(Handle window, Handle bar);
Handle GetMenuBar(Handle window);
constexpr uint32_t BarHeight = Code::FirstOfControls; ///< size.width: the room. Answer: height in pixels

/// A window's own scroll bars. A bar hides while the page covers the range.
struct ScrollRange {
    int minimum = 0;
    int maximum = 0; ///< inclusive
    int page = 0;
    int position = 0;
};
void SetScroll(Handle window, bool upright, const ScrollRange& range);
ScrollRange GetScroll(Handle window, bool upright);

} // namespace Platform::Windows
