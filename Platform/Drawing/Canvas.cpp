/*
 * Draws shapes, pictures and text into the caller's pixels through cairo, and lays text out with
 * Pango. A canvas keeps a cairo context plus its own font and colours; Save and Restore move both
 * stacks together. Text goes from the cached font through a short-lived Layout, which is measured,
 * cut or clipped if it is too large, and then shown line by line. The measuring methods use the
 * same Layout, so their results match what is drawn. Shapes share one cairo path and must leave it
 * empty, since the next shape would otherwise continue it.
 */
#include "Platform/Drawing/Canvas.h"

#include "Platform/Drawing/Fonts.h"
#include "Platform/Drawing/Theme.h"

#include <algorithm>
#include <numbers>
#include <string>
#include <vector>

#include <pango/pangocairo.h>

namespace Platform::Drawing {

namespace {

constexpr const char* Ellipsis = "…";

/// A text, laid out; goes with its scope.
class Layout {
public:
    // The order matters: text and wrapping width must be set before Measure can tell whether the
    // height is exceeded. Only wrapped text gets its ellipsis here; for one line, Canvas::Text
    // cuts the string itself.
    Layout(const LoadedFont& font, std::string_view text, uint32_t style, Size room = {})
        : layout_(pango_layout_new(font.context)) {
        if (style & TextOneLine)
            SetOneLine(text);
        else
            pango_layout_set_text(layout_, text.data(), static_cast<int>(text.size()));
        if (style & TextWordWrap) {
            // Pango takes a width of -1 for no wrapping at all, so a room without width still
            // counts as one pixel.
            pango_layout_set_width(layout_, std::max(room.width, 1) * PANGO_SCALE);
            pango_layout_set_wrap(layout_, PANGO_WRAP_WORD_CHAR);
        }
        // Pango cuts texts that would fit when their lines are lower than those of the font's own letters.
        if (style & TextWordWrap && style & TextEllipsis && Measure().height > room.height) {
            pango_layout_set_height(layout_, room.height * PANGO_SCALE);
            pango_layout_set_ellipsize(layout_, PANGO_ELLIPSIZE_END);
        }
    }
    Layout(const Layout&) = delete;
    Layout& operator=(const Layout&) = delete;
    ~Layout() { g_object_unref(layout_); }

    PangoLayout* Get() const { return layout_; }

    Size Measure() const {
        Size size;
        pango_layout_get_pixel_size(layout_, &size.width, &size.height);
        return size;
    }

private:
    // Replaces the bytes 9 to 13, tab to carriage return, one for one. The length stays the same,
    // so byte offsets in the layout are also offsets in the caller's text, which CutAtWord,
    // OffsetOf and IndexAt need. Bytes of longer UTF-8 characters are never in that range.
    void SetOneLine(std::string_view text) {
        std::string line(text);
        std::replace_if(
            line.begin(), line.end(), [](char c) { return c >= '\t' && c <= '\r'; }, ' ');
        pango_layout_set_text(layout_, line.c_str(), static_cast<int>(line.size()));
    }

