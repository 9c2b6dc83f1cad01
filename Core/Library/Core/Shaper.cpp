#include "Core/Shaper.h"

#include <algorithm>
#include <optional>
#include <string>
#include <string_view>

#include <hb-icu.h>
#include <hb.h>
#include <unicode/ubidi.h>
#include <unicode/uchar.h>
#include <unicode/uscript.h>

namespace Core {
namespace {

using Types::String;
using Types::Collections::ValBuffer;

constexpr char32_t MaxCodePoint = 0x10FFFF;
constexpr LanguageTag::Script Symbols{'z', 's', 'y', 'm'};

/// Blanks, digits, punctuation and accents belong to no script: they are "Common".
UScriptCode GetScriptCode(char32_t character) {
    if (character > MaxCodePoint)
        return USCRIPT_COMMON;
    UErrorCode error = U_ZERO_ERROR;
    const UScriptCode script = uscript_getScript(static_cast<UChar32>(character), &error);
    return script == USCRIPT_INHERITED || script == USCRIPT_UNKNOWN || script < 0 ? USCRIPT_COMMON : script;
}

/// Cuts off the characters up to the first one of a second script. Those of no script join the run they are
/// in.
std::u32string_view TakeScriptRun(std::u32string_view& text, UScriptCode& script) {
    script = USCRIPT_COMMON;
    size_t end = 0;
    for (; end < text.size(); ++end) {
        const UScriptCode next = GetScriptCode(text[end]);
        if (next != USCRIPT_COMMON && script != USCRIPT_COMMON && next != script)
            break;
        if (next != USCRIPT_COMMON)
            script = next;
    }
    const std::u32string_view run = text.substr(0, end);
    text.remove_prefix(end);
    return run;
}

bool IsSymbol(char32_t character) {
    return character <= MaxCodePoint && (U_GET_GC_MASK(static_cast<UChar32>(character)) & U_GC_S_MASK);
}

LanguageTag::Script GetLetters(hb_script_t script) {
    LanguageTag::Script letters{};
    hb_tag_to_string(hb_script_to_iso15924_tag(script), letters.data());
    letters[0] = static_cast<char>(letters[0] | 0x20); // "Latn"
    return letters;
}

/// Chooses faces for the characters of one script.
class FaceChoice {
public:
    FaceChoice(const ShapeRequest& request, hb_script_t script, char32_t first)
        : fonts_(*request.fonts), language_(*request.language), script_(GetLetters(script)),
          main_(fonts_.FindFaceForLanguage(script_, language_)) {
        if (!main_)
            main_ = Find(first);
    }

    /// Null when the list is empty.
    const FontListItem* GetMain() const { return main_; }

    const FontListItem* Choose(char32_t character) const {
        if (main_->Covers(character))
            return main_;
        if (IsSymbol(character)) {
            const FontListItem* const found = fonts_.FindFaceForCharacter(Symbols, language_, character);
            if (found != main_)
                return found;
        }
        return Find(character);
    }

    /// Whether a character may follow in a stretch with this face. The main face takes back what it can.
    bool Continues(const FontListItem* face, char32_t character) const {
        if (face == main_)
            return main_->Covers(character) || Find(character) == main_;
        return !main_->Covers(character) && face->Covers(character);
    }

private:
    const FontListItem* Find(char32_t character) const {
        return fonts_.FindFaceForCharacter(script_, language_, character);
    }

