/*
 * Fills square images with the fall-off of light over a beam, either from built-in curves or from
 * measured photometric data. Each constructor derives a key from its settings, computes a level
 * from 0 to 1 for each pixel and stores its square root. It then calls AddUpLevels, which sums the
 * finished pixels into rings around the centre. GetSolidAngle reads those rings instead of the
 * pixels, and the photometric constructor already needs it for the share, so the order of these
 * steps is fixed.
 */
#include "Model/Base/Optics/LuminosityImage.h"

#include "Core/SuperFastHash.h"
#include "Core/Types/Composite/Angles.h"
#include "Core/Types/Composite/Vector2f.h"
#include "Model/Base/Optics/ApertureType.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace Model::Base {

using Core::Types::Uuid;
using Core::Types::Composite::Degree;
using Core::Types::Composite::Vector2f;

namespace {

using Curve = ApertureType::FallOff::Curve;

/// Each value by itself.
template <typename... T>
uint32_t Hash(const T&... values) {
    // Hashing a whole struct would take in its padding bytes, whose content is undefined, and
    // equal settings could get different hashes. The order and the size of the values count, so
    // changing a type changes the result.
    uint32_t hash = Core::SuperFastHashSeed;
    (Core::UpdateSuperFastHash(hash, &values, sizeof(values)), ...);
    return hash;
}

// What is built in

/// Samples from the centre of the beam to its edge.
class RadialTable {
public:
    template <typename Function>
    RadialTable(uint32_t count, Function function) {
        // The last sample lies exactly at radius 1. The count has to be at least 2, or this would
        // divide by zero.
        for (uint32_t i = 0; i < count; ++i)
            samples_.push_back(function(static_cast<float>(i) / static_cast<float>(count - 1)));
    }

    // Interpolates between neighbours: with 80 samples a radius of 0.5 is position 39.5, halfway
    // between samples 39 and 40. The radius must be from 0 to 1. At 1 the index is that of the
    // last sample, which has no neighbour, and the 0 in its place gets no weight.
    float operator()(float radius) const {
        const float position = radius * static_cast<float>(samples_.size() - 1);
        const auto index = std::min(static_cast<size_t>(position), samples_.size() - 1);
        const float part = position - static_cast<float>(index);
        const float next = index + 1 < samples_.size() ? samples_[index + 1] : 0;
        return samples_[index] * (1 - part) + next * part;
    }

private:
    std::vector<float> samples_;
};

/// Samples of a square.
class Grid {
public:
    /// The function takes x and y from -1 to 1.
    template <typename Function>
    explicit Grid(Function function) {
        // Row by row with x running fastest, as At expects.
        for (int i = 0; i < Count * Count; ++i)
            samples_.push_back(function(GetCoordinate(i % Count), GetCoordinate(i / Count)));
    }

    /// From 0 to 1 each.
    float operator()(float x, float y) const {
        x *= Count - 1;
        y *= Count - 1;
        // At a whole position floor and ceil agree and the weight is 0. This keeps x = 1, position
        // 39, from reading past the end of the row, but values outside of 0 to 1 would leave the
        // grid.
        const float left = std::floor(x);
        const float top = std::floor(y);
        return std::lerp(std::lerp(At(left, top), At(std::ceil(x), top), x - left),
                         std::lerp(At(left, std::ceil(y)), At(std::ceil(x), std::ceil(y)), x - left),
                         y - top);
    }

private:
    // Even, so the centre falls between samples 19 and 20, at about -0.026 and 0.026.
    static constexpr int Count = 40;

    static float GetCoordinate(int index) { return 2.0f * static_cast<float>(index) / (Count - 1) - 1; }
    float At(float x, float y) const { return samples_[static_cast<size_t>(x + Count * y)]; }

    std::vector<float> samples_;
};

/// A beam that is brightest at its centre.
struct RadialProfile {
    RadialTable table;
    float fadeFactor; ///< The last 1 / fadeFactor of the radius fades out.

    // With the weak light around the beam:

    float scale = 1;      ///< Of the radius, so that the beam ends sooner.
    float tailFactor = 0; ///< The rest, 1 / tailFactor of the radius, is tail. 0 without one.
    float tailStart = 0;
    float tailDrop = 0;