    PangoLayout* layout_;
};

/// Where words end, in bytes from the beginning.
std::vector<size_t> FindWordEnds(PangoLayout* layout) {
    std::vector<size_t> ends;
    int count = 0;
    const PangoLogAttr* attributes = pango_layout_get_log_attrs_readonly(layout, &count);
    const char* text = pango_layout_get_text(layout);
    const char* next = text;
    // Pango gives one attribute more than there are characters, for the place after the last. An
    // end is the first blank after a letter: "ab cd" gives only 2. A word that closes the text
    // gets no entry, since cutting there would cut nothing.
    for (int i = 0; i + 1 < count; ++i, next = g_utf8_next_char(next))
        if (i > 0 && attributes[i].is_white && !attributes[i - 1].is_white)
            ends.push_back(static_cast<size_t>(next - text));
    return ends;
}

/// The text up to the last word that leaves room for the ellipsis. When not even the first does, its letters
/// go.
std::string CutAtWord(const LoadedFont& font, std::string_view text, int width) {
    const Layout whole(font, text, TextOneLine);
    const std::vector<size_t> ends = FindWordEnds(whole.Get());
    const auto cut = [&](size_t end) { return std::string(text.substr(0, end)) + Ellipsis; };
    // Each try lays out the shortened text with its ellipsis, so the width is that of the string
    // that will really be drawn.
    const auto fits = [&](size_t end) {
        return Layout(font, cut(end), TextOneLine).Measure().width <= width;
    };
    // A binary search, which takes for granted that a longer beginning is never narrower. The end
    // before the first one that is too long is the last that fits.
    const auto firstTooLong = std::partition_point(ends.begin(), ends.end(), fits);
    if (firstTooLong != ends.begin())
        return cut(firstTooLong[-1]);
    // Here not even the first word fits. Whole characters are taken off its end: the inner loop
    // steps back over UTF-8 continuation bytes, so that none is split. At 0 the ellipsis alone
    // remains, whether it fits or not.
    size_t end = ends.empty() ? text.size() : ends.front();
    while (end > 0 && !fits(end))
        do {
            --end;
        } while (end > 0 && (text[end] & 0xC0) == 0x80);
    return cut(end);
}

// TextCentred wins over TextRight when both are set. A text wider than the rectangle gets a start
// left of it when centred or right-aligned; Canvas::Text clips what sticks out.
int Align(const Rect& rect, int width, uint32_t style) {
    if (style & TextCentred)
        return rect.left + (rect.Width() - width) / 2;
    return style & TextRight ? rect.right - width : rect.left;
}

void AddRoundPath(cairo_t* cairo, double left, double top, double right, double bottom, double radius) {
    constexpr double Quarter = std::numbers::pi / 2;
    // The radius is at most half the shorter side, so a large one gives round ends and a negative
    // one square corners.
    radius = std::clamp(radius, 0.0, std::min(right - left, bottom - top) / 2);
    cairo_new_path(cairo);
    // The arcs run clockwise from the top right corner, because y grows downwards. cairo joins
    // each to the one before with a straight edge, and closing the path adds the top edge.
    cairo_arc(cairo, right - radius, top + radius, radius, -Quarter, 0);
    cairo_arc(cairo, right - radius, bottom - radius, radius, 0, Quarter);
    cairo_arc(cairo, left + radius, bottom - radius, radius, Quarter, 2 * Quarter);
    cairo_arc(cairo, left + radius, top + radius, radius, 2 * Quarter, 3 * Quarter);
    cairo_close_path(cairo);
}

/// cairo wants colours that are multiplied by their alpha.
std::vector<uint32_t> Multiply(const Pixels& picture) {
    // The rows are packed without gaps, so the stride of the result is the picture's width and not
    // its old stride.
    std::vector<uint32_t> result(static_cast<size_t>(picture.width) * static_cast<size_t>(picture.height));
    auto next = result.begin();
    for (int y = 0; y < picture.height; ++y) {
        const uint32_t* row = picture.data + static_cast<ptrdiff_t>(y) * picture.stride;
        for (int x = 0; x < picture.width; ++x) {
            const uint32_t pixel = row[x];
            const uint32_t alpha = pixel >> 24;
            // Half transparent red, 0x80FF0000, has alpha 128: its red becomes 255 * 128 / 255 =
            // 128, and the pixel 0x80800000.
            const auto multiply = [&](int shift) { return (pixel >> shift & 0xFF) * alpha / 255 << shift; };
            *next++ = alpha << 24 | multiply(16) | multiply(8) | multiply(0);
        }
    }
    return result;
}

// The stride comes in pixels and cairo wants bytes, hence the 4. The surface works on the data
// itself without a copy, so the data must outlive it. Without alpha, cairo ignores the top byte of
// each pixel.
cairo_surface_t* MakeSurface(uint32_t* data, int width, int height, int stride, bool alpha) {
    return cairo_image_surface_create_for_data(reinterpret_cast<unsigned char*>(data),
                                               alpha ? CAIRO_FORMAT_ARGB32 : CAIRO_FORMAT_RGB24, width,
                                               height, stride * 4);
}

} // namespace

// What a canvas holds behind its pointer. Clip, origin and drawing source live in the cairo
// context, font and text colours in the settings, since cairo does not know about them.
struct Canvas::State {
    struct Settings {
        Font font;
        Color text = Theme::Text;
        Color background = Theme::Window;
    };