    const FontList& fonts_;
    const LanguageTag& language_;
    LanguageTag::Script script_;
    const FontListItem* main_;
};

/// The system's language where the text's own can't be one.
hb_language_t GetLanguage(const String& tag) {
    const std::u32string_view text = tag.GetView();
    const bool isAscii = std::ranges::all_of(text, [](char32_t c) { return c < 128; });
    if (text.size() > 128 || !isAscii)
        return hb_language_get_default();
    return hb_language_from_string(std::string(text.begin(), text.end()).c_str(), -1);
}

uint32_t Scale(uint32_t size, float factor) {
    return static_cast<uint32_t>(static_cast<float>(size) * factor + 0.5f);
}

void SetSize(hb_font_t* font, uint32_t scale, uint32_t pixels) {
    int oldScale = 0;
    unsigned oldPixels = 0;
    hb_font_get_scale(font, &oldScale, nullptr);
    hb_font_get_ppem(font, &oldPixels, nullptr);
    if (oldScale != static_cast<int>(scale))
        hb_font_set_scale(font, static_cast<int>(scale), static_cast<int>(scale));
    if (oldPixels != pixels)
        hb_font_set_ppem(font, pixels, pixels);
}

ValBuffer<ShapedGlyph> GetGlyphs(hb_buffer_t* buffer) {
    unsigned count = 0;
    const hb_glyph_info_t* const infos = hb_buffer_get_glyph_infos(buffer, &count);
    const hb_glyph_position_t* const positions = hb_buffer_get_glyph_positions(buffer, &count);
    ValBuffer<ShapedGlyph> glyphs;
    glyphs.Reserve(count);
    for (unsigned i = 0; i < count; ++i)
        glyphs.Add({infos[i].codepoint, infos[i].cluster, positions[i].x_offset, positions[i].y_offset,
                    positions[i].x_advance});
    return glyphs;
}

/// Fills in the sizes and the glyphs.
void ShapeRun(hb_buffer_t* buffer, const ShapeRequest& request, hb_script_t script, ShapedRun& run) {
    FreeTypeFace& face = run.font->GetFace();
    const float scale = run.font->GetScale();
    run.pixelSize = Scale(request.pixelSize, scale);
    run.opticalSize = request.opticalSize * scale;
    face.SetOpticalSize(run.opticalSize);
    SetSize(face.GetHarfBuzzFont(), Scale(request.fontScale, scale), run.pixelSize);

    // The whole text, because letters may take another form beside others.
    hb_buffer_clear_contents(buffer);
    hb_buffer_add_utf32(buffer, reinterpret_cast<const uint32_t*>(request.text.GetCharacters()),
                        static_cast<int>(request.text.GetLength()), run.start, static_cast<int>(run.count));
    hb_buffer_set_direction(buffer, run.rightToLeft ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
    hb_buffer_set_script(buffer, script);
    hb_buffer_set_language(buffer, GetLanguage(request.language->text));
    hb_shape(face.GetHarfBuzzFont(), buffer, nullptr, 0);
    run.glyphs = GetGlyphs(buffer);
}

void ShapeDirection(hb_buffer_t* buffer, const ShapeRequest& request, uint32_t start, uint32_t end,
                    bool rightToLeft, ValBuffer<ShapedRun>& runs) {
    const uint32_t firstRun = runs.GetCount();
    std::u32string_view rest = request.text.GetView().substr(start, end - start);
    while (!rest.empty()) {
        UScriptCode code = USCRIPT_COMMON;
        std::u32string_view text = TakeScriptRun(rest, code);
        const hb_script_t script = hb_icu_script_to_script(code);
        const FaceChoice choice(request, script, text.front());
        while (choice.GetMain() && !text.empty()) {
            ShapedRun run;
            run.start = static_cast<uint32_t>(text.data() - request.text.GetCharacters());
            run.rightToLeft = rightToLeft;
            run.font = choice.Choose(text.front());
            do {
                ++run.count;
                text.remove_prefix(1);
            } while (!text.empty() && choice.Continues(run.font, text.front()));
            ShapeRun(buffer, request, script, run);
            runs.Add(std::move(run));
        }
    }
    if (rightToLeft)
        std::reverse(runs.begin() + firstRun, runs.end());
}

/// The places where a walk over the runs, in one direction, comes upon both ends of a cluster.
struct ClusterPlaces {
    std::optional<int32_t> begin;
    std::optional<int32_t> end;

    /// Within the cluster, so far from its beginning.
    int32_t Interpolate(float part) const {
        const auto from = static_cast<float>(begin.value_or(0));
        return static_cast<int32_t>(end ? (1 - part) * from + part * static_cast<float>(*end) : from);
    }
};

/// A character index between the beginnings of two clusters; all three are the same where a cluster begins.
struct ClusterRange {
    ClusterRange(const ValBuffer<ShapedRun>& runs, uint32_t wanted) {
        for (const ShapedRun& run : runs)
            end = std::max(end, run.start + run.count);
        index = std::min(wanted, end);
        if (index == end) {
            begin = end;
            return;
        }
        for (const ShapedRun& run : runs)
            for (const ShapedGlyph& glyph : run.glyphs) {
                if (glyph.cluster <= index)
                    begin = std::max(begin, glyph.cluster);
                if (glyph.cluster >= index)
                    end = std::min(end, glyph.cluster);
            }
    }

    float GetPart() const {
        return begin == end ? 0 : static_cast<float>(index - begin) / static_cast<float>(end - begin);
    }

    /// The first place counts for text from left to right, the last one for the other direction.
    void Visit(uint32_t character, int32_t x, bool rightToLeft, ClusterPlaces& places) const {
        if (character == begin && (rightToLeft || !places.begin))
            places.begin = x;
        if (character == end && (rightToLeft || !places.end))
            places.end = x;
    }

    uint32_t begin = 0;
    uint32_t index = 0;
    uint32_t end = 0;
};

} // namespace

LanguageTag::Script GetScript(char32_t character) {
    return GetLetters(hb_icu_script_to_script(GetScriptCode(character)));
}

Shaper::Shaper() : buffer_(hb_buffer_create()) {}

Shaper::~Shaper() = default;

void Shaper::BufferDeleter::operator()(hb_buffer_t* buffer) const {
    hb_buffer_destroy(buffer);
}

void Shaper::ShapeParagraph(const ShapeRequest& request, ValBuffer<ShapedRun>& runs) {
    if (!request.language || !request.fonts)
        return;
    text_.Set(request.text);
    const auto length = static_cast<int32_t>(text_.units.GetCount());
    UErrorCode error = U_ZERO_ERROR;
    const std::unique_ptr<UBiDi, decltype(&ubidi_close)> order(ubidi_openSized(length, 0, &error),
                                                               ubidi_close);
    ubidi_setPara(order.get(), text_.units.GetData(), length, UBIDI_DEFAULT_LTR, nullptr, &error);
    const int32_t count = ubidi_countRuns(order.get(), &error);
    if (U_FAILURE(error))
        return;
    for (int32_t i = 0; i < count; ++i) {
        int32_t start = 0;
        int32_t size = 0;
        const bool rightToLeft = ubidi_getVisualRun(order.get(), i, &start, &size) == UBIDI_RTL;
        ShapeDirection(buffer_.get(), request, text_.index[static_cast<uint32_t>(start)],
                       text_.index[static_cast<uint32_t>(start + size)], rightToLeft, runs);
    }
}

CaretPositions Shaper::GetCaretPositions(const ValBuffer<ShapedRun>& runs, uint32_t index) {
    if (runs.IsEmpty())
        return {};
    const ClusterRange range(runs, index);
    ClusterPlaces leftToRight, rightToLeft;
    int32_t x = 0;
    for (const ShapedRun& run : runs) {
        ClusterPlaces& places = run.rightToLeft ? rightToLeft : leftToRight;
        const uint32_t end = run.start + run.count;
        if (run.rightToLeft)
            range.Visit(end, x, true, places);
        for (const ShapedGlyph& glyph : run.glyphs) {
            const int32_t left = x;
            x += glyph.xAdvance;
            range.Visit(glyph.cluster, run.rightToLeft ? x : left, run.rightToLeft, places);
        }
        // Inside a ligature that ends the text the caret stays at its left edge.
        if (!run.rightToLeft && !places.begin)
            range.Visit(end, x, false, places);
    }
    const float part = range.GetPart();
    return {leftToRight.begin.has_value(), leftToRight.Interpolate(part), rightToLeft.begin.has_value(),
            rightToLeft.Interpolate(part)};
}

} // namespace Core
