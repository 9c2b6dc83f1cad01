/*
 * Keeps the list of pages, and the buttons and the modal loop that they share. AddButton stores a
 * function under the button's handle; a click arrives at the parent as a Command message, and
 * RunButtons finds the function by its sender. RunModal puts its own program in front of
 * RunButtons to notice when the window is answered or closed.
 */
#include "Gallery/Page.h"

#include "Platform/Controls/PushButton.h"
#include "Platform/Drawing/Theme.h"
#include "Platform/Windows/DisabledWindows.h"

#include <cstdio>

namespace Gallery {

using namespace Platform;

namespace {

std::map<Handle, std::function<void()>> actions;

} // namespace

std::vector<Page>& Pages() {
    // Made at the first call, because AddPage objects in other source files may register before
    // the globals of this one are initialized.
    static std::vector<Page> pages;
    return pages;
}

void Drain() {
    Windows::Message message;
    while (Windows::NextMessage(message))
        Windows::Dispatch(message);
}

intptr_t RunButtons(Handle window, const Windows::Message& message) {
    const auto found = message.code == Windows::Code::Command ? actions.find(message.sender) : actions.end();
    if (found == actions.end()) {
        const bool isForDialog = message.code == Windows::Code::Command && Windows::GetParent(window);
        return isForDialog ? Windows::Send(Windows::GetParent(window), message)
                           : Windows::CallDefault(window, message);
    }
    // A copy, since the function may itself add buttons and so change the map while it runs.
    const std::function<void()> run = found->second;
    run();
    return 0;
}

Handle AddButton(Handle parent, std::string caption, Drawing::Rect place, std::function<void()> run) {
    const Handle button = Controls::PushButton::Create(parent, std::move(caption), 0);
    const int dpi = Windows::GetDpi(parent);
    const auto scale = [&](int length) { return Drawing::Theme::Scale(length, dpi); };
    Windows::SetPlace(button, {scale(place.left), scale(place.top), scale(place.right), scale(place.bottom)});
    actions[button] = std::move(run);
    return button;
}

void RunModal(Handle window) {
    bool isOpen = true;
    Windows::SetProgram(window, [&](Handle self, const Windows::Message& message) -> intptr_t {
        const bool isAnswer = message.code == Windows::Code::Command && (message.id == 1 || message.id == 2);
        if (isAnswer) {
            std::printf("command %u\n", message.id);
            std::fflush(stdout);
        }
        const bool isClosing = message.code == Windows::Code::Close;
        // Once false, it stays false. Destroy counts too, or the loop would go on without its
        // window.
        isOpen = isOpen && !isAnswer && !isClosing && message.code != Windows::Code::Destroy;
        // Close isn't passed on, so the window still exists when the loop ends.
        return isClosing ? 0 : RunButtons(self, message);
    });
    {
        const Windows::DisabledWindows others([window](Handle top) { return top != window; });
        Windows::Show(window, true);
        Windows::RunLoop(
            [&] { return !isOpen; },
            [&](const Windows::Message& message) { return Windows::TranslateDialogKey(window, message); });
    }
    // Only after the block above, so that the other windows are enabled again and one of them can
    // become active. The program refers to isOpen, so the window must also be gone before this
    // function returns.
    Windows::Destroy(window);
}

} // namespace Gallery
