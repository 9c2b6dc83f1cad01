/*
 * Lays out and paints HTML with litehtml, which calls this class back for fonts, widths, text,
 * boxes and clips. LayOut must run before Paint, as it sets the width and the places of all
 * elements. The layout counts at 96 DPI and the canvas in real pixels; ToPixels and FromPixels
 * convert between them. Paint hands its canvas through litehtml as a number, and also keeps it in
 * painting_ for the clip calls, which get none.
 */
#include "Core/Windows/Controls/HtmlPage.h"

#include "Platform/Drawing/Fonts.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <limits>

namespace Core::Windows::Controls {

using Platform::Drawing::Color;
using Platform::Drawing::Point;
using Platform::Drawing::Rect;
using Platform::Drawing::Size;

namespace {

/// What every element looks like unless the page says otherwise. `GetStyle` adds the colours.
constexpr const char* Shapes = R"(
html, body, address, blockquote, center, dd, div, dl, dt, fieldset, form, h1, h2, h3, h4, h5, h6, hr, ol, p,
pre, ul, article, aside, footer, header, main, nav, section, figure, figcaption { display: block }
head, link, meta, script, style, title, base, template, noframes { display: none }
html { position: relative }
body { margin: 12px }
h1 { font-size: 2em; margin: 0.5em 0 }
h2 { font-size: 1.5em; margin: 0.7em 0 }
h3 { font-size: 1.2em; margin: 0.9em 0 }
h4, h5, h6 { margin: 1.1em 0 }
h1, h2, h3, h4, h5, h6, b, strong, th { font-weight: bold }
p, ul, ol, dl, pre { margin: 0.7em 0 }
blockquote { margin: 0.7em 24px }
dd { margin-left: 24px }
ul, ol { padding-left: 24px }
ul { list-style-type: disc }
ol { list-style-type: decimal }
li { display: list-item }
pre { white-space: pre }
center { text-align: center }
a { text-decoration: underline }
u, ins { text-decoration: underline }
s, del, strike { text-decoration: line-through }
small, sub, sup { font-size: 0.85em }
sub { vertical-align: sub }
sup { vertical-align: super }
hr { margin: 0.7em 0 }
img { display: inline-block }
table { display: table; border-collapse: separate; border-spacing: 2px }
caption { display: table-caption; text-align: center }
thead { display: table-header-group }
tbody { display: table-row-group }
tfoot { display: table-footer-group }
tr { display: table-row }
td, th { display: table-cell; padding: 3px 6px; vertical-align: middle }
th { text-align: left }
)";

std::string GetStyle() {
    // With colours of six digits the text has 113 characters. A longer format may need a larger
    // array, as snprintf cuts off what doesn't fit.
    std::array<char, 200> colors{};
    std::snprintf(colors.data(), colors.size(),
                  "html { color: #%06x } a { color: #%06x } hr { border-top: 1px solid #%06x } "
                  "table { border-color: #%06x }",
                  Theme::Text, Theme::AccentText, Theme::Line, Theme::Border);
    return std::string(Shapes) + colors.data();
}

// CSS weights run from 100 to 900, with 400 for normal and 700 for bold. Fonts here know only the
// two, so 600 and more is bold.
constexpr int BoldWeight = 600;

Color ToColor(const litehtml::web_color& color) {
    // Red 255, green 128 and blue 0 give 0xFF8000. The alpha is dropped.
    return Color{color.red} << 16 | Color{color.green} << 8 | color.blue;
}

// Undoes the cast in Paint, so it works only for the number that Paint gave to litehtml.
Canvas& ToCanvas(litehtml::uint_ptr canvas) {
    return *reinterpret_cast<Canvas*>(canvas);
}

} // namespace

HtmlPage::HtmlPage(const std::string& html, int dpi) : dpi_(dpi), measuring_(dpi) {
    // The styles must be there before the document is made, as it applies them while it is built.
    // That already calls create_font, which needs dpi_ and fonts_.
    context_.load_master_stylesheet(GetStyle().c_str());
    document_ = litehtml::document::createFromUTF8(html.c_str(), this, &context_);
}

