#pragma once

#include "Platform/Windows/Display.h"

#include <functional>

namespace Platform::Drawing {
class Canvas;
}

/// Messages, their queue and the loops that serve it. Every window gets its input, its notices and its
/// painting as messages; programs post messages of their own and may rely on their order.
///
/// A loop takes, again and again: calls that other threads wait for, posted messages, input, painting,
/// timers. Everything but Post, PostCall, Call and RequestDestroy is for the main thread.
namespace Platform::Windows {

/// A window. Numbers are never used twice: an operation on a dead window does nothing and gives 0.
using Handle = uint64_t;

/// What a message is about. Its comment names the fields that count and the answer. An answer is 0 unless
/// said otherwise. From 0x8000 the codes belong to the program.
struct Code {
    enum : uint32_t {
        None,

        // Life of a window. Sent, never posted.
        Create,                 ///< inside the call that creates it. -1: don't
        Destroy,                ///< its children still exist
        Destroyed,              ///< the last message: they are gone
        SizeChanged,            ///< size: of the client area
        Moved,                  ///< point: of the client area, on the screen or in the parent
        Shown,                  ///< value: 1 shown, 0 hidden
        Enabled,                ///< value: 1 enabled, 0 disabled
        Close,                  ///< the user wants to close it. Default: destroys it
        Activated,              ///< top-level only. value: 1 it became the active window, 0 it no longer is
        DpiChangedBeforeParent, ///< to all children, deepest first
        DpiChanged, ///< to the top-level afterwards. rect: its old place in the new scale, not applied yet

        // Painting
        Erase, ///< canvas. Default: fills with Face. Sent before Paint
        Paint, ///< canvas: from the client area's top left, cut to it. Graphics views: draws nowhere

        // Focus and keys; they go to the focus window
        FocusGained, ///< sender: the window that had it, or 0
        FocusLost,   ///< sender: the window that gets it, or 0
        KeysWanted,  ///< answer: KeyNeeds; asked before a dialog uses a key for itself
        KeyDown,     ///< key, characters, modifiers, repeated
        KeyUp,       ///< key, modifiers
        Character,   ///< character, modifiers; follows KeyDown
        MenuKey,     ///< to a menu bar. key: Alt or F10, or the one pressed with Alt. 1: it did something

        // The pointer. point: client coordinates; screen: on the screen; modifiers
        LeftDown,
        LeftDoubleClick, ///< in place of the second LeftDown
        LeftUp,
        MiddleDown,
        MiddleUp,
        RightDown,
        RightUp, ///< default: sends ContextMenu
        PointerMoved,
        PointerLeft,  ///< it went to another window
        Wheel,        ///< wheel: 120 a notch. Default: passes it to the parent
        CaptureLost,  ///< not when the window released it itself
        CursorWanted, ///< 1: it called SetCursor. Default: asks the parent, at last the arrow
        ContextMenu,  ///< screen. From the menu key: the pointer's place. Default: passes it to the parent

        // Notices
        Command,    ///< from a control (sender, id, notification) or a menu (id)
        MenuChosen, ///< from the menu bar. id; pointer: what the item carries
        Timer,      ///< id
        Scrolled,   ///< a window's own scroll bar. value: new position; notification: 1 upright, 0 level
        // To the parent of a control that paints: it sets text colour and background of the canvas. sender;
        // canvas
        LabelColors, ///< from labels, check boxes, and edit boxes that can't be written in. Default: on Face
        FieldColors, ///< from other edit boxes. Default: on Window

        // What every control understands
        TextChanged, ///< SetText was called
        FontChanged, ///< SetFont was called
        Click,       ///< to a push button: as if the user had clicked it
        SelectAll,   ///< to an edit box

        Quit, ///< id: exit code. Only the main loop gets it

        FirstOfControls = 0x1000, ///< to 0x7FFF: what single controls define
        FirstOfProgram = 0x8000
    };
};

/// Answers to KeysWanted, any together.
enum KeyNeeds : intptr_t {
    NeedsArrows = 1,
    NeedsTab = 2,
    NeedsEnter = 4,
    NeedsEscape = 8,
    NeedsCharacters = 0x10,
    NeedsAllKeys = 0x1F,
    IsPushButton = 0x100, ///< Enter clicks it
    SelectsAll = 0x200    ///< an edit box: gets SelectAll when Tab reaches it
};

struct Message {
    Handle window = 0;
    uint32_t code = Code::None;

    Handle sender = 0;
    uint32_t id = 0;
    uint32_t notification = 0;
    intptr_t value = 0;
    void* pointer = nullptr;

    Key key = Key::None;
    bool repeated = false;
    std::u32string characters;
    char32_t character = 0;
    uint32_t modifiers = 0;

    Point point;
    Point screen;
    Size size;
    Rect rect;
    int wheel = 0;
    Drawing::Canvas* canvas = nullptr;

    std::function<void()> call; ///< from PostCall; Dispatch runs it in place of a handler
};

/// Calls the window's handler at once. 0 when the window is dead.
intptr_t Send(Handle window, Message message);
intptr_t Send(Handle window, uint32_t code);

/// What happens with a message that the program's handler doesn't want: a control does its work here.
intptr_t CallDefault(Handle window, const Message& message);

/// What happens with a message that the control doesn't want either.
intptr_t CallWindowDefault(Handle window, const Message& message);

// From any thread.
void Post(Handle window, Message message);
void PostCall(Handle window, std::function<void()> call); ///< dropped when the window is gone
/// Runs on the main thread while this one waits; every loop lets it in. False: not run, the window is gone.
bool Call(Handle window, const std::function<void()>& call);
void RequestDestroy(Handle window); ///< the main thread destroys it soon

/// Runs the calls that other threads wait for, and nothing else. For a main thread that is blocked in a wait.
void RunWaitingCalls();

void PostQuit(int exitCode);

/// Takes the next message; false when there is none now. Paints and fires timers when nothing else is left.
bool NextMessage(Message& message);

/// The same for a loop inside the main loop. It leaves Quit alone. With a modal window, messages of the
/// program are taken only for that window, its descendants and the windows they own; the others wait in
/// order.
bool NextModalMessage(Message& message, Handle modal);

/// Delivers it. A KeyDown is followed by its characters.
intptr_t Dispatch(const Message& message);

/// The key press being handled gives no Character messages any more.
void DropCharacters();

/// Sleeps until there may be a message; at most so long (-1: without end).
void WaitForMessages(int milliseconds);

/// Keys of a dialog: Tab, arrows, Enter, Escape. True when the message was used up.
bool TranslateDialogKey(Handle dialog, const Message& message);

/// Whether the user has closed this window, while its message still waits. For long work that nobody needs
/// then.
bool IsCloseWaiting(Handle window);

/// A loop for menus, message boxes and file dialogs: it dispatches everything and sleeps in between.
/// `preview` sees each message first and answers true for what it took. Counts as a modal interaction.
void RunLoop(const std::function<bool()>& isDone, const std::function<bool(const Message&)>& preview = {});

/// What goes on behind menus and message boxes, 60 times a second. An empty function ends that.
void SetLoopFrame(std::function<void()> frame);

/// Modal interactions: how many are open, and how many have ended so far.
extern int ModalDepth;
extern uint32_t ModalEndCount;

struct ModalScope {
    ModalScope() { ++ModalDepth; }
    ~ModalScope() {
        --ModalDepth;
        ++ModalEndCount;
    }
    ModalScope(const ModalScope&) = delete;
    ModalScope& operator=(const ModalScope&) = delete;
};

} // namespace Platform::Windows
