/*
 * Finds the places where a text can be parted, in bytes. Questions about carets and words build
 * Places, which has Pango analyse the whole text, and then scan it forwards or backwards with a
 * check; between plain ASCII neighbours the caret functions skip that. Lines and seams are
 * measured with a Pango layout in the given font. FindChange compares bare bytes, and HasSeams
 * looks at the script of each character until one doesn't fit.
 */
#include "Platform/Drawing/TextBreaks.h"

#include "Platform/Drawing/Fonts.h"

#include <algorithm>

#include <pango/pango.h>

namespace Platform::Drawing {

namespace {

/// What Pango knows about the places in a text, the end included.
class Places {
public:
    // Pango counts in characters, the callers in bytes, so `bytes_` holds the offset of each
    // character and then the end: "aé" gives 0, 1, 3. `attributes_` runs parallel to it, as Pango
    // wants one entry more than there are characters.
    explicit Places(std::string_view text) {
        for (const char* next = text.data(); next < text.data() + text.size(); next = g_utf8_next_char(next))
            bytes_.push_back(static_cast<size_t>(next - text.data()));
        bytes_.push_back(text.size());
        attributes_.resize(bytes_.size());
        pango_get_log_attrs(text.data(), static_cast<int>(text.size()), -1, pango_language_get_default(),
                            attributes_.data(), static_cast<int>(attributes_.size()));
    }

    // The first fitting place strictly behind `index`. The end is the answer when none fits, even
    // if the check would refuse it.
    template <typename Check>
    size_t After(size_t index, Check check) const {
        for (size_t i = 0; i < bytes_.size(); ++i)
            if (bytes_[i] > index && check(attributes_[i]))
                return bytes_[i];
        return bytes_.back();
    }

