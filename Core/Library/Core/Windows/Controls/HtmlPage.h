#pragma once

#include "Core/Windows/PaintContext.h"

#include <string>
#include <vector>

#include <litehtml/litehtml.h>

namespace Core::Windows::Controls {

/// The text of a page, laid out and painted. It loads nothing: neither pictures nor styles, and there are no
/// scripts.
///
/// The layout counts in lengths for 96 DPI, so pages look alike on every monitor; letters are measured in
/// their real size.
class HtmlPage : public litehtml::document_container {
public:
    HtmlPage(const std::string& html, int dpi);
    virtual ~HtmlPage() = default;

    // In pixels

    /// Gives the size that it takes, which may be wider.
    Platform::Drawing::Size LayOut(int width);
    /// With its top left corner there.
    void Paint(Canvas& canvas, Platform::Drawing::Point corner);

private:
    struct PageFont {
        Font font;
        uint32_t decoration;
    };

    /// The end of the word that was drawn last.
    struct WordEnd {
        litehtml::position place;
        int right = 0; ///< in pixels
    };

    int FindLeft(const litehtml::position& place) const;
    int ToPixels(int length) const { return Theme::Scale(length, dpi_); }
    int FromPixels(int length) const { return (length * 96 + dpi_ - 1) / dpi_; }
    Platform::Drawing::Rect ToPixels(const litehtml::position& place) const;
    const PageFont& GetFont(litehtml::uint_ptr font) const { return fonts_[font - 1]; }

    litehtml::uint_ptr create_font(const char* name, int size, int weight, litehtml::font_style style,
                                   unsigned decoration, litehtml::font_metrics* metrics) override;
    void delete_font(litehtml::uint_ptr) override {}
    int text_width(const char* text, litehtml::uint_ptr font) override;
    void draw_text(litehtml::uint_ptr canvas, const char* text, litehtml::uint_ptr font,
                   litehtml::web_color color, const litehtml::position& place) override;
    int pt_to_px(int points) const override { return points * 96 / 72; }
    int get_default_font_size() const override { return 13; }
    const char* get_default_font_name() const override { return "sans-serif"; }
    void draw_list_marker(litehtml::uint_ptr canvas, const litehtml::list_marker& marker) override;
    void draw_background(litehtml::uint_ptr canvas, const litehtml::background_paint& background) override;
    void draw_borders(litehtml::uint_ptr canvas, const litehtml::borders& borders,
                      const litehtml::position& place, bool isRoot) override;
    void set_clip(const litehtml::position& place, const litehtml::border_radiuses& radiuses, bool isXValid,
                  bool isYValid) override;
    void del_clip() override;
    void get_client_rect(litehtml::position& client) const override;
    void get_media_features(litehtml::media_features& media) const override;

    // What a page can't have

    void load_image(const char*, const char*, bool) override {}
    void get_image_size(const char*, const char*, litehtml::size&) override {}
    void set_caption(const char*) override {}
    void set_base_url(const char*) override {}
    void link(const std::shared_ptr<litehtml::document>&, const litehtml::element::ptr&) override {}
    void on_anchor_click(const char*, const litehtml::element::ptr&) override {}
    void set_cursor(const char*) override {}
    void import_css(std::string&, const std::string&, std::string&) override {}
    void transform_text(std::string&, litehtml::text_transform) override {}
    void get_language(std::string&, std::string&) const override {}
    litehtml::element::ptr create_element(const char*, const litehtml::string_map&,
                                          const std::shared_ptr<litehtml::document>&) override {
        return nullptr;
    }

    int dpi_;
    int width_ = 0;
    Canvas measuring_;
    Canvas* painting_ = nullptr;
    WordEnd lastWord_;
    std::vector<PageFont> fonts_;
    litehtml::context context_;
    litehtml::document::ptr document_;
};

} // namespace Core::Windows::Controls