    State(const Pixels& target, int dpi) : dpi(dpi) {
        cairo_surface_t* surface = MakeSurface(target.data, target.width, target.height, target.stride, true);
        cairo = cairo_create(surface);
        // The context holds its own reference to the surface, which goes with it in the
        // destructor.
        cairo_surface_destroy(surface);
        cairo_set_antialias(cairo, CAIRO_ANTIALIAS_GRAY);
        settings.font = Font::System(dpi);
    }
    ~State() { cairo_destroy(cairo); }

    void SetColor(Color color) {
        // Each colour byte becomes a share from 0 to 1. The top byte is not read: colours are
        // drawn opaque.
        const auto part = [&](int shift) { return (color >> shift & 0xFF) / 255.0; };
        cairo_set_source_rgb(cairo, part(16), part(8), part(0));
    }

    void Fill(const Rect& rect, Color color) {
        if (rect.IsEmpty())
            return;
        SetColor(color);
        cairo_rectangle(cairo, rect.left, rect.top, rect.Width(), rect.Height());
        cairo_fill(cairo);
    }

    /// One line of a layout, its baseline on a whole pixel.
    void ShowLine(PangoLayoutLine* line, Point baseline) {
        SetColor(settings.text);
        cairo_move_to(cairo, baseline.x, baseline.y);
        pango_cairo_show_layout_line(cairo, line);
        cairo_new_path(cairo); // The next shape would begin where the text stands.
    }

    // The baseline comes from the ascent of the font and not from the layout. So a line stays at
    // its height even when letters from another face make the layout taller.
    void ShowOneLine(const Layout& layout, Point corner, const LoadedFont& font) {
        ShowLine(pango_layout_get_line_readonly(layout.Get(), 0), {corner.x, corner.y + font.ascent});
    }

    // Aligns every line by its own width. A layout has at least one line, so the loop may show
    // before it asks for the next. Pango counts baselines from the top of the layout, in its own
    // units.
    void ShowLines(const Layout& layout, const Rect& rect, uint32_t style) {
        PangoLayoutIter* iterator = pango_layout_get_iter(layout.Get());
        do {
            PangoRectangle extents;
            pango_layout_iter_get_line_extents(iterator, nullptr, &extents);
            const int width = PANGO_PIXELS_CEIL(extents.width);
            const int baseline = rect.top + PANGO_PIXELS(pango_layout_iter_get_baseline(iterator));
            ShowLine(pango_layout_iter_get_line_readonly(iterator), {Align(rect, width, style), baseline});
        } while (pango_layout_iter_next_line(iterator));
        pango_layout_iter_free(iterator);
    }

