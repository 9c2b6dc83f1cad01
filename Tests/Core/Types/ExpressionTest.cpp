/*
 * Checks how typed expressions are read into values and how values are written as text. Read and
 * GetError pass texts to Evaluate and IsValid, Show passes values to FormatValue, and most tests
 * run tables of cases through these helpers. The system of measures and the decimal separator
 * outlast a call, so tests that change them rely on the fixture to put them back. The last test
 * joins both directions by reading what was written.
 */
#include "Core/Types/Expression.h"

#include <gtest/gtest.h>

#include <string>

using namespace Core::Types;
using namespace Core::Types::Expression;

namespace {

/// Leaves the user's settings as they begin.
class ExpressionTest : public testing::Test {
protected:
    // Runs after each test, even a failed one, so a test that changes a setting needs no cleanup.
    // It sets metric and a point, whatever was set before.
    ~ExpressionTest() override {
        SetImperial(false);
        SetDecimalSeparator(U'.');
    }
};

// The unit applies only to numbers that carry none. An unexpected error is reported with its text,
// and the value is returned all the same.
float Read(const std::string& text, Kind kind, DefaultUnit unit = DefaultUnit::Metre) {
    Error error = Error::None;
    const float value = Evaluate(String::FromUtf8(text), kind, unit, error);
    EXPECT_EQ(error, Error::None) << text;
    return value;
}

Error GetError(const std::string& text, Kind kind) {
    Error error = Error::None;
    const bool valid = IsValid(String::FromUtf8(text), kind, error);
    EXPECT_EQ(valid, error == Error::None);
    return error;
}

// Opens parentheses without closing them. An open one at the end is no error, as "2m + (1m" shows,
// so only the depth can make such a text fail.
std::string Nested(int depth) {
    std::string text = "1";
    text.insert(0, depth, '(');
    return text;
}

std::string Show(float value, Kind kind, bool showOtherSystem = false, bool feetAndInches = true) {
    return FormatValue(value, kind, showOtherSystem, feetAndInches).ToStdString();
}

} // namespace

TEST_F(ExpressionTest, ReadsLengthsInBothSystems) {
    // A unit applies to the whole term before it: (3 + 4)/2" is 3.5 inches, or 0.0889m. Lengths
    // side by side form one sum that takes the sign in front, so 1m - 20cm 5mm is 1 - 0.205 =
    // 0.795. A plain factor stays a plain number, so 2 * 3dm is 0.6 even when feet are the
    // default.
    const struct {
        const char* text;
        float metric;
        float imperial;
    } cases[] = {
        {"1/2\"", 0.0127f, 0.0127f},       {"6/2", 3, 0.9144f},
        {"(3 + 4)/2", 3.5f, 1.0668f},      {"1m + 2", 3, 1.6096f},
        {"5 1/2\"", 0.1397f, 0.1397f},     {"5' 6 1/2\"", 1.6891f, 1.6891f},
        {"(3 + 4)/2\"", 0.0889f, 0.0889f}, {"10", 10, 3.048f},
        {"5' 6\"", 1.6764f, 1.6764f},      {"-5' 6\"", -1.6764f, -1.6764f},
        {"1m 20cm", 1.2f, 1.2f},           {"1m - 20cm 5mm", 0.795f, 0.795f},
        {"2 * 3dm", 0.6f, 0.6f},           {"2m + (1m", 3, 3},
    };
    for (const auto& test : cases) {
        EXPECT_FLOAT_EQ(Read(test.text, Kind::Position), test.metric) << test.text;
        EXPECT_FLOAT_EQ(Read(test.text, Kind::Position, DefaultUnit::Foot), test.imperial) << test.text;
    }
    EXPECT_FLOAT_EQ(Read("6", Kind::Length, DefaultUnit::Inch), 0.1524f);
    // A pound is read as 0.454kg; the 4.5359 of the exact pound would lie outside the tolerance.
    EXPECT_FLOAT_EQ(Read("10", Kind::Mass, DefaultUnit::Pound), 4.54f);
}