Size HtmlPage::LayOut(int width) {
    // Rounded down, so that the layout isn't wider than the room: 1000 pixels at 144 DPI give 666.
    width_ = width * 96 / dpi_;
    document_->render(width_);
    return {ToPixels(document_->width()), ToPixels(document_->height())};
}

void HtmlPage::Paint(Canvas& canvas, Point corner) {
    painting_ = &canvas;
    // The last word of an earlier painting must not count as the neighbour of the first one now.
    lastWord_ = {};
    canvas.Save();
    canvas.Move(corner);
    // Drawn at 0, 0, as the canvas has already been moved to the corner.
    document_->draw(reinterpret_cast<litehtml::uint_ptr>(&canvas), 0, 0, nullptr);
    canvas.Restore();
    painting_ = nullptr;
}

/// Edges that meet in the page meet in pixels, too.
Rect HtmlPage::ToPixels(const litehtml::position& place) const {
    return {ToPixels(place.left()), ToPixels(place.top()), ToPixels(place.right()), ToPixels(place.bottom())};
}

// Text

litehtml::uint_ptr HtmlPage::create_font(const char*, int size, int weight, litehtml::font_style,
                                         unsigned decoration, litehtml::font_metrics* metrics) {
    // Family and slant are ignored; only size and weight choose the font. A tiny size still gives
    // one pixel.
    const Font font{std::max(ToPixels(size), 1), weight >= BoldWeight};
    const auto& loaded = Platform::Drawing::Load(font);
    // Rounded up, so that lines have room for the letters: at 144 DPI an ascent of 20 pixels is
    // 13.3 and becomes 14.
    metrics->ascent = FromPixels(loaded.ascent);
    metrics->descent = FromPixels(loaded.descent);
    metrics->height = metrics->ascent + metrics->descent;
    metrics->x_height = size / 2;
    // Blanks must be drawn as well: underlines run through them, and FindLeft needs them as links
    // between words.
    metrics->draw_spaces = true;
    fonts_.push_back({font, decoration});
    // The number is the index plus one, since litehtml takes 0 for no font; GetFont subtracts it
    // again. Fonts are never removed, so the numbers stay right.
    return fonts_.size();
}

int HtmlPage::text_width(const char* text, litehtml::uint_ptr font) {
    measuring_.SetFont(GetFont(font).font);
    // To the nearest: at 144 DPI a blank of 5 pixels is 3.3 and becomes 3. Rounded up to 4, it
    // would take 6 pixels.
    return (measuring_.Measure(text).width * 96 + dpi_ / 2) / dpi_; // rounded up, blanks would grow
}

/// Words and blanks come one by one. Each stands where the one before it really ends, as the places of the
/// layout are too coarse for even gaps.
int HtmlPage::FindLeft(const litehtml::position& place) const {
    // At 144 DPI a word of 50 pixels and a blank of 5 count as 33 and 3 in the layout. The next
    // word would start at 36, which is pixel 54, although the blank ends at 55.
    const litehtml::position& last = lastWord_.place;
    // The heights need only overlap, so a smaller or raised word still follows on its line, while
    // one on another line that happens to start at the same x doesn't.
    const bool isNext =
        place.left() == last.right() && place.top() < last.bottom() && place.bottom() > last.top();
    return isNext ? lastWord_.right : ToPixels(place.left());
}

void HtmlPage::draw_text(litehtml::uint_ptr canvas, const char* text, litehtml::uint_ptr font,
                         litehtml::web_color color, const litehtml::position& place) {
    Canvas& target = ToCanvas(canvas);
    const PageFont& chosen = GetFont(font);
    target.SetFont(chosen.font);
    target.SetTextColor(ToColor(color));
    // The size is the measured one in pixels, not that of the layout, so rect.right is where the
    // next word can start.
    const Rect rect = Rect::At({FindLeft(place), ToPixels(place.top())}, target.Measure(text));
    target.Text(text, rect.Corner());
    lastWord_ = {place, rect.right};

    const int ascent = Platform::Drawing::Load(chosen.font).ascent;
    const int line = Theme::LineWidth(dpi_);
    // Decorations are bits, and several may be set. Each line is as wide as the word or blank, and
    // as neighbours touch, it has no gaps.
    const auto strike = [&](uint32_t kind, int y) {
        if (chosen.decoration & kind)
            target.Fill({rect.left, rect.top + y, rect.right, rect.top + y + line}, ToColor(color));
    };
    // One line width below the baseline. The next one, through the letters, lies at two thirds of
    // the ascent: 12 of 18 pixels.
    strike(litehtml::font_decoration_underline, ascent + line);
    strike(litehtml::font_decoration_linethrough, ascent * 2 / 3);
    strike(litehtml::font_decoration_overline, 0);
}

