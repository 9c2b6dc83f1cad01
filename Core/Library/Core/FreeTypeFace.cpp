/*
 * Opens one font for two libraries: HarfBuzz gets a face and font for shaping, FreeType a face for
 * drawing, both over the same bytes. StartLibrary comes before the first face is created, and
 * StopLibrary after the last one is gone. Opening reads the variation axes and the language table;
 * LoadMetadata and Finish may then add languages, which ScoreLanguage weighs. SetAxes keeps both
 * libraries at the same variation. Size, transform and the rendered glyph are state of the
 * FreeType face, so two threads must not draw with one face at once.
 */
#include "Core/FreeTypeFace.h"

#include "Core/IO/MemoryStreamReader.h"
#include "Core/Resource.h"

#include <algorithm>
#include <bitset>
#include <cstring>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_MULTIPLE_MASTERS_H
#include FT_SFNT_NAMES_H
#include FT_TRUETYPE_IDS_H

#include <hb-icu.h>
#include <hb.h>
#include <unicode/uchar.h>
#include <unicode/uscript.h>

namespace Core {
namespace {

using Types::String;
using Types::Collections::ValBuffer;

/// Opening and closing a face changes the library.
std::mutex libraryLock;
// Set between StartLibrary and StopLibrary. Open faces and variation data depend on it.
FT_Library library = nullptr;

constexpr uint32_t MaxCodePoint = 0x10FFFF;
constexpr uint32_t OpticalSizeTag = HB_TAG('o', 'p', 's', 'z');

struct VariationsDeleter {
    // The library allocated this structure and must still exist to free it.
    void operator()(FT_MM_Var* variations) const { FT_Done_MM_Var(library, variations); }
};
using Variations = std::unique_ptr<FT_MM_Var, VariationsDeleter>;

/// Null for a static font.
Variations GetVariations(FT_Face face) {
    FT_MM_Var* variations = nullptr;
    return Variations(FT_Get_MM_Var(face, &variations) ? nullptr : variations);
}

// Fixed numbers have 16 bits after the point: 98304 gives 1.5.
float FromFixed(FT_Fixed value) {
    return static_cast<float>(value) / 65536;
}

/// Calls `use` with the codes of the face's character map in ascending order. A damaged map may go on to the
/// largest number, so this ends where Unicode does.
template <typename Function>
void ForEachCharacter(FT_Face face, Function use) {
    if (!face->charmap)
        return;
    // FreeType reports the end of the map with glyph 0, not through the code.
    FT_UInt glyph = 0;
    for (FT_ULong code = FT_Get_First_Char(face, &glyph); glyph && code <= MaxCodePoint;
         code = FT_Get_Next_Char(face, code, &glyph))
        use(static_cast<uint32_t>(code));
}

LanguageTag GetScriptTag(UScriptCode script) {
    // HarfBuzz writes four letters and no terminator, such as "Latn"; the fifth element stays 0
    // and ends the text.
    char letters[5] = {};
    hb_tag_to_string(hb_icu_script_to_script(script), letters);
    return LanguageTag::Parse(String::FromLatin1(letters), LanguageTag::FourLetters::Script);
}

/// The value of a line such as: languages: "en_Latn"
std::optional<LanguageTag> ParseMetadataLine(const String& line) {
    const std::u32string_view text = line.GetView();
    const size_t begin = text.find(U'"');
    // Without a first quote the second search is skipped, as begin + 1 would wrap to 0 and start
    // over.
    const size_t end = begin == text.npos ? begin : text.find(U'"', begin + 1);
    if (!text.starts_with(U"languages") || end == text.npos)
        return {};
    const auto parts =
        line.Substring(static_cast<uint32_t>(begin) + 1, static_cast<uint32_t>(end)).Split(U"_", false, true);
    if (parts.GetCount() < 2 || parts[0].IsNullOrEmpty() || parts[1].IsNullOrEmpty())
        return {};
    // The example "en_Latn" is parsed as "en-Latn".
    return LanguageTag::Parse(parts[0] + U"-" + parts[1], LanguageTag::FourLetters::Language);
}

/// The best match of the list, raised by what the list is worth; 0 without any.
uint32_t FindBestMatch(const std::vector<LanguageTag>& tags, const LanguageTag& language, uint32_t worth) {
    uint32_t best = 0;
    for (const LanguageTag& tag : tags)
        best = std::max(best, language.Match(tag));
    return best ? best + worth : 0;
}

String DecodeUtf16BigEndian(const FT_SfntName& name) {
    std::u16string units;
    // The length counts bytes, so an odd last byte is dropped. The bytes 00 42 give the unit
    // 0x0042, "B".
    for (FT_UInt i = 0; i + 1 < name.string_len; i += 2) {
        const auto unit = static_cast<char16_t>(name.string[i] << 8 | name.string[i + 1]);
        if (!unit)
            break;
        units += unit;
    }
    return String::FromUtf16(units.c_str());
}

String DecodeMacintosh(const FT_SfntName& name) {
    const char* const text = reinterpret_cast<const char*>(name.string);
    // The bytes of a name have no terminator of their own, so the search for one stops at their
    // length.
    return String::FromLatin1(text, static_cast<int32_t>(strnlen(text, name.string_len)));
}

bool ContainsIgnoringCase(const String& text, const String& part) {
    const auto toUpper = [](char32_t c) { return static_cast<char32_t>(u_toupper(static_cast<UChar32>(c))); };
    return text.Transform(toUpper).GetView().find(part.Transform(toUpper).GetView()) !=
           std::u32string_view::npos;
}

/// Copies the coverage of a glyph into the left top corner of an 8-bit image.
void CopyCoverage(const FT_Bitmap& bitmap, Imaging::Image& image) {
    const std::span<uint32_t> pixels = image.GetPixels();
    if (pixels.empty() || !bitmap.buffer)
        return;
    for (uint32_t row = 0; row < bitmap.rows; ++row) {
        // Rows of the bitmap may be padded, so the pitch leads from one to the next. The target
        // steps by the width of the image, which may be larger than the glyph.
        const uint8_t* const coverage = bitmap.buffer + static_cast<ptrdiff_t>(row) * bitmap.pitch;
        uint32_t* const target = &pixels[size_t{row} * image.GetWidth()];
        // Repeats the coverage in all four channels: 0x80 becomes 0x80808080.
        std::transform(coverage, coverage + bitmap.width, target,
                       [](uint8_t value) { return value * 0x01010101u; });
    }
    image.MarkChanged();
}

} // namespace

// Drops one reference; the bytes stay in memory while a face or another owner still holds them.
void HarfBuzzDeleter::operator()(hb_blob_t* blob) const {
    hb_blob_destroy(blob);
}

void HarfBuzzDeleter::operator()(hb_face_t* face) const {
    hb_face_destroy(face);
}

void HarfBuzzDeleter::operator()(hb_font_t* font) const {
    hb_font_destroy(font);
}

bool FreeTypeFace::StartLibrary() {
    const std::lock_guard guard(libraryLock);
    // A repeated start succeeds without a second library. Starts are not counted, so a single stop
    // ends it.
    return library || FT_Init_FreeType(&library) == 0;
}

void FreeTypeFace::StopLibrary() {
    const std::lock_guard guard(libraryLock);
    // Closing the library also frees the faces still open in it, which their destructors would
    // then close again. The null lets StartLibrary begin anew.
    FT_Done_FreeType(std::exchange(library, nullptr));
}

Types::Ref<FreeTypeFace> FreeTypeFace::CreateFromResource(const String& item) {
    const Resource::Item* const found = Resource::Find(item.ToStdString().c_str());
    if (!found)
        return nullptr;
    // The blob refers to the resource's bytes without copying them, so they must outlive the face.
    const std::unique_ptr<hb_blob_t, HarfBuzzDeleter> bytes(hb_blob_create(
        reinterpret_cast<const char*>(found->data), found->size, HB_MEMORY_MODE_READONLY, nullptr, nullptr));
    return CreateFromBlob(bytes.get(), item);
}

Types::Ref<FreeTypeFace> FreeTypeFace::CreateFromBlob(hb_blob_t* bytes, const String& name) {
    Types::Ref<FreeTypeFace> face(new FreeTypeFace(name));
    // When opening fails, dropping the reference runs the destructor, which cleans up what was
    // opened so far.
    return face->Open(bytes) ? face : nullptr;
}

FreeTypeFace::~FreeTypeFace() {
    // Whoever drops the last reference must not hold this lock. The body runs before the members
    // go, so FreeType closes its face while bytes_ still keeps the data alive.
    const std::lock_guard guard(libraryLock);
    if (drawn_)
        FT_Done_Face(drawn_);
}

bool FreeTypeFace::Open(hb_blob_t* bytes) {
    unsigned size = 0;
    const char* const data = hb_blob_get_data(bytes, &size);
    if (size == 0)
        return false;
    // FreeType reads from this memory for as long as its face is open and makes no copy, so the
    // face holds a reference.
    bytes_.reset(hb_blob_reference(bytes));
    // Both libraries open face 0 of the file, so that glyph numbers from shaping fit the face that
    // draws.
    face_.reset(hb_face_create(bytes, 0));
    font_.reset(hb_font_create(face_.get()));
    {
        const std::lock_guard guard(libraryLock);
        if (FT_New_Memory_Face(library, reinterpret_cast<const FT_Byte*>(data), size, 0, &drawn_))
            return false;
    }
    // Refuses fonts that consist of bitmaps alone, since RenderGlyph loads outlines.
    if (!FT_IS_SCALABLE(drawn_))
        return false;
    ReadAxes();
    ReadLanguageTable();
    return true;
}

void FreeTypeFace::ReadAxes() {
    const Variations variations = GetVariations(drawn_);
    if (!variations)
        return;
    std::vector<FT_Fixed> values(variations->num_axis);
    if (FT_Get_Var_Design_Coordinates(drawn_, variations->num_axis, values.data()))
        return;
    // Keeps the font's own order of axes: SetAxes hands the values to both libraries by position.
    for (FT_UInt i = 0; i < variations->num_axis; ++i) {
        const FT_Var_Axis& axis = variations->axis[i];
        axes_.push_back({static_cast<uint32_t>(axis.tag), FromFixed(values[i]), FromFixed(axis.minimum),
                         FromFixed(axis.maximum)});
    }
}

/// The table "meta", big-endian:
///
///   u32 version 1 | u32 flags | u32 reserved | u32 count | { u32 tag | u32 offset | u32 length } ... | texts
///
/// A text is a list of language tags between commas and blanks; offsets count from the start of the table.
void FreeTypeFace::ReadLanguageTable() {
    constexpr uint32_t SizeLimit = 0x400000;
    const std::unique_ptr<hb_blob_t, HarfBuzzDeleter> table(
        hb_face_reference_table(face_.get(), HB_TAG('m', 'e', 't', 'a')));
    unsigned size = 0;
    const char* const data = hb_blob_get_data(table.get(), &size);
    if (size >= SizeLimit)
        return;

    IO::MemoryStreamReader reader(data, size);
    // The bytes 00 00 00 01 are read as 0x01000000 on a little-endian machine; the swap makes that
    // 1.
    const auto readNumber = [&] { return __builtin_bswap32(reader.Read<uint32_t>()); };
    if (readNumber() != 1)
        return;
    // Skips flags and reserved, from byte 4 to the count at 12.
    reader.Seek(8, false);
    for (uint32_t count = readNumber(); count > 0; --count) {
        const uint32_t tag = readNumber();
        const uint32_t offset = readNumber();
        const uint32_t length = readNumber();
        // The count comes from the font and may be huge; a failed read ends the loop where the
        // table ends.
        if (reader.IsFailed())
            return;
        const bool isDesign = tag == HB_TAG('d', 'l', 'n', 'g');
        // Subtracting avoids a sum that wraps: with size 100, offset 40 and length 0xFFFFFFF0 the
        // sum would be 24 and pass. The check of the offset comes first, so that the difference
        // can't wrap either.
        if ((!isDesign && tag != HB_TAG('s', 'l', 'n', 'g')) || offset >= size || length > size - offset)
            continue;
        const String text = String::FromLatin1(data + offset, static_cast<int32_t>(length));
        for (const String& language : text.Split(U", ", false, false))
            (isDesign ? designLanguages_ : supportedLanguages_)
                .push_back(LanguageTag::Parse(language, LanguageTag::FourLetters::Script));
    }
}

void FreeTypeFace::LoadMetadata(IO::StreamReader& reader) {
    // A null line marks the end; an empty one is merely skipped, like others without a language.
    // What is found joins the languages of the table.
    for (String line = reader.ReadUtf8Line(); !line.IsNull(); line = reader.ReadUtf8Line())
        if (const auto language = ParseMetadataLine(line))
            designLanguages_.push_back(*language);
}

void FreeTypeFace::Finish() {
    // A set, so that thousands of characters of one script add a single tag.
    std::bitset<USCRIPT_CODE_LIMIT> scripts;
    ForEachCharacter(drawn_, [&](uint32_t code) {
        UErrorCode error = U_ZERO_ERROR;
        const UScriptCode script = uscript_getScript(static_cast<UChar32>(code), &error);
        // ICU reports an invalid code as a negative script, which can't be an index.
        if (script >= 0)
            scripts.set(static_cast<size_t>(script));
    });
    // Neither value names a script that a text could ask for.
    scripts.reset(USCRIPT_INHERITED).reset(USCRIPT_UNKNOWN);
    for (size_t script = 0; script < scripts.size(); ++script)
        if (scripts[script])
            designLanguages_.push_back(GetScriptTag(static_cast<UScriptCode>(script)));
}

uint32_t FreeTypeFace::ScoreLanguage(const LanguageTag::Script& script, const LanguageTag& language) const {
    const auto hasScript = [&](const std::vector<LanguageTag>& tags) {
        return std::ranges::any_of(tags, [&](const LanguageTag& tag) { return tag.script == script; });
    };
    // The script must be named by one of the lists, but not necessarily by the tag that matches
    // the language below.
    if (!hasScript(designLanguages_) && !hasScript(supportedLanguages_))
        return 0;
    // A match of 3 scores 103 among the design languages and 53 among the supported ones. The
    // second list is asked when the first has no match, even if it would match better.
    const uint32_t score = FindBestMatch(designLanguages_, language, 100);
    return score ? score : FindBestMatch(supportedLanguages_, language, 50);
}

void FreeTypeFace::GetCharacterCodes(ValBuffer<uint32_t>& codes) const {
    ForEachCharacter(drawn_, [&](uint32_t code) { codes.Add(code); });
}

uint32_t FreeTypeFace::FindGlyph(uint32_t code) const {
    // The result is 0, the glyph for missing characters, when the map lacks the code.
    return FT_Get_Char_Index(drawn_, code);
}

FreeTypeFace::LineMetrics FreeTypeFace::GetLineMetrics() const {
    constexpr float MostEms = 8;
    const float em = drawn_->units_per_EM;
    const float ascent = drawn_->ascender / em;
    // FreeType counts the descender upwards from the baseline, so it is usually negative: -250 of
    // 1000 units gives 0.25.
    const float descent = -drawn_->descender / em;
    // An em of 0 makes the quotients infinite or NaN, which fails this test too and gives the
    // default metrics.
    const bool isSound = ascent > 0 && descent >= 0 && ascent + descent < MostEms;
    return isSound ? LineMetrics{ascent, descent} : LineMetrics();
}

void FreeTypeFace::SetPixelSize(int32_t size) {
    if (size == pixelSize_)
        return;
    // Sizes are in 1/64 of a point, and with resolution 0 FreeType takes 72 dpi, where a point is
    // a pixel: 20 becomes 1280.
    const FT_F26Dot6 units = std::clamp(size, 1, 0xFFFF) * 64;
    FT_Set_Char_Size(drawn_, units, units, 0, 0);
    // Remembers the size as asked, before clamping, so that asking for 0 again also returns early.
    pixelSize_ = size;
}

Types::Ref<Imaging::Image> FreeTypeFace::RenderGlyph(uint32_t glyph, int32_t shift,
                                                     Types::Ref<Imaging::Image> image, GlyphPlace& place) {
    // The shift is in 1/64 pixel: 32 moves the outline half a pixel to the right before it is
    // rendered.
    FT_Vector delta{shift, 0};
    FT_Set_Transform(drawn_, nullptr, &delta);
    // Bitmaps that a font brings for small sizes may have a single bit for each pixel.
    const FT_Error error = FT_Load_Glyph(drawn_, glyph, FT_LOAD_NO_BITMAP);
    // Loading has applied the shift already. It is reset before the error check, so that a failed
    // load doesn't leave it to the next glyph.
    FT_Set_Transform(drawn_, nullptr, nullptr);
    if (error || FT_Render_Glyph(drawn_->glyph, FT_RENDER_MODE_NORMAL))
        return nullptr;

    const FT_GlyphSlot slot = drawn_->glyph;
    const FT_Bitmap& bitmap = slot->bitmap;
    // An image that is large enough is reused; otherwise a new one takes its place, so the caller
    // continues with the one returned.
    if (!image || image->GetWidth() < bitmap.width || image->GetHeight() < bitmap.rows)
        image = Imaging::Image::Create(Types::Uuid::Create(), bitmap.width, bitmap.rows,
                                       Imaging::Alpha::Present, Imaging::PixelFormat::Bgra8);
    if (!image)
        return nullptr;
    CopyCoverage(bitmap, *image);
    // The size of the glyph, not of the image: a reused image may hold old pixels to the right and
    // below.
    place.size = {static_cast<int32_t>(bitmap.width), static_cast<int32_t>(bitmap.rows)};
    place.bearing = {slot->bitmap_left, slot->bitmap_top};
    // Rounds from 1/64 pixel: 650 gives 10 and 672, which is 10.5, gives 11.
    place.advance = static_cast<int32_t>(static_cast<float>(slot->advance.x) / 64 + 0.5f);
    return image;
}

// Returns the axes with the values of the named style that fits, without changing the face. A
// static font, a null style or a style that no name contains gives the current values.
std::vector<FreeTypeFace::Axis> FreeTypeFace::GetStyleAxes(const String& style) const {
    std::vector<Axis> axes = axes_;
    const Variations variations = GetVariations(drawn_);
    if (!variations || style.IsNull())
        return axes;

    const FT_Var_Named_Style* best = nullptr;
    uint32_t bestLength = 0;
    for (FT_UInt i = 0; i < variations->num_namedstyles; ++i) {
        const FT_Var_Named_Style& candidate = variations->namedstyle[i];
        const String name = GetSfntName(candidate.strid);
        if (name.IsNull() || !ContainsIgnoringCase(name, style))
            continue;
        // The shortest name is the plainest: "Bold" rather than "SemiBold".
        if (!best || name.GetLength() < bestLength) {
            best = &candidate;
            bestLength = name.GetLength();
        }
    }
    // The coordinates of a style follow the font's order of axes, so the index finds the tag and
    // the tag finds our axis. Clamping keeps a style within the limits that the font states.
    for (FT_UInt i = 0; best && i < variations->num_axis; ++i)
        for (Axis& axis : axes)
            if (axis.tag == variations->axis[i].tag)
                axis.value = std::clamp(FromFixed(best->coords[i]), axis.minimum, axis.maximum);
    return axes;
}

void FreeTypeFace::SetAxes(std::vector<Axis> axes) {
    // Also the way out for a static font, whose lists are both empty.
    if (axes == axes_)
        return;
    std::vector<FT_Fixed> coordinates;
    std::vector<float> values;
    for (const Axis& axis : axes) {
        coordinates.push_back(static_cast<FT_Fixed>(axis.value * 65536));
        values.push_back(axis.value);
    }
    const auto count = static_cast<unsigned>(axes.size());
    // FreeType goes first: if it refuses, axes_ and HarfBuzz stay as they were, and shaping still
    // measures the shapes that are drawn.
    if (FT_Set_Var_Design_Coordinates(drawn_, count, coordinates.data()))
        return;
    axes_ = std::move(axes);
    hb_font_set_var_coords_design(font_.get(), values.data(), count);
    // HarfBuzz takes the point size separately from the axes, for tracking that depends on it.
    for (const Axis& axis : axes_)
        if (axis.tag == OpticalSizeTag)
            hb_font_set_ptem(font_.get(), axis.value);
}

void FreeTypeFace::SetOpticalSize(float size) {
    const auto isOther = [&](const Axis& axis) {
        // Compares with the clamped size: on an axis from 8 to 144 that stands at 144, asking for
        // 200 changes nothing.
        return axis.tag == OpticalSizeTag && axis.value != std::clamp(size, axis.minimum, axis.maximum);
    };
    if (std::ranges::none_of(axes_, isOther))
        return;
    // Works on a copy, because SetAxes compares with axes_ and would see no change if that were
    // edited in place.
    std::vector<Axis> axes = axes_;
    for (Axis& axis : axes)
        if (axis.tag == OpticalSizeTag)
            axis.value = std::clamp(size, axis.minimum, axis.maximum);
    SetAxes(std::move(axes));
}

String FreeTypeFace::GetSfntName(uint32_t id) const {
    // The low ten bits hold the language without its region: 0x0409 and 0x0809 both give 9,
    // English.
    constexpr FT_UShort PrimaryLanguage = 0x3FF;
    constexpr FT_UShort English = 9;
    std::optional<FT_SfntName> microsoft, macintosh, unicode, iso;
    bool microsoftIsEnglish = false;
    for (FT_UInt i = 0; i < FT_Get_Sfnt_Name_Count(drawn_); ++i) {
        FT_SfntName name;
        if (FT_Get_Sfnt_Name(drawn_, i, &name) || name.name_id != id || name.string_len == 0)
            continue;
        if (name.platform_id == TT_PLATFORM_MICROSOFT &&
            (name.encoding_id == TT_MS_ID_SYMBOL_CS || name.encoding_id == TT_MS_ID_UNICODE_CS ||
             name.encoding_id == TT_MS_ID_UCS_4)) {
            const bool isEnglish = (name.language_id & PrimaryLanguage) == English;
            // An English name replaces what was found before; one in another language is kept only
            // while there is none.
            if (isEnglish || !microsoft)
                microsoft = name;
            microsoftIsEnglish |= isEnglish;
        } else if (name.platform_id == TT_PLATFORM_MACINTOSH && name.language_id == TT_MAC_LANGID_ENGLISH) {
            macintosh = name;
        } else if (name.platform_id == TT_PLATFORM_APPLE_UNICODE) {
            unicode = name;
        } else if (name.platform_id == TT_PLATFORM_ISO && !iso) {
            iso = name;
        }
    }
    // A Microsoft name in another language gives way to an English Macintosh name, but still comes
    // before the Unicode and ISO ones.
    if (microsoft && (microsoftIsEnglish || !macintosh))
        return DecodeUtf16BigEndian(*microsoft);
    if (macintosh)
        return DecodeMacintosh(*macintosh);
    if (unicode || iso)
        return DecodeUtf16BigEndian(unicode ? *unicode : *iso);
    return nullptr;
}

} // namespace Core
