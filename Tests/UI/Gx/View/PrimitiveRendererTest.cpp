/*
 * Draws small sets of rectangles and lines into a 32 by 32 target and compares the pixels read
 * back with exact positions and colours. Tests fill one of two buffers, for thin or wide lines,
 * with states derived from a common one whose projection counts in pixels. Drawing empties the
 * buffer, so a test can fill and draw it several times. Others render pick ids or marks instead of
 * colours, and the last checks the projection to window coordinates without drawing.
 */
#include "UI/Gx/View/PrimitiveRenderer.h"

#include "UI/Gx/Device/PixelProjection.h"
#include "UI/Gx/Device/RenderResources.h"
#include "UI/Gx/ProductFixture.h"

using namespace UI::Gx;
using Core::Types::Color;
using Core::Types::Composite::Vector3f;
using UI::Support::DrawingState;
using UI::Support::PrimitiveBlending;
using UI::Support::PrimitiveBuffer;
using UI::Support::PrimitiveDepth;

namespace {

constexpr uint32_t Side = 32;
constexpr uint32_t Red = 0xFFFF0000;
constexpr uint32_t Green = 0xFF00FF00;
constexpr uint32_t Blue = 0xFF0000FF;

class GxPrimitives : public ProductFixture {
protected:
    GxPrimitives() { state.projection = UI::Gx::CreatePixelProjection(Side, Side); }

    // Works on a copy, so the common state keeps its projection and defaults for the next call.
    DrawingState With(Color color, uint32_t layer = 0) const {
        DrawingState result = state;
        result.color = color;
        result.layer = layer;
        return result;
    }
    /// The pixels after drawing, row by row.
    std::vector<uint32_t> Draw(PrimitiveBuffer& buffer, int32_t outputMode = 0) {
        Run(target, [&](RenderCommandEncoder& encoder) { primitives->Draw(encoder, buffer, outputMode); });
        return Read<uint32_t>(target);
    }

    const std::unique_ptr<PrimitiveRenderer> primitives =
        std::make_unique<PrimitiveRenderer>(*resources, PrimitiveRenderer::DepthRange::Positive);
    const Ref<TextureHandle> target = MakeTarget(TextureFormat::Bgra8Srgb, Side, Side);
    DrawingState state;
    PrimitiveBuffer thin{false};
    PrimitiveBuffer wide{true};
};

/// The pixels of this colour in each row.
std::vector<int> CountInRows(const std::vector<uint32_t>& pixels, uint32_t color) {
    std::vector<int> counts;
    for (uint32_t y = 0; y < Side; ++y)
        counts.push_back(
            static_cast<int>(std::count(pixels.begin() + y * Side, pixels.begin() + (y + 1) * Side, color)));
    return counts;
}

} // namespace

TEST_F(GxPrimitives, LieInLayers) {
    thin.AddRectangle(With(Red, 2), 4, 4, 8, 8);
    // Half a pixel down is the middle of row 6, so the line fills just that row.
    thin.AddLine(With(Green, 1), {0, 6.5F, 0}, {Side, 6.5F, 0});
    thin.AddRectangle(With(Blue, 1), 0, 0, 10, 10);
    const auto pixels = Draw(thin);
    EXPECT_EQ(pixels[5 * Side + 5], Red) << "the higher layer, though it was added first";
    // Row 2, column 2 lies outside the red rectangle, which starts at 4.
    EXPECT_EQ(pixels[2 * Side + 2], Blue);
    EXPECT_EQ(pixels[6 * Side + 2], Green) << "lines lie over the triangles of their layer";
    // The line crosses here too, but its layer is below that of the red one.
    EXPECT_EQ(pixels[6 * Side + 6], Red);
    EXPECT_EQ(pixels[20 * Side + 20], 0);
    // Layer 2 was in use before, so drawing has reset this as well.
    EXPECT_EQ(thin.GetHighestLayer(), 0);
    EXPECT_EQ(Draw(thin), std::vector<uint32_t>(Side * Side)) << "the buffer is empty now";
}

