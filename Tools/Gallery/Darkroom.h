#pragma once

#include "Gallery/DrawnPage.h"
#include "UI/Gx/Frame/PostProcessing.h"
#include "UI/Gx/View/CameraViewParameters.h"
#include "UI/Gx/View/ViewState.h"

#include <array>
#include <vector>

namespace Gallery {

/// Develops made-up light into a page, as views do it with theirs.
class Darkroom {
public:
    using Texel = std::array<float, 4>;

    explicit Darkroom(const DrawnPage& page);

    /// The targets of a frame that is as large as the page. They are cleared.
    const UI::Gx::RenderTargets& GetTargets() const { return targets_; }
    UI::Gx::Ref<UI::Gx::TextureHandle> MakePicture(uint32_t width, uint32_t height,
                                                   const std::vector<Texel>& texels) const;
    /// From `Target::Main` to the page.
    void Develop();

    UI::Gx::ViewState view;
    UI::Gx::CameraViewParameters camera;

private:
    const DrawnPage& page_;
    UI::Gx::RenderTargets targets_;
    UI::Gx::PostProcessing postProcessing_;
};

} // namespace Gallery
