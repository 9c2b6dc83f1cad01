#pragma once

#include "Platform/Windows/Window.h"

#include <map>
#include <memory>
#include <optional>

/// The inside of the window core. Only its own source files read this:
///
///   Window.cpp       the tree, places, texts and states
///   Painting.cpp     what is invalid, and the painting passes
///   Input.cpp        from inputs of the display to messages; focus, capture, cursor
///   PointerLock.cpp  the pointer while a window holds it, and its jumps
///   Message.cpp      the queue, timers and loops
///   DialogKeys.cpp
///
/// A handler may destroy any window, its own too. So after every Send a node is looked up again by its
/// handle.
namespace Platform::Windows {

struct Node {
    using Kind = WindowRequest::Kind;

    Handle handle = 0;
    Kind kind = Kind::Child;
    Handle parent = 0; ///< of children and graphics views
    Handle owner = 0;  ///< of top-levels and popups
    uint32_t id = 0;
    std::vector<Handle> children; ///< from back to front
    std::string text;
    std::optional<Drawing::Font> font;
    std::shared_ptr<const Procedure> program;
    std::shared_ptr<const Procedure> control;
    void* object = nullptr;

    Rect place;         ///< on the screen, or in the parent's client area; of bars in the parent's whole area
    Rect client;        ///< from the top left of the place
    bool isBar = false; ///< lies outside the parent's client area
    Size toldSize;
    Size leastSize;
    WindowState state = WindowState::Normal;
    Rect normalPlace; ///< while the state is another

    bool border = false;
    bool captioned = true;
    bool sizable = true;
    bool minMaxBoxes = true;
    bool topMost = false;
    bool modal = false;
    bool tabStop = false;
    bool transparent = false;
    bool shown = false;
    bool enabled = true;
    bool creating = true;
    bool dying = false;
    bool activates = false; ///< takes the desktop's focus when it appears

    Handle menuBar = 0;
    Handle scrollBars[2] = {}; ///< level, upright
    ScrollRange scrollRanges[2];

    // With a window of the display
    Surface surface = 0;
    uint64_t visual = 0;
    Drawing::Color background = 0;
    std::shared_ptr<const std::vector<Icon>> icons;
    std::vector<uint32_t> pixels;
    Size pixelSize;
    Region invalid;
    bool painting = false;
    Handle lastFocus = 0; ///< gets the focus when this top-level becomes active

    // Of graphics views
    bool uncovered = false; ///< wants a Paint message
    int hiders = 0;         ///< of the pointer

    PointerLock lock;

    bool HasPixels() const { return kind == Kind::TopLevel || kind == Kind::Popup; }
};

struct Tree {
    std::unique_ptr<Display> display;
    std::map<Handle, std::shared_ptr<Node>> nodes; ///< so in order of creation
    std::map<Surface, Handle> surfaces;
    int dpi = 96;
    std::vector<Monitor> monitors; ///< as the display said when the desktop changed last
};

Tree& GetTree();
std::shared_ptr<Node> Find(Handle window);
std::shared_ptr<Node> FindSurface(Surface surface);
std::shared_ptr<Node> FindRoot(Handle window);
Surface SurfaceOf(Handle window); ///< that shows it

/// Where the whole window begins, in the pixels of its root.
Point Corner(const Node& node);
/// What ancestors leave of the whole window, in the pixels of its root.
Rect VisiblePart(const Node& node);

void MakeSurface(Node& node);
void ApplySurface(const Node& node);
/// Moves and resizes without asking the display, and tells the window.
void MoveTo(const std::shared_ptr<Node>& node, const Rect& place);
/// The client area, after bars or borders changed.
void LayOut(const std::shared_ptr<Node>& node);

// Painting.cpp
void InvalidateWhole(const Node& node);
bool HasInvalid();

// Input.cpp
/// The next message that the display's input gives.
bool TakeInput(Message& message, bool wheelToPointer);
bool HasInput();
void AddInput(Input input);
/// The program has changed a window: what the desktop has told of it before is old.
void RenewPlaced(Surface surface, const SurfaceState& now);
void ShowCursor(); ///< gives the display the cursor that was set last
/// The window is hidden, disabled or dying: focus, capture and pointer leave it.
void LetGo(const std::shared_ptr<Node>& node);
void Activate(const std::shared_ptr<Node>& top);
void ForgetInput();

// PointerLock.cpp
Handle GetLockedWindow(); ///< 0: the pointer is free
/// Notes what calls of MovePointer did. False: the move was meant for a lock that is gone.
bool TakeJump(const Input& input);
/// So the hand can go on without end.
void KeepOffEdge();
/// Of a button, also when it was meant for a lock that is gone.
Point GetPressPlace(const Input& input);
/// That of the window, or of one inside, without putting the pointer back.
void DropPointerLock(Handle window);
void ForgetPointerLock();

// Message.cpp
void OpenQueue();
void CloseQueue();
bool IsMainThread();
void DropTimers(Handle window);

} // namespace Platform::Windows