TEST_F(GxPrimitives, StayInTheOrderOfAdding) {
    // Equal colours in many batches, which only the scissor tells apart; the last one is a picture over them.
    const auto picture = Core::Imaging::Image::Create(
        Core::Types::Uuid::Create(), 1, 1, Core::Imaging::Alpha::Opaque, Core::Imaging::PixelFormat::Bgra8);
    picture->GetPixels()[0] = Blue;
    for (int i = 0; i < 40; ++i) {
        DrawingState plate = With(0xFFFFFFFF);
        // The width switches between 8 and 9, so neighbours can't be joined into one batch. The
        // rectangle is only 8 wide, so no pixel changes by it.
        plate.scissor = {0, 0, 8 + i % 2, 8};
        thin.AddRectangle(plate, 0, 0, 8, 8);
    }
    DrawingState top = With(0xFFFFFFFF);
    top.texture = picture.Get();
    thin.AddRectangle(top, 0, 0, 8, 8);
    // All of them share a layer, so only the order of adding puts the picture on top. If sorting
    // the batches lost that order, white would show here.
    EXPECT_EQ(Draw(thin)[0], Blue);
}

TEST_F(GxPrimitives, LeaveTheirIds) {
    const auto ids = MakeTarget(TextureFormat::R32UI, Side, Side);
    DrawingState first = state;
    // More than 16 bits can hold, so an id that was cut short on its way would show up as 4464.
    first.pickId = 70000;
    thin.AddRectangle(first, 4, 6, 8, 2);
    DrawingState second = state;
    second.pickId = 3;
    thin.AddLine(second, {0, 20.5F, 0}, {Side, 20.5F, 0});
    // Passing these makes the renderer write ids in place of colours.
    const PickParameters pick;
    Run(ids, [&](RenderCommandEncoder& encoder) { primitives->Draw(encoder, thin, 0, &pick); });
    std::vector<uint32_t> expected(Side * Side);
    // The rectangle covers columns 4 to 11 of rows 6 and 7, and the line all of row 20.
    for (uint32_t y : {6, 7})
        std::fill_n(expected.begin() + y * Side + 4, 8, 70000);
    std::fill_n(expected.begin() + 20 * Side, Side, 3);
    EXPECT_EQ(Read<uint32_t>(ids), expected);
}

TEST_F(GxPrimitives, TellWhetherTheyLieInARectangle) {
    // Two squares of 512 by 512 above each other, with one byte for each id in both. The upper one
    // tells that an object has pixels inside the rectangle, the lower one that it has some
    // outside.
    const auto marks =
        renderer->CreateTexture({.flags = TextureFlags::ShaderReadable | TextureFlags::UnorderedAccess,
                                 .format = TextureFormat::R8UI,
                                 .width = 512,
                                 .height = 1024},
                                {});
    // Wholly inside, partly, outside.
    uint32_t id = 512;
    for (const float x : {12.0F, 18.0F, 26.0F}) {
        DrawingState object = state;
        object.pickId = ++id;
        thin.AddRectangle(object, x, 12, 4, 4);
    }
    RenderPassDescriptor pass;
    pass.colors[0].texture = MakeTarget(TextureFormat::R32UI, Side, Side);
    pass.unorderedAccess[0].texture = marks;
    CommandBuffer& buffer = renderer->AcquireCommandBuffer();
    {
        RenderCommandEncoder encoder(buffer, pass);
        // Two corners, not a corner and a size: the objects span 12 to 16, 18 to 22 and 26 to 30
        // in x, and the last has to be outside.
        const float rectangle[] = {10, 10, 20, 20};
        encoder.fragmentGlobalParameters = encoder.AddParameters(rectangle, sizeof(rectangle));
        const PickParameters pick{.grid = true, .gridWidth = 512};
        primitives->Draw(encoder, thin, 0, &pick);
    }
    buffer.Commit();
    const auto bytes = Read<uint8_t>(marks);
    std::vector<std::pair<int, int>> answers;
    for (id = 513; id <= 515; ++id)
        answers.emplace_back(bytes[id], bytes[id + 512 * 512]);
    EXPECT_EQ(answers, (std::vector<std::pair<int, int>>{{1, 0}, {1, 1}, {0, 1}}));
    // One mark for the first, two for the second and one for the third; any more would belong to
    // an id that wasn't drawn.
    EXPECT_EQ(std::ranges::count(bytes, 1), 4);
}

