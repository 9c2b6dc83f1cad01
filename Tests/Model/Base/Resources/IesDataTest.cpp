/*
 * Checks light distribution tables, which hold an intensity for each pair of a horizontal and a
 * vertical angle. The tests sample between the angles, derive the spread angle, and send the
 * tables through the binary format and the older block format. Tables whose sizes don't match and
 * data that ends too early must give no object at all.
 */
#include "Model/Base/Resources/IesData.h"

#include "MakeBlock.h"

#include <gtest/gtest.h>

namespace Model::Base {
namespace {

using Core::Types::Collections::ValBuffer;

TEST(IesData, SamplesBetweenAngles) {
    // The samples come in rows, one for each horizontal angle: 100, 80, 40 belong to 0 degrees and
    // 60, 20, 10 to 90 degrees.
    const auto data = IesData::Create(1, {0, 10, 20}, {0, 90}, {100, 80, 40, 60, 20, 10});
    ASSERT_TRUE(data);
    // Values in between are linear in both directions. At (22.5, 0) a quarter of the way from 100
    // to 60 gives 90, and at (0, 2.5) a quarter of the way from 100 to 80 gives 95.
    const struct {
        double horizontal, vertical;
        float expected;
    } cases[] = {
        {45, 5, (100 + 80 + 60 + 20) / 4.0f},
        {90, 20, 10},
        {0, 2.5, 95},
        {22.5, 0, 90},
        {45, 20.5, 0}, // Outside of the tables.
        {-1, 5, 0},
        {90.5, 5, 0},
    };
    for (const auto& [horizontal, vertical, expected] : cases)
        EXPECT_FLOAT_EQ(data->Sample(horizontal, vertical), expected) << horizontal << ", " << vertical;
    EXPECT_EQ(data->GetMaximumIntensity(), 100);
}

TEST(IesData, FindsTheSpreadAngle) {
    const auto getSpread = [](IesData::Values vertical, IesData::Values horizontal, IesData::Values samples) {
        return IesData::Create(1, vertical, horizontal, samples)->GetSpreadAngle(0.5f);
    };
    // Half of the maximum is passed between 10 and 20 degrees. The 30 is twice the middle of these
    // two, 15, whereas an interpolated crossing at 17.5 would give 35.
    EXPECT_EQ(getSpread({0, 10, 20}, {0}, {100, 80, 40}), 30);
    EXPECT_EQ(getSpread({0, 10, 20}, {0}, {100, 80, 60}), 20); // It never gets dark.
    // The first row alone gives 30 as above. The second is dark from 10 degrees on, twice its
    // middle of 5 is 10, and the mean of both is 20.
    EXPECT_EQ(getSpread({0, 10, 20}, {0, 90}, {100, 80, 40, 100, 40, 0}), 20);
    EXPECT_EQ(getSpread({5, 10}, {0}, {10, 100}), 10); // Dark from the start.
    // A table without samples is valid and has no spread.
    EXPECT_EQ(getSpread({}, {0}, {}), 0);
}

TEST(IesData, ReadsOnlyTablesThatFitTogether) {
    // Two by two angles need four samples.
    EXPECT_FALSE(IesData::Create(1, {0, 10}, {0, 90}, {1, 2, 3}));
    const auto data = IesData::Create(1, {0, 10, 20}, {0, 90}, {100, 80, 40, 60, 20, 10});
    ValBuffer<uint8_t> bytes;
    Core::IO::MemoryStreamWriter writer(bytes);
    data->Serialize(writer);
    // The 11 floats are 3 vertical angles, 2 horizontal ones and 6 samples. With the other 16
    // bytes that makes 60.
    EXPECT_EQ(bytes.GetCount(), 4 + 3 * 4 + 11 * 4);
    // Tries each length from nothing to the whole record, and only the last may succeed.
    for (uint32_t size = 0; size <= bytes.GetCount(); ++size) {
        // A copy of its own, so that the sanitizer sees who reads past its end.
        const std::vector<uint8_t> cut(bytes.begin(), bytes.begin() + size);
        Core::IO::MemoryStreamReader reader(cut);
        Core::IO::StreamingContext context;
        const auto read = IesData::Deserialize(context, reader);
        EXPECT_EQ(!read, size < bytes.GetCount()) << size;
        EXPECT_EQ(context.IsFailed(), !read);
        if (read) {
            EXPECT_EQ(read->GetSamples(), data->GetSamples());
            EXPECT_EQ(read->GetHash(), data->GetHash());
        }
    }
    EXPECT_NE(IesData::Create(1, {0}, {0}, {1})->GetHash(), IesData::Create(1, {0}, {0}, {2})->GetHash());
}

TEST(IesData, ReadsOldBlocks) {
    for (const bool isComplete : {true, false}) {
        BlockTreeWriter tree("IesData");
        const float angles[] = {0, 10};
        const float samples[] = {5, 3};
        tree.Add<int32_t>("PhotometricType", 2);
        tree.Add("VerticalAngles", angles, sizeof(angles));
        if (isComplete)
            tree.Add<float>("HorizontalAngles", 0);
        tree.Add("Samples", samples, sizeof(samples));
        Core::IO::StreamingContext context;
        const auto data = IesData::DeserializeBlockTree(context, *MakeBlock(tree));
        EXPECT_EQ(context.IsFailed(), !isComplete);
        ASSERT_EQ(!data, !isComplete);
        // Half way between 5 and 3 is 4. Without data there is nothing to sample, and the 4 just
        // lets the check pass.
        EXPECT_EQ(data ? data->Sample(0, 5) : 4, 4);
    }
}

} // namespace
} // namespace Model::Base
