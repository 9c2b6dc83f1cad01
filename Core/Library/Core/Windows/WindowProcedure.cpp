#include "Core/Windows/WindowProcedure.h"

#include "Core/Windows/Menu.h"
#include "Core/Windows/SubClassWindow.h"
#include "Core/Windows/UserAction.h"
#include "Platform/Controls/StatusBar.h"

namespace Core::Windows {

namespace Native = Platform::Windows;
using Native::Code;

namespace {

constexpr float WheelUnit = 60;

Vector2i ToVector(Platform::Drawing::Point point) {
    return {point.x, point.y};
}

} // namespace

intptr_t WindowProcedure::Run(Native::Handle handle, const Message& message) {
    if (message.code == Code::Create) {
        window_.handle_ = handle;
        Native::SetObject(handle, &window_);
        return Create(message);
    }
    if (message.code == Code::Destroyed)
        window_.handle_ = 0;
    if (Native::GetObject(handle) != &window_)
        return Native::CallDefault(handle, message);
    intptr_t answer = 0;
    return window_.HandleDrag(message, answer) ? answer : Handle(message);
}

intptr_t WindowProcedure::Handle(const Message& message) {
    using Event = Window::Event;
    using MouseKind = Window::MouseKind;
    switch (message.code) {
    case Code::Destroy:
        Destroy(message);
        return 0;
    case Code::SizeChanged:
        return TellSize() ? 0 : Default(message);
    case Code::DpiChangedBeforeParent:
    case Code::DpiChanged:
        return Rescale(message);
    case Code::Close:
        return Close(message);

    case Code::Erase:
        return Erase(message);
    case Code::Paint:
        return Paint(message);
    case Code::LabelColors:
    case Code::FieldColors:
        return ChooseColors(message);

    case Code::FocusGained:
    case Code::FocusLost:
        return MoveFocus(message, message.code == Code::FocusGained);
    case PrivateMessage::FocusMoved:
        return FollowFocus(message);
    case Code::KeysWanted:
        return window_.flags_ & WindowFlags::WantAllKeys ? Native::NeedsAllKeys : Default(message);
    case Code::KeyDown:
        return PressKey(message);
    case Code::KeyUp:
        return Offer(message, [&](Event& event) {
            window_.OnKey(event, TranslateKeyCode(message.key), false, message.modifiers);
        });
    case Code::Character:
        return Offer(message,
                     [&](Event& event) { window_.OnCharacter(event, message.character, message.modifiers); });

    case Code::LeftDown:
        return UseMouse(message, MouseKind::LeftDown);
    case Code::LeftDoubleClick:
        return UseMouse(message, MouseKind::LeftDoubleClick);
    case Code::LeftUp:
        return UseMouse(message, MouseKind::LeftUp);
    case Code::MiddleDown:
        return UseMouse(message, MouseKind::MiddleDown);
    case Code::MiddleUp:
        return UseMouse(message, MouseKind::MiddleUp);
    case Code::RightDown:
        return UseMouse(message, MouseKind::RightDown);
    case Code::RightUp:
        return UseMouse(message, MouseKind::RightUp);
    case Code::PointerMoved:
        return UseMouse(message, MouseKind::Move);
    case Code::Wheel:
        return UseMouse(message, MouseKind::Wheel);
    case Code::ContextMenu:
        return Offer(message, [&](Event& event) { window_.OnContextMenu(event, ToVector(message.point)); });

    case Code::Timer:
        return Offer(message, [&](Event& event) { window_.OnTimer(event, message.id); });
    case Code::Command:
        return Offer(message, [&](Event& event) {
            window_.OnCommand(event, message.sender, message.notification, message.id);
        });
    case Code::MenuChosen:
        return RunAction(message);
    case PrivateMessage::UpdateActions:
        window_.UpdateActionStates();
        return Default(message);
    default:
        return Default(message);
    }
}

/// The default of a window that is gone, or going, is nobody's business any more.
intptr_t WindowProcedure::Default(const Message& message) {
    return GetWindowObject(window_) == &window_ ? window_.DefaultProcedure(message) : 0;
}

template <typename Operation>
intptr_t WindowProcedure::Offer(const Message& message, Operation operation) {
    Window::Event event{window_};
    operation(event);
    return event.handled ? 0 : Default(message);
}

// Life

intptr_t WindowProcedure::Create(const Message& message) {
    Window::Event event{window_};
    const bool isWanted = window_.OnCreate(event);
    const intptr_t answer = event.handled ? (isWanted ? 0 : -1) : Default(message);
    if (answer != -1 && window_.flags_ & WindowFlags::StatusBar)
        AddStatusBar();
    return answer;
}

/// From here on the window has no object, so its children and late calls find nobody.
void WindowProcedure::Destroy(const Message& message) {
    Native::SetObject(window_.GetHandle(), nullptr);
    Window::Event event{window_};
    window_.OnDestroy(event);
    if (!event.handled)
        window_.DefaultProcedure(message);
}

intptr_t WindowProcedure::Close(const Message& message) {
    Window::Event event{window_};
    window_.OnClose(event);
    if (event.handled)
        return 0;
    if (!window_.closeEndsModal_)
        return Default(message);
    window_.EndModal();
    return 0;
}

// Size

void WindowProcedure::AddStatusBar() {
    window_.statusBar_ = Platform::Controls::StatusBar::Create(window_.GetHandle());
    PlaceStatusBar();
    window_.ApplyMinimumSize();
}

void WindowProcedure::PlaceStatusBar() {
    if (!window_.statusBar_.Exists())
        return;
    const Vector2i client = window_.GetClientSize();
    const int height = Platform::Controls::StatusBar::GetHeight(static_cast<int>(window_.GetDpi()));
    window_.statusBar_.Move({0, client.y - height}, {client.x, height});
}

bool WindowProcedure::TellSize() {
    PlaceStatusBar();
    const Vector2i size = window_.GetContentSize();
    Window::Event event{window_};
    window_.OnSize(event, static_cast<uint32_t>(size.x), static_cast<uint32_t>(size.y));
    return event.handled;
}

/// All lengths inside have changed, also where the size is the same.
intptr_t WindowProcedure::Rescale(const Message& message) {
    if (message.code == Code::DpiChanged)
        Native::SetLeastSize(window_.GetHandle(), {});
    const intptr_t answer = Default(message);
    if (message.code == Code::DpiChanged) {
        window_.ApplyMinimumSize();
        window_.StayOnMonitor();
    }
    if (GetWindowObject(window_) == &window_)
        TellSize();
    return answer;
}

// Painting

intptr_t WindowProcedure::Erase(const Message& message) {
    if (window_.flags_ & WindowFlags::WorkspaceBackground) {
        const Vector2i size = window_.GetClientSize();
        message.canvas->Fill({0, 0, size.x, size.y}, Theme::Workspace);
        return 1;
    }
    return window_.flags_ & WindowFlags::NoErase ? 0 : Default(message);
}

intptr_t WindowProcedure::Paint(const Message& message) {
    PaintContext context(*message.canvas);
    return Offer(message, [&](Window::Event& event) {
        window_.OnPaint(event, context);
        if (event.handled || !(window_.flags_ & WindowFlags::WindowBackground))
            return;
        const Vector2i size = window_.GetContentSize();
        message.canvas->Fill({0, 0, size.x, size.y}, Theme::Window);
    });
}

intptr_t WindowProcedure::ChooseColors(const Message& message) {
    const intptr_t answer = Default(message);
    if (const SubClassWindow* control = GetControlObject(message.sender))
        control->ChooseColors(*message.canvas);
    return answer;
}

// Focus and keys

intptr_t WindowProcedure::MoveFocus(const Message& message, bool gained) {
    if (window_.IsDragging())
        return Default(message);
    NotifyAncestorsOfFocus(window_, gained);
    return Offer(message, [&](Window::Event& event) { window_.OnFocusChanged(event); });
}

/// Where the focus goes, other actions can be carried out.
intptr_t WindowProcedure::FollowFocus(const Message& message) {
    Window::Event event{window_};
    window_.OnActivate(event);
    if (message.value) {
        const Native::Handle handle = window_.GetHandle();
        Window* const owner =
            Native::GetRoot(handle) == handle ? GetWindowObject(Native::GetOwner(handle)) : nullptr;
        if (window_.GetMenu())
            window_.RequestActionUpdate();
        else if (owner && owner->GetMenu())
            owner->RequestActionUpdate();
    }
    return Default(message);
}

intptr_t WindowProcedure::PressKey(const Message& message) {
    const uint32_t keyCode = TranslateKeyCode(message.key);
    Window::Event event{window_};
    window_.OnKey(event, keyCode, true, message.modifiers);
    if (event.handled)
        return 0;
    const bool isOffered = window_.flags_ & WindowFlags::WantAllKeys && keyCode == KeyCode::None;
    if (!message.repeated && isOffered && OfferCharacter(message))
        return 0;
    if (!message.repeated && TranslateKeyBinding(window_, message.key, message.modifiers))
        return 0;
    return Default(message);
}

/// Before a key binding takes the press. With Ctrl, the character is the one that a binding would have.
bool WindowProcedure::OfferCharacter(const Message& message) {
    char32_t character = TranslateKeyCharacter(message.key, message.modifiers);
    if (!(message.modifiers & Native::ModifierCtrl))
        character = message.characters.size() == 1 ? message.characters.front() : 0;
    if (character == 0)
        return false;
    Native::DropCharacters();
    Window::Event event{window_};
    window_.OnCharacter(event, character, message.modifiers);
    return event.handled;
}

intptr_t WindowProcedure::RunAction(const Message& message) {
    Menu* const menu = window_.GetMenu();
    UserAction* const action = menu ? menu->Find(message.pointer) : nullptr;
    return action && DispatchUserAction(*action);
}

// The pointer

/// The default follows even when the window has used it: a right click still asks for the context menu.
intptr_t WindowProcedure::UseMouse(const Message& message, Window::MouseKind kind) {
    const bool isWheel = kind == Window::MouseKind::Wheel;
    if (!isWheel || Native::GetPlaceOnScreen(window_.GetHandle()).Contains(message.screen)) {
        const float turned = isWheel ? static_cast<float>(message.wheel) / WheelUnit : 0;
        Window::Event event{window_};
        window_.OnMouse(event, kind, ToVector(message.point), {turned, turned}, message.modifiers);
    }
    return Default(message);
}

} // namespace Core::Windows
