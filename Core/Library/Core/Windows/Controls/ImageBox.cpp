/*
 * Paints one of two pictures and reports clicks. OnMouse keeps isPressed_, from which OnPaint
 * chooses the picture, and PlaceImage finds its place anew at each painting, so a change of
 * picture, state or size needs just a repaint.
 */
#include "Core/Windows/Controls/ImageBox.h"

#include <algorithm>

namespace Core::Windows::Controls {

namespace Native = Platform::Windows;
using Imaging::Image;
using Types::Ref;

ImageBox* ImageBox::Create(const WindowHandle& parent, Ref<Image> image, Ref<Image> pressedImage, float scale,
                           bool stretch) {
    return Window::Create(
        std::make_unique<ImageBox>(std::move(image), std::move(pressedImage), scale, stretch), parent, U"",
        WindowFlags::Child | WindowFlags::Plain);
}

void ImageBox::SetImage(Ref<Image> image, Ref<Image> pressedImage) {
    image_ = std::move(image);
    pressedImage_ = std::move(pressedImage);
    Repaint();
}

void ImageBox::OnMouse(Event&, MouseKind kind, Vector2i point, Vector2f, uint32_t) {
    // The second press of a fast pair comes as a double click and must count as a press, too.
    if (kind == MouseKind::LeftDown || kind == MouseKind::LeftDoubleClick) {
        // With the capture, the release arrives even when the pointer has left the box.
        Native::SetCapture(handle_);
        isPressed_ = true;
        Repaint();
    } else if (kind == MouseKind::LeftUp && isPressed_) {
        Native::ReleaseCapture();
        isPressed_ = false;
        Repaint();
        // The state is already reset when the handler is called. A release outside is no click: in
        // a box 100 wide, x must be from 0 to 99.
        const Vector2i size = GetContentSize();
        const bool isInside = point.x >= 0 && point.y >= 0 && point.x < size.x && point.y < size.y;
        if (isInside && handler_)
            handler_->OnClicked(*this);
    }
}

void ImageBox::OnSize(Event&, uint32_t, uint32_t) {
    Repaint();
}

void ImageBox::OnPaint(Event&, PaintContext& context) {
    const Vector2i size = GetContentSize();
    context.canvas.Fill({0, 0, size.x, size.y},
                        GetFlags() & WindowFlags::WindowBackground ? Theme::Window : Theme::Face);
    const Ref<Image>& image = isPressed_ && pressedImage_ ? pressedImage_ : image_;
    // Without a picture only the background is painted.
    if (!image || image->GetPixels().empty())
        return;
    context.DrawImage(std::as_const(*image).GetPixels().data(), image->GetAlpha() == Imaging::Alpha::Present,
                      {static_cast<int32_t>(image->GetWidth()), static_cast<int32_t>(image->GetHeight())},
                      PlaceImage(*image));
}

Rectangle ImageBox::PlaceImage(const Image& image) const {
    const Vector2i room = GetContentSize();
    // Right and bottom belong to the rectangle, hence the -1.
    if (stretch_)
        return {0, 0, room.x - 1, room.y - 1, true};
    const auto scale = [&](uint32_t length) {
        return static_cast<int32_t>(static_cast<float>(length) * scale_);
    };
    Vector2i size = ScaleSize({scale(image.GetWidth()), scale(image.GetHeight())}, *this);
    // Each side is limited on its own, so a picture that is too large is squeezed, not cropped.
    // One of 300 by 100 in a room of 200 by 150 becomes 200 by 100 and stands at 0, 25 to 199,
    // 124.
    size = {std::min(size.x, room.x), std::min(size.y, room.y)};
    const Vector2i corner{(room.x - size.x) / 2, (room.y - size.y) / 2};
    return {corner.x, corner.y, corner.x + size.x - 1, corner.y + size.y - 1, size.x > 0 && size.y > 0};
}

} // namespace Core::Windows::Controls
