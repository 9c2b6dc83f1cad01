/*
 * Draws a picture into a texture of its own and reads it back into memory. The first `Render`
 * turns a saved view and a colour mode into a view state and adds the caption as an overlay; the
 * second does the drawing for both, under the frame lock. Its pixel format follows from the state,
 * so the mode must be set before it is called. `ScaleToWhite` is a separate step that a caller may
 * apply to linear pixels afterwards.
 */
#include "UI/Support/View/RenderProducer.h"

#include "Core/Imaging/HalfPixel.h"
#include "Core/Imaging/PqCurve.h"
#include "Core/Types/ColorMatrix.h"
#include "Core/Windows/Direct3D11/Adapter.h"
#include "Model/Base/Cameras/SimulatorView.h"
#include "Model/Base/Project/Project.h"
#include "Platform/SleepWatch.h"
#include "UI/Gx/Device/RenderResources.h"
#include "UI/Gx/View/CameraViewParameters.h"
#include "UI/Gx/View/PictureSize.h"
#include "UI/Gx/View/PrimitiveRenderer.h"
#include "UI/Gx/View/ViewState.h"
#include "UI/Support/Primitives/PrimitiveBuffer.h"
#include "UI/Support/View/ProjectInformation.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace UI::Support {

using Core::Imaging::HalfPixel;
using Core::Imaging::PixelBuffer;
using Core::Types::Composite::Vector3f;

namespace {

/// A light of 1 is the white of paper then.
void SetHighRange(Gx::ViewState& state) {
    constexpr float PaperWhite = 203;
    state.output = Gx::ViewState::HighRangeStill;
    state.hdr = true;
    state.middleLuminance = 15;
    state.brightness = 10000 / PaperWhite;
    state.peakLuminance = 2000;
}

/// What automatic exposure follows, as the programs "Luminance*FS" measure it.
float MeasureLuminance(std::span<const HalfPixel> light) {
    constexpr float Largest = 1000;
    double sum = 0;
    for (const HalfPixel& pixel : light) {
        const Vector3f color{pixel.red, pixel.green, pixel.blue};
        const float strongest = std::max({color.x, color.y, color.z});
        // The mean of luminance and strongest channel, so that saturated colours count for more
        // than their luminance. The cap keeps a few very bright pixels from ruling the result.
        const float value = std::min((Core::Types::ConvertAp1ToXyz(color).y + strongest) / 2, Largest);
        sum += static_cast<double>(value * value);
    }
    // A root mean square. An empty picture gives 0 here and ends at the lower limit of 10.
    const auto mean =
        static_cast<float>(std::sqrt(sum / static_cast<double>(std::max<size_t>(light.size(), 1))));
    // The root is the larger one below a mean of about 107: 15 gives 30 rather than 11.25. Above
    // that the linear part takes over: 400 gives 300.
    return std::clamp(std::max(0.75f * mean, std::sqrt(60 * mean)), 10.0f, 1000.0f);
}

} // namespace

float RenderProducer::ScaleToWhite(PixelBuffer& light, const Model::Base::Camera& camera) {
    constexpr float FixedLuminance = 30; // that the eye is used to, without automatic exposure
    constexpr float ToWhite = 8;
    // The buffer must hold `HalfPixel`, as that of `ColorMode::Linear` does.
    const std::span<HalfPixel> pixels = light.GetPixels<HalfPixel>();
    const Gx::CameraViewParameters view = Gx::GetCameraViewParameters(camera);
    const float luminance = view.automaticExposure ? MeasureLuminance(pixels) : FixedLuminance;
    // With the fixed luminance, an exposure of 0 makes 240 the white, and an exposure of 1 makes
    // it 120, which doubles the brightness. The clamp keeps the power finite and above zero.
    const float white = ToWhite * luminance / std::exp2(std::clamp(view.exposure, -20.0f, 20.0f));
    for (HalfPixel& pixel : pixels)
        for (Imath::half* const channel : {&pixel.red, &pixel.green, &pixel.blue})
            *channel = std::min(*channel / white, float{HALF_MAX});
    return white;
}

