#pragma once

#include "Core/Imaging/PixelBuffer.h"
#include "UI/Gx/Frame/ViewportRenderer.h"

namespace Application {
class Configuration;
}
namespace Model::Base {
class Camera;
class SimulatorView;
} // namespace Model::Base

namespace UI::Support {

/// Makes pictures that no window shows, as well as the renderer can. They are exposed for themselves.
///
/// Rows go from top to bottom, and the buffer is empty when something has failed.
class RenderProducer {
public:
    enum class ColorMode {
        Standard,  ///< `PixelFormat::Bgra8`, for any display
        Linear,    ///< `HalfPixel`: the light as it is, without the caption
        HighRange, ///< four 16-bit numbers on the PQ curve, see `EncodePq`
    };

    explicit RenderProducer(Gx::RenderResources& resources) : resources_(resources) {}

    /// What the saved view shows, with the caption of the project if it asks for that.
    Core::Imaging::PixelBuffer Render(const Application::Configuration& configuration,
                                      const Model::Base::SimulatorView& view, uint32_t width, uint32_t height,
                                      ColorMode mode);
    /// The size and the quality are those of the view.
    Core::Imaging::PixelBuffer Render(Model::Base::Project& project, Gx::ViewState& state,
                                      const Gx::CameraViewParameters& camera,
                                      const Gx::ViewportRenderer::DrawOverlay& drawOverlay = {});

    /// Makes linear light as bright for other programs as the camera's standard picture of it is: white is 1
    /// then. Gives the luminance that was white, in cd/m².
    static float ScaleToWhite(Core::Imaging::PixelBuffer& light, const Model::Base::Camera& camera);

private:
    Gx::RenderResources& resources_;
};

} // namespace UI::Support
