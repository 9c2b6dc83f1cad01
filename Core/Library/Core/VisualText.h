#pragma once

#include "Core/Types/String.h"

namespace Core {

// For lines that are drawn letter by letter, from left to right. A text without letters that are read from
// the right comes back as it is.

bool HasRightToLeft(const Types::String& text);
/// Arabic letters take the forms that join them to their neighbours.
Types::String JoinLetters(const Types::String& text);
/// In the order in which the letters are seen.
Types::String GetVisualOrder(const Types::String& text);

} // namespace Core