PixelBuffer RenderProducer::Render(const Application::Configuration& configuration,
                                   const Model::Base::SimulatorView& view, uint32_t width, uint32_t height,
                                   ColorMode mode) {
    Gx::ViewState state(configuration, {0, 0, static_cast<int32_t>(width), static_cast<int32_t>(height)});
    // Comes before the assignments below, so that these have the last word over the saved
    // settings.
    GetViewSettings(view, state);
    // Lines and caption grow with the height of the picture, as there is no screen whose density
    // could count.
    state.lineScale = state.overlayScale = Gx::GetOverlayScale(state.pixels.height);
    state.options = {.quality = Gx::RenderOptions::StillQuality, .adaptive = false};
    state.selection = false; // It is for the user alone.
    state.showPerformance = false;
    state.showWarnings = false;
    if (mode == ColorMode::Linear)
        state.pass = Gx::PassKind::Linear;
    else if (mode == ColorMode::HighRange)
        SetHighRange(state);

    Model::Base::Project& project = *view.GetProject();
    PrimitiveBuffer buffer(false);
    Gx::PrimitiveRenderer renderer(resources_, Gx::PrimitiveRenderer::DepthRange::Symmetric);
    // The overlay runs during this call, so it may refer to the local buffer, renderer and state.
    PixelBuffer pixels = Render(project, state, Gx::GetCameraViewParameters(*view.camera.Get()),
                                [&](Gx::RenderCommandEncoder& encoder) {
                                    if (state.projectInformation)
                                        ProjectInformation::Draw(project, resources_, buffer, state);
                                    renderer.Draw(encoder, buffer, state.output);
                                });
    // The target holds half floats. They become numbers on the PQ curve only here, after they have
    // been read back.
    if (mode == ColorMode::HighRange)
        EncodePq(pixels);
    return pixels;
}

PixelBuffer RenderProducer::Render(Model::Base::Project& project, Gx::ViewState& state,
                                   const Gx::CameraViewParameters& camera,
                                   const Gx::ViewportRenderer::DrawOverlay& drawOverlay) {
    const auto width = static_cast<uint32_t>(state.pixels.width);
    const auto height = static_cast<uint32_t>(state.pixels.height);
    const bool hasHighRange = state.hdr || state.pass == Gx::PassKind::Linear;
    // Bytes per pixel: four halves or four bytes. This has to agree with the format of the texture
    // below, as the read fills this buffer directly.
    PixelBuffer pixels(width, height, hasHighRange ? 8 : 4);
    Gx::Renderer& renderer = resources_.GetRenderer();
    const Gx::Ref<Gx::TextureHandle> target = renderer.CreateTexture(
        {.flags = Gx::TextureFlags::Target,
         .format = hasHighRange ? Gx::TextureFormat::Rgba16F : Gx::TextureFormat::Bgra8Srgb,
         .width = width,
         .height = height,
         .name = "Render producer"},
        {});
    // Leaves before the lock is taken and the renderer is changed, so there is nothing to undo.
    if (!target || pixels.GetBytes().empty())
        return {};
    const bool isSoftware = renderer.GetAdapter().GetDevice().GetInfo().software;
    // Tiles keep a graphics card from being busy for too long. The processor is only slower with them.
    if (isSoftware)
        state.options.stillTiling = Gx::RenderOptions::Untiled;
    // Held until the return, so the drawing, the reading and the exchange of `isAbandoned` happen
    // under one lock.
    const Core::CriticalSectionGuard guard(resources_.frameLock);
    Platform::SleepWatch sleepWatch; // In its sleep, a card may lose half of the picture.
    // Whoever closes the window meanwhile wants the picture all the same.
    const std::function<bool()> isAbandoned = std::exchange(renderer.isAbandoned, [] { return false; });
    Gx::ViewportRenderer(project, resources_).Render(target, state, camera, drawOverlay);
    const bool isRead = renderer.ReadTexture(*target, pixels.GetBytes(), 0, 0, width, height);
    // Has to be reached once the exchange above is done; a return in between would leave the
    // renderer with the answer that is always false.
    renderer.isAbandoned = isAbandoned;
    // Asked after the reading, so that a sleep during it counts, too. The software renderer keeps
    // its picture in main memory and needn't care.
    const bool isWhole = isSoftware || !sleepWatch.HasSlept();
    // The move is written out because a conditional expression would copy the buffer.
    return isRead && isWhole ? std::move(pixels) : PixelBuffer();
}

} // namespace UI::Support
