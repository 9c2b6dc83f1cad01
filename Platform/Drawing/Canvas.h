#pragma once

#include "Platform/Drawing/Geometry.h"

#include <memory>
#include <string_view>

namespace Platform::Drawing {

/// A font is a plain value. The faces are the ones that SetFonts in Fonts.h was given.
struct Font {
    int height = 12; ///< of the letters, in pixels
    bool bold = false;

    /// What windows and controls use: 12 pixels at 96 DPI, cut to whole pixels.
    static Font System(int dpi, bool bold = false) { return {12 * dpi / 96, bold}; }

    bool operator==(const Font&) const = default;
};

/// How a text stands in its rectangle: any of these together.
enum TextStyle : uint32_t {
    TextLeft = 0,
    TextCentred = 1,
    TextRight = 2,
    TextOneLine = 4, ///< line breaks count as blanks
    TextMiddle = 8,  ///< centred upright; needs TextOneLine
    TextWordWrap = 0x10,
    TextEllipsis = 0x20, ///< a text that is too long ends with an ellipsis; needs one of the two above
};

enum class Mark { Tick, ArrowUp, ArrowDown, ArrowLeft, ArrowRight, Cross };

/// Draws into pixels that the caller owns, on whole pixels, right and bottom exclusive. "&" is an ordinary
/// character.
///
/// The window core makes one for each painting pass and hands it on in the Paint message; outside painting, a
/// canvas without pixels measures texts.
class Canvas {
public:
    explicit Canvas(int dpi); ///< draws nowhere, measures as usual
    Canvas(const Pixels& target, int dpi);
    ~Canvas();
    Canvas(const Canvas&) = delete;
    Canvas& operator=(const Canvas&) = delete;

    int Dpi() const;

    void Fill(const Rect& rect, Color color);
    void Frame(const Rect& rect, Color color); ///< one line width, inside the rectangle
    void Line(Point from, Point to, Color color);
    void FillRound(const Rect& rect, int radius, Color color); ///< radius in pixels
    void FrameRound(const Rect& rect, int radius, int width, Color color);
    void FocusRectangle(const Rect& rect); ///< a thin line in the highlight colour
    void Draw(Mark mark, const Rect& rect, Color color);
    /// Scaled smoothly to the destination. With alpha, the colours of the pixels are not multiplied by it
    /// yet.
    void Draw(const Pixels& picture, bool alpha, const Rect& destination);

    // Save keeps clip, origin, font, colours; calls nest.
    void Save();
    void Restore();
    void Clip(const Rect& rect);
    void Clip(const Region& region);
    void Move(Point origin); ///< relative to the origin so far
    Rect ClipBounds() const;

    void SetFont(const Font& font);
    void SetTextColor(Color color);
    void SetBackground(Color color); ///< for the control that is painted
    const Font& CurrentFont() const;
    Color TextColor() const;
    Color Background() const;

    void Text(std::string_view text, const Rect& rect, uint32_t style);
    void Text(std::string_view text, Point corner); ///< one line, from its top left
    Size Measure(std::string_view text);            ///< on one line
    Size MeasureWrapped(std::string_view text, int width);
    int LineHeight(); ///< ascent + descent

    // For edit boxes: a place in one line of text, as bytes and as pixels from its left.
    int OffsetOf(std::string_view text, size_t index);
    size_t IndexAt(std::string_view text, int offset);

private:
    struct State;
    std::unique_ptr<State> state_;
};

} // namespace Platform::Drawing
