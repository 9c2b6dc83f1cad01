#include "Platform/Drawing/TextBreaks.h"

#include "Platform/Drawing/Fonts.h"

#include <algorithm>

#include <pango/pango.h>

namespace Platform::Drawing {

namespace {

/// What Pango knows about the places in a text, the end included.
class Places {
public:
    explicit Places(std::string_view text) {
        for (const char* next = text.data(); next < text.data() + text.size(); next = g_utf8_next_char(next))
            bytes_.push_back(static_cast<size_t>(next - text.data()));
        bytes_.push_back(text.size());
        attributes_.resize(bytes_.size());
        pango_get_log_attrs(text.data(), static_cast<int>(text.size()), -1, pango_language_get_default(),
                            attributes_.data(), static_cast<int>(attributes_.size()));
    }

    template <typename Check>
    size_t After(size_t index, Check check) const {
        for (size_t i = 0; i < bytes_.size(); ++i)
            if (bytes_[i] > index && check(attributes_[i]))
                return bytes_[i];
        return bytes_.back();
    }

    template <typename Check>
    size_t Before(size_t index, Check check) const {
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
    return attribute.is_word_boundary && !attribute.is_white;
}

} // namespace

size_t NextCharacter(std::string_view text, size_t index) {
    return Places(text).After(index, CanHoldCaret);
}

size_t PreviousCharacter(std::string_view text, size_t index) {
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
    return {places.Before(index + 1, isBoundary), places.After(index, isBoundary)};
}

std::vector<size_t> FindLines(std::string_view text, const Font& font, int width) {
    PangoLayout* layout = pango_layout_new(Load(font).context);
    pango_layout_set_text(layout, text.data(), static_cast<int>(text.size()));
    pango_layout_set_width(layout, std::max(width, 1) * PANGO_SCALE);
    pango_layout_set_wrap(layout, PANGO_WRAP_WORD_CHAR);
    std::vector<size_t> lines;
    for (GSList* line = pango_layout_get_lines_readonly(layout); line; line = line->next)
        lines.push_back(static_cast<size_t>(static_cast<PangoLayoutLine*>(line->data)->start_index));
    g_object_unref(layout);
    return lines;
}

} // namespace Platform::Drawing
