/*
 * Checks whole lit frames as they reach an eight-bit target: soft shadows, even floors, the
 * performance display, and sharp edges when the light is computed in few lines. Draw goes the
 * usual way through the ViewportRenderer, while DrawInFewLines drives a LitFrame itself with a
 * fixed small size. Both set up the shared view, whose matrices some tests use afterwards to find
 * points in the picture. Options changed in the view stay for the next picture, so the order of
 * draws matters.
 */
#include "UI/Gx/Frame/LitFrame.h"

#include "DefaultConfiguration.h"
#include "DemoProject/Builder.h"
#include "Model/Wizards/FlatScreen.h"
#include "Model/Wizards/Panel.h"
#include "UI/Gx/Frame/ViewportRenderer.h"
#include "UI/Gx/ProductFixture.h"
#include "UI/Gx/Scene/ProjectRenderer.h"
#include "UI/Gx/View/CameraViewParameters.h"
#include "UI/Gx/View/ViewState.h"

using namespace UI::Gx;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

/// A box on a floor, seen from above, in light from everywhere.
class GxLitFrame : public ProductFixture {
protected:
    static constexpr int32_t Width = 1280;
    static constexpr int32_t Height = 720;

    GxLitFrame() {
        // The top of the floor is at y = 0, and the box stands on it from 0 to 1, reaching 0.5
        // from the origin to each side.
        builder_.AddBox({0, -0.5f, 0}, {40, 1, 40});
        builder_.AddBox({0, 0.5f, 0}, {1, 1, 1});
        view.style = RenderStyle::Live;
        view.live = true;
        view.options = {.quality = 4, .adaptive = false};
    }

    std::vector<uint32_t> Draw() {
        const Ref<TextureHandle> target = MakeTarget(TextureFormat::Bgra8Srgb, Width, Height);
        viewport_->Render(target, view, camera);
        return Read<uint32_t>(target);
    }

    /// As the governor has it when it stands at its least.
    std::vector<uint32_t> DrawInFewLines() {
        const Ref<TextureHandle> target = MakeTarget(TextureFormat::Bgra8Srgb, Width, Height);
        ProjectRenderer& objects = ProjectRenderer::Get(*builder_.project, *resources);
        RenderTargets targets(*renderer);
        LitFrame frame(*resources, objects, targets);
        // This stays set after the call. A Draw that is to show the fixture's quality of 4 has to
        // come before it.
        view.options = {.quality = 2, .adaptive = true};
        // Comes before the frame targets are made, which are given the view.
        view.SetUpView(camera);
        view.mainLit = true;
        CommandBuffer* buffer = &renderer->AcquireCommandBuffer();
        objects.Prepare(buffer, {.hasLight = true, .leavesShadowMaps = true});
        targets.EnsureFixedTargets(*buffer);
        targets.EnsureFrameTargets(*buffer, view, false);
        // Only 240 of 720 lines are used, a third of the height. Render returns the command buffer
        // that has to be committed, which needn't be the one passed in.
        frame.Render(*buffer, target, view, camera, {432, 240}, 0, {}).Commit();
        return Read<uint32_t>(target);
    }

    static int GetGreen(const std::vector<uint32_t>& picture, int32_t x, int32_t y) {
        // Texels are stored as blue, green, red, alpha, so green is bits 8 to 15: 0xFF804020 gives
        // 0x40, which is 64. With y = 0, x may be an index into the whole picture, which
        // SilhouettesAreFinerThanTheLight uses.
        return static_cast<int>(picture[static_cast<size_t>(y * Width + x)] >> 8 & 255);
    }

    const DefaultConfiguration configuration;
    ViewState view{configuration, {0, 0, Width, Height}};
    CameraViewParameters camera{.eye = {0, 3, 6},
                                .target = {},
                                .up = {0, 1, 0},
                                .ambientStrength = 100,
                                .ambientColor = {0.97751f, 1.00279f, 1.07905f},
                                .bloom = 0};

