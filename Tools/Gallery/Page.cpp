#include "Gallery/Page.h"

#include "Platform/Controls/PushButton.h"
#include "Platform/Drawing/Theme.h"

namespace Gallery {

using namespace Platform;

namespace {

std::map<Handle, std::function<void()>> actions;

} // namespace

std::vector<Page>& Pages() {
    static std::vector<Page> pages;
    return pages;
}

void Drain() {
    Windows::Message message;
    while (Windows::NextMessage(message)) {
        Windows::Dispatch(message);
    }
}

intptr_t RunButtons(Handle window, const Windows::Message& message) {
    const auto found = message.code == Windows::Code::Command ? actions.find(message.sender) : actions.end();
    if (found == actions.end()) {
        return Windows::CallDefault(window, message);
    }
    const std::function<void()> run = found->second;
    run();
    return 0;
}

Handle AddButton(Handle parent, std::string caption, Drawing::Rect place, std::function<void()> run) {
    const Handle button = Controls::PushButton::Create(parent, std::move(caption), 0);
    const int dpi = Windows::Dpi(parent);
    const auto scale = [&](int length) { return Drawing::Theme::Scale(length, dpi); };
    Windows::SetPlace(button, {scale(place.left), scale(place.top), scale(place.right), scale(place.bottom)});
    actions[button] = std::move(run);
    return button;
}

} // namespace Gallery
