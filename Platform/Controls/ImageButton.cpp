/*
 * Draws a push button with a picture above its caption. SetPicture keeps its own copy of the
 * pixels, which PaintContent centres along with the caption and pales for a disabled button.
 * IdealSize measures the same two parts, so a button of that size has room for both.
 */
#include "Platform/Controls/ImageButton.h"

#include "Platform/Controls/PushButton.h"
#include "Platform/Drawing/Theme.h"

#include <algorithm>
#include <iterator>

namespace Platform::Controls::ImageButton {

namespace {

namespace Theme = Drawing::Theme;

constexpr Rect TextMargin{16, 2, 17, 2};
constexpr uint32_t PalePercent = 40; ///< what a disabled button shows of its picture

class PictureButton : public PushButton {
public:
    void SetPicture(const Drawing::Pixels& picture, bool alpha);
    Size IdealSize() const;

protected:
    Look ChooseLook() const override;
    void PaintContent(Canvas& canvas, const Rect& inside) override;

private:
    std::vector<uint32_t> pixels_;
    Size size_;
    bool alpha_ = false;
};

void PictureButton::SetPicture(const Drawing::Pixels& picture, bool alpha) {
    // No data or a negative size counts as an empty picture, so the loop below copies nothing.
    size_ = picture.data ? Size{std::max(picture.width, 0), std::max(picture.height, 0)} : Size{};
    alpha_ = alpha;
    pixels_.clear();
    for (int y = 0; y < size_.height; ++y) {
        // stride counts pixels, not bytes, since row is a pointer to 32-bit values. Copying only
        // the width leaves rows without gaps, so PaintContent can pass the width as the stride.
        const uint32_t* row = picture.data + static_cast<ptrdiff_t>(y) * picture.stride;
        pixels_.insert(pixels_.end(), row, row + size_.width);
    }
    Repaint();
}

Size PictureButton::IdealSize() const {
    const std::string caption = Windows::GetText(Window());
    if (caption.empty())
        return {};
    Canvas canvas(Windows::GetDpi(Window()));
    canvas.SetFont(Windows::GetFont(Window()));
    const int width = std::max(canvas.Measure(caption).width, size_.width);
    // The margins follow the DPI, the picture doesn't. At 96 DPI, a picture of 32 by 32, a caption
    // 40 wide and lines of 16 give 73 by 52.
    return {width + Scale(TextMargin.left) + Scale(TextMargin.right),
            size_.height + canvas.LineHeight() + Scale(TextMargin.top) + Scale(TextMargin.bottom)};
}

/// Pictures couldn't be seen on the highlight, so the default one only has a strong edge.
PushButton::Look PictureButton::ChooseLook() const {
    if (!IsEnabled() || !IsDefault())
        return PushButton::ChooseLook();
    return {FaceColor(), Theme::Highlight, Theme::Text, 2};
}

void PictureButton::PaintContent(Canvas& canvas, const Rect& inside) {
    const std::string caption = Windows::GetText(Window());
    const int text = caption.empty() ? 0 : canvas.LineHeight();
    // Picture and caption are centred as one block: in a height of 60, a picture of 32 and a text
    // of 16 begin at 6, and the caption at 38.
    const Point corner{inside.left + (inside.Width() - size_.width) / 2,
                       inside.top + (inside.Height() - size_.height - text) / 2};
    std::vector<uint32_t> pale;
    if (!IsEnabled()) {
        std::ranges::transform(pixels_, std::back_inserter(pale), [this](uint32_t pixel) {
            const uint32_t alpha = alpha_ ? pixel >> 24 : 0xFF;
            // An opaque pixel gets 255 * 40 / 100 = 102 as its alpha; the colours stay as they
            // are, not multiplied.
            return alpha * PalePercent / 100 << 24 | (pixel & 0xFFFFFF);
        });
    }
    std::vector<uint32_t>& pixels = IsEnabled() ? pixels_ : pale;
    // Pale pixels carry an alpha even if the picture had none, so it has to be heeded for a
    // disabled button.
    canvas.Draw({pixels.data(), size_.width, size_.height, size_.width}, alpha_ || !IsEnabled(),
                Rect::At(corner, size_));
    const int top = corner.y + size_.height;
    canvas.Text(caption, {inside.left, top, inside.right, top + text},
                Drawing::TextCentred | Drawing::TextOneLine | Drawing::TextEllipsis);
}

} // namespace

Handle Create(Handle parent, std::string caption, uint32_t id) {
    Windows::WindowRequest request;
    request.text = std::move(caption);
    return Control::Create(std::make_shared<PictureButton>(), parent, id, std::move(request));
}

void SetPicture(Handle button, const Drawing::Pixels& picture, bool alpha) {
    Do<PictureButton>(button, &PictureButton::SetPicture, picture, alpha);
}

Size GetIdealSize(Handle button) {
    return With<PictureButton>(button, Size{}, &PictureButton::IdealSize);
}

} // namespace Platform::Controls::ImageButton