    // Declared before the viewport, which needs its project when it is made and has to be
    // destroyed first.
    Builder builder_;

private:
    const std::unique_ptr<ViewportRenderer> viewport_ =
        std::make_unique<ViewportRenderer>(*builder_.project, *resources);
};

} // namespace

TEST_F(GxLitFrame, BoxesSitOnTheFloor) {
    const std::vector<uint32_t> picture = Draw();
    const auto lookAt = [&](const Vector3f& point) {
        // Uses the matrices the last Draw left in the view, so a picture has to be drawn first.
        const Vector3f place = view.WorldToScreen(view.view * view.projection, point).value();
        return GetGreen(picture, static_cast<int32_t>(place.x), static_cast<int32_t>(place.y));
    };
    const int floor = lookAt({2, 0, 0});
    EXPECT_GT(floor, 60);
    // This point is 0.05 before the front of the box, while the others below are out in the open.
    // It has to be at least 9 steps darker than the floor.
    EXPECT_LT(lookAt({0, 0, 0.55f}), floor - 8) << "a soft shadow where the box stands";
    for (const Vector3f& open : {Vector3f{-2, 0, 0.55f}, {3, 0, -3}, {0, 0, 2}, {-1, 0, 3}})
        EXPECT_NEAR(lookAt(open), floor, 2) << "the floor itself is clean, at " << open.x << ", " << open.z;
    // Column 200 of row 700 is floor as well. Red and blue have to match its green, although the
    // ambient colour is slightly blue.
    const uint32_t grey = picture[700 * Width + 200];
    EXPECT_NEAR(grey >> 16 & 255, floor, 2);
    EXPECT_NEAR(grey & 255, floor, 2);
    // The same view twice gives the same bits, so nothing left from one frame may show in the
    // next.
    EXPECT_EQ(Draw(), picture);

    // In a lower resolution everything stands where it was.
    view.options = {.quality = 2, .adaptive = true};
    const std::vector<uint32_t> small = Draw();
    // The renderer writes the scale it chose into the view. Below 0.3, fewer than 216 of 720 lines
    // are left.
    EXPECT_LT(view.resolutionScale, 0.3f);
    for (const auto& [x, y] :
         {std::pair{0, 0}, {Width - 1, 0}, {0, Height - 1}, {Width - 1, Height - 1}, {640, 360}})
        EXPECT_NEAR(GetGreen(small, x, y), GetGreen(picture, x, y), 4) << x << ", " << y;
}

TEST_F(GxLitFrame, SaysHowWellItRuns) {
    const auto countLetters = [](const std::vector<uint32_t>& picture) {
        int count = 0;
        // Goes through 20 rows of 300 texels from the upper right corner leftwards: i = 0 is the
        // last texel of row 0, and i = 301 the one beside the last in row 1. Without the display
        // none of them exceeds 200, so each one counted later belongs to it.
        for (int32_t i = 0; i < 20 * 300; ++i)
            count += GetGreen(picture, Width - 1 - i % 300, i / 300) > 200;
        return count;
    };
    EXPECT_EQ(countLetters(Draw()), 0);
    view.showPerformance = true;
    EXPECT_GT(countLetters(Draw()), 100);
}

TEST_F(GxLitFrame, SilhouettesAreFinerThanTheLight) {
    camera.eye = {1, 0.9f, 4};
    camera.target = {0, 0.9f, 0};
    // A tilted camera makes the edges of the box cross lines and columns, where coarse steps show.
    camera.up = {0.2f, 1, 0};
    camera.exposure = -0.415f;
    // Has to come first, as DrawInFewLines lowers the quality in the shared view.
    const std::vector<uint32_t> whole = Draw();
    const std::vector<uint32_t> picture = DrawInFewLines();
    int wrong = 0;
    for (int32_t i = 0; i < Width * Height; ++i)
        wrong += std::abs(GetGreen(picture, i, 0) - GetGreen(whole, i, 0)) > 24;
    EXPECT_LT(wrong, 2000); // over 2490 with silhouettes in as few lines
}

