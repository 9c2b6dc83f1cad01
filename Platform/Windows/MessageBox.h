#pragma once

#include "Platform/Windows/Window.h"

namespace Platform::Windows {

/// Answers of a message box; as a set, its buttons.
enum Answer : uint32_t { AnswerNone = 0, AnswerOk = 1, AnswerCancel = 2, AnswerYes = 4, AnswerNo = 8 };

enum class MessageIcon : uint8_t { None, Information, Question, Warning, Error };

struct MessageBoxRequest {
    Handle owner = 0; ///< takes no input meanwhile
    std::string text; ///< with line breaks
    std::string caption;
    uint32_t buttons = AnswerOk;
    MessageIcon icon = MessageIcon::None;
    uint32_t defaultAnswer = AnswerNone; ///< else the first button
    bool topMost = false;
    bool forAllWindows = false; ///< none of the program takes input meanwhile
};

/// Waits for the user. Escape and the close box answer Cancel, or Ok when that is all there is, or No when
/// that is the default; otherwise they do nothing. Usable before anything else exists: without a display, the
/// text goes to the error stream, and the answer is AnswerNone at once.
uint32_t ShowMessageBox(const MessageBoxRequest& request);

/// Where the captions of the buttons come from; English until it is set, and where it gives an empty text.
void SetAnswerCaptions(std::function<std::string(Answer answer)> captions);

} // namespace Platform::Windows
