#pragma once

#include "Core/IO/StreamReader.h"
#include "Core/Imaging/Image.h"
#include "Core/LanguageTag.h"
#include "Core/ReferenceCounted.h"
#include "Core/Types/Collections/ValBuffer.h"
#include "Core/Types/Composite/Vector2i.h"
#include "Core/Types/Ref.h"

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

struct FT_FaceRec_;
struct hb_blob_t;
struct hb_face_t;
struct hb_font_t;

namespace Core {

struct HarfBuzzDeleter {
    void operator()(hb_blob_t* blob) const;
    void operator()(hb_face_t* face) const;
    void operator()(hb_font_t* font) const;
};

/// One font: HarfBuzz shapes text with it and FreeType draws its glyphs, both from the same bytes.
///
/// Faces may be created and released on any thread, but one thread at a time uses a face. Sizes and axes stay
/// as their last user left them, so whoever draws or shapes sets them first; setting the same again is free.
class FreeTypeFace : public ReferenceCounted {
public:
    /// The library that all faces open with: started before the first face and stopped after the last one.
    static bool StartLibrary();
    static void StopLibrary();

    /// A font of the asset pack, used where it stands. Null when it is missing or no scalable font.
    static Types::Ref<FreeTypeFace> CreateFromResource(const Types::String& item);
    /// The first face in the bytes of a font file, which the face shares. Null when there is none.
    static Types::Ref<FreeTypeFace> CreateFromBlob(hb_blob_t* bytes, const Types::String& name);
    FreeTypeFace(const FreeTypeFace&) = delete;
    ~FreeTypeFace() override;

    // What the face is meant for. The loading code calls these once, before anybody uses the face.

    /// Reads lines such as: languages: "en_Latn"
    void LoadMetadata(IO::StreamReader& reader);
    /// Adds the scripts of all its characters.
    void Finish();
    bool HasLanguages() const { return !designLanguages_.empty() || !supportedLanguages_.empty(); }

    /// How well the face serves text of a script in a language: above 100 when designed for it, above 50 when
    /// it merely supports it, 0 for not at all.
    uint32_t ScoreLanguage(const LanguageTag::Script& script, const LanguageTag& language) const;
    /// Appends them in ascending order.
    void GetCharacterCodes(Types::Collections::ValBuffer<uint32_t>& codes) const;

    /// 0, the sign for what is missing, when the face lacks the character.
    uint32_t FindGlyph(uint32_t code) const;

    /// How far a line reaches from its baseline, in ems.
    struct LineMetrics {
        float ascent = 0.8f; ///< up
        float descent = 0.2f;
    };
    /// The first values where the font's own make no sense.
    LineMetrics GetLineMetrics() const;

    // Drawing

    /// Pixels for each em.
    void SetPixelSize(int32_t size);

    struct GlyphPlace {
        Types::Composite::Vector2i size;    ///< of the glyph in the image
        Types::Composite::Vector2i bearing; ///< from the pen to its left top corner; y points up
        int32_t advance = 0;                ///< of the pen, rounded to pixels
    };

    /// Draws a glyph, shifted right by 64ths of a pixel, into the left top corner of the image: its coverage
    /// stands in all four bytes of a pixel. An image that is too small, or none, is replaced. Null, and
    /// `place` left alone, when the font doesn't give the glyph.
    Types::Ref<Imaging::Image> RenderGlyph(uint32_t glyph, int32_t shift, Types::Ref<Imaging::Image> image,
                                           GlyphPlace& place);

    // Variation axes; a static font has none.

    struct Axis {
        uint32_t tag = 0; ///< its first letter in the highest byte
        float value = 0;
        float minimum = 0;
        float maximum = 0;

        bool operator==(const Axis&) const = default;
    };

    std::span<const Axis> GetAxes() const { return axes_; }
    /// The axes as the font's named style has them, for instance "Bold". They are only told, not applied.
    std::vector<Axis> GetStyleAxes(const Types::String& style) const;
    void SetAxes(std::vector<Axis> axes);
    /// The size that the strokes are made for, as near as the font has it. Nothing for a font without such an
    /// axis.
    void SetOpticalSize(float size);

    const Types::String& GetName() const { return name_; }
    hb_blob_t* GetBytes() const { return bytes_.get(); }
    hb_font_t* GetHarfBuzzFont() const { return font_.get(); }
    FT_FaceRec_* GetFreeTypeFace() const { return drawn_; }

private:
    explicit FreeTypeFace(const Types::String& name) : name_(name) {}

    bool Open(hb_blob_t* bytes);
    void ReadAxes();
    void ReadLanguageTable();
    /// A text of the font's table of names, in English when it has that.
    Types::String GetSfntName(uint32_t id) const;

    Types::String name_; ///< of the pack's item or the family
    std::unique_ptr<hb_blob_t, HarfBuzzDeleter> bytes_;
    std::unique_ptr<hb_face_t, HarfBuzzDeleter> face_;
    std::unique_ptr<hb_font_t, HarfBuzzDeleter> font_;
    FT_FaceRec_* drawn_ = nullptr;
    int32_t pixelSize_ = 0;
    std::vector<Axis> axes_; ///< in FreeType's order
    std::vector<LanguageTag> designLanguages_;
    std::vector<LanguageTag> supportedLanguages_;
};

} // namespace Core
