/*
 * Computes light from the levels of emitters or from a wanted colour. The constructor converts the
 * emitters, finds the hull of what they can mix, prepares the mix tables and a correction of
 * white, and keeps the largest component of the sum at full. MixEmitters and GetFilamentLight work
 * from levels and divide by that component. For a wanted colour, a chromaticity outside the hull
 * is pulled towards a white first, except in GetTemperatureLight, and then gets its luminance from
 * the mix tables.
 */
#include "Model/RealTime/MechanicalColorimetry.h"

#include <algorithm>
#include <cmath>

namespace Model::RealTime {

using Core::Types::ColorMatrix;
using Core::Types::ConvertAp1ToXyz;
using Core::Types::ConvertXyzToAp1;
using Core::Types::ConvertXyzToLight;
using Core::Types::XyColor;
using Core::Types::XyyColor;
using Core::Types::Composite::Vector3f;
using EmitterDefinition = MechanicalColorimetry::EmitterDefinition;

namespace {

bool AreEqual(const XyColor& a, const XyColor& b) {
    return a.x == b.x && a.y == b.y;
}

float GetLargest(const Vector3f& color) {
    return std::max({color.x, color.y, color.z});
}

Vector3f GetWhite(float kelvin) {
    return XyColor::FromColorTemperature(kelvin).ToXyz();
}

// The list closes gaps: with only bits 0 and 2 set, emitter 2 becomes entry 1. Indexes into it, or
// into a table made from it, therefore don't match those of the definition.
std::vector<XyyColor> GetEmitters(const EmitterDefinition& definition, uint16_t flags) {
    std::vector<XyyColor> emitters;
    for (size_t i = 0; i < definition.emitters.size(); ++i)
        if ((definition.flags & flags) >> i & 1)
            emitters.push_back(definition.emitters[i]);
    return emitters;
}

/// Above 0 when the way from a over b to c turns to the left.
float GetTurn(const XyColor& a, const XyColor& b, const XyColor& c) {
    return (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
}

/// The convex hull of what shines: first along its lower side, then back along the upper one.
std::vector<XyColor> FindGamut(std::vector<XyyColor> emitters) {
    // An emitter without light would widen the hull by colours that can't be mixed.
    std::erase_if(emitters, [](const XyyColor& emitter) { return emitter.luminance == 0; });
    std::vector<XyColor> points(emitters.begin(), emitters.end());
    std::ranges::sort(points,
                      [](const XyColor& a, const XyColor& b) { return a.x != b.x ? a.x < b.x : a.y < b.y; });
    points.erase(std::ranges::unique(points, AreEqual).begin(), points.end());
    if (points.size() < 3)
        return points;
    std::vector<XyColor> hull;
    for (int side = 0; side < 2; ++side) {
        // Points before this index belong to the finished side and must not be popped.
        const size_t first = hull.size();
        for (const XyColor& point : points) {
            // A turn of 0 goes too, so points in the middle of an edge vanish, and points all on
            // one line leave just the two ends.
            while (hull.size() >= first + 2 && GetTurn(hull[hull.size() - 2], hull.back(), point) <= 0)
                hull.pop_back();
            hull.push_back(point);
        }
        hull.pop_back(); // The other side begins with it.
        std::ranges::reverse(points);
    }
    return hull;
}

/// The luminance of a colour whose largest component is 1.
float GetBrightness(const XyColor& color) {
    const auto [red, green, blue] = color.ToAces();
    return 0.27222872f * red + 0.67408174f * green + 0.053689517f * blue;
}

} // namespace

void EmitterDefinition::BlackenFalseColors() {
    constexpr float SmallestY = 1e-5f; // The light of a smaller one would outshine all others.
    for (XyyColor& emitter : emitters) {
        const auto [x, y, z] = emitter.ToXyz();
        // Written as a negation so that NaN fails too. One sum tests all three components, since
        // an infinite or undefined one spoils it.
        if (!(emitter.y >= SmallestY && emitter.luminance >= 0 && std::isfinite(x + y + z)))
            emitter = XyyColor::FromXyz({});
    }
}

bool EmitterDefinition::HasSameEmitters(const EmitterDefinition& other) const {
    for (size_t i = 0; i < emitters.size(); ++i)
        if (HasEmitter(i) && !(AreEqual(emitters[i], other.emitters[i]) &&
                               emitters[i].luminance == other.emitters[i].luminance))
            return false;
    return flags == other.flags && referenceTemperature == other.referenceTemperature &&
           std::equal(referencePrimaries.begin(), referencePrimaries.end(), other.referencePrimaries.begin(),
                      AreEqual);
}

// The hull and the mix table are built from definition_, which must therefore be declared before
// them: members are initialised in the order of their declaration.
MechanicalColorimetry::MechanicalColorimetry(const EmitterDefinition& definition)
    : definition_(definition), gamut_(FindGamut(GetEmitters(definition_, 0x1FF))),
      mixes_(GetEmitters(definition_, 0x1FF)) {
    const auto& emitters = definition_.emitters;
    Vector3f white;
    for (size_t i = 0; i < emitters.size(); ++i) {
        if (!definition_.HasEmitter(i))
            continue;
        const Vector3f xyz = emitters[i].ToXyz();
        lights_[i] = i == 0 ? ConvertXyzToAp1(xyz) : ConvertXyzToLight(xyz);
        // The base emitter is left out here and added after the correction of white, just as
        // MixEmitters does it.
        white += i == 0 ? Vector3f() : lights_[i];
    }
    Core::Types::ComputeCorrelatedColorTemperature(emitters[0].ToXyz(), baseTemperature_);
    referenceToXyz_ = CreateReference(GetWhite(definition_.referenceTemperature));
    // GetReferenceMix sets only red, green and blue, and the light of the base emitter is added
    // apart. A table that counted the base in would give another luminance.
    if (definition_.flags == EmitterDefinition::Wrgb)
        rgbMixes_.emplace(GetEmitters(definition_, EmitterDefinition::Rgb));
    if (IsRgbSet())
        CorrectWhite();
    greatest_ = GetLargest((whiteCorrection_ ? whiteCorrection_->Transform(white) : white) + lights_[0]);
}

ColorMatrix MechanicalColorimetry::CreateReference(const Vector3f& white) const {
    const auto& [red, green, blue] = definition_.referencePrimaries;
    ColorMatrix toXyz;
    ColorMatrix toRgb;
    ColorMatrix::FromPrimaries(red, green, blue, white, toXyz, toRgb);
    return toXyz;
}

void MechanicalColorimetry::CorrectWhite() {
    constexpr float GreatestDifference = 500; // K
    Vector3f white;
    for (size_t i = 1; i <= 3; ++i) {
        const auto [red, green, blue] = ConvertXyzToAp1(definition_.emitters[i].ToXyz());
        white += {std::max(red, 0.0f), std::max(green, 0.0f), std::max(blue, 0.0f)};
    }
    white = ConvertAp1ToXyz(white);
    float kelvin = 0;
    // With a reference of 6500 K, a sum of red, green and blue at 6900 K gets a correction. One at
    // 7100 K gets none, and MixEmitters then goes through GetReferenceMix.
    if (!Core::Types::ComputeCorrelatedColorTemperature(white, kelvin) ||
        std::abs(kelvin - definition_.referenceTemperature) > GreatestDifference)
        return;
    const ColorMatrix adaptation =
        Core::Types::CreateBradfordAdaptation(white / white.y, GetWhite(definition_.referenceTemperature));
    const auto correct = [&](const Vector3f& color) {
        return ConvertXyzToAp1(adaptation.Transform(ConvertAp1ToXyz(color)));
    };
    // What becomes of the three unit colours makes up the whole matrix, so one Transform later
    // replaces three.
    const Vector3f red = correct({1, 0, 0});
    const Vector3f green = correct({0, 1, 0});
    const Vector3f blue = correct({0, 0, 1});
    whiteCorrection_ = {{red.x, red.y, red.z, green.x, green.y, green.z, blue.x, blue.y, blue.z}};
}

Vector3f MechanicalColorimetry::MixEmitters(const Levels& levels, float whitePoint) const {
    if (!(greatest_ > 0))
        return {};
    Vector3f mix;
    // With a white point, or without a correction, the levels of red, green and blue count as a
    // colour in the reference primaries. Otherwise the lights of the emitters simply add up.
    if (IsRgbSet() && (whitePoint != 0 || !whiteCorrection_)) {
        mix = GetReferenceMix({levels[1], levels[2], levels[3]}, whitePoint);
    } else {
        for (size_t i = 1; i < lights_.size(); ++i)
            mix += lights_[i] * levels[i];
        if (whiteCorrection_)
            mix = whiteCorrection_->Transform(mix);
    }
    return (mix + lights_[0] * levels[0]) / greatest_;
}

Vector3f MechanicalColorimetry::GetReferenceMix(const Vector3f& rgb, float whitePoint) const {
    // Only the ratio of the components decides the chromaticity; their size comes back at the end
    // through the largest one. So (0.5, 0.25, 0) is (1, 0.5, 0) at half the light.
    const float largest = GetLargest(rgb);
    if (!(largest > 0))
        return {};
    const ColorMatrix toXyz = whitePoint != 0 ? CreateReference(GetWhite(whitePoint)) : referenceToXyz_;
    XyyColor color = XyyColor::FromXyz(toXyz.Transform(rgb));
    if (!IsInGamut(color))
        color = ClipToGamut(color, whitePoint != 0 ? whitePoint : definition_.referenceTemperature);
    const auto& emitters = definition_.emitters;
    // The table gives a part of the whole: 0.6 with luminances of 20, 70 and 10 makes 60.
    color.luminance = (rgbMixes_ ? *rgbMixes_ : mixes_).GetLuminance(color) *
                      (emitters[1].luminance + emitters[2].luminance + emitters[3].luminance);
    return ConvertXyzToLight(color.ToXyz()) * largest;
}

Vector3f MechanicalColorimetry::GetFilamentLight(float level) const {
    constexpr Vector3f Glow{1.9316727f, 0.69598848f, 0.09294382f};
    if (!(greatest_ > 0))
        return {};
    const float e = std::clamp(level, 0.0f, 1.0f);
    // The curve gives 1.01 at full, hence the upper clamp, and about 0.39 at a level of 0.5. Below
    // about 0.12 it is negative and cut to black.
    const float output = std::clamp(3.19f * e * e - 0.37f * e - 1.81f * e * e * e, 0.0f, 1.0f);
    const float heat = std::pow(11.111111f * e, 1.5f) * 2.9123202e33f * std::pow(e, 32.0f) + 1;
    // Slides the colour from Glow to the emitter's own light: 0 at the bottom, about 0.83 at half
    // level, 1 at full.
    const float white = std::clamp(1.159f - 1.93f * std::pow(heat, -0.031f), 0.0f, 1.0f);
    const Vector3f light = lights_[0] * white + Glow * (definition_.emitters[0].luminance * (1 - white));
    return light * (output / greatest_);
}

Vector3f MechanicalColorimetry::GetTemperatureLight(float kelvin) const {
    return GetBrightestLight(XyColor::FromColorTemperature(kelvin != 0 ? kelvin : baseTemperature_));
}

Vector3f MechanicalColorimetry::GetRgbLight(const Vector3f& rgb, float whitePoint) const {
    const float largest = GetLargest(rgb);
    if (!(largest > 0))
        return {};
    Vector3f xyz = referenceToXyz_.Transform(rgb);
    // Here a white point adapts the finished colour, whereas GetReferenceMix builds a new matrix
    // with it.
    if (whitePoint != 0)
        xyz =
            Core::Types::CreateBradfordAdaptation(referenceToXyz_.Transform({1, 1, 1}), GetWhite(whitePoint))
                .Transform(xyz);
    XyyColor color = XyyColor::FromXyz(xyz);
    if (!IsInGamut(color))
        color = ClipToGamut(color, whitePoint != 0 ? whitePoint : definition_.referenceTemperature);
    return GetBrightestLight(color) * largest;
}

Vector3f MechanicalColorimetry::GetXyLight(const XyColor& color, float brightness) const {
    constexpr float WhiteTemperature = 6500;
    const XyColor reached = IsInGamut(color) ? color : ClipToGamut({color.x, color.y, 1}, WhiteTemperature);
    return brightness > 0 ? GetBrightestLight(reached) * brightness : Vector3f();
}

Vector3f MechanicalColorimetry::GetBrightestLight(const XyColor& color) const {
    // Fewer than three corners enclose no area; the colour is then given a luminance of 1 without
    // a lookup.
    const float luminance = gamut_.size() > 2 ? GetLuminance(color) : 1;
    return ConvertXyzToLight(XyyColor(color.x, color.y, luminance).ToXyz());
}

bool MechanicalColorimetry::IsInGamut(const XyColor& color) const {
    // FindGamut lists the corners counterclockwise, so inside is to the left of each edge. Points
    // on an edge count as inside, and without corners every colour does.
    for (size_t i = 0; i < gamut_.size(); ++i)
        if (GetTurn(gamut_[i], gamut_[(i + 1) % gamut_.size()], color) < 0)
            return false;
    return true;
}

XyyColor MechanicalColorimetry::ClipToGamut(const XyyColor& color, float whiteTemperature) const {
    const XyColor white = XyColor::FromColorTemperature(whiteTemperature);
    const XyColor way(color.x - white.x, color.y - white.y);
    for (size_t i = 0; i < gamut_.size(); ++i) {
        const XyColor& begin = gamut_[i];
        const XyColor& end = gamut_[(i + 1) % gamut_.size()];
        const XyColor edge(end.x - begin.x, end.y - begin.y);
        const XyColor toBegin(begin.x - white.x, begin.y - white.y);
        // Solves white + way * alongWay = begin + edge * alongEdge. From white (0.3, 0.3) to (0.7,
        // 0.3), the edge from (0.5, 0.1) to (0.5, 0.5) gives 0.5 for both, so the colour lands on
        // (0.5, 0.3).
        const float determinant = way.x * edge.y - way.y * edge.x;
        const float alongWay = (toBegin.x * edge.y - toBegin.y * edge.x) / determinant;
        const float alongEdge = (toBegin.x * way.y - toBegin.y * way.x) / determinant;
        if (!(alongWay > 0 && alongEdge >= 0 && alongEdge <= 1)) // Parallel lines give no numbers.
            continue;
        XyyColor clipped(begin.x + edge.x * alongEdge, begin.y + edge.y * alongEdge, color.luminance);
        // The same luminance means another largest component at another chromaticity; the factor
        // keeps that component as it was.
        const float brightness = GetBrightness(color);
        if (brightness > 0)
            clipped.luminance *= GetBrightness(clipped) / brightness;
        return clipped;
    }
    // No edge was hit, as when the hull has no corner or just one.
    return color;
}

} // namespace Model::RealTime
