#pragma once

#include "Platform/Drawing/Canvas.h"

#include <string_view>
#include <vector>

/// Where a UTF-8 text can be parted, for those that edit it. Places are bytes.
namespace Platform::Drawing {

/// The next place where the caret can stand: after a whole character as people see it. `index` may lie
/// anywhere; at the end of the text the answer is the end.
size_t NextCharacter(std::string_view text, size_t index);
size_t PreviousCharacter(std::string_view text, size_t index);

/// Where the next word begins, or the text ends.
size_t NextWord(std::string_view text, size_t index);
size_t PreviousWord(std::string_view text, size_t index); ///< where the word begins, or the one before it

/// A part of a text.
struct TextRange {
    size_t from = 0;
    size_t to = 0;

    bool IsEmpty() const { return from == to; }
    bool operator==(const TextRange&) const = default;
};
TextRange FindWord(std::string_view text, size_t index); ///< that the character there belongs to

/// Where the lines begin when it is wrapped at a width. Never empty; the first one is 0.
std::vector<size_t> FindLines(std::string_view text, const Font& font, int width);

// For those that lay out a long text piece by piece:

/// What an edit put into the text; all before and behind it was there already.
TextRange FindChange(std::string_view before, std::string_view now);

/// Whether a text can be laid out so: it runs from left to right and has letters of one script.
bool HasSeams(std::string_view text);

/// Whether what begins there, in such a text, looks the same without what is before it.
bool IsSeam(std::string_view text, size_t index, const Font& font);

} // namespace Platform::Drawing
