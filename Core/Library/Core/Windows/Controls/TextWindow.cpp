#include "Core/Windows/Controls/TextWindow.h"

#include "Platform/Controls/EditBox.h"

namespace Core::Windows::Controls {

namespace Native = Platform::Controls::EditBox;

TextWindow* TextWindow::Create(const WindowHandle& parent, uint32_t flags) {
    return Wrap(std::make_unique<TextWindow>(), Native::Create(parent.GetHandle(), flags | Native::HasLines));
}

intptr_t TextWindow::HandleMessage(const Message& message) {
    const bool isTab = message.key == Platform::Windows::Key::Tab;
    if (message.code == Platform::Windows::Code::KeysWanted && !isTab)
        return Platform::Windows::NeedsAllKeys | Platform::Windows::SelectsAll;
    return TextField::HandleMessage(message);
}

void TextWindow::OnTextEdited() {
    if (handler_)
        handler_->OnTextChanged(*this);
}

} // namespace Core::Windows::Controls
