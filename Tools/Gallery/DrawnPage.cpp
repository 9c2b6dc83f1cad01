/*
 * Draws pages off screen into images, and shows such an image in a window. A single Studio owns
 * the device and its resources, and both DrawPage and GetResources go through it. For each page it
 * creates a target, lets the page record its commands, commits them and reads the pixels back.
 * Pages draw through DrawnPage, which supplies a state in page units and a pass onto the target.
 */
#include "Gallery/DrawnPage.h"

#include "Core/FontDataCache.h"
#include "Core/Windows/PaintContext.h"
#include "Platform/Drawing/Theme.h"
#include "UI/Gx/Device/D3D11Renderer.h"
#include "UI/Gx/Device/PixelProjection.h"
#include "UI/Gx/Device/RenderCommandEncoder.h"
#include "UI/Gx/View/PrimitiveRenderer.h"

#include <cstdio>

namespace Gallery {
namespace {

using Core::Imaging::Image;
using UI::Gx::Ref;
using UI::Gx::RenderResources;

/// One device for all pages, made for the first one.
class Studio {
public:
    static Studio& Get() {
        static Studio studio;
        return studio;
    }

    Ref<Image> Draw(const Page& page, int dpi);
    RenderResources* GetResources() const { return resources_.get(); }

private:
    Studio();

    // Declared before the resources, which are made from it and so must be destroyed first.
    std::unique_ptr<UI::Gx::D3D11Renderer> renderer_;
    std::unique_ptr<RenderResources> resources_;
};

// Without an adapter or the font library both members stay null. Draw and GetResources then give
// null instead of failing here.
Studio::Studio() {
    Platform::Windows::Display* const display = Platform::Windows::GetDisplay();
    auto* const connection = display ? reinterpret_cast<_XDisplay*>(display->Native(0).connection) : nullptr;
    auto adapter = Core::Windows::Direct3D11::Adapter::Create({.display = connection, .debug = true});
    if (!adapter || !Core::FreeTypeFace::StartLibrary())
        return;
    Core::FontDataCache cache;
    renderer_ = std::make_unique<UI::Gx::D3D11Renderer>(std::move(adapter));
    resources_ = RenderResources::Create(*renderer_, {Core::FontList::CreateSystemList(cache, false),
                                                      Core::FontList::CreateSystemList(cache, true)});
}

// Gives null when there is no device, when reading back fails or when the device reports a fault,
// even if pixels have arrived.
Ref<Image> Studio::Draw(const Page& page, int dpi) {
    if (!resources_) {
        std::fprintf(stderr, "Nothing can be drawn here.\n");
        return nullptr;
    }
    const Platform::Drawing::Size size{Platform::Drawing::Theme::Scale(page.size.width, dpi),
                                       Platform::Drawing::Theme::Scale(page.size.height, dpi)};
    const auto width = static_cast<uint32_t>(size.width);
    const auto height = static_cast<uint32_t>(size.height);
    const Ref<UI::Gx::TextureHandle> target =
        renderer_->CreateTexture({.flags = UI::Gx::TextureFlags::Target,
                                  .format = UI::Gx::TextureFormat::Bgra8Srgb,
                                  .width = width,
                                  .height = height},
                                 {});
    UI::Gx::CommandBuffer& commands = renderer_->AcquireCommandBuffer();
    // The size is already in pixels, while scale says how many of them make one unit: 1.5 at 144
    // dpi.
    page.draw({*resources_, commands, target, size, static_cast<float>(dpi) / 96});
    commands.Commit();

    const Ref<Image> picture =
        Image::Create({}, width, height, Core::Imaging::Alpha::Opaque, Core::Imaging::PixelFormat::Bgra8);
    const std::span<uint32_t> pixels = picture->GetPixels();
    bool isSound = renderer_->ReadTexture(
        *target, {reinterpret_cast<uint8_t*>(pixels.data()), pixels.size_bytes()}, 0, 0, width, height);
    // All faults are printed before giving up, so that one run shows the whole list.
    for (const std::string& fault : renderer_->GetAdapter().GetDevice().GetFaults()) {
        std::fprintf(stderr, "%s\n", fault.c_str());
        isSound = false;
    }
    return isSound ? picture : nullptr;
}

} // namespace

void DrawnPage::Draw(UI::Support::PrimitiveBuffer& buffer, bool clear) const {
    UI::Gx::PrimitiveRenderer renderer(resources, UI::Gx::PrimitiveRenderer::DepthRange::Symmetric);
    UI::Gx::RenderPassDescriptor pass;
    pass.colors[0].texture = target;
    // If nothing is set here, the pass clears the target; a second buffer for the same page must
    // pass false to keep the first.
    if (!clear)
        pass.colors[0].loadAction = UI::Gx::LoadAction::Load;
    UI::Gx::RenderCommandEncoder encoder(commands, pass);
    renderer.Draw(encoder, buffer, 0);
}

UI::Support::DrawingState DrawnPage::GetState() const {
    UI::Support::DrawingState state;
    state.projection =
        UI::Gx::CreatePixelProjection(static_cast<float>(size.width), static_cast<float>(size.height));
    // These two stretch x and y. At a scale of 1.5, a point at x = 100 lands on pixel 150, so
    // pages can be laid out without regard to dpi.
    state.transform.m[0] = state.transform.m[5] = scale;
    return state;
}

RenderResources* GetResources() {
    return Studio::Get().GetResources();
}

Ref<Image> DrawPage(const Page& page, int dpi) {
    return Studio::Get().Draw(page, dpi);
}

void ShowDrawnPage(const Page& page, Handle window) {
    const Ref<Image> picture = DrawPage(page, Platform::Windows::GetDpi(window));
    // The page is drawn once, and the procedure's own reference keeps the picture alive for later
    // paints. Without a picture, painting is left to RunButtons like any other message.
    Platform::Windows::SetProgram(window, [picture](Handle self, const Platform::Windows::Message& message) {
        if (message.code != Platform::Windows::Code::Paint || !picture)
            return RunButtons(self, message);
        const Core::Windows::Vector2i size{static_cast<int32_t>(picture->GetWidth()),
                                           static_cast<int32_t>(picture->GetHeight())};
        Core::Windows::PaintContext(*message.canvas)
            .DrawImage(picture->GetPixels().data(), false, size, {0, 0, size.x - 1, size.y - 1, true});
        return intptr_t{0};
    });
}

} // namespace Gallery
