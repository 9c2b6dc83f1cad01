/*
 * Checks how drawing calls become vertex records and batches, without drawing anything. Triangles
 * and lines are gathered in separate lists. A batch covers a run of neighbours in one list that
 * share their settings, while the transform is already worked into the vertices. The helpers
 * reduce a buffer to plain pairs of numbers, so that whole results can be compared at once.
 */
#include "UI/Support/Primitives/PrimitiveBuffer.h"

#include <gtest/gtest.h>

#include <array>
#include <utility>
#include <vector>

namespace {

using namespace UI::Support;
using Core::Imaging::Image;
using Core::Types::Composite::Rectangle;

using Spans = std::vector<std::pair<uint32_t, uint32_t>>; ///< first and count of each batch

// Comparing first and count together also shows that the batches follow each other without gaps.
template <typename Record>
Spans GetSpans(const PrimitiveBuffer::List<Record>& list) {
    Spans spans;
    for (const PrimitiveBuffer::Batch& batch : list.batches)
        spans.emplace_back(batch.first, batch.count);
    return spans;
}

/// From and to along the x axis.
std::vector<std::pair<float, float>> GetLines(PrimitiveBuffer& buffer) {
    // Only x is kept, so a vertical line appears as a pair of equal numbers.
    std::vector<std::pair<float, float>> lines;
    for (const PrimitiveBuffer::LineRecord& line : buffer.GetLines().records)
        lines.emplace_back(line.vertices[0].position.x, line.vertices[1].position.x);
    return lines;
}

TEST(PrimitiveBufferTest, NeighboursWithEqualSettingsShareABatch) {
    PrimitiveBuffer buffer(false);
    DrawingState state;
    buffer.AddRectangle(state, 0, 0, 1, 1);
    buffer.AddLine(state, {}, {1, 0, 0});
    // The transform is applied when a shape is added, so it needs no batch of its own. The line
    // between the rectangles doesn't part them either, as it goes to the other list: two
    // rectangles of two triangles make {0, 4}.
    state.transform = Matrix4f::CreateTranslation(5, 0, 0);
    buffer.AddRectangle(state, 0, 0, 1, 1);
    EXPECT_EQ(GetSpans(buffer.GetTriangles()), (Spans{{0, 4}}));
    EXPECT_EQ(GetSpans(buffer.GetLines()), (Spans{{0, 1}}));

    // Any other setting begins another batch.
    const auto texture =
        Image::Create({}, 1, 1, Core::Imaging::Alpha::Present, Core::Imaging::PixelFormat::Bgra8);
    // The image is passed as an argument because a lambda that captures something can't become a
    // plain function pointer.
    void (*const changes[])(DrawingState&, const Image*) = {
        [](DrawingState& s, const Image*) { s.scissor.width = 1; },
        [](DrawingState& s, const Image*) { s.projection.m[12] = 1; },
        [](DrawingState& s, const Image*) { s.depthWrite = false; },
        [](DrawingState& s, const Image*) { s.depthTest = PrimitiveDepth::Greater; },
        [](DrawingState& s, const Image*) { s.stipple = true; },
        [](DrawingState& s, const Image*) { s.lineWidth = 2; },
        [](DrawingState& s, const Image*) { s.color = 0x00FFFFFF; },
        [](DrawingState& s, const Image*) { s.pickId = 7; },
        [](DrawingState& s, const Image* image) { s.texture = image; },
        [](DrawingState& s, const Image*) { s.colorMode = ColorMode::Text; },
        [](DrawingState& s, const Image*) { s.blending = PrimitiveBlending::Additive; },
        [](DrawingState& s, const Image*) { s.layer = 3; },
    };
    Spans expected{{0, 4}};
    // The changes add up in one state, so each rectangle differs from the one before by a single
    // setting. A batch starts where the last one ended: {4, 2}, {6, 2} and so on to {26, 2}.
    for (const auto change : changes) {
        change(state, texture.Get());
        buffer.AddRectangle(state, 0, 0, 1, 1);
        expected.emplace_back(expected.back().first + expected.back().second, 2);
    }
    EXPECT_EQ(GetSpans(buffer.GetTriangles()), expected);
    EXPECT_EQ(buffer.GetHighestLayer(), 3u);

    // Has to reset the highest layer along with the records, or the 3 would outlive the shapes
    // that had it.
    buffer.Clear();
    EXPECT_TRUE(buffer.GetTriangles().batches.IsEmpty());
    EXPECT_TRUE(buffer.GetLines().records.IsEmpty());
    EXPECT_EQ(buffer.GetHighestLayer(), 0u);
}

TEST(PrimitiveBufferTest, RectanglesShowTheirPartOfTheTexture) {
    const auto texture =
        Image::Create({}, 64, 16, Core::Imaging::Alpha::Present, Core::Imaging::PixelFormat::Bgra8);
    PrimitiveBuffer buffer(false);
    DrawingState state;
    state.texture = texture.Get();
    state.transform = Matrix4f::CreateTranslation(100, 200, 0);
    buffer.AddRectangle(state, 0, 0, 10, 20);
    // The second rectangle is the part of the image in pixels: 16 of 64 columns give 0.25, 16 + 16
    // give 0.5, and all 16 rows reach 1.
    buffer.AddTexturedRectangle(state, {0, 0, 10, 10}, {16, 0, 16, 16});
    state.textureTransform = Matrix4f::CreateTranslation(0.5f, 0, 0);
    buffer.AddRectangle(state, 0, 0, 10, 20);

    const auto& records = buffer.GetTriangles().records;
    ASSERT_EQ(records.GetCount(), 6u);
    const auto expectCorners = [&](uint32_t first, Vector3f leftTop, Vector3f rightBottom, Vector2f from,
                                   Vector2f to) {
        // A rectangle is two triangles. Its left top is the first vertex of the first one, its
        // right bottom the second vertex of the second one.
        const auto& leftTopCorner = records[first].vertices[0];
        const auto& rightBottomCorner = records[first + 1].vertices[1];
        EXPECT_EQ(leftTopCorner.position, leftTop);
        EXPECT_EQ(rightBottomCorner.position, rightBottom);
        EXPECT_EQ(leftTopCorner.coordinate, from);
        EXPECT_EQ(rightBottomCorner.coordinate, to);
    };
    expectCorners(0, {100, 200, 0}, {110, 220, 0}, {0, 0}, {1, 1});
    expectCorners(2, {100, 200, 0}, {110, 210, 0}, {0.25f, 0}, {0.5f, 1});
    // The shift by 0.5 is added to the coordinates, which may run past 1 and aren't clamped.
    expectCorners(4, {100, 200, 0}, {110, 220, 0}, {0.5f, 0}, {1.5f, 1});
}

TEST(PrimitiveBufferTest, DashesEndWithTheLineAndNeverTakeForever) {
    struct Case {
        float dash;
        float gap;
        std::vector<std::pair<float, float>> lines;
    };
    // With 3 and 2 the third dash would begin at 10, where the line ends, so it is left out. With
    // 3 and 1 it is cut to 8 to 10. Lengths that give no progress, or would take some five billion
    // dashes, give one whole line.
    const Case cases[] = {
        {3, 2, {{0, 3}, {5, 8}}}, {3, 1, {{0, 3}, {4, 7}, {8, 10}}}, {0, 0, {{0, 10}}},
        {-1, 0, {{0, 10}}},       {1e-9f, 1e-9f, {{0, 10}}},
    };
    for (const Case& entry : cases) {
        PrimitiveBuffer buffer(false);
        buffer.AddDashedLine({}, {}, {10, 0, 0}, entry.dash, entry.gap);
        EXPECT_EQ(GetLines(buffer), entry.lines) << entry.dash << " " << entry.gap;
        buffer.Clear();
        // A line without length leaves no records, whatever the dashes are.
        buffer.AddDashedLine({}, {1, 0, 0}, {1, 0, 0}, entry.dash, entry.gap);
        EXPECT_TRUE(buffer.GetLines().records.IsEmpty());
    }
}

TEST(PrimitiveBufferTest, WideLinesTakeThreeRecords) {
    PrimitiveBuffer buffer(true);
    const std::array<Vector3f, 4> points{{{0, 0, 0}, {1, 0, 0}, {2, 0, 0}, {3, 0, 0}}};
    buffer.AddLines({}, points);
    // The points are taken in pairs, so four of them are two lines and not a strip of three. With
    // three records each that makes six.
    EXPECT_EQ(buffer.GetLines().records.GetCount(), 6u);
    // The batch counts lines here, not records.
    EXPECT_EQ(GetSpans(buffer.GetLines()), (Spans{{0, 2}}));
}

TEST(PrimitiveBufferTest, AnOutlineGoesRoundTheLastColumnAndRow) {
    PrimitiveBuffer buffer(false);
    buffer.AddRectangleOutline({}, {.left = 2, .top = 3, .right = 5, .bottom = 6, .valid = true});
    buffer.AddRectangleOutline({}, {.left = 7, .top = 3, .right = 5, .bottom = 6, .valid = false});
    // Right is the last column inside, so the outline runs at 5 + 1 = 6. An invalid rectangle
    // still gives four lines, but they shrink to its left edge.
    EXPECT_EQ(GetLines(buffer), (std::vector<std::pair<float, float>>{
                                    {2, 6}, {6, 6}, {6, 2}, {2, 2}, {7, 7}, {7, 7}, {7, 7}, {7, 7}}));
}

} // namespace
