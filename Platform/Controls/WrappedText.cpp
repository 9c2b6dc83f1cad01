/*
 * Keeps the line starts of an edited text current by wrapping only from shortly before the change
 * until the old starts fit again. Set chooses between that and wrapping the whole text. WrapChange
 * compares with the old text and its lines, so Set replaces both only after it has returned. The
 * result joins old starts before the change, freshly wrapped ones, and old ones behind it, shifted
 * by the difference in length.
 */
#include "Platform/Controls/WrappedText.h"

#include "Platform/Drawing/TextBreaks.h"

#include <algorithm>

namespace Platform::Controls {

namespace {

constexpr size_t PieceSize = 2048; ///< what is wrapped at a time, in bytes

bool IsInsideCharacter(char byte) {
    return (byte & 0xC0) == 0x80;
}

} // namespace

void WrappedText::Set(const std::string& text, const Drawing::Font& font, int width) {
    if (text == text_ && font == font_ && width == width_)
        return;
    const bool isSameRoom = font == font_ && width == width_;
    font_ = font;
    width_ = width;
    lines_ = isSameRoom && Drawing::HasSeams(text_) && Drawing::HasSeams(text)
                 ? WrapChange(text)
                 : Drawing::FindLines(text, font, width);
    text_ = text;
}

std::vector<size_t> WrappedText::WrapChange(const std::string& text) const {
    const Drawing::TextRange change = Drawing::FindChange(text_, text);

    // Where a line ends depends on the word behind it.
    const auto changed = std::ranges::upper_bound(lines_, change.from) - lines_.begin() - 1;
    // Two lines of margin before the changed one, then further back to a start that BeginsAnew
    // accepts. It accepts 0, the first start, so the loop ends there at the latest.
    size_t kept = static_cast<size_t>(std::max<ptrdiff_t>(changed - 2, 0));
    while (!BeginsAnew(text, lines_[kept]))
        --kept;
    std::vector<size_t> lines(lines_.begin(), lines_.begin() + static_cast<ptrdiff_t>(kept));

    for (size_t from = lines_[kept];;) {
        size_t end = std::min(from + PieceSize, text.size());
        while (end < text.size() && IsInsideCharacter(text[end]))
            ++end;
        std::vector<size_t> piece =
            Drawing::FindLines(std::string_view(text).substr(from, end - from), font_, width_);
        const bool isLast = end == text.size();
        if (!isLast) { // The next piece begins with the last line that is sure to begin there.
            piece.resize(std::max<size_t>(piece.size(), 3) - 2);
            while (piece.size() > 1 && !BeginsAnew(text, from + piece.back()))
                piece.pop_back();
            // No later start can carry the next piece, and going on from the same place would
            // never advance.
            if (piece.size() == 1)
                return Drawing::FindLines(text, font_, width_);
        }
        for (const size_t start : piece) {
            const size_t line = from + start;
            // The same place in the old text: if that grew from 100 to 103 bytes, a line at 50 was
            // at 47 before.
            const size_t old = line + text_.size() - text.size();
            const auto same = std::ranges::lower_bound(lines_, old);
            if (line > change.to && same != lines_.end() && *same == old && BeginsAnew(text, line)) {
                std::transform(same, lines_.end(), std::back_inserter(lines),
                               [&](size_t rest) { return rest + text.size() - text_.size(); });
                return lines;
            }
            // The next piece begins with this start and adds it itself; here it would be entered
            // twice.
            if (isLast || start != piece.back())
                lines.push_back(line);
        }
        if (isLast)
            return lines;
        from += piece.back();
    }
}

bool WrappedText::BeginsAnew(const std::string& text, size_t line) const {
    return line == 0 || text[line - 1] == '\n' || Drawing::IsSeam(text, line, font_);
}

} // namespace Platform::Controls