    cairo_t* cairo = nullptr;
    int dpi = 96;
    Settings settings;
    // Grows and shrinks in step with cairo's own stack of saved states.
    std::vector<Settings> saved;
};

Canvas::Canvas(int dpi) : Canvas(Pixels{}, dpi) {}

Canvas::Canvas(const Pixels& target, int dpi) : state_(std::make_unique<State>(target, dpi)) {}

Canvas::~Canvas() = default;

int Canvas::Dpi() const {
    return state_->dpi;
}

void Canvas::Fill(const Rect& rect, Color color) {
    state_->Fill(rect, color);
}

void Canvas::Frame(const Rect& rect, Color color) {
    const int width = Theme::LineWidth(state_->dpi);
    // With no room between opposite edges, the strips below would overlap or turn inside out, so
    // the whole rectangle is filled.
    if (rect.Width() <= 2 * width || rect.Height() <= 2 * width) {
        Fill(rect, color);
        return;
    }
    Fill({rect.left, rect.top, rect.right, rect.top + width}, color);
    Fill({rect.left, rect.bottom - width, rect.right, rect.bottom}, color);
    // The sides leave out the corners, which the top and bottom strips already cover.
    Fill({rect.left, rect.top + width, rect.left + width, rect.bottom - width}, color);
    Fill({rect.right - width, rect.top + width, rect.right, rect.bottom - width}, color);
}

// Level and upright lines become filled rectangles, with sharp edges and the end point left out:
// with a width of 1, a line from (2, 5) to (10, 5) covers x from 2 to 9. The width extends down or
// to the right.
void Canvas::Line(Point from, Point to, Color color) {
    const int width = Theme::LineWidth(state_->dpi);
    if (from.y == to.y) {
        Fill({std::min(from.x, to.x), from.y, std::max(from.x, to.x), from.y + width}, color);
    } else if (from.x == to.x) {
        Fill({from.x, std::min(from.y, to.y), from.x + width, std::max(from.y, to.y)}, color);
    } else {
        state_->SetColor(color);
        cairo_set_line_width(state_->cairo, width);
        // A stroke lies on both sides of its path; half a width of shift puts it where the
        // rectangles above would be.
        cairo_move_to(state_->cairo, from.x + width / 2.0, from.y + width / 2.0);
        cairo_line_to(state_->cairo, to.x + width / 2.0, to.y + width / 2.0);
        cairo_stroke(state_->cairo);
    }
}

void Canvas::FillRound(const Rect& rect, int radius, Color color) {
    if (rect.IsEmpty())
        return;
    state_->SetColor(color);
    AddRoundPath(state_->cairo, rect.left, rect.top, rect.right, rect.bottom, radius);
    cairo_fill(state_->cairo);
}

void Canvas::FrameRound(const Rect& rect, int radius, int width, Color color) {
    if (rect.IsEmpty())
        return;
    // The space between two paths: so the outer edge matches FillRound's to the pixel.
    cairo_t* cairo = state_->cairo;
    state_->SetColor(color);
    AddRoundPath(cairo, rect.left, rect.top, rect.right, rect.bottom, radius);
    const Rect inner = rect.Shrunk(width);
    if (!inner.IsEmpty()) {
        // AddRoundPath throws the current path away, so the outer one is copied first and added
        // again afterwards.
        cairo_path_t* outer = cairo_copy_path(cairo);
        // The smaller radius keeps the ring equally wide round the corners; AddRoundPath raises a
        // negative one to 0.
        AddRoundPath(cairo, inner.left, inner.top, inner.right, inner.bottom, radius - width);
        cairo_append_path(cairo, outer);
        cairo_path_destroy(outer);
    }
    // Both paths run the same way round, so the winding rule would fill the middle too. With
    // even-odd, what lies inside both stays free. The rule stays set in the context and governs
    // clipping as well, so it is put back afterwards. Without an inner path the whole shape is
    // filled.
    cairo_set_fill_rule(cairo, CAIRO_FILL_RULE_EVEN_ODD);
    cairo_fill(cairo);
    cairo_set_fill_rule(cairo, CAIRO_FILL_RULE_WINDING);
}

void Canvas::FocusRectangle(const Rect& rect) {
    Frame(rect, Theme::Highlight);
}

void Canvas::Draw(Mark mark, const Rect& rect, Color color) {
    // Strokes through points of a square whose half side is 1.
    struct Stroke {
        std::vector<std::pair<double, double>> points;
    };
    // Indexed by the value of Mark, so the order must be that of the enumeration.
    static const std::vector<Stroke> Marks[] = {
        {{{{-0.72, 0.04}, {-0.22, 0.54}, {0.74, -0.50}}}}, // tick
        {{{{-0.64, 0.32}, {0, -0.32}, {0.64, 0.32}}}},     // up
        {{{{-0.64, -0.32}, {0, 0.32}, {0.64, -0.32}}}},    // down
        {{{{0.32, -0.64}, {-0.32, 0}, {0.32, 0.64}}}},     // left
        {{{{-0.32, -0.64}, {0.32, 0}, {-0.32, 0.64}}}},    // right
        {{{{-0.56, -0.56}, {0.56, 0.56}}}, {{{0.56, -0.56}, {-0.56, 0.56}}}},
    };

    cairo_t* cairo = state_->cairo;
    // In a square of 16 pixels at the origin, half is 8, the line is 2 wide, and the tick begins
    // at (8 - 0.72 * 8, 8 + 0.04 * 8) = (2.24, 8.32). Small marks keep a line of 1.2.
    const double half = std::min(rect.Width(), rect.Height()) / 2.0;
    const double x = rect.left + rect.Width() / 2.0;
    const double y = rect.top + rect.Height() / 2.0;
    state_->SetColor(color);
    cairo_set_line_width(cairo, std::max(half * 0.25, 1.2));
    cairo_set_line_cap(cairo, CAIRO_LINE_CAP_ROUND);
    cairo_set_line_join(cairo, CAIRO_LINE_JOIN_ROUND);
    for (const Stroke& stroke : Marks[static_cast<size_t>(mark)]) {
        // Without a current point, the first cairo_line_to only sets one. This works because the
        // path is empty here, and because cairo_stroke empties it again between strokes.
        for (const auto& [across, down] : stroke.points)
            cairo_line_to(cairo, x + across * half, y + down * half);
        cairo_stroke(cairo);
    }
    // Line sets its own width but relies on cairo's default ends and joins.
    cairo_set_line_cap(cairo, CAIRO_LINE_CAP_BUTT);
    cairo_set_line_join(cairo, CAIRO_LINE_JOIN_MITER);
}

void Canvas::Draw(const Pixels& picture, bool alpha, const Rect& destination) {
    if (!picture.data || picture.width <= 0 || picture.height <= 0 || destination.IsEmpty())
        return;
    // Declared out here because the surface uses this memory until the end of the method.
    std::vector<uint32_t> multiplied;
    Pixels source = picture;
    if (alpha) {
        multiplied = Multiply(picture);
        source = {multiplied.data(), picture.width, picture.height, picture.width};
    }
    cairo_t* cairo = state_->cairo;
    cairo_surface_t* surface = MakeSurface(source.data, source.width, source.height, source.stride, alpha);
    cairo_save(cairo);
    // The clip is set before origin and scale change, while the coordinates are still those of the
    // destination. Afterwards one unit is one pixel of the picture: 10 pixels drawn over 25 give a
    // scale of 2.5.
    cairo_rectangle(cairo, destination.left, destination.top, destination.Width(), destination.Height());
    cairo_clip(cairo);
    cairo_translate(cairo, destination.left, destination.top);
    cairo_scale(cairo, static_cast<double>(destination.Width()) / source.width,
                static_cast<double>(destination.Height()) / source.height);
    cairo_set_source_surface(cairo, surface, 0, 0);
    // Smooth scaling mixes neighbouring pixels. At the rim it would mix in transparency, so the
    // outermost pixels are repeated instead.
    cairo_pattern_set_extend(cairo_get_source(cairo), CAIRO_EXTEND_PAD);
    cairo_paint(cairo);
    cairo_restore(cairo);
    cairo_surface_destroy(surface);
}

void Canvas::Save() {
    cairo_save(state_->cairo);
    state_->saved.push_back(state_->settings);
}

void Canvas::Restore() {
    // A cairo_restore without its cairo_save would put the context into an error state, in which
    // it draws nothing more.
    if (state_->saved.empty())
        return;
    cairo_restore(state_->cairo);
    state_->settings = state_->saved.back();
    state_->saved.pop_back();
}

// Clips only ever narrow; Restore brings back a wider one. A negative size counts as 0, since
// cairo would otherwise take the area on the other side of the corner. An empty rectangle leaves
// nothing to draw on.
void Canvas::Clip(const Rect& rect) {
    cairo_rectangle(state_->cairo, rect.left, rect.top, std::max(rect.Width(), 0),
                    std::max(rect.Height(), 0));
    cairo_clip(state_->cairo);
}

// The rectangles form one path, so their union is what remains. A region without any shuts out all
// drawing.
void Canvas::Clip(const Region& region) {
    for (const Rect& rect : region.Rects())
        cairo_rectangle(state_->cairo, rect.left, rect.top, rect.Width(), rect.Height());
    cairo_clip(state_->cairo);
}

void Canvas::Move(Point origin) {
    cairo_translate(state_->cairo, origin.x, origin.y);
}

// In coordinates of the current origin, so Move shifts the result. Fractions are cut off.
Rect Canvas::ClipBounds() const {
    double left = 0;
    double top = 0;
    double right = 0;
    double bottom = 0;
    cairo_clip_extents(state_->cairo, &left, &top, &right, &bottom);
    return {static_cast<int>(left), static_cast<int>(top), static_cast<int>(right), static_cast<int>(bottom)};
}

void Canvas::SetFont(const Font& font) {
    state_->settings.font = font;
}

void Canvas::SetTextColor(Color color) {
    state_->settings.text = color;
}

// Only kept for whoever asks Background; no drawing method here uses it.
void Canvas::SetBackground(Color color) {
    state_->settings.background = color;
}

const Font& Canvas::CurrentFont() const {
    return state_->settings.font;
}

Color Canvas::TextColor() const {
    return state_->settings.text;
}

Color Canvas::Background() const {
    return state_->settings.background;
}

void Canvas::Text(std::string_view text, const Rect& rect, uint32_t style) {
    if (text.empty() || rect.IsEmpty())
        return;
    const LoadedFont& font = Load(state_->settings.font);
    const Layout layout(font, text, style, rect.Size());
    const Size size = layout.Measure();
    if ((style & TextEllipsis) && (style & TextOneLine) && size.width > rect.Width()) {
        // Without TextEllipsis the second call cannot come back here, even if the ellipsis alone
        // is too wide; it is then clipped.
        Text(CutAtWord(font, text, rect.Width()), rect, style & ~TextEllipsis);
        return;
    }

    const bool isTooLarge = size.width > rect.Width() || size.height > rect.Height();
    if (isTooLarge) {
        // Uses cairo's stack directly, since only the clip changes and the settings need no copy.
        cairo_save(state_->cairo);
        Clip(rect);
    }
    if (style & TextOneLine) {
        const int rest = rect.Height() - font.ascent - font.descent;
        // Rounds down for negative rests too, so an odd pixel always moves the text up: a rest of
        // 5 gives 2, and -3 gives -2, where plain division would give -1.
        const int top = style & TextMiddle ? rect.top + (rest - (rest < 0)) / 2 : rect.top;
        state_->ShowOneLine(layout, {Align(rect, size.width, style), top}, font);
    } else {
        state_->ShowLines(layout, rect, style);
    }
    if (isTooLarge)
        cairo_restore(state_->cairo);
}

void Canvas::Text(std::string_view text, Point corner) {
    if (text.empty())
        return;
    const LoadedFont& font = Load(state_->settings.font);
    const Layout layout(font, text, TextOneLine);
    state_->ShowOneLine(layout, corner, font);
}

// The width is that of the layout, but the height is that of the font, so it is the same for every
// text that is not empty.
Size Canvas::Measure(std::string_view text) {
    if (text.empty())
        return {};
    return {Layout(Load(state_->settings.font), text, TextOneLine).Measure().width, LineHeight()};
}

Size Canvas::MeasureWrapped(std::string_view text, int width) {
    return text.empty() ? Size{}
                        : Layout(Load(state_->settings.font), text, TextWordWrap, {width, 0}).Measure();
}

int Canvas::LineHeight() {
    const LoadedFont& font = Load(state_->settings.font);
    return font.ascent + font.descent;
}

// An index beyond the text counts as its end. Pango's strong cursor is the place where letters of
// the line's main direction would be inserted.
int Canvas::OffsetOf(std::string_view text, size_t index) {
    const Layout layout(Load(state_->settings.font), text, TextOneLine);
    PangoRectangle strong;
    pango_layout_get_cursor_pos(layout.Get(), static_cast<int>(std::min(index, text.size())), &strong,
                                nullptr);
    return PANGO_PIXELS(strong.x);
}

size_t Canvas::IndexAt(std::string_view text, int offset) {
    const Layout layout(Load(state_->settings.font), text, TextOneLine);
    int index = 0;
    int trailing = 0;
    // Pango gives the character under the offset, and in trailing how many characters to go on
    // when its far half was hit. In "aé", the right half of the second letter gives index 1 and
    // trailing 1, so the result is byte 3.
    pango_layout_line_x_to_index(pango_layout_get_line_readonly(layout.Get(), 0), offset * PANGO_SCALE,
                                 &index, &trailing);
    const char* line = pango_layout_get_text(layout.Get());
    return static_cast<size_t>(g_utf8_offset_to_pointer(line + index, trailing) - line);
}

} // namespace Platform::Drawing
