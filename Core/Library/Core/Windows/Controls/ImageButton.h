#pragma once

#include "Core/Imaging/ScaledImageSet.h"
#include "Core/Windows/SubClassWindow.h"

namespace Core::Windows::Controls {

/// A push button with a picture above its caption, or alone. The picture's pixels are its size at 96 DPI.
class ImageButton : public SubClassWindow {
public:
    /// Without an image it has only its caption.
    static ImageButton* Create(const WindowHandle& parent, const Types::String& caption,
                               const Types::Ref<Imaging::Image>& image, uint32_t id);

    explicit ImageButton(const Types::Ref<Imaging::Image>& image);

    Vector2i GetPreferredSize() const; ///< for 96 DPI

protected:
    intptr_t HandleMessage(const Message& message) override;

private:
    Vector2i GetImageSize() const; ///< in pixels
    void ShowImage();

    Types::Ref<Imaging::ScaledImageSet> images_;
    Vector2i baseSize_;
};

} // namespace Core::Windows::Controls