    // With a fadeFactor of 4 the table is used as it is up to a radius of 0.75. At 0.9 it is
    // multiplied by 0.4, and at the edge by 0.
    float GetLevel(float radius) const {
        const float fromEdge = (1 - radius) * fadeFactor;
        return table(radius) * std::clamp(fromEdge, 0.0f, 1.0f);
    }
    float GetLevelWithTail(float radius) const {
        // Runs from 0 where the tail starts to 1 at the edge of the image. A tailFactor of 0 would
        // make it 1 everywhere and the image dark, so callers must test for that first.
        const float part = 1 - (1 - radius) * tailFactor;
        if (part <= 0)
            return table(std::min(radius * scale, 1.0f));
        // Begins at tailStart, which equals the end level of the table, so there is no visible
        // step. The squared factor brings the light smoothly to 0 at the edge.
        return (tailStart - part * tailDrop) * (1 - part) * (1 - part);
    }
};

/// Falls from 1 to the given level. A higher exponent leaves a wider bright centre.
RadialTable MakeTable(uint32_t count, float end, float exponent) {
    // At the centre the inner power is 0 and the result 1; at the edge it is 1 and the result is
    // the end level. Halfway out, the exponent 6.568 of Flat still leaves about 0.96, while the
    // 1.807 of Soft leaves about 0.37.
    return {count, [=](float radius) { return std::pow(end, std::pow(radius, exponent)); }};
}

/// Null for curves that have none.
const RadialProfile* FindRadialProfile(Curve curve) {
    // The profiles are built on the first call and live as long as the program, so the returned
    // pointers stay valid. Spot has no tail, which makes both of its variants look the same.
    static const RadialProfile Spot{{80, [](float r) { return 1 - 0.35f * r - 0.5402f * std::pow(r, 6.0f); }},
                                    50.00005f};
    // The scale and the tail belong together: the tail starts at 1 - 1 / tailFactor, and that
    // radius times the scale must be 1, so that the table ends where the tail begins. For Oval
    // this is 0.4375 times 2.2857. Change one only with the other.
    static const RadialProfile Flat{
        MakeTable(78, 0.02740869f, 6.568f), 28.766678f, 1.0353535f, 29.28569f, 0.02740869f, 0.014908689f};
    static const RadialProfile Soft{
        MakeTable(71, 0.02969608f, 1.807f), 4, 1.477612f, 3.0937498f, 0.02969608f, 0.017196082f};
    static const RadialProfile Oval{
        MakeTable(63, 0.06047484f, 2.666f), 7.0000005f, 2.2857144f, 1.7777778f, 0.06047484f, 0.04047484f};
    static const RadialProfile Diffuse{
        MakeTable(80, 0.02419993f, 1.841f), 7.624995f, 1.1967213f, 6.083332f, 0.02419993f, 0.014199929f};
    static const RadialProfile Peaked{
        MakeTable(80, 0.008941004f, 1.076f), 6.166666f, 1.108108f, 10.250004f, 0.008941004f, 0.003941004f};
    switch (curve) {
    case Curve::Spot:
        return &Spot;
    case Curve::Flat:
        return &Flat;
    case Curve::Soft:
        return &Soft;
    case Curve::Oval:
        return &Oval;
    case Curve::Diffuse:
        return &Diffuse;
    case Curve::Peaked:
        return &Peaked;
    default:
        return nullptr;
    }
}

float GetGridLevel(const Grid& grid, float x, float y) {
    // Twice the distance from the middle is 0 at the centre and 1 at the edge. Vertically the
    // light is full up to 0.6 and gone at 1; a y of 0.9 gives 0.8 and thus a factor of 0.5.
    const auto fade = [](float coordinate, float full, float factor) {
        return std::clamp(1 - (2 * std::abs(coordinate - 0.5f) - full) * factor, 0.0f, 1.0f);
    };
    return grid(x, y) * fade(x, 0.9f, 10) * fade(y, 0.6f, 2.5f);
}

float GetLevel(const LuminosityImage::BuiltIn& source, float x, float y) {
    static const Grid Centred([](float x, float y) { return 0.98f * std::exp(-3.45f * (x * x + y * y)); });
    // Rows run downwards, so the brightest spot at 0.42 lies below the middle.
    static const Grid Lowered(
        [](float x, float y) { return 0.97f * std::exp(-4.9f * x * x - 6 * (y - 0.42f) * (y - 0.42f)); });
    const ApertureType& type = ApertureType::Get(source.apertureType);
    const Curve curve = type.fallOff.curve;
    if (curve == Curve::Even)
        return 1;
    if (curve == Curve::Centred || curve == Curve::Lowered)
        return GetGridLevel(curve == Curve::Centred ? Centred : Lowered, x, y);
    const RadialProfile* const profile = FindRadialProfile(curve);
    if (!profile)
        return 0;
    // The picture fits the longer axis, and the coordinate along the shorter one is stretched to
    // reach the edge of the beam sooner. With an aspect of 2, y is doubled and the beam ends
    // halfway to the upper and lower edges.
    Vector2f place{x - 0.5f, y - 0.5f};
    if (type.canBeOval && source.aspect > 1)
        place.y *= source.aspect;
    else if (type.canBeOval && source.aspect < 1)
        place.x /= source.aspect;
    const float radius = 2 * std::hypot(place.x, place.y);
    // Corners lie at about 1.41 and are treated as the edge. The comparison also turns NaN into 0,
    // which must not reach the conversion to an index.
    const float clamped = radius > 0 ? std::min(radius, 1.0f) : 0;
    const bool hasTail = source.variant != 0 && profile->tailFactor != 0;
    return hasTail ? profile->GetLevelWithTail(clamped) : profile->GetLevel(clamped);
}

// What was measured

/// From where the beam's cross-section is seen to the angles of the data.
class PhotometricSampler {
public:
    explicit PhotometricSampler(const LuminosityImage::Photometric& source)
        : source_(source), maximum_(source.data->GetMaximumIntensity()),
          slope_(std::tan(source.edgeAngle / 2 * Degree)) {
        // The range of the measured angles tells the symmetry: 0 alone means the same light all
        // around, 0 to 90 a quarter, 0 to 180 a half. Other data, also empty ones, are sampled
        // without mirroring.
        const IesData::Values& angles = source.data->GetHorizontalAngles();
        const float first = angles.IsEmpty() ? 0 : angles[0];
        const float last = angles.IsEmpty() ? 0 : angles.GetLast();
        isOnePlane_ = angles.GetCount() == 1 && first == 0;
        isQuarter_ = first == 0 && last == 90;
        isHalf_ = first == 0 && last == 180;
    }

