#include "Core/Windows/Controls/TextField.h"

#include "Core/Windows/Window.h"
#include "Platform/Controls/Control.h"

namespace Core::Windows::Controls {

namespace Native = Platform::Windows;

/// A typed character announces its change itself; what other keys, the mouse and the clipboard do comes as
/// TextEdited alone.
intptr_t TextField::HandleMessage(const Message& message) {
    switch (message.code) {
    case Native::Code::Character: {
        PostEdited();
        isTyping_ = true;
        const intptr_t answer = SubClassWindow::HandleMessage(message);
        isTyping_ = false;
        return answer;
    }
    case Platform::Controls::ControlCode::TextEdited:
        if (!isTyping_)
            PostEdited();
        return 0;
    case PrivateMessage::TextChanged:
        OnTextEdited();
        return 0;
    default:
        return SubClassWindow::HandleMessage(message);
    }
}

void TextField::PostEdited() {
    Message message;
    message.code = PrivateMessage::TextChanged;
    Native::Post(handle_, std::move(message));
}

} // namespace Core::Windows::Controls
