/*
 * Packs the arguments of a message box into one request for the platform and hands back the
 * answer.
 */
#include "Core/Windows/MessageBox.h"

namespace Core::Windows {

uint32_t ShowMessageBox(const WindowHandle& parent, const Types::String& text, const Types::String& caption,
                        uint32_t buttons, MessageIcon icon, uint32_t defaultAnswer, uint32_t flags) {
    Platform::Windows::MessageBoxRequest request;
    request.owner = parent.GetHandle();
    request.text = text.ToStdString();
    request.caption = caption.ToStdString();
    request.buttons = buttons;
    request.icon = icon;
    request.defaultAnswer = defaultAnswer;
    // The flags are single bits: a value of 3 turns on this and the next.
    request.topMost = flags & MessageBoxTopMost;
    request.forAllWindows = flags & MessageBoxForAllWindows;
    return Platform::Windows::ShowMessageBox(request);
}

} // namespace Core::Windows
