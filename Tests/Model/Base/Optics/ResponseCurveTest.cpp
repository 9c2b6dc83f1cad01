/*
 * Tests a curve of joined straight lines in both directions, from input to output and back, and
 * the way it is read from bytes. MakeCurve writes points into a record by hand and has Deserialize
 * read it, so the lookups run on curves that came out of a stream.
 */
#include "Model/Base/Optics/ResponseCurve.h"

#include "Core/IO/MemoryStreamReader.h"
#include "Core/IO/MemoryStreamWriter.h"

#include <gtest/gtest.h>

namespace Model::Base {
namespace {

using Curve = std::vector<ResponseCurve::Point>;

/// Reads the record of these points.
ResponseCurve MakeCurve(Core::IO::StreamingContext& context, const Curve& points) {
    // The record is a count of four bytes, then two floats for each point. Only the lowest byte of
    // the count is filled in, so 255 points are the limit here.
    std::vector<uint8_t> record(4 + points.size() * 8);
    record[0] = static_cast<uint8_t>(points.size());
    std::copy_n(reinterpret_cast<const uint8_t*>(points.data()), points.size() * 8, record.begin() + 4);
    Core::IO::MemoryStreamReader reader(record);
    return ResponseCurve::Deserialize(context, reader);
}

TEST(ResponseCurve, FindsOutputsAndTheirInputs) {
    Core::IO::StreamingContext context;
    // From 0.75 to 1 the output climbs from 0.3 to 0.9, so the input 0.875, halfway, gives 0.6.
    const ResponseCurve bent = MakeCurve(context, {{0, 0.2f}, {0.5f, 0.3f}, {0.75f, 0.3f}, {1, 0.9f}});
    ASSERT_FALSE(context.IsFailed());
    const struct {
        float input, output, inputBack;
    } cases[] = {
        {0, 0.2f, 0},           {0.25f, 0.25f, 0.25f}, {0.5f, 0.3f, 0.5f},
        {0.75f, 0.3f, 0.5f}, // The curve is level there.
        {0.875f, 0.6f, 0.875f}, {-1, 0.2f, 0},         {7, 0.9f, 1},
    };
    for (const auto& [input, output, inputBack] : cases) {
        EXPECT_FLOAT_EQ(bent.GetOutput(input), output) << input;
        // The output 0.3 belongs to each input from 0.5 to 0.75; the way back gives the lowest of
        // them.
        EXPECT_FLOAT_EQ(bent.GetInput(output), inputBack) << output;
    }
    // The outputs 0 and 1 lie outside the curve's 0.2 to 0.9 and lead to its two ends.
    EXPECT_EQ(bent.GetInput(0), 0);
    EXPECT_EQ(bent.GetInput(1), 1);
    EXPECT_EQ(ResponseCurve().GetOutput(0.3f), 0.3f);
}

TEST(ResponseCurve, NeedsTwoWholePoints) {
    Core::IO::StreamingContext context;
    MakeCurve(context, {{0, 0}});
    EXPECT_EQ(context.GetMessage(), U"Not enough samples in curve.");

    Core::Types::Collections::ValBuffer<uint8_t> bytes;
    Core::IO::MemoryStreamWriter writer(bytes);
    ResponseCurve().Serialize(writer);
    // A default curve has two points: 4 + 2 * 8 bytes.
    EXPECT_EQ(bytes.GetCount(), 20);
    for (uint32_t size = 0; size <= bytes.GetCount(); ++size) {
        Core::IO::MemoryStreamReader reader(bytes.GetData(), size);
        Core::IO::StreamingContext reading;
        const ResponseCurve curve = ResponseCurve::Deserialize(reading, reader);
        EXPECT_EQ(reading.IsFailed(), size < bytes.GetCount()) << size;
        EXPECT_EQ(curve, ResponseCurve()) << "always usable";
    }
}

} // namespace
} // namespace Model::Base
