// Computes blue noise: a grey picture in which equal values are as far from each other as they can be. It
// repeats without a seam, has each value equally often, and each run gives the same bytes.
//
//   BlueNoise FILE.png
//
// Void and cluster: points are set one after another where the largest gap is, and their order makes the
// values.

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <cstdio>

#include <png.h>

namespace {

constexpr int Side = 64;
constexpr int Count = Side * Side;

/// Points on the picture, and how crowded it is around each place.
class Points {
public:
    bool IsSet(int place) const { return isSet_[static_cast<size_t>(place)]; }

    void Toggle(int place) {
        isSet_[static_cast<size_t>(place)] = !IsSet(place);
        const float sign = IsSet(place) ? 1 : -1;
        for (int i = 0; i < Count; ++i) {
            const auto getDistance = [](int a, int b) { return (a - b + Side * 3 / 2) % Side - Side / 2; };
            const int x = getDistance(i % Side, place % Side);
            const int y = getDistance(i / Side, place / Side);
            crowd_[static_cast<size_t>(i)] += sign * std::exp(static_cast<float>(x * x + y * y) / -4.5f);
        }
    }

    int FindLargestGap() const { return FindLeast(false, 1); }
    int FindTightestPoint() const { return FindLeast(true, -1); }

private:
    int FindLeast(bool ofPoints, float sign) const {
        int best = -1;
        for (int i = 0; i < Count; ++i)
            if (IsSet(i) == ofPoints && (best < 0 || sign * GetCrowd(i) < sign * GetCrowd(best)))
                best = i;
        return best;
    }
    float GetCrowd(int place) const { return crowd_[static_cast<size_t>(place)]; }

    std::array<bool, Count> isSet_{};
    std::array<float, Count> crowd_{};
};

std::array<uint8_t, Count> CreateNoise() {
    Points start;
    uint32_t seed = 1;
    for (int i = 0; i < Count / 10;) {
        seed = seed * 1664525 + 1013904223;
        const int place = static_cast<int>(seed >> 20);
        if (start.IsSet(place))
            continue;
        start.Toggle(place);
        ++i;
    }
    for (int from = -1, to = -2; from != to;) { // until they lie evenly
        from = start.FindTightestPoint();
        start.Toggle(from);
        to = start.FindLargestGap();
        start.Toggle(to);
    }

    std::array<uint8_t, Count> noise{};
    const auto setRank = [&noise](int place, int rank) {
        noise[static_cast<size_t>(place)] = static_cast<uint8_t>(rank * 256 / Count);
    };
    Points points = start;
    for (int rank = Count / 10 - 1; rank >= 0; --rank) {
        const int place = points.FindTightestPoint();
        points.Toggle(place);
        setRank(place, rank);
    }
    points = start;
    for (int rank = Count / 10; rank < Count; ++rank) {
        const int place = points.FindLargestGap();
        points.Toggle(place);
        setRank(place, rank);
    }
    return noise;
}

} // namespace

int main(int argc, char** argv) {
    if (argc != 2) {
        std::fputs("usage: BlueNoise FILE.png\n", stderr);
        return 2;
    }
    png_image picture{};
    picture.version = PNG_IMAGE_VERSION;
    picture.width = picture.height = Side;
    picture.format = PNG_FORMAT_GRAY;
    if (!png_image_write_to_file(&picture, argv[1], 0, CreateNoise().data(), 0, nullptr)) {
        std::fprintf(stderr, "%s: %s\n", argv[1], picture.message);
        return 1;
    }
}
