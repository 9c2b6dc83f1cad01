/*
 * Builds a film curve through three points for a display's highest luminance, and runs it
 * backwards. Each half between two points is a quadratic spline of three pieces over logarithms to
 * base 10; the inverse picks the half, then the piece, and solves its quadratic equation.
 */
#include "UI/Gx/Frame/ToneScale.h"

#include <algorithm>
#include <cmath>

namespace UI::Gx {

namespace {

constexpr float MiddleGrey = 0.18F;
constexpr float MinimumLuminance = 0.0001F;
constexpr float MinimumStops = -15; ///< of that luminance below middle grey

/// The value at x on the line through two points; beyond them, that of the nearer one.
float Interpolate(float x, float x0, float y0, float x1, float y1) {
    return y0 + std::clamp((x - x0) / (x1 - x0), 0.0F, 1.0F) * (y1 - y0);
}

/// Straight lines through both ends, which meet in a bend.
std::array<float, 6> ComputeCoefficients(const ToneScale::Point& low, const ToneScale::Point& high,
                                         float bend) {
    const float knot = (std::log10(high.x) - std::log10(low.x)) / 3;
    const auto getLine = [knot](const ToneScale::Point& point, float knots) {
        return std::log10(point.y) + point.slope * knots * knot;
    };
    const float middle = std::log10(low.y) + bend * (std::log10(high.y) - std::log10(low.y));
    const float end = getLine(high, 0.5F);
    // The mean of two neighbouring coefficients is the curve's value at a knot. Those half a knot
    // to either side of an end average to the logarithm of `point.y`, so the curve meets its
    // points.
    return {getLine(low, -0.5F), getLine(low, 0.5F), middle, getLine(high, -0.5F), end, end};
}

/// Solves the piece of the spline that holds the value. The result counts from `low` on.
float InvertSpline(float value, const std::array<float, 6>& coefficients, const ToneScale::Point& low,
                   const ToneScale::Point& high) {
    const float* c = coefficients.data();
    int piece = 0;
    while (piece < 2 && value > (c[1] + c[2]) / 2) {
        ++piece;
        ++c;
    }
    const float a = 0.5F * c[0] - c[1] + 0.5F * c[2];
    const float b = c[1] - c[0];
    const float rest = 0.5F * (c[0] + c[1]) - value;
    const float root = std::sqrt(std::max(b * b - 4 * a * rest, 0.0F));
    // This form of the root has no division by `a`, which is 0 where a piece is straight. With
    // coefficients 1, 2, 3 and the value 2, `rest` is -0.5 and the place 0.5.
    const float place = root + b == 0 ? 0 : -2 * rest / (root + b);
    const float knot = (std::log10(high.x) - std::log10(low.x)) / 3;
    return std::log10(low.x) + (place + static_cast<float>(piece)) * knot;
}

} // namespace

ToneScale::ToneScale(float maximumLuminance, float exposureShift) {
    // A display of 1000 candelas gets about 13 stops above middle grey.
    const float stops = Interpolate(std::log10(maximumLuminance), std::log10(48.0F), 6.5F, 4, 18);
    minimum = {MiddleGrey * std::exp2(MinimumStops), MinimumLuminance, 0};
    middle = {MiddleGrey, 4.8F, 1.55F};
    maximum = {MiddleGrey * std::exp2(stops), maximumLuminance, 0};
    lowCoefficients = ComputeCoefficients(minimum, middle, 0.18F);
    highCoefficients = ComputeCoefficients(middle, maximum, Interpolate(stops, 6.5F, 0.89F, 18, 0.9F));
    // The coefficients stay valid: scaling all x alike moves their logarithms but not the
    // distances between them, which are all that counts there.
    for (Point* point : {&minimum, &middle, &maximum})
        point->x *= std::exp2(-exposureShift);
}

float InverseToneScale(float luminance, const ToneScale& scale) {
    // 0 and negative light have no logarithm; they end up at the minimum.
    const float value = std::log10(std::max(luminance, 1e-10F));
    if (value <= std::log10(scale.minimum.y))
        return scale.minimum.x;
    if (value >= std::log10(scale.maximum.y))
        return scale.maximum.x;
    return std::pow(10.0F, value <= std::log10(scale.middle.y)
                               ? InvertSpline(value, scale.lowCoefficients, scale.minimum, scale.middle)
                               : InvertSpline(value, scale.highCoefficients, scale.middle, scale.maximum));
}

} // namespace UI::Gx
