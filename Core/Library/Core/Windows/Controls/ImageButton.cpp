#include "Core/Windows/Controls/ImageButton.h"

#include "Core/Windows/Controls/ControlText.h"
#include "Platform/Controls/ImageButton.h"

namespace Core::Windows::Controls {

namespace Native = Platform::Controls::ImageButton;
using Imaging::Image;
using Types::Ref;

ImageButton* ImageButton::Create(const WindowHandle& parent, const Types::String& caption,
                                 const Ref<Image>& image, uint32_t id) {
    ImageButton* const button = Wrap(std::make_unique<ImageButton>(image),
                                     Native::Create(parent.GetHandle(), caption.ToStdString(), id));
    if (button)
        button->ShowImage();
    return button;
}

ImageButton::ImageButton(const Ref<Image>& image) {
    if (!image)
        return;
    images_ = Imaging::ScaledImageSet::Create(image);
    baseSize_ = {static_cast<int32_t>(image->GetWidth()), static_cast<int32_t>(image->GetHeight())};
}

Vector2i ImageButton::GetImageSize() const {
    return ScaleSize(baseSize_, *this);
}

void ImageButton::ShowImage() {
    const Vector2i size = GetImageSize();
    const Ref<Image> image =
        images_ ? images_->GetImage(static_cast<uint32_t>(size.x), static_cast<uint32_t>(size.y), false)
                : nullptr;
    if (!image || image->GetPixels().empty())
        return;
    Native::SetPicture(handle_, {image->GetPixels().data(), size.x, size.y, size.x},
                       image->GetAlpha() == Imaging::Alpha::Present);
}

Vector2i ImageButton::GetPreferredSize() const {
    const Platform::Drawing::Size ideal = Native::GetIdealSize(handle_);
    if (ideal.width != 0 || ideal.height != 0)
        return ToLayoutSize(*this, ideal);
    return {baseSize_.x + 2, baseSize_.y + 2};
}

intptr_t ImageButton::HandleMessage(const Message& message) {
    if (message.code == Platform::Windows::Code::DpiChangedBeforeParent)
        ShowImage();
    return SubClassWindow::HandleMessage(message);
}

} // namespace Core::Windows::Controls
