/*
 * Checks how the render scale follows the cost of frames, and the counting and timing of frames.
 * The governor is fed made-up frames through Update and asked for its scale, so those tests need
 * no device; it remembers earlier frames, and each case therefore starts with a new one. Only the
 * last test draws, to get real timestamps from the renderer.
 */
#include "UI/Gx/Frame/QualityGovernor.h"

#include "UI/Gx/Frame/FrameRate.h"
#include "UI/Gx/Frame/FrameTiming.h"
#include "UI/Gx/ProductFixture.h"

#include <cmath>

using namespace UI::Gx;

// The cases start from a scale of 0.25. A fast frame after the first eight adds 0.005, the next
// two change nothing, and the fourth adds 0.005 again, which gives 0.26.
TEST(QualityGovernor, FollowsTheTimesOfFrames) {
    const struct {
        const char* name;
        int quality;
        double time; ///< of all frames
        int frames;  ///< after the first eight, in which nothing changes
        float scale;
        float nativeScale = 1;
        double share = 1;
    } cases[] = {
        {"fast", 2, 0.020, 1, 0.255f},
        {"then a pause of two frames", 2, 0.020, 3, 0.255f},
        {"and on", 2, 0.020, 4, 0.26f},
        {"a little time left", 2, 0.025, 1, 0.251f},
        {"it suits", 2, 0.030, 100, 0.25f},
        {"slow", 2, 0.040, 1, 0.245f},
        {"very slow", 2, 0.060, 1, 0.24f},
        {"very slow, detailed", 4, 0.060, 1, 0.2433333f},
        {"never above the view's own size", 2, 0.001, 1000, 0.3f, 0.3f},
        {"never below 0", 2, 0.060, 1000, 0},
        {"half of the pixels have half of the time", 2, 0.020, 1, 0.245f, 1, 0.5},
    };
    for (const auto& [name, quality, time, frames, scale, nativeScale, share] : cases) {
        QualityGovernor governor;
        for (int i = 0; i < 8 + frames; ++i)
            governor.Update(
                {.quality = quality, .width = 640, .time = time, .nativeScale = nativeScale, .share = share});
        // The case with the cap of 0.3 may stand about one step of 0.005 beside it; the others
        // must match closely.
        EXPECT_NEAR(governor.GetScale(), scale, scale == 0.3f ? 0.0051 : 1e-5) << name;
    }
    QualityGovernor governor;
    // This is the governor's very first frame, so the drop doesn't wait for the eight quiet ones.
    governor.Update({.quality = 2, .width = 640, .time = 0.2});
    EXPECT_EQ(governor.GetScale(), 0.05f) << "far too long: at once";
    governor.Update({.quality = 4, .width = 640, .time = 0.2});
    EXPECT_LE(governor.GetScale(), 0.05f) << "but never up to that";
}

TEST(QualityGovernor, MakesRoomWhenTheSceneBecomesExpensive) {
    const struct {
        int quality;
        uint32_t load; ///< after many frames with one of 1000
        float scale;
        bool hasJumped = true;
    } cases[] = {
        {2, 6000, 0.25f, false}, {2, 8000, 0.249f}, {2, 14000, 0.1f}, {0, 16000, 0.125f}, {4, 31000, 0.3f}};
    for (const auto& [quality, load, scale, hasJumped] : cases) {
        QualityGovernor governor;
        QualityGovernor::Frame frame{.quality = quality, .width = 1000, .lightingLoad = 1000, .time = 0.03};
        if (quality == 4)
            frame.time = 0.045;
        for (int i = 0; i < 64; ++i)
            EXPECT_FALSE(governor.Update(frame));
        // Only the load changes and the time stays as it was, so a jump comes from the load alone,
        // before any slow frame has been measured.
        frame.lightingLoad = load;
        EXPECT_EQ(governor.Update(frame), hasJumped) << load;
        EXPECT_NEAR(governor.GetScale(), scale, 1e-6) << load;
    }
}

TEST(FrameRate, CountsTheLastFourSlots) {
    FrameRate rate;
    // Times are in milliseconds: a frame every 25 makes 1000 / 25 = 40 a second.
    for (uint32_t time = 600'000; time < 601'500; time += 25)
        rate.CountFrame(time, time);
    EXPECT_EQ(rate.GetFramesPerSecond(), 40);
    EXPECT_FLOAT_EQ(rate.GetMovementTime(), 0.025f);
    rate.CountFrame(603'300, 601'500);
    EXPECT_EQ(rate.GetFramesPerSecond(), 0) << "after a long pause";
}

class GxFrameTiming : public ProductFixture {};

TEST_F(GxFrameTiming, ForgetsFramesBesideDialogs) {
    ASSERT_TRUE(renderer);
    FrameTiming timing(*renderer);
    // Draws an empty pass between two timestamps, for the timing to measure.
    const auto draw = [&](uint32_t modalEnds) {
        ASSERT_TRUE(timing.Begin());
        CommandBuffer& buffer = renderer->AcquireCommandBuffer();
        buffer.Add(InsertTimestampCommand{1});
        RenderPassDescriptor pass;
        // The braces end the encoder before the second timestamp is added.
        pass.colors[0].texture = MakeTarget(TextureFormat::Rgba8, 512, 512);
        { RenderCommandEncoder encoder(buffer, pass); }
        buffer.Add(InsertTimestampCommand{6});
        buffer.Commit();
        timing.End(modalEnds);
    };
    for (int i = 0; i < 10; ++i)
        draw(1);
    // Ten frames with the same count don't yield a time yet; the three after them do.
    EXPECT_EQ(timing.GetLongestTime(), 0);
    for (int i = 0; i < 3; ++i)
        draw(1);
    EXPECT_GT(timing.GetLongestTime(), 0);
}
