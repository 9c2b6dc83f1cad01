#include "UI/Support/View/RenderProducer.h"

#include "UI/Windows/SimulatorViewFixture.h"

namespace {

using UI::Support::RenderProducer;

TEST_F(GxSimulatorView, StillsHaveTheCaptionThatTheSavedViewAsksFor) {
    SimulatorView& saved = GetSavedView();
    saved.type.Set(SimulatorView::Types::Live, false);
    const auto render = [&] {
        const Core::Imaging::PixelBuffer pixels =
            RenderProducer(*resources)
                .Render(configuration, saved, 320, 180, RenderProducer::ColorMode::Standard);
        const std::span<const uint8_t> bytes = pixels.GetBytes();
        return std::vector(bytes.begin(), bytes.end());
    };
    const std::vector<uint8_t> bare = render();
    project->projectName.Set(U"Sample", false);
    EXPECT_TRUE(render() != bare);
    saved.projectInformation.Set(false, false);
    EXPECT_TRUE(render() == bare);
}

} // namespace
