/*
 * Keeps a long line as measured parts, so that an edit costs only the measuring around it. Set
 * keeps the old parts before and behind the change, lets AddParts cut and measure what lies
 * between, and sums up the left edges anew. The queries pick one part by index or offset and ask
 * the canvas about that alone.
 */
#include "Platform/Controls/LongLine.h"

#include "Platform/Drawing/TextBreaks.h"

#include <algorithm>

namespace Platform::Controls {

namespace {

constexpr size_t PartSize = 256;    ///< at least, in bytes; a part ends at the next seam
constexpr size_t LongestLetter = 4; ///< in bytes

} // namespace

void LongLine::Set(const std::string& text, Drawing::Canvas& canvas) {
    const Drawing::Font& font = canvas.CurrentFont();
    if (text == text_ && font == font_)
        return;
    if (font != font_)
        parts_ = {{}};
    const Drawing::TextRange change = Drawing::FindChange(text_, text);
    const size_t oldSize = text_.size();
    const auto moved = [&](size_t place) { return place + text.size() - oldSize; };

    // A seam stays while the blank before it and the letter behind it do.
    size_t part = 0;
    // A letter can take 4 bytes, and the one behind the seam must lie wholly before the change.
    while (EndOf(part) + LongestLetter <= change.from)
        ++part;
    std::vector<Part> parts(parts_.begin(), parts_.begin() + static_cast<ptrdiff_t>(part));
    const size_t from = parts_[part].from;
    // change.to counts in the new text, so old starts are compared as moved. With seams at 260,
    // 520 and 780 in 1000 bytes and one byte inserted at 600, only 520 to 781 is measured.
    while (part < parts_.size() && parts_[part].from + text.size() <= change.to + oldSize)
        ++part;
    const size_t to = part < parts_.size() ? moved(parts_[part].from) : text.size();
    const std::vector<Part> rest(parts_.begin() + static_cast<ptrdiff_t>(part), parts_.end());

    // Set before AddParts, which reads both.
    text_ = text;
    font_ = font;
    if (Drawing::HasSeams(text)) {
        AddParts(parts, from, to, canvas);
        for (const Part& old : rest)
            parts.push_back({moved(old.from), old.width});
    } else {
        parts = {{0, canvas.Measure(text).width}};
    }
    for (size_t i = 1; i < parts.size(); ++i)
        parts[i].left = parts[i - 1].left + parts[i - 1].width;
    parts_ = std::move(parts);
}

void LongLine::AddParts(std::vector<Part>& parts, size_t from, size_t to, Drawing::Canvas& canvas) const {
    const auto add = [&](size_t end) {
        parts.push_back({from, canvas.Measure(std::string_view(text_).substr(from, end - from)).width});
        from = end;
    };
    // A stretch of up to 512 bytes stays whole, so no short part is left at its end.
    for (size_t i = from + PartSize; i + PartSize < to; ++i)
        if (Drawing::IsSeam(text_, i, font_)) {
            add(i);
            i += PartSize;
        }
    // Empty text still gets a part, because Width needs one.
    if (from < to || parts.empty())
        add(to);
}

size_t LongLine::EndOf(size_t part) const {
    return part + 1 < parts_.size() ? parts_[part + 1].from : text_.size();
}

std::string_view LongLine::TextOf(const Part& part) const {
    const size_t end = EndOf(static_cast<size_t>(&part - parts_.data()));
    return std::string_view(text_).substr(part.from, end - part.from);
}

int LongLine::OffsetOf(size_t index, Drawing::Canvas& canvas) const {
    // Starting at the second part makes the first one the least answer. An index at a seam belongs
    // to the part behind it.
    const Part& part =
        *std::prev(std::ranges::upper_bound(parts_.begin() + 1, parts_.end(), index, {}, &Part::from));
    return part.left + canvas.OffsetOf(TextOf(part), index - part.from);
}

size_t LongLine::IndexAt(int offset, Drawing::Canvas& canvas) const {
    const Part& part =
        *std::prev(std::ranges::upper_bound(parts_.begin() + 1, parts_.end(), offset, {}, &Part::left));
    return part.from + canvas.IndexAt(TextOf(part), offset - part.left);
}

void LongLine::Paint(Drawing::Canvas& canvas) const {
    const Drawing::Rect shown = canvas.ClipBounds();
    const int overhang = canvas.LineHeight(); // of letters
    for (const Part& part : parts_)
        if (part.left - overhang < shown.right && part.left + part.width + overhang > shown.left)
            canvas.Text(TextOf(part), Drawing::Point{part.left, 0});
}

} // namespace Platform::Controls