TEST_F(ExpressionTest, ReadsTheOtherKinds) {
    // Division runs from left to right, so 10/2/5 is 1, and neighbours are added after
    // multiplying, so 2 3*4 is 2 + 12. A bare number among percentages is itself a percentage:
    // 50%+10 gives 0.6.
    const struct {
        const char* text;
        Kind kind;
        float value;
    } cases[] = {
        {"1,5", Kind::Number, 1.5f},        {"2*3*4", Kind::Number, 24},
        {"10/2/5", Kind::Number, 1},        {"2 3*4", Kind::Number, 14},
        {"5*-3", Kind::Number, -15},        {"5 - -3", Kind::Number, 8},
        {"-(2 + 1) * 2", Kind::Number, -6}, {"2*1.5kg", Kind::Mass, 3},
        {"1kg 250g", Kind::Mass, 1.25f},    {"1.5kva", Kind::Power, 1500},
        {"50", Kind::Percentage, 0.5f},     {"100/2", Kind::Percentage, 0.5f},
        {"50*2", Kind::Percentage, 1},      {"50%+10", Kind::Percentage, 0.6f},
        {"1:50", Kind::Ratio, 0.02f},       {"+1.5EV", Kind::Exposure, 1.5f},
        {"90 °", Kind::Angle, 90},
    };
    for (const auto& test : cases)
        EXPECT_FLOAT_EQ(Read(test.text, test.kind), test.value) << test.text;
}

TEST_F(ExpressionTest, SaysWhatIsWrong) {
    // Both "nan" and "inf" are read as numbers and then refused by range. 1e39 would fit a double
    // but not a float, while 1e999 fits neither. The hundredth open parenthesis is the last one
    // accepted, and a million of them must end in the same plain error as 101.
    const struct {
        std::string text;
        Kind kind;
        Error error;
    } cases[] = {
        {"1/0", Kind::Number, Error::DivisionByZero},
        {"(1))", Kind::Number, Error::MissingOpeningParenthesis},
        {"abc", Kind::Number, Error::NotANumber},
        {"", Kind::Number, Error::NotANumber},
        {"5kg", Kind::Length, Error::WrongUnit},
        {"-1", Kind::Length, Error::OutOfRange},
        {"0", Kind::Ratio, Error::OutOfRange},
        {"nan", Kind::Number, Error::OutOfRange},
        {"inf", Kind::Position, Error::OutOfRange},
        {"1e999", Kind::Angle, Error::OutOfRange},
        {"1e39", Kind::Angle, Error::OutOfRange},
        {Nested(100), Kind::Number, Error::None},
        {Nested(101), Kind::Number, Error::NotANumber},
        {Nested(1'000'000), Kind::Number, Error::NotANumber},
    };
    for (const auto& test : cases)
        EXPECT_EQ(GetError(test.text, test.kind), test.error) << test.text.substr(0, 20);
    // A null text has an error of its own, unlike the empty text above, and evaluates to 0.
    Error error = Error::None;
    EXPECT_EQ(Evaluate(nullptr, Kind::Number, DefaultUnit::Metre, error), 0);
    EXPECT_EQ(error, Error::NoText);
}

