/*
 * Converts between chromaticities, XYZ and linear RGB, and between colours and their temperatures.
 * From a temperature the way leads through polynomials; the way back searches a table of lines and
 * interpolates, so a round trip is only approximate.
 */
#include "Core/Types/XyColor.h"

#include "Core/Types/Color.h"
#include "Core/Types/ColorMatrix.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Core::Types {

using Composite::Vector3f;

// Approximates the curve of black bodies by cubic polynomials, x from the reciprocal temperature
// and then y from x. 6500 K gives about x = 0.3135 and y = 0.3237. The luminance is set to 1.
XyyColor XyColor::FromColorTemperature(float kelvin) {
    const double t = std::clamp(kelvin, 1667.0f, 25000.0f);
    const double x = t < 4000 ? -266123900 / (t * t * t) - 234358.9 / (t * t) + 877.6956 / t + 0.17991
                              : -3025846900 / (t * t * t) + 2107037.9 / (t * t) + 222.6347 / t + 0.24039;
    double y = 0;
    // y has one more piece than x, with a break at 2222 K. The pieces are chosen by temperature,
    // not by x, and must stay matched to the formula for x above.
    if (t < 2222)
        y = -1.1063814 * x * x * x - 1.3481102 * x * x + 2.18555832 * x - 0.20219684;
    else if (t < 4000)
        y = -0.9549476 * x * x * x - 1.37418593 * x * x + 2.09137015 * x - 0.16748866;
    else
        y = 3.081758 * x * x * x - 5.8733867 * x * x + 3.75112997 * x - 0.37001482;
    return {static_cast<float>(x), static_cast<float>(y), 1};
}

Vector3f XyColor::ToRgb() const {
    // With Y = 1, X is x / y and Z is (1 - x - y) / y: 0.3127 and 0.3290 give about 0.950 and
    // 1.089.
    const auto [red, green, blue] = ClampToUnit(ConvertXyzToLinear({x / y, 1, (1 - x - y) / y}));
    const float largest = std::max({red, green, blue});
    // Without this, black would divide 0 by 0.
    if (largest == 0)
        return {};
    return {red / largest, green / largest, blue / largest};
}

AcesColor XyColor::ToAces() const {
    // Unlike in ToRgb, nothing is clamped before the scaling.
    const auto [red, green, blue] = ConvertXyzToAp0({x / y, 1, (1 - x - y) / y});
    const float largest = std::max({red, green, blue});
    if (largest == 0)
        return {red, green, blue};
    return {red / largest, green / largest, blue / largest};
}

XyyColor XyyColor::FromXyz(const Vector3f& xyz) {
    const float sum = xyz.x + xyz.y + xyz.z;
    // The chromaticity of white keeps y away from 0, so that later divisions by it work.
    if (sum == 0)
        return {0.3127159f, 0.3290015f, 0};
    return {xyz.x / sum, xyz.y / sum, xyz.y};
}

Vector3f XyyColor::ToXyz() const {
    if (y == 0)
        return {};
    // luminance / y is the sum X + Y + Z by which FromXyz divided.
    return {x * luminance / y, luminance, (1 - x - y) * luminance / y};
}

namespace {

/// A line of equal correlated temperature in the CIE 1960 diagram.
struct IsotemperatureLine {
    // In 1/K: 100e-6 is 10000 K. The table must ascend by it, as the search compares neighbours.
    double reciprocal; ///< of the temperature
    double u;
    double v;
    double slope;
};

/// From A. R. Robertson, "Computation of correlated color temperature and distribution temperature", 1968.
constexpr IsotemperatureLine IsotemperatureLines[] = {
    {std::numeric_limits<double>::min(), 0.18006, 0.26352, -0.24341},
    {10e-6, 0.18066, 0.26589, -0.25479},
    {20e-6, 0.18133, 0.26846, -0.26876},
    {30e-6, 0.18208, 0.27119, -0.28539},
    {40e-6, 0.18293, 0.27407, -0.30470},
    {50e-6, 0.18388, 0.27709, -0.32675},
    {60e-6, 0.18494, 0.28021, -0.35156},
    {70e-6, 0.18611, 0.28342, -0.37915},
    {80e-6, 0.18740, 0.28668, -0.40955},
    {90e-6, 0.18880, 0.28997, -0.44278},
    {100e-6, 0.19032, 0.29326, -0.47888},
    {125e-6, 0.19462, 0.30141, -0.58204},
    {150e-6, 0.19962, 0.30921, -0.70471},
    {175e-6, 0.20525, 0.31647, -0.84901},
    {200e-6, 0.21142, 0.32312, -1.0182},
    {225e-6, 0.21807, 0.32909, -1.2168},
    {250e-6, 0.22511, 0.33439, -1.4512},
    {275e-6, 0.23247, 0.33904, -1.7298},
    {300e-6, 0.24010, 0.34308, -2.0637},
    {325e-6, 0.24792, 0.34655, -2.4681},
    {350e-6, 0.25591, 0.34951, -2.9641},
    {375e-6, 0.26400, 0.35200, -3.5814},
    {400e-6, 0.27218, 0.35407, -4.3633},
    {425e-6, 0.28039, 0.35577, -5.3762},
    {450e-6, 0.28863, 0.35714, -6.7262},
    {475e-6, 0.29685, 0.35823, -8.5955},
    {500e-6, 0.30505, 0.35907, -11.324},
    {525e-6, 0.31320, 0.35968, -15.628},
    {550e-6, 0.32129, 0.36011, -23.325},
    {575e-6, 0.32931, 0.36038, -40.770},
    {600e-6, 0.33724, 0.36051, -116.45},
};

} // namespace

// Finds the first two neighbouring lines with the colour between them. When it returns false,
// kelvin is left untouched. WhiteD65 has u = 0.1978 and v = 0.3122 and lies between 150e-6 and
// 175e-6, about 0.15 of the way, which gives 153.8e-6 or roughly 6500 K.
bool ComputeCorrelatedColorTemperature(const Vector3f& xyz, float& kelvin) {
    const auto [x, y, z] = xyz;
    if (x < 1e-20f && y < 1e-20f && z < 1e-20f)
        return false;
    const double sum = x + 15.0 * y + 3.0 * z;
    const double u = 4.0 * x / sum;
    const double v = 6.0 * y / sum;
    const auto getDistance = [u, v](const IsotemperatureLine& line) {
        // Measured along v, not at a right angle to the line. That is enough for the sign, which
        // tells the side.
        return v - line.v - line.slope * (u - line.u);
    };

    // The colour lies between the two lines that see it on different sides.
    for (size_t i = 1; i < std::size(IsotemperatureLines); ++i) {
        const IsotemperatureLine& before = IsotemperatureLines[i - 1];
        const IsotemperatureLine& after = IsotemperatureLines[i];
        double distanceBefore = getDistance(before);
        double distanceAfter = getDistance(after);
        if ((distanceBefore < 0) == (distanceAfter < 0))
            continue;
        // Turns both into perpendicular distances, which the interpolation needs because the two
        // slopes differ.
        distanceBefore /= std::sqrt(1 + before.slope * before.slope);
        distanceAfter /= std::sqrt(1 + after.slope * after.slope);
        // The signs differ, so the divisor can't be 0 and the part lies between 0 and 1.
        const double part = distanceBefore / (distanceBefore - distanceAfter);
        // Interpolates the reciprocals, in which the table is evenly stepped, and not the
        // temperatures.
        kelvin = static_cast<float>(1 / ((1 - part) * before.reciprocal + part * after.reciprocal));
        return true;
    }
    return false;
}

} // namespace Core::Types