/// What lies beyond the part of the targets that is used darkens none of them.
TEST_F(GxLitFrame, PicturesOfFewLinesAreWholeAtTheirEdges) {
    // The light comes from everywhere, so the floor is even, and a texel at the border has to
    // match one 20 further in on both axes.
    const std::vector<uint32_t> picture = DrawInFewLines();
    for (const auto& [x, y] : {std::pair{Width - 1, 500}, {300, Height - 1}, {Width - 1, Height - 1}})
        EXPECT_NEAR(GetGreen(picture, x, y), GetGreen(picture, x - 20, y - 20), 1) << x << ", " << y;
}

/// The frame lies in one plane with the face, and its sides are narrower than the lines of the light.
TEST_F(GxLitFrame, EdgesOfScreensAreStraight) {
    const auto white = Core::Imaging::Image::Create(
        Core::Types::Uuid::Create(), 4, 4, Core::Imaging::Alpha::Opaque, Core::Imaging::PixelFormat::Bgra8);
    std::ranges::fill(white->GetPixels(), 0xFFFFFFFF);
    const auto place = [&](Model::Wizards::Wizard& wizard, Model::Wizards::WizardPart& face, float x) {
        auto material = std::make_unique<Model::Base::Material>(builder_.project.get());
        material->image.Store(Model::Base::ImageStoredImageData::Create(white->GetImageData(), nullptr));
        material->luminance.Store(2000);
        face.material.material.Set(std::move(material), false);
        wizard.SetTransformation(Matrix4f::CreateTranslation(x, 3, 0), false);
    };
    auto& panel = builder_.AddObject<Model::Wizards::Panel>();
    panel.width.Set(1, false);
    panel.height.Set(3, false);
    place(panel, *panel.screenPart.Get(), -2);
    auto& screen = builder_.AddObject<Model::Wizards::FlatScreen>();
    screen.displaySize.Set(4, false);
    place(screen, *screen.screen.Get(), 2.5f);
    camera.eye = {0, 3, 9};
    camera.target = {0, 3, 0};
    // The slight tilt shifts an upright edge by about 2.6 columns over the 130 rows examined.
    // Edges in coarse steps would leave the straight line then.
    camera.up = {0.02f, 1, 0};
    camera.exposure = -0.415f;
    const std::vector<uint32_t> picture = DrawInFewLines();

    // Each edge alone, from its dark side to the middle of the face
    constexpr int32_t First = 290;
    constexpr int32_t Last = 420;
    // Columns 300 to 640 hold the sides of the panel, 640 to 1170 those of the screen. Where the
    // dark side is on the right, the first number is the greater one.
    for (const auto& [from, to] : {std::pair{300, 447}, {640, 447}, {640, 850}, {1170, 850}}) {
        std::vector<float> widths;
        for (int32_t y = First; y <= Last; ++y) {
            // Adding up brightness measures the face to fractions of a texel: 60 white texels and
            // one half covered make about 60.5.
            float width = 0;
            for (int32_t x = std::min(from, to); x < std::max(from, to); ++x)
                width += static_cast<float>(GetGreen(picture, x, y)) / 255;
            widths.push_back(width);
        }
        float farthest = 0;
        // Compares each row with the straight line from the first width to the last. Row 65 of 130
        // should lie halfway between them, and 0.3 texels are the most it may stray.
        for (size_t i = 0; i < widths.size(); ++i)
            farthest =
                std::max(farthest, std::abs(widths[i] - std::lerp(widths.front(), widths.back(),
                                                                  static_cast<float>(i) / (Last - First))));
        // Proves that a bright face is there at all, since a dark picture would be perfectly
        // straight.
        EXPECT_GT(widths.front(), 40) << from;
        EXPECT_LT(farthest, 0.3f) << from;
    }
}
