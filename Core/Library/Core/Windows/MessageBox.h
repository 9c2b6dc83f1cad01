#pragma once

#include "Core/Types/String.h"
#include "Core/Windows/WindowHandle.h"
#include "Platform/Windows/MessageBox.h"

#include <cstdint>

namespace Core::Windows {

using Platform::Windows::AnswerCancel;
using Platform::Windows::AnswerNo;
using Platform::Windows::AnswerNone;
using Platform::Windows::AnswerOk;
using Platform::Windows::AnswerYes;
using Platform::Windows::MessageIcon;

// Modal windows, message boxes, popup menus and file dialogs: how many are open, and how many have ended.
using Platform::Windows::ModalDepth;
using Platform::Windows::ModalEndCount;

enum MessageBoxFlags : uint32_t {
    MessageBoxTopMost = 1,
    MessageBoxForAllWindows = 2 ///< none of the program's windows takes input meanwhile
};

/// Shows the text and waits for one of the answers. `buttons` is a set of them, one by one AnswerOk,
/// AnswerYes | AnswerNo and so on; the first is the default unless `defaultAnswer` names another.
///
/// Works before any window exists. Without a display the text goes to the error stream, and the result is
/// AnswerNone at once.
uint32_t ShowMessageBox(const WindowHandle& parent, const Types::String& text, const Types::String& caption,
                        uint32_t buttons = AnswerOk, MessageIcon icon = MessageIcon::None,
                        uint32_t defaultAnswer = AnswerNone, uint32_t flags = 0);

} // namespace Core::Windows
