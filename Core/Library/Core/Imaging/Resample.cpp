/*
 * Resizes packed 8-bit pixels in one of two ways. When neither side grows, `Average` weighs each
 * source pixel by the area it shares with the new one, and a `store` callback turns the finished
 * row back into bytes. Otherwise `TakeNearest` copies whole pixels. The two public functions
 * differ in the tables that give bytes their values, and in how `store` converts back. Both return
 * without writing when any side is 0, which the helpers rely on, since they divide by the sizes.
 */
#include "Core/Imaging/Resample.h"

#include "Core/FailAssertion.h"
#include "Core/Types/Color.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <vector>

namespace Core::Imaging {

namespace {

/// What a source column (or row) gives to a destination one.
struct Share {
    uint32_t source;
    uint32_t destination;
    float weight;
};

/// Adds what the source gives to one destination index: that covers [index, index + 1) * size / newSize. The
/// borders are exact in units of 1 / newSize.
void AddShares(std::vector<Share>& shares, uint64_t index, uint64_t size, uint64_t newSize, float factor) {
    // From 5 to 2, index 0 covers 0 to 5 in halves: sources 0 and 1 count fully and source 2 by
    // 0.5. Index 1 takes the other half of source 2, then 3 and 4. Each index gets 2.5 in all,
    // which is 5 / 2.
    const uint64_t begin = index * size;
    const uint64_t end = begin + size;
    for (uint64_t source = begin / newSize; source * newSize < end; ++source) {
        const uint64_t covered = std::min((source + 1) * newSize, end) - std::max(source * newSize, begin);
        const float weight = static_cast<float>(covered) / static_cast<float>(newSize);
        shares.push_back({static_cast<uint32_t>(source), static_cast<uint32_t>(index), weight * factor});
    }
}

/// The values that the bytes of one pixel stand for.
using Decoding = std::array<const float*, 4>;

/// Averages areas, and hands each finished row of values to `store(row, values)`.
template <typename Store>
void Average(const uint8_t* source, uint32_t width, uint32_t height, uint32_t newWidth, uint32_t newHeight,
             uint32_t channels, const Decoding& decoding, const Store& store) {
    // The number of source pixels in a destination pixel. Dividing by it in the column weights
    // alone is enough: from 4 by 4 to 2 by 2 the area is 4, and two rows of two columns at 0.25
    // add up to 1.
    const double area = (static_cast<double>(height) / newHeight) * (static_cast<double>(width) / newWidth);
    // The column shares are the same for all rows, so they are made once; the row shares are made
    // anew for each `y`.
    std::vector<Share> columns;
    for (uint32_t x = 0; x < newWidth; ++x)
        AddShares(columns, x, width, newWidth, static_cast<float>(1 / area));

    std::vector<Share> rows;
    // One row at the source width, already averaged vertically. Columns are combined afterwards,
    // from these sums and no longer from the bytes.
    std::vector<float> sums(size_t{width} * channels);
    std::vector<float> values(size_t{newWidth} * channels);
    for (uint32_t y = 0; y < newHeight; ++y) {
        rows.clear();
        AddShares(rows, y, height, newHeight, 1);
        std::ranges::fill(sums, 0.0f);
        // A source row that lies across a border is read for both destination rows, with a part of
        // its weight in each.
        for (const Share& row : rows) {
            const uint8_t* bytes = source + size_t{row.source} * width * channels;
            for (size_t i = 0; i < sums.size(); i += channels)
                for (uint32_t channel = 0; channel < channels; ++channel)
                    sums[i + channel] += row.weight * decoding[channel][bytes[i + channel]];
        }
        std::ranges::fill(values, 0.0f);
        // Shares that belong to the same destination add up, so `values` has to start from 0 for
        // each row.
        for (const Share& column : columns)
            for (uint32_t channel = 0; channel < channels; ++channel)
                values[size_t{column.destination} * channels + channel] +=
                    column.weight * sums[size_t{column.source} * channels + channel];
        store(y, values);
    }
}

uint8_t Round(float value) {
    // Adding a half makes the cast round to nearest. The limit comes before the cast, as a float
    // beyond the range of the type has no defined result. Values must not be negative.
    return static_cast<uint8_t>(std::min(value + 0.5f, 255.0f));
}

/// The source index nearest to each destination index.
std::vector<uint32_t> GetNearest(uint32_t size, uint32_t newSize) {
    std::vector<uint32_t> indexes(newSize);
    for (uint32_t i = 0; i < newSize; ++i) {
        // This rounds down: from 2 to 5 the places are 0, 0.4, 0.8, 1.2 and 1.6, which give 0, 0,
        // 0, 1, 1. The limit below catches a float that rounds up to `size`.
        const float place = static_cast<float>(i) / static_cast<float>(newSize) * static_cast<float>(size);
        indexes[i] = std::min(static_cast<uint32_t>(place), size - 1);
    }
    return indexes;
}

void TakeNearest(const uint8_t* source, uint32_t width, uint32_t height, uint8_t* destination,
                 uint32_t newWidth, uint32_t newHeight, uint32_t channels) {
    const std::vector<uint32_t> columns = GetNearest(width, newWidth);
    for (const uint32_t row : GetNearest(height, newHeight)) {
        const uint8_t* bytes = source + size_t{row} * width * channels;
        for (const uint32_t column : columns) {
            std::memcpy(destination, bytes + size_t{column} * channels, channels);
            destination += channels;
        }
    }
}

// Maps each byte to itself, so that `Average` can treat alpha and plain channels like colours that
// need a real conversion.
const std::array<float, 256>& GetPlainTable() {
    static const std::array<float, 256> table = [] {
        std::array<float, 256> values{};
        for (size_t i = 0; i < values.size(); ++i)
            values[i] = static_cast<float>(i);
        return values;
    }();
    return table;
}

} // namespace

void ResampleBgra(const uint32_t* source, uint32_t width, uint32_t height, uint32_t* destination,
                  uint32_t newWidth, uint32_t newHeight) {
    if (!width || !height || !newWidth || !newHeight)
        return;
    const auto* bytes = reinterpret_cast<const uint8_t*>(source);
    // One growing side is enough: 100 by 50 to 200 by 10 also takes nearest pixels, in both
    // directions.
    if (newWidth > width || newHeight > height)
        return TakeNearest(bytes, width, height, reinterpret_cast<uint8_t*>(destination), newWidth, newHeight,
                           4);

    const float* const linear = Types::GetSrgbToLinearTable().data();
    const auto store = [destination, newWidth](uint32_t y, const std::vector<float>& values) {
        uint32_t* pixel = destination + size_t{y} * newWidth;
        // Values come in the order of the bytes in memory: blue, green, red, alpha. The colours
        // may pass through the conversion in this order because the sRGB curve is the same for
        // each. They are scaled by 255 afterwards, while alpha was averaged as 0 to 255 already.
        for (size_t i = 0; i < values.size(); i += 4) {
            const auto [blue, green, red] =
                Types::ConvertLinearToSrgb({values[i], values[i + 1], values[i + 2]});
            *pixel++ = Types::Color::FromBytes(Round(red * 255), Round(green * 255), Round(blue * 255),
                                               Round(values[i + 3]))
                           .value;
        }
    };
    Average(bytes, width, height, newWidth, newHeight, 4, {linear, linear, linear, GetPlainTable().data()},
            store);
}

void ResampleChannels(const uint8_t* source, uint32_t width, uint32_t height, uint8_t* destination,
                      uint32_t newWidth, uint32_t newHeight, uint32_t channels) {
    // `Average` looks up one decoding table per channel, and there are four.
    CORE_ASSERT(channels >= 1 && channels <= 4);
    if (!width || !height || !newWidth || !newHeight)
        return;
    if (newWidth > width || newHeight > height)
        return TakeNearest(source, width, height, destination, newWidth, newHeight, channels);

    const float* const plain = GetPlainTable().data();
    const auto store = [=](uint32_t y, const std::vector<float>& values) {
        // `values` holds exactly one destination row, so the transform fills row `y` and nothing
        // beyond it.
        std::ranges::transform(values, destination + size_t{y} * newWidth * channels, Round);
    };
    Average(source, width, height, newWidth, newHeight, channels, {plain, plain, plain, plain}, store);
}

} // namespace Core::Imaging