TEST_F(GxPrimitives, DrawWideLines) {
    DrawingState line = With(Red);
    line.lineWidth = 4;
    // The strip ends where it began, so the last corner has to be filled like the others.
    const Vector3f corners[] = {{8, 8, 0}, {24, 8, 0}, {24, 24, 0}, {8, 24, 0}, {8, 8, 0}};
    wide.AddLineStrip(line, corners);
    std::vector<int> expected(Side);
    // A width of 4 reaches 2 to each side, so the square spans 6 to 25. Rows that cross only the
    // two uprights have 2 * 4 = 8 red pixels.
    std::fill_n(expected.begin() + 6, 20, 8); // both sides
    for (int y : {6, 7, 8, 9, 22, 23, 24, 25})
        expected[static_cast<size_t>(y)] = 20; // closed corners
    EXPECT_EQ(CountInRows(Draw(wide), Red), expected);

    line.lineWidth = 0.1F;
    wide.AddLine(line, {0, 10.5F, 0}, {Side, 10.5F, 0});
    expected.assign(Side, 0);
    expected[10] = Side;
    EXPECT_EQ(CountInRows(Draw(wide), Red), expected) << "no line is thinner than a pixel";
}

/// Without a cut, the end behind the eye would appear on the other side of the picture.
TEST_F(GxPrimitives, CutWideLinesAtTheEye) {
    DrawingState line = With(Red);
    // Looks along -z from the origin, one unit up and down at a distance of one; near plane at 0.1.
    line.projection = {{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, -1, -1, 0, 0, -0.1F, 0}};
    line.lineWidth = 2;
    // The far end has a depth of 4 and lands a quarter of the half height below the middle, in row
    // 16 + 4 = 20. The other end is behind the eye, where dividing by -4 would put it above the
    // middle instead.
    wide.AddLine(line, {0, -1, -4}, {0, -1, 4});
    const auto rows = CountInRows(Draw(wide), Red);
    for (uint32_t y = 0; y < Side; ++y)
        EXPECT_EQ(rows[y], y >= Side / 2 + Side / 8 - 1 ? 2 : 0) << y; // the far end, and half the width
}

TEST_F(GxPrimitives, BlendAndConvert) {
    DrawingState glass = With(0x80FFFFFF);
    glass.blending = PrimitiveBlending::Alpha;
    thin.AddRectangle(glass, 0, 0, 8, 8);
    glass.blending = PrimitiveBlending::Additive;
    thin.AddRectangle(glass, 4, 0, 8, 8);
    thin.AddRectangle(glass, 4, 0, 8, 8);
    const auto pixels = Draw(thin);
    // 0x80 is about 0.502 of the light, which sRGB stores as 188. Blending the stored values would
    // give 128.
    EXPECT_NEAR(pixels[0] & 0xFF, 188, 1) << "half of the light";
    // One blended and two additive layers add up to about 1.5, which is cut at full.
    EXPECT_EQ(pixels[5] & 0xFF, 255);

    const auto light = MakeTarget(TextureFormat::Rgba32F, 1, 1);
    const auto convert = [&](int32_t outputMode) {
        // Filled anew for each call, as drawing empties the buffer. The rectangle spans the whole
        // projection, so it covers the single pixel of the target too.
        thin.AddRectangle(With(Red), 0, 0, Side, Side);
        Run(light, [&](RenderCommandEncoder& encoder) { primitives->Draw(encoder, thin, outputMode); });
        return Read<std::array<float, 4>>(light)[0];
    };
    EXPECT_EQ(convert(1), (std::array<float, 4>{1, 0, 0, 1}));
    // Values above 1 survive only because the target holds floats.
    EXPECT_EQ(convert(2), (std::array<float, 4>{3, 0, 0, 1}));
    EXPECT_NEAR(convert(3)[0], 0.6274, 1e-4);
    EXPECT_NEAR(convert(3)[1], 0.0691, 1e-4);
}

TEST(ProjectToWindow, CountsPixelsFromTheUpperLeftCorner) {
    const WindowViewport viewport{0, 0, 200, 100, Matrix4f::CreateTranslation(0.5F, 0.5F, 0)};
    const Vector3f pixel = ProjectToWindow(viewport, {0, 0, 1});
    // The matrix moves the point to (0.5, 0.5), so x is (0.5 + 1) / 2 * 200 = 150. As y points up
    // before and down after, it becomes (1 - 0.5) / 2 * 100 = 25.
    EXPECT_FLOAT_EQ(pixel.x, 150);
    EXPECT_FLOAT_EQ(pixel.y, 25);
    // The depth comes back with its sign turned.
    EXPECT_FLOAT_EQ(pixel.z, -1);
}
