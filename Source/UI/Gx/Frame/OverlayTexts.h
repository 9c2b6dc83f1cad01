#pragma once

#include "UI/Gx/Frame/RenderTargets.h"
#include "UI/Gx/View/PrimitiveRenderer.h"
#include "UI/Support/Primitives/PrimitiveBuffer.h"

namespace UI::Gx {

class RenderResources;
struct ViewState;

/// The lines in the upper right corner of a lit view: how well it runs, and what it can't show.
class OverlayTexts {
public:
    /// What views with light can't do. The first one that applies is shown.
    enum class Warning {
        None,
        TooManySmokeObjects,
        TooManyHDRIs,
        TooManyReflectionPlanes,
        TooManyLiveFilters
    };

    struct Facts {
        RenderTargets::Size size; ///< in which the view was drawn
        uint32_t framesPerSecond = 0;
        float scale = 1; ///< of the governor,
        float nativeScale = 1;
        Warning warning = Warning::None;
    };

    explicit OverlayTexts(RenderResources& resources)
        : resources_(resources), renderer_(resources, PrimitiveRenderer::DepthRange::Symmetric) {}

    /// As far as the view wants them, over its finished picture.
    void Draw(CommandBuffer& buffer, const Ref<TextureHandle>& target, const ViewState& view,
              const Facts& facts);

private:
    void Add(const ViewState& view, Core::Types::Color color, const Core::Types::String& text, float top);

    RenderResources& resources_;
    Support::PrimitiveBuffer buffer_{false};
    PrimitiveRenderer renderer_;
};

} // namespace UI::Gx
