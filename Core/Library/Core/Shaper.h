#pragma once

#include "Core/FontList.h"
#include "Core/LanguageTag.h"
#include "Core/Types/Collections/ValBuffer.h"
#include "Core/Types/Ref.h"
#include "Core/Types/String.h"
#include "Core/Utf16Text.h"

#include <cstdint>
#include <memory>

struct hb_buffer_t;

namespace Core {

struct ShapeRequest {
    Types::String text;
    uint32_t fontScale = 0; ///< units for each em in which positions come back, e.g. 4 times the pixel size
    uint32_t pixelSize = 0; ///< pixels for each em
    float opticalSize = 0;  ///< the size that the strokes shall be made for; mostly the pixel size
    const LanguageTag* language = nullptr; ///< without one nothing is shaped
    Types::Ref<FontList> fonts;
};

struct ShapedGlyph {
    uint32_t id = 0;
    uint32_t cluster = 0; ///< index in the text of the first character that the glyph stands for
    int32_t xOffset = 0;  ///< this and the following in units of the font scale
    int32_t yOffset = 0;
    int32_t xAdvance = 0;
};

/// A stretch of text in one direction with one face.
struct ShapedRun {
    uint32_t start = 0; ///< index of its first character in the text
    uint32_t count = 0;
    bool rightToLeft = false;
    int32_t pixelSize = 0; ///< the sizes to draw with: the face's scale has its part in them
    float opticalSize = 0;
    const FontListItem* font = nullptr;                ///< lives as long as the list
    Types::Collections::ValBuffer<ShapedGlyph> glyphs; ///< from left to right
};

/// Where the text cursor stands before a character. Where the direction changes there are two such places:
/// the end of what comes before and the beginning of what follows.
struct CaretPositions {
    bool hasLeftToRight = true;
    int32_t leftToRightX = 0;
    bool hasRightToLeft = true;
    int32_t rightToLeftX = 0;
};

/// The script of a character, as font lists are asked for it.
LanguageTag::Script GetScript(char32_t character);

/// Turns a line of text into glyphs at their places, in any mixture of scripts and directions.
///
/// It sets sizes and axes of the faces, so it runs on the thread that draws with them. One shaper may serve
/// many texts, one after the other.
class Shaper {
public:
    Shaper();
    ~Shaper();

    /// Appends the runs of the text, from left to right as they are seen.
    void ShapeParagraph(const ShapeRequest& request, Types::Collections::ValBuffer<ShapedRun>& runs);

    /// The runs of one text, and the index of a character; its length stands for the end.
    static CaretPositions GetCaretPositions(const Types::Collections::ValBuffer<ShapedRun>& runs,
                                            uint32_t index);

private:
    struct BufferDeleter {
        void operator()(hb_buffer_t* buffer) const;
    };

    std::unique_ptr<hb_buffer_t, BufferDeleter> buffer_;
    Utf16Text text_;
};

} // namespace Core