    /// Both from -1 to 1, x to the right and y upwards.
    float GetLevel(float x, float y) const {
        // Mirrored to the left, because the azimuth below is 0 at the top and grows through the
        // left, so that side holds 0 to 180 degrees. With y made positive too, 0 to 90 remain:
        // (0.5, -0.5) becomes (-0.5, 0.5), at 45 degrees.
        if (isQuarter_ || isHalf_)
            x = -std::abs(x);
        if (isQuarter_)
            y = std::abs(y);
        float azimuth = std::atan2(y, x) / Degree - 90;
        if (azimuth < 0)
            azimuth += 360;
        // The cap keeps the level at 1 or below, as ToPixel needs. Dark data would divide by zero
        // here.
        return std::min(source_.data->Sample(isOnePlane_ ? 0 : azimuth, GetAngle(x, y)), maximum_) / maximum_;
    }

    /// What is shown of the level there.
    float GetPart(float x, float y) const {
        const float angle = GetAngle(x, y);
        const float edge = source_.edgeAngle;
        switch (source_.shaping) {
        case LuminosityImage::Photometric::Shaping::SharpEdge:
            // The angle counts from the axis, so the edge of the image is at half of the edge
            // angle. For 40 degrees the light fades from 19.6 to 20 here, and from 14 to 20 with a
            // soft edge.
            return std::clamp(1 - (angle - 0.49f * edge) / (0.01f * edge), 0.0f, 1.0f);
        case LuminosityImage::Photometric::Shaping::SoftEdge:
            return std::clamp(1 - (angle - 0.35f * edge) / (0.15f * edge), 0.0f, 1.0f);
        case LuminosityImage::Photometric::Shaping::Spill: {
            const float width = edge - source_.extentAngle;
            // A narrow or negative margin has no room for a fade, and dividing by it would give
            // useless values.
            if (angle <= source_.extentAngle / 2 || width <= 0.5f)
                return 1;
            // With an extent of 30 and an edge of 60 degrees, a direction 22.5 from the axis is
            // halfway through the margin and keeps a quarter of its light. Corners lie beyond the
            // edge and get none.
            const float rest = 1 - std::min((2 * angle - source_.extentAngle) / width, 1.0f);
            return rest * rest;
        }
        default:
            return 1;
        }
    }

private:
    /// Between the direction there and the beam's axis.
    float GetAngle(float x, float y) const { return std::atan(slope_ * std::hypot(x, y)) / Degree; }

    // Refers to the caller's settings, which have to outlive the sampler.
    const LuminosityImage::Photometric& source_;
    const float maximum_;
    const float slope_;
    bool isOnePlane_ = false;
    bool isQuarter_ = false; ///< One quarter was measured, and the others are its mirror images.
    bool isHalf_ = false;
};

// Takes levels from 0 to 1 and rounds down: 0.25 becomes 127. A higher level would not fit into
// the byte.
uint8_t ToPixel(float level) {
    return static_cast<uint8_t>(std::sqrt(level) * 255);
}

} // namespace

