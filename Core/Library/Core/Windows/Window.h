#pragma once

#include "Core/Imaging/Image.h"
#include "Core/Types/Composite/Vector2f.h"
#include "Core/Types/String.h"
#include "Core/Windows/DragAndDropWindow.h"
#include "Core/Windows/PaintContext.h"
#include "Core/Windows/WindowHandle.h"
#include "Core/Windows/WindowPlacementState.h"
#include "Platform/Windows/Window.h"

#include <functional>
#include <memory>

namespace Core::Windows {

using Types::Composite::Vector2f;

class Menu;
class UserAction;
struct KeyBinding;

struct WindowFlags {
    enum : uint32_t {
        StatusBar = 0x1,
        Child = 0x2,
        Plain = 0x4,   ///< a child without border; else a popup without caption, with a thin border
        TopMost = 0x8, ///< without an owner: above the windows of all programs
        CentreOnCursor = 0x10,
        CentreOnParent = 0x20,
        NoMinMaxBoxes = 0x40,
        WindowBackground = 0x80, ///< as lists have it; labels, check boxes and plain children take it over
        NoDpiScaling = 0x100,    ///< the size of a top-level is in pixels
        DialogKeys = 0x200,      ///< Tab, arrows and Enter go as in a modal window
        WantAllKeys = 0x2000000, ///< also those that dialogs and key bindings would take
        VerticalScrollBar = 0x4000000,
        HorizontalScrollBar = 0x8000000,
        WorkspaceBackground = 0x10000000,
        NoErase = 0x20000000, ///< the window paints everything

        // These change nothing here.
        NoTrackpadPanning = 0x1000000,
        NoClipChildren = 0x40000000,
        DoubleBuffered = 0x80000000
    };
};

/// Messages that the program sends to its own windows.
struct PrivateMessage {
    enum : uint32_t {
        DragOver = 0x8001,   ///< pointer: the `DragAndDrop`. Answer: a `DropEffect`
        Drop = 0x8002,       ///< pointer: the `DragAndDrop`
        DragLeave = 0x8003,  ///< an earlier target is left
        FocusMoved = 0x8004, ///< sender: the descendant. value: 1 it has the focus, 0 it has lost it
        EditBoxChanged = 0x8009,
        TextChanged = 0x800A,  ///< of edit boxes and text windows
        UpdateActions = 0x800C ///< to a window with a menu
    };
};

/// A window of the program: the main window, dialogs, panes, and whatever is put together from controls.
/// Messages become calls of its virtual operations.
///
///     auto pane = Window::Create(std::make_unique<Pane>(document), parent, U"", WindowFlags::Child);
///     if (!pane)
///         return false; // and the object is gone
///
/// The object belongs to its native window and dies with it, but never while one of its operations runs: a
/// window may destroy itself in any of them.
class Window : public WindowHandle, public DragAndDropWindow {
public:
    struct Event {
        WindowHandle window;
        /// Whoever doesn't want the message clears it; then the default follows. All defaults here clear it.
        bool handled = true;
    };

    enum class MouseKind : uint32_t {
        LeftDown,
        LeftDoubleClick, ///< in place of the second press
        LeftUp,
        MiddleDown,
        MiddleUp,
        RightDown,
        RightUp,
        Move,
        Wheel = 9
    };

    static constexpr int32_t Default = -1; ///< as a position or size

    /// Null when it can't be, or when `OnCreate` refuses. Top-levels stay hidden until they are shown.
    ///
    /// Positions are in pixels; sizes too for children, else for 96 DPI. The parent of a top-level is its
    /// owner: the window stays above it and dies with it.
    template <typename T>
    static T* Create(std::unique_ptr<T> window, const WindowHandle& parent, const Types::String& title,
                     uint32_t flags, int32_t x = Default, int32_t y = Default, int32_t width = Default,
                     int32_t height = Default) {
        T* const created = window.get();
        return CreateWindow(std::move(window), parent, title, flags, {x, y}, {width, height}) ? created
                                                                                              : nullptr;
    }

    /// Shows the window and waits until it ends; the program's other windows take no input meanwhile. The
    /// frame handler goes on, so anything may have changed afterwards. False: the window was not created.
    ///
    /// The window ends when the user closes it, by `EndModal`, or when it is destroyed. Its object is gone
    /// then: results go to whoever opened it.
    static bool RunModal(std::unique_ptr<Window> window, const WindowHandle& parent,
                         const Types::String& title, uint32_t flags, int32_t width = Default,
                         int32_t height = Default);
    void EndModal() { isModalEnded_ = true; }

    Window();
    ~Window() override;

    uint32_t GetFlags() const { return flags_; }
    Vector2i GetContentSize() const; ///< the client area without the status bar
    void SetTitle(const Types::String& title);
    void SetIcon(const Imaging::Image& image); ///< a square of 256 pixels
    void StartTimer(uint32_t id, uint32_t milliseconds);
    void StopTimer(uint32_t id);