void HtmlPage::draw_list_marker(litehtml::uint_ptr canvas, const litehtml::list_marker& marker) {
    Canvas& target = ToCanvas(canvas);
    const Rect rect = ToPixels(marker.pos);
    // The types after the square are numbered ones. Letters and Roman numerals come out as plain
    // numbers too, such as "3.".
    if (marker.marker_type > litehtml::list_style_type_square) {
        target.SetFont(GetFont(marker.font).font);
        target.SetTextColor(ToColor(marker.color));
        target.Text(std::to_string(marker.index) + ".", rect.Corner());
        return;
    }
    // Half the width makes the rectangle round, 0 keeps it square. A circle is only outlined; disc
    // and square are filled.
    const int radius = marker.marker_type == litehtml::list_style_type_square ? 0 : rect.Width() / 2;
    if (marker.marker_type == litehtml::list_style_type_circle)
        target.FrameRound(rect, radius, Theme::LineWidth(dpi_), ToColor(marker.color));
    else
        target.FillRound(rect, radius, ToColor(marker.color));
}

// Boxes

void HtmlPage::draw_background(litehtml::uint_ptr canvas, const litehtml::background_paint& background) {
    // Alpha 0 means no background. With any other alpha the full colour is painted.
    if (background.color.alpha != 0)
        ToCanvas(canvas).Fill(ToPixels(background.clip_box), ToColor(background.color));
}

void HtmlPage::draw_borders(litehtml::uint_ptr canvas, const litehtml::borders& borders,
                            const litehtml::position& place, bool) {
    const Rect rect = ToPixels(place);
    // Borders are filled bars inside the box, so dotted or dashed ones look solid too. Where two
    // meet in a corner, the one drawn later covers the other.
    const auto draw = [&](const litehtml::border& border, const Rect& edge) {
        if (border.width > 0 && border.style > litehtml::border_style_hidden)
            ToCanvas(canvas).Fill(edge, ToColor(border.color));
    };
    draw(borders.left, {rect.left, rect.top, rect.left + ToPixels(borders.left.width), rect.bottom});
    draw(borders.top, {rect.left, rect.top, rect.right, rect.top + ToPixels(borders.top.width)});
    draw(borders.right, {rect.right - ToPixels(borders.right.width), rect.top, rect.right, rect.bottom});
    draw(borders.bottom, {rect.left, rect.bottom - ToPixels(borders.bottom.width), rect.right, rect.bottom});
}

void HtmlPage::set_clip(const litehtml::position& place, const litehtml::border_radiuses&, bool isXValid,
                        bool isYValid) {
    constexpr int Far = std::numeric_limits<int16_t>::max();
    Rect rect = ToPixels(place);
    // A direction that isn't valid has no limit from the page: it runs from -32767 to 32767.
    if (!isXValid)
        rect = {-Far, rect.top, Far, rect.bottom};
    if (!isYValid)
        rect = {rect.left, -Far, rect.right, Far};
    // Without a canvas there is nothing to clip. del_clip makes the same test, so each Save here
    // gets its Restore there.
    if (painting_) {
        painting_->Save();
        painting_->Clip(rect);
    }
}

void HtmlPage::del_clip() {
    if (painting_)
        painting_->Restore();
}

void HtmlPage::get_client_rect(litehtml::position& client) const {
    // Only the width is fixed; the height comes out of the layout.
    client = {0, 0, width_, 0};
}

void HtmlPage::get_media_features(litehtml::media_features& media) const {
    media.type = litehtml::media_type_screen;
    // Media queries compare with the width for 96 DPI, like the layout, not with pixels.
    media.width = width_;
    media.device_width = width_;
    media.color = 8;
    media.resolution = 96;
}

} // namespace Core::Windows::Controls