Uuid LuminosityImage::BuiltIn::GetKey() const {
    // Each kind of source has a name space of its own, so equal hashes of the two kinds don't give
    // equal keys. The key depends on the settings and not on the pixels: changing a curve leaves
    // it as it was.
    static const Uuid Space = Uuid::FromString(U"E508B0A9-18B4-4320-9BCF-D9E1725A0476");
    return Uuid::CreateNameBased(Space, Hash(apertureType, Size, aspect, variant));
}

Uuid LuminosityImage::Photometric::GetKey() const {
    static const Uuid Space = Uuid::FromString(U"EC74A3CE-DBA0-4FBE-9D3C-904C85601432");
    // The hash of the data stands in for the handle, whose own bytes would say nothing about the
    // content.
    return Uuid::CreateNameBased(Space, Hash(data->GetHash(), extentAngle, edgeAngle, Size, shaping));
}

LuminosityImage::LuminosityImage(const BuiltIn& source) : key_(source.GetKey()) {
    for (uint32_t i = 0; i < pixels_.size(); ++i) {
        const float x = static_cast<float>(i % Size) / (Size - 1);
        const float y = static_cast<float>(i / Size) / (Size - 1);
        pixels_[i] = ToPixel(GetLevel(source, x, y));
    }
    AddUpLevels();
}

LuminosityImage::LuminosityImage(const Photometric& source) : key_(source.GetKey()) {
    // Lies between pixels 63 and 64, so the outermost pixels are exactly at -1 and 1. Rows run
    // downwards while the sampler's y points upwards, hence the reversed difference.
    constexpr float Centre = (Size - 1) / 2.0f;
    const PhotometricSampler sampler(source);
    for (uint32_t i = 0; i < pixels_.size(); ++i) {
        const float x = (static_cast<float>(i % Size) - Centre) / Centre;
        const float y = (Centre - static_cast<float>(i / Size)) / Centre;
        pixels_[i] = ToPixel(sampler.GetLevel(x, y) * sampler.GetPart(x, y));
    }
    AddUpLevels();
    // Intensity times solid angle is the flux inside the image, with the shaping already taken
    // off. If the lamp gives 1000 lumen and 800 are seen, the share is 0.8. When the stated flux
    // is not larger, the share stays 1, which also avoids dividing by zero.
    const float seen =
        GetSolidAngle(std::tan(source.edgeAngle / 2 * Degree)) * source.data->GetMaximumIntensity();
    if (const float flux = source.data->GetFlux(); flux > seen)
        share_ = seen / flux;
}

void LuminosityImage::AddUpLevels() {
    std::array<double, RingCount> sums{};
    for (uint32_t i = 0; i < pixels_.size(); ++i) {
        const float root = static_cast<float>(pixels_[i]) / 255;
        // Takes the middle of each pixel, unlike the constructors, which put the outer pixels on
        // the edge. The farthest middle is about 1.403 from the centre and falls into ring 31; an
        // exact corner would give 32, past the end of the array.
        const float x = static_cast<float>(i % Size * 2 + 1) / Size - 1;
        const float y = static_cast<float>(i / Size * 2 + 1) / Size - 1;
        sums[static_cast<size_t>(std::hypot(x, y) / RingWidth)] += root * root;
    }
    constexpr float PixelArea = 4.0f / (Size * Size);
    for (uint32_t i = 0; i < RingCount; ++i) {
        // The difference of two circles with the radii i + 1 and i times the width. Dividing by
        // the full ring, even where it leaves the square, counts the outside as dark.
        const float ringArea =
            std::numbers::pi_v<float> * RingWidth * RingWidth * static_cast<float>(2 * i + 1);
        ringLevels_[i] = static_cast<float>(sums[i]) * PixelArea / ringArea;
        // Adds to the member's initial 0, so this method may run only once per image.
        meanLevel_ += static_cast<float>(sums[i] / pixels_.size());
    }
}

float LuminosityImage::GetSolidAngle(float slope) const {
    float sum = 0;
    float inner = 0; // 1 - the cosine of the angle between the ring's inner edge and the axis
    for (uint32_t i = 0; i < RingCount; ++i) {
        const float tangent = static_cast<float>(i + 1) * RingWidth * slope;
        const float secant = std::sqrt(1 + tangent * tangent);
        // Equals 1 - 1 / secant, but without subtracting two nearly equal numbers, which would
        // lose most digits for narrow beams. A tangent of 1 gives 0.293, which is 1 - cos 45°.
        const float outer = tangent * tangent / (secant * (secant + 1));
        // A full ring between two angles covers 2 pi times the difference of their cosines; the pi
        // is applied once at the end.
        sum += ringLevels_[i] * (outer - inner);
        inner = outer;
    }
    return 2 * std::numbers::pi_v<float> * sum;
}

} // namespace Model::Base
