#pragma once

#include "Core/Windows/Window.h"

namespace Core::Windows {

/// Turns the messages of one window into calls of its virtual operations.
///
/// Any of them may destroy the window. Its object stays until the last one has returned, but gets no further
/// call.
class WindowProcedure {
public:
    explicit WindowProcedure(Window& window) : window_(window) {}

    intptr_t Run(Platform::Windows::Handle handle, const Message& message);

private:
    intptr_t Handle(const Message& message);
    intptr_t Default(const Message& message);
    template <typename Operation>
    intptr_t Offer(const Message& message, Operation operation);

    intptr_t Create(const Message& message);
    void Destroy(const Message& message);
    void AddStatusBar();
    void PlaceStatusBar();
    bool TellSize(); ///< true: it was handled
    intptr_t Rescale(const Message& message);

    intptr_t Erase(const Message& message);
    intptr_t Paint(const Message& message);
    intptr_t ChooseColors(const Message& message);

    intptr_t MoveFocus(const Message& message, bool gained);
    intptr_t FollowFocus(const Message& message);
    intptr_t PressKey(const Message& message);
    bool OfferCharacter(const Message& message);
    intptr_t UseMouse(const Message& message, Window::MouseKind kind);
    intptr_t Close(const Message& message);
    intptr_t RunAction(const Message& message);

    Window& window_;
};

} // namespace Core::Windows
