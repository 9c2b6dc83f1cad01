/*
 * Checks which size the frame gets for a view, and when render targets are kept or replaced. The
 * first test calls ComputeFrameSize alone and needs no device. The second one calls the Ensure
 * methods repeatedly on one RenderTargets object while view settings change, and compares handles
 * from before and after.
 */
#include "UI/Gx/Frame/RenderTargets.h"

#include "DefaultConfiguration.h"
#include "UI/Gx/ProductFixture.h"
#include "UI/Gx/View/ViewState.h"

using namespace UI::Gx;

using GxRenderTargets = ProductFixture;

TEST(GxFrameSize, FollowsViewAndQuality) {
    const DefaultConfiguration configuration;
    const struct {
        int32_t width, height;
        RenderOptions options;
        RenderTargets::Size frame;
    } cases[] = {
        {1280, 720, {.quality = 0}, {1280, 720}},
        {1280, 720, {.quality = 1}, {1280, 720}},
        {1280, 720, {.quality = 2}, {1280, 720}},
        {1280, 720, {.quality = 3}, {1712, 960}},
        {1280, 720, {.quality = 4}, {1712, 960}},
        {1920, 1080, {.quality = 3}, {2400, 1352}},
        {3840, 2160, {.quality = 4}, {3840, 2160}},
        {3840, 2160, {.quality = 0}, {3840, 2160}},
        {7680, 4320, {.quality = 2}, {3840, 2160}},
        {200, 100, {.quality = 0}, {960, 480}},
        {600, 20, {.quality = 2}, {4096, 136}},
        {1920, 1080, {.quality = 2, .adaptive = false, .resolutionLimit = 540}, {960, 544}},
        {1920, 1080, {.quality = 2, .adaptive = true, .resolutionLimit = 540}, {1920, 1080}},
        {16000, 1, {.quality = 2}, {4096, 8}},
        {0, 0, {.quality = 2}, {720, 720}},
    };
    for (const auto& [width, height, options, frame] : cases) {
        ViewState view(configuration, {0, 0, width, height});
        view.options = options;
        const RenderTargets::Size size = RenderTargets::ComputeFrameSize(view);
        EXPECT_EQ(std::pair(size.width, size.height), std::pair(frame.width, frame.height))
            << width << " x " << height << " with quality " << options.quality;
    }
}

TEST_F(GxRenderTargets, AreMadeAnewWhenTheViewNeedsOthers) {
    const DefaultConfiguration configuration;
    ViewState view(configuration, {0, 0, 320, 180});
    RenderTargets targets(*renderer);
    // Panes are announced before the transparency targets are requested. The flag stays set in the
    // view for later calls.
    const auto prepare = [&](bool hasReflectionPlanes) {
        CommandBuffer& buffer = renderer->AcquireCommandBuffer();
        targets.EnsureFrameTargets(buffer, view, hasReflectionPlanes);
        view.hasPanes = true;
        targets.EnsureTransparencyTargets(buffer, view, false);
        buffer.Commit();
    };
    const auto getFormat = [&targets](Target target) { return targets[target]->GetDescriptor().format; };

    prepare(false);
    // Kept for comparison: an equal handle later means that the target was reused, another one
    // that it was made anew.
    const Ref<TextureHandle> ids = targets[Target::Ids];
    const Ref<TextureHandle> picture = targets[Target::FxaaInput];
    // Ids has the size of the view. The frame itself is enlarged to 1280 x 720, which is why its
    // half targets are 640 wide and 360 high.
    EXPECT_EQ(ids->GetDescriptor().width, 320U);
    EXPECT_EQ(targets[Target::HalfColor]->GetDescriptor().width, 640U);
    EXPECT_EQ(targets[Target::Glare]->GetDescriptor().width, 480 + 2 * RenderTargets::GlareMargin);
    EXPECT_EQ(targets[Target::HalfTransparentDepth]->GetDescriptor().height, 360U);
    EXPECT_FALSE(targets[Target::TransparentDepth]);
    EXPECT_FALSE(targets[Target::Reflections]);
    EXPECT_EQ(getFormat(Target::Main), TextureFormat::Rgba16F);
    prepare(false);
    EXPECT_EQ(targets[Target::FxaaInput], picture);

    // A reflection plane adds its own target and must leave the others alone.
    prepare(true);
    EXPECT_EQ(targets[Target::Ids], ids);
    EXPECT_TRUE(targets[Target::Reflections]);

    // HDR and the higher quality need other targets, so even Ids is replaced.
    view.hdr = true;
    view.options.quality = 5;
    prepare(false);
    EXPECT_NE(targets[Target::Ids], ids);
    EXPECT_EQ(getFormat(Target::MsaaColor), TextureFormat::Rgba16F);
    EXPECT_EQ(getFormat(Target::FxaaOutput), TextureFormat::Rgba16F);
    EXPECT_EQ(getFormat(Target::Main), TextureFormat::Rgba16F);
}
