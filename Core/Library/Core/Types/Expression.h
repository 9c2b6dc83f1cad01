#pragma once

#include "Core/Types/String.h"

#include <cstdint>

/// Numbers with units, as people type and read them: "1m 20cm", "5' 6\"", "(3 + 4)/2", "1:50".
namespace Core::Types::Expression {

/// What a number measures, with its base unit. Values are always kept in base units.
enum class Kind : uint32_t {
    Number = 0,
    Length = 1,            ///< metres, not negative
    Position = 2,          ///< metres
    Mass = 3,              ///< kilograms
    Power = 4,             ///< watts
    Time = 5,              ///< seconds
    Angle = 6,             ///< degrees
    Frequency = 7,         ///< hertz
    Percentage = 8,        ///< a fraction: 1 is 100 %
    Ratio = 9,             ///< a factor: 0.02 is 1:50
    TypeSize = 10,         ///< points
    Luminance = 11,        ///< nits
    LuminousFlux = 12,     ///< lumens
    Exposure = 13,         ///< EV
    ColorTemperature = 14, ///< kelvins
    Illuminance = 15,      ///< lux
};

/// What a number without a unit means in lengths and masses.
enum class DefaultUnit : uint32_t {
    Metre = 1,
    Foot = 5,
    Inch = 6,
    Pound = 9,
};

enum class Error : uint32_t {
    None = 0,
    NoText = 1,
    DivisionByZero = 2,
    OutOfRange = 3,
    NotANumber = 4,
    WrongUnit = 5,
    MissingOpeningParenthesis = 6,
};

/// The value in base units; 0 on an error.
float Evaluate(const String& text, Kind kind, DefaultUnit defaultUnit, Error& error);

/// Whether the text has a value under the user's system of measurement.
bool IsValid(const String& text, Kind kind, Error& error);

/// The value with its unit under the user's system of measurement; null for a ratio that is not positive.
/// `showOtherSystem` adds the other system in parentheses when the value looks as if it was entered there.
/// `feetAndInches` gives 5' 6" in place of 5.50'.
String FormatValue(float value, Kind kind, bool showOtherSystem, bool feetAndInches);

/// The characters that an edit box lets the user type.
String GetValidCharacters(Kind kind);

/// Every "." and "," becomes the user's decimal separator.
String LocalizeDecimalSeparator(String text);

/// The user's system of measurement and decimal separator: metric and "." until start-up has set them.
void SetImperial(bool imperial);
bool IsImperial();
void SetDecimalSeparator(char32_t separator);

/// Foot in the imperial system, else metre.
DefaultUnit GetDefaultUnit();

} // namespace Core::Types::Expression