    /// The function gives the client size, in pixels, that the window's layout needs. The window grows to it,
    /// now and when the DPI changes, and the user can't make it smaller.
    void SetMinimumSizeProvider(std::function<Vector2i()> provider);
    void ApplyMinimumSize();
    void StayOnMonitor();
    void StayBelow(int32_t top); ///< with its frame, as far as the monitor has room

    /// The menu bar; null takes it off. Not owned.
    void SetMenu(Menu* menu);
    Menu* GetMenu() const { return menu_; }
    /// What a key press runs that nobody else wants, here or in a window of its own: an enabled action of the
    /// menu bar. Null: nothing.
    virtual UserAction* FindAction(const KeyBinding& press);
    /// A child that the commands of the menu are for, wherever the focus is.
    void SetMainView(const WindowHandle& child) { mainView_ = child; }
    WindowHandle GetMainView() const { return mainView_; }
    /// Asks the windows, from the focus upwards, soon: which actions are enabled and checked?
    void RequestActionUpdate();

    WindowPlacementState GetPlacementState() const;
    void ApplyPlacementState(const WindowPlacementState& state);
    void SetFullScreen(bool fullScreen);

    // What a window does with its messages. Points are in the client area; modifiers are those of
    // Platform/Windows/Display.h.

    /// Handled and false: the window is not created.
    virtual bool OnCreate(Event& event);
    virtual void OnShow(Event& event); ///< of a modal window
    virtual void OnFocusChanged(Event& event);
    virtual void OnActivate(Event& event); ///< a descendant has gained or lost the focus
    virtual void OnTimer(Event& event, uint32_t id);
    virtual void OnCommand(Event& event, const WindowHandle& sender, uint32_t notification, uint32_t id);
    /// Marks the actions that this window carries out as updated, enabled and checked. The default asks the
    /// window above, at last the one with the menu: call it, too.
    virtual void UpdateUserActions(Event& event, Window& menuWindow);
    /// True: the action was carried out.
    virtual bool OnUserAction(UserAction& action);
    /// One notch of the wheel gives 2 in both components. The default always follows, handled or not.
    virtual void OnMouse(Event& event, MouseKind kind, Vector2i point, Vector2f wheel, uint32_t modifiers);
    virtual void OnContextMenu(Event& event, Vector2i point);
    virtual void OnKey(Event& event, uint32_t keyCode, bool pressed, uint32_t modifiers);
    virtual void OnCharacter(Event& event, char32_t character, uint32_t modifiers);
    virtual void OnSize(Event& event, uint32_t width, uint32_t height); ///< without the status bar
    virtual void Invalidate(Event& event); ///< by others, on views that draw themselves anew
    virtual void OnPaint(Event& event, PaintContext& context);
    virtual void OnClose(Event& event);
    virtual void OnDestroy(Event& event); ///< its children still exist
    /// Gets every message that isn't handled.
    virtual intptr_t DefaultProcedure(const Message& message);

    WindowHandle GetWindowHandle() const override { return *this; }

protected:
    /// Before the native window is made: views drawn by the graphics device name their kind and visual, and
    /// controls say that they are tab stops.
    virtual void Prepare(Platform::Windows::WindowRequest& /*request*/) {}

private:
    friend class WindowProcedure;

    static bool CreateWindow(std::unique_ptr<Window> window, const WindowHandle& parent,
                             const Types::String& title, uint32_t flags, Vector2i position, Vector2i size);
    static bool CreateNative(const std::shared_ptr<Window>& window, Platform::Windows::WindowRequest request);
    void PlaceOnScreen(const WindowHandle& parent);
    void MoveOntoMonitor(const Platform::Drawing::Rect& place);
    bool RunModalStep();
    void UpdateActionStates();

    uint32_t flags_ = 0;
    WindowHandle statusBar_;
    std::function<Vector2i()> minimumSizeProvider_;
    Menu* menu_ = nullptr;
    WindowHandle mainView_;
    bool isActionUpdatePending_ = false;

    bool closeEndsModal_ = false;
    bool isModalEnded_ = false;

    Platform::Windows::WindowState stateBeforeFullScreen_ = Platform::Windows::WindowState::Normal;
};

/// The object of a window of the program; null for controls, other programs' and dead windows, and for one
/// that is being destroyed.
Window* GetWindowObject(const WindowHandle& window);

// Who is asked about an action: the windows from the focus upwards, and at last the owner of their top-level
// when that has a menu. A main view comes just before its window.

WindowHandle GetFirstForActions(const WindowHandle& start);
WindowHandle GetNextForActions(const WindowHandle& window); ///< null after the last one

/// Tells all ancestors, nearest first, that the window has the focus now, or has lost it.
void NotifyAncestorsOfFocus(const WindowHandle& window, bool gained);

} // namespace Core::Windows
