/*
 * Rounds lengths in metres and turns them into text. FormatLength first calls RoundLength, whose
 * step depends on precision and unit, then converts the result and lets FormatDecimal choose the
 * decimals. For the automatic unit, Expression decides between metric and imperial steps and also
 * makes the text.
 */
#include "Model/Base/Scenery/Lengths.h"

#include "Core/Types/Expression.h"
#include "Core/Types/StringFormatter.h"

#include <cmath>

namespace Model::Base {

using Core::Types::String;

namespace {

bool IsImperial(MeasurementUnits unit) {
    switch (unit) {
    case MeasurementUnits::Metres:
    case MeasurementUnits::Millimetres:
        return false;
    case MeasurementUnits::Feet:
    case MeasurementUnits::Inches:
        return true;
    default:
        return Core::Types::Expression::IsImperial();
    }
}

/// Nearly counts, too: within 0.00005 of the step.
bool IsMultiple(double value, double step) {
    const double remainder = std::abs(std::fmod(value, step));
    return remainder < 0.00005 || remainder > step - 0.00005;
}

/// With as few decimals as the value needs.
String FormatDecimal(double value, int maxDecimals, const char* suffix) {
    int decimals = 0;
    // Tries steps of 1, 0.1, 0.01 and so on until the value fits: 3 needs no decimals, 1.5 needs
    // one, 1.24 needs two.
    for (double step = 1; decimals < maxDecimals && !IsMultiple(value, step); step /= 10)
        ++decimals;
    Core::Types::StringFormatter formatter(U"{0}{1}");
    if (decimals == 0)
        formatter.AppendInteger(static_cast<int64_t>(value + std::copysign(0.00005, value)));
    else
        formatter.AppendPrintfArgument("%.*f", decimals, value);
    return formatter.AppendCStringArgument(suffix).ToString();
}

} // namespace

float RoundLength(float metres, MeasurementPrecisions precision, MeasurementUnits unit) {
    if (precision == MeasurementPrecisions::Full)
        return metres;
    const bool isCoarse = precision == MeasurementPrecisions::DecimetreOrFoot;
    const double step = IsImperial(unit) ? (isCoarse ? 0.3048 : 0.0254) : (isCoarse ? 0.1 : 0.01);
    // Half a step is added away from zero and the rest cut off: with a step of 0.01, 1.237 becomes
    // 124 steps or 1.24, and -1.237 becomes -1.24.
    return static_cast<float>(std::trunc((metres + std::copysign(step / 2, metres)) / step) * step);
}

String FormatLength(float metres, MeasurementPrecisions precision, MeasurementUnits unit) {
    const float length = RoundLength(metres, precision, unit);
    switch (unit) {
    case MeasurementUnits::Metres:
        return FormatDecimal(length, 3, "m");
    case MeasurementUnits::Millimetres:
        return FormatDecimal(length * 1000.0, 0, "mm");
    case MeasurementUnits::Feet:
        return FormatDecimal(length * 3.2808398544653277, 2, "'");
    case MeasurementUnits::Inches:
        return FormatDecimal(length * 39.370079215952515, 2, "\"");
    default:
        return Core::Types::Expression::FormatValue(length, Core::Types::Expression::Kind::Position, true,
                                                    true);
    }
}

} // namespace Model::Base