    template <typename Check>
    size_t Before(size_t index, Check check) const {
        // Counts down with an unsigned index: the test comes before the decrement, so place 0 is
        // still looked at and the loop then ends.
        for (size_t i = bytes_.size(); i-- > 0;)
            if (bytes_[i] < index && check(attributes_[i]))
                return bytes_[i];
        return 0;
    }

private:
    std::vector<size_t> bytes_;
    std::vector<PangoLogAttr> attributes_;
};

bool CanHoldCaret(const PangoLogAttr& attribute) {
    return attribute.is_cursor_position;
}

/// Signs such as commas stand for themselves between words; blanks belong to what is before them.
bool BeginsWord(const PangoLogAttr& attribute) {
    // "foo bar" has boundaries at 0, 3, 4 and 7. The one at 3 stands before a blank and is passed
    // over, so the word after "foo" begins at 4.
    return attribute.is_word_boundary && !attribute.is_white;
}

bool IsPrintableAscii(char byte) {
    // Bytes of longer UTF-8 characters fail here whether char is signed or not: they are either
    // negative or above '~'.
    return byte >= ' ' && byte <= '~';
}

/// Between two of them the caret can stand, whatever the rest of the text holds.
bool IsBetweenAscii(std::string_view text, size_t index) {
    // Both neighbours must exist, so the start and the end of a text go the long way through
    // Pango.
    return index > 0 && index < text.size() && IsPrintableAscii(text[index - 1]) &&
           IsPrintableAscii(text[index]);
}

/// Scripts from right to left, and the signs that turn a text.
bool TurnsText(gunichar character) {
    constexpr std::pair<gunichar, gunichar> Ranges[] = {
        {0x590, 0x8FF},   {0x200E, 0x200F}, {0x202A, 0x202E},   {0x2066, 0x2069},
        {0xFB1D, 0xFDFF}, {0xFE70, 0xFEFF}, {0x10800, 0x10FFF}, {0x1E800, 0x1EFFF},
    };
    return std::ranges::any_of(
        Ranges, [&](const auto& range) { return character >= range.first && character <= range.second; });
}

// In Pango units, 1024 to a pixel, so that differences of less than a pixel still show.
int MeasureWidth(std::string_view text, const Font& font) {
    PangoLayout* layout = pango_layout_new(Load(font).context);
    pango_layout_set_text(layout, text.data(), static_cast<int>(text.size()));
    int width = 0;
    pango_layout_get_size(layout, &width, nullptr);
    g_object_unref(layout);
    return width;
}

} // namespace

size_t NextCharacter(std::string_view text, size_t index) {
    if (IsBetweenAscii(text, index + 1))
        return index + 1;
    return Places(text).After(index, CanHoldCaret);
}

size_t PreviousCharacter(std::string_view text, size_t index) {
    if (index > 0 && IsBetweenAscii(text, index - 1))
        return index - 1;
    return Places(text).Before(index, CanHoldCaret);
}

size_t NextWord(std::string_view text, size_t index) {
    return Places(text).After(index, BeginsWord);
}

size_t PreviousWord(std::string_view text, size_t index) {
    return Places(text).Before(index, BeginsWord);
}

TextRange FindWord(std::string_view text, size_t index) {
    const auto isBoundary = [](const PangoLogAttr& attribute) { return attribute.is_word_boundary; };
    const Places places(text);
    // The + 1 lets a boundary at `index` itself be the start. In "foo bar", 4 gives {4, 7}, and 3,
    // the blank, gives {3, 4}.
    return {places.Before(index + 1, isBoundary), places.After(index, isBoundary)};
}

std::vector<size_t> FindLines(std::string_view text, const Font& font, int width) {
    PangoLayout* layout = pango_layout_new(Load(font).context);
    pango_layout_set_text(layout, text.data(), static_cast<int>(text.size()));
    // The floor of 1 keeps out zero and negative widths; to Pango, -1 means no wrapping at all.
    pango_layout_set_width(layout, std::max(width, 1) * PANGO_SCALE);
    pango_layout_set_wrap(layout, PANGO_WRAP_WORD_CHAR);
    std::vector<size_t> lines;
    // The lines belong to the layout, so their offsets are copied out before it is released.
    for (GSList* line = pango_layout_get_lines_readonly(layout); line; line = line->next)
        lines.push_back(static_cast<size_t>(static_cast<PangoLayoutLine*>(line->data)->start_index));
    g_object_unref(layout);
    return lines;
}

TextRange FindChange(std::string_view before, std::string_view now) {
    const size_t shorter = std::min(before.size(), now.size());
    const auto begin =
        std::mismatch(now.begin(), now.begin() + static_cast<ptrdiff_t>(shorter), before.begin());
    const size_t from = static_cast<size_t>(begin.first - now.begin());
    // The common end may only use what the common beginning left over, or the two would overlap.
    // From "aa" to "aaa" the beginning takes 2 of 2 bytes, none remain for the end, and the change
    // is {2, 3}. A pure deletion, "abc" to "ac", gives the empty {1, 1}.
    const auto end =
        std::mismatch(now.rbegin(), now.rbegin() + static_cast<ptrdiff_t>(shorter - from), before.rbegin());
    return {from, now.size() - static_cast<size_t>(end.first - now.rbegin())};
}

/// With several scripts, a bracket is of the one where its pair was opened, however far away.
bool HasSeams(std::string_view text) {
    GUnicodeScript script = G_UNICODE_SCRIPT_COMMON;
    // The first script other than Common becomes the script of the text, and later characters must
    // match it. Common and Inherited fit in anywhere, so a text without letters passes too.
    const auto belongs = [&](GUnicodeScript other) {
        if (script == G_UNICODE_SCRIPT_COMMON)
            script = other;
        return other == script || other == G_UNICODE_SCRIPT_COMMON || other == G_UNICODE_SCRIPT_INHERITED;
    };
    for (const char* next = text.data(); next < text.data() + text.size(); next = g_utf8_next_char(next)) {
        const gunichar character = g_utf8_get_char(next);
        // In ASCII only letters have a say, as Latin; digits, signs and blanks need no lookup.
        if (character < 0x80 ? g_ascii_isalpha(*next) && !belongs(G_UNICODE_SCRIPT_LATIN)
                             : TurnsText(character) || !belongs(g_unichar_get_script(character)))
            return false;
    }
    return true;
}

/// Letters say themselves which script they are of. Some fonts move them closer to a blank.
bool IsSeam(std::string_view text, size_t index, const Font& font) {
    if (index == 0 || index >= text.size() || text[index - 1] != ' ')
        return false;
    const char* next = text.data() + index;
    if (!g_unichar_isalpha(g_utf8_get_char(next)))
        return false;
    const size_t size = static_cast<size_t>(g_utf8_next_char(next) - next);
    // If the font kerns the pair, its width differs from the sum of the two. With a blank of 300
    // and a letter of 600, a pair of 900 is a seam and one of 880 is not.
    return MeasureWidth(text.substr(index - 1, 1 + size), font) ==
           MeasureWidth(" ", font) + MeasureWidth(text.substr(index, size), font);
}

} // namespace Platform::Drawing
