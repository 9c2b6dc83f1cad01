#pragma once

#include "Core/Imaging/Image.h"
#include "Core/Windows/Window.h"

namespace Core::Windows::Controls {

class ImageBox;

class ImageBoxHandler {
public:
    virtual void OnClicked(ImageBox& box) = 0;

protected:
    ~ImageBoxHandler() = default;
};

/// Shows a picture, and another one while the left button is held on it. Either may be null.
class ImageBox : public Window {
public:
    /// The picture stands in the middle with the size of its pixels times the scale, for 96 DPI; or it is
    /// stretched over the whole box.
    static ImageBox* Create(const WindowHandle& parent, Types::Ref<Imaging::Image> image,
                            Types::Ref<Imaging::Image> pressedImage = nullptr, float scale = 1,
                            bool stretch = false);

    ImageBox(Types::Ref<Imaging::Image> image, Types::Ref<Imaging::Image> pressedImage, float scale,
             bool stretch)
        : image_(std::move(image)), pressedImage_(std::move(pressedImage)), scale_(scale), stretch_(stretch) {
    }

    void SetClickHandler(ImageBoxHandler* handler) { handler_ = handler; }
    void SetImage(Types::Ref<Imaging::Image> image, Types::Ref<Imaging::Image> pressedImage = nullptr);

    void OnMouse(Event& event, MouseKind kind, Vector2i point, Vector2f wheel, uint32_t modifiers) override;
    void OnSize(Event& event, uint32_t width, uint32_t height) override;
    void OnPaint(Event& event, PaintContext& context) override;

private:
    Rectangle PlaceImage(const Imaging::Image& image) const;

    ImageBoxHandler* handler_ = nullptr;
    Types::Ref<Imaging::Image> image_;
    Types::Ref<Imaging::Image> pressedImage_;
    float scale_;
    bool stretch_;
    bool isPressed_ = false;
};

} // namespace Core::Windows::Controls
