/*
 * Sets up the frame targets and the post-processing that turn a picture of light into a finished
 * page. The caller fills the main target between the constructor and Develop.
 */
#include "Gallery/Darkroom.h"

#include "Application/Options/Configuration.h"
#include "Application/Options/Translator.h"

namespace Gallery {
namespace {

/// Of a user who never changed an option.
const Application::Configuration& GetConfiguration() {
    // Declared before the configuration that is built from it, so it is also destroyed after it.
    static const auto translator = Application::Translator::Create();
    static const Application::Configuration configuration(*translator, nullptr);
    return configuration;
}

} // namespace

// The page is kept by reference and must outlive the darkroom.
Darkroom::Darkroom(const DrawnPage& page)
    : view(GetConfiguration(), {0, 0, page.size.width, page.size.height}), page_(page),
      targets_(page.resources.GetRenderer()), postProcessing_(page.resources, targets_) {
    view.options.quality = UI::Gx::RenderOptions::StillQuality;
    targets_.EnsureFixedTargets(page.commands);
    targets_.EnsureFrameTargets(page.commands, view, false);
}

UI::Gx::Ref<UI::Gx::TextureHandle> Darkroom::MakePicture(uint32_t width, uint32_t height,
                                                         const std::vector<Texel>& texels) const {
    // The texels go row by row, and there must be width * height of them.
    return page_.resources.GetRenderer().CreateTexture(
        {.format = UI::Gx::TextureFormat::Rgba32F, .width = width, .height = height},
        {reinterpret_cast<const uint8_t*>(texels.data()), texels.size() * sizeof(Texel)});
}

void Darkroom::Develop() {
    postProcessing_.Render(page_.commands, view, camera, targets_.GetFrameSize(), 0, page_.target);
}

} // namespace Gallery