TEST_F(ExpressionTest, WritesValuesAsPeopleDo) {
    // Rounding comes before the split into units: 1999.7 becomes 2000 and thus 2kW, not 1kW 1000W.
    // Ratios below 1 are turned over, so 0.02 is written as 1:50, and negative zero loses its
    // sign.
    const struct {
        float value;
        Kind kind;
        const char* text;
    } cases[] = {
        {1.2f, Kind::Length, "1.2m"},
        {1, Kind::Length, "1m"},
        {0.25f, Kind::Length, "250mm"},
        {1.234f, Kind::Length, "1.234m"},
        {0, Kind::Length, "0m"},
        {-0.5f, Kind::Position, "-500mm"},
        {1500, Kind::Power, "1.5KW"},
        {1250, Kind::Power, "1kW 250W"},
        {800, Kind::Power, "800W"},
        {2000, Kind::Power, "2kW"},
        {1999.7f, Kind::Power, "2kW"},
        {2.25f, Kind::Mass, "2kg 250g"},
        {2.5f, Kind::Mass, "2.5kg"},
        {1.5f, Kind::Exposure, "+1.50EV"},
        {-2, Kind::Exposure, "-2EV"},
        {0, Kind::Exposure, "0EV"},
        {0.02f, Kind::Ratio, "1:50"},
        {0.5f, Kind::Ratio, "1:2"},
        {2.5f, Kind::Ratio, "2.50:1"},
        {1, Kind::Ratio, "1:1"},
        {0.125f, Kind::Percentage, "12.5%"},
        {0.29f, Kind::Percentage, "29%"},
        {-0.0f, Kind::Angle, "0°"},
        {22.5f, Kind::Angle, "22.5°"},
        {1.5f, Kind::Number, "1.50"},
        {0.125f, Kind::Time, "0.125s"},
        {6500, Kind::ColorTemperature, "6500K"},
    };
    for (const auto& test : cases)
        EXPECT_EQ(Show(test.value, test.kind), test.text);
    EXPECT_TRUE(FormatValue(0, Kind::Ratio, false, false).IsNull());
    // The last test walks the kinds 0 to 15, and 16 is the first number past them. It gives null,
    // not an empty text.
    EXPECT_TRUE(FormatValue(1, static_cast<Kind>(16), false, false).IsNull());
}

TEST_F(ExpressionTest, ShowsTheOtherSystemWhereAValueComesFromThere) {
    // The other system is added only where the value is round there: 0.6096m is exactly 2 feet,
    // but 0.6m is about 23.6 inches.
    EXPECT_EQ(Show(0.6096f, Kind::Length, true), "609.6mm (2')");
    EXPECT_EQ(Show(0.6f, Kind::Length, true), "600mm");
    EXPECT_EQ(Show(0.45359237f, Kind::Mass, true), "0kg 454g (1lbs)");
    SetImperial(true);
    EXPECT_EQ(Show(1, Kind::Length, true), "3' 3.4\" (1m)");
    EXPECT_EQ(Show(1, Kind::Length, false, false), "3.28'");
    EXPECT_EQ(Show(0, Kind::Length, true), "0'");
    EXPECT_EQ(Show(1.6764f, Kind::Length, true), "5' 6\"");
    // 0.30476m is 11.998 inches. Rounded to 12, it has to carry over into a whole foot.
    EXPECT_EQ(Show(0.30476f, Kind::Length), "1'");
    EXPECT_EQ(Show(-0.0254f, Kind::Position), "-1\"");
    EXPECT_EQ(Show(10, Kind::Mass, true), "22.0lbs (10kg)");
}

TEST_F(ExpressionTest, UsesTheDecimalSeparatorOfTheUser) {
    SetDecimalSeparator(U',');
    EXPECT_EQ(Show(1.25f, Kind::Length), "1,25m");
    EXPECT_EQ(Read("1,25", Kind::Length), 1.25f);
    EXPECT_EQ(Read("1.25", Kind::Length), 1.25f);
    // Reading accepts the separator that is set, besides the comma and the point.
    SetDecimalSeparator(U'\u066B');
    EXPECT_EQ(Read(Show(1.25f, Kind::Length), Kind::Length), 1.25f);
}

/// An edit box shows a value and then reads its own text.
TEST_F(ExpressionTest, ReadsWhatItWrites) {
    for (const bool imperial : {false, true}) {
        SetImperial(imperial);
        for (uint32_t kind = 0; kind < 16; ++kind) {
            for (const float value : {0.05f, 0.25f, 0.3f, 1.0f, 1.2345f, 12.7f, 800.0f, 1250.0f, 1500.0f}) {
                const std::string text = Show(value, Kind(kind));
                const double tolerance = Kind(kind) == Kind::Power ? 0.5 : 0.05; // whole watts
                // The tolerance grows with the value, as the text keeps few digits: for 1500 it is
                // 0.05 + 7.5, and for power 0.5 + 7.5.
                EXPECT_NEAR(Read(text, Kind(kind), GetDefaultUnit()), value, tolerance + value * 0.005)
                    << text;
            }
        }
    }
}
