/*
 * Reads typed quantities such as 5' 6" or 2*(3+4) and writes values back as text with units.
 * Evaluate turns separators into points, cuts the text into tokens, checks units and parentheses,
 * and then computes in base units such as metres, kilograms and watts; the evaluator relies on
 * both earlier steps. FormatValue picks the precision and, for lengths and masses, the system of
 * units. The settings for the system and the decimal separator are atomic and hold for the whole
 * process.
 */
#include "Core/Types/Expression.h"

#include "Core/Types/StringFormatter.h"

#include <atomic>
#include <cmath>
#include <string_view>
#include <vector>

namespace Core::Types::Expression {
namespace {

constexpr double Foot = 0.3048;
constexpr double Inch = 0.0254;
/// A typed pound; a shown one is exact.
constexpr double TypedPound = 0.454;
// A tenth of the exact pound: the step by which WriteMass recognises a value from the imperial
// system.
constexpr double TenthPound = 0.045359237;

std::atomic<bool> isImperial{false};
std::atomic<char32_t> decimalSeparator{U'.'};

// ReadUnit matches the start of the remaining text, so a longer word must stand before its own
// beginning: with m before mm, 5mm would leave an m behind.
struct Unit {
    std::u32string_view word;
    Kind kind;
    double factor;
};

/// The first word that fits counts. Capital watts are read because they are written so.
constexpr Unit Units[] = {
    {U"mm", Kind::Length, 0.001},     {U"cm", Kind::Length, 0.01},
    {U"dm", Kind::Length, 0.1},       {U"m", Kind::Length, 1},
    {U"'", Kind::Length, Foot},       {U"\"", Kind::Length, Inch},
    {U"kgs", Kind::Mass, 1},          {U"kg", Kind::Mass, 1},
    {U"gs", Kind::Mass, 0.001},       {U"g", Kind::Mass, 0.001},
    {U"lbs", Kind::Mass, TypedPound}, {U"lb", Kind::Mass, TypedPound},
    {U"kw", Kind::Power, 1000},       {U"kva", Kind::Power, 1000},
    {U"kW", Kind::Power, 1000},       {U"KW", Kind::Power, 1000},
    {U"w", Kind::Power, 1},           {U"va", Kind::Power, 1},
    {U"W", Kind::Power, 1},           {U"s", Kind::Time, 1},
    {U"°", Kind::Angle, 1},           {U"Hz", Kind::Frequency, 1},
    {U"%", Kind::Percentage, 0.01},   {U"pt", Kind::TypeSize, 1},
    {U"nit", Kind::Luminance, 1},     {U"lm", Kind::LuminousFlux, 1},
    {U"EV", Kind::Exposure, 1},       {U"K", Kind::ColorTemperature, 1},
    {U"lx", Kind::Illuminance, 1},
};

double GetDefaultFactor(Kind kind, DefaultUnit unit) {
    if (kind == Kind::Length || kind == Kind::Position)
        return unit == DefaultUnit::Foot ? Foot : unit == DefaultUnit::Inch ? Inch : 1;
    if (kind == Kind::Mass)
        return unit == DefaultUnit::Pound ? TypedPound : 1;
    return kind == Kind::Percentage ? 0.01 : 1;
}

bool IsInRange(float value, Kind kind) {
    // Evaluate passes a float, so a result too large for one arrives here as infinity.
    if (!std::isfinite(value))
        return false;
    switch (kind) {
    case Kind::Number:
    case Kind::Position:
    case Kind::Angle:
    case Kind::Exposure:
        return true;
    case Kind::Ratio:
        return value > 0;
    default:
        return value >= 0;
    }
}

// Reading

/// A number and the factor of its unit, or 0 without one.
struct Value {
    double number = 0;
    double factor = 0;

    // Without a unit the number stays as it is, and whoever ends the sum applies the default.
    double InBaseUnits() const { return factor ? number * factor : number; }
};

struct Token {
    char32_t sign = 0; ///< an operator or a parenthesis; 0 for a number
    double number = 0;
    const Unit* unit = nullptr; ///< the one written behind the number
};

using Tokens = std::vector<Token>;

/// Cuts a text into numbers with their units, and signs.
class Tokenizer {
public:
    explicit Tokenizer(const String& text) : text_(text), view_(text.GetView()) {}

    Error Run(Tokens& tokens) {
        // A round takes opening parentheses, one number, closing ones and at most one operator. A
        // minus goes through without a number and is taken as the operator, so 2*-3 becomes 2, *,
        // - and 3. A text may end behind an operator: 5+ is 5.
        do {
            while (ReadSign(U"(", tokens)) {
            }
            if (Next() != U'-' && !ReadNumber(tokens))
                return Error::NotANumber;
            while (ReadSign(U")", tokens)) {
            }
            ReadSign(U"+-*/()%:", tokens);
        } while (Next());
        return Error::None;
    }

private:
    /// The next character that is no blank; 0 at the end.
    char32_t Next() {
        while (position_ < view_.size() && (view_[position_] == U' ' || view_[position_] == U'\t'))
            ++position_;
        return position_ < view_.size() ? view_[position_] : 0;
    }

    bool ReadSign(std::u32string_view signs, Tokens& tokens) {
        const char32_t next = Next();
        if (!next || signs.find(next) == signs.npos)
            return false;
        tokens.push_back({.sign = next});
        ++position_;
        return true;
    }

    bool ReadNumber(Tokens& tokens) {
        const uint32_t start = position_;
        const double number = text_.ParseDouble(start, &position_);
        if (position_ == start)
            return false;
        tokens.push_back({.number = number, .unit = ReadUnit()});
        return true;
    }

    const Unit* ReadUnit() {
        Next();
        for (const Unit& unit : Units) {
            if (view_.substr(position_).starts_with(unit.word)) {
                position_ += static_cast<uint32_t>(unit.word.size());
                return &unit;
            }
        }
        // Letters that fit no word stay in the text, and the next round of Run has to deal with
        // them.
        return nullptr;
    }

    // The position counts in both: ParseDouble moves it in the text, the other methods in the
    // view.
    const String& text_;
    std::u32string_view view_;
    uint32_t position_ = 0;
};

Error Check(const Tokens& tokens, Kind kind) {
    const Kind unitKind = kind == Kind::Position ? Kind::Length : kind;
    for (const Token& token : tokens) {
        // The table has no unit for numbers or ratios, so with these kinds a unit is wrong
        // whichever it is.
        if (token.unit && token.unit->kind != unitKind)
            return Error::WrongUnit;
    }
    int depth = 0;
    for (const Token& token : tokens) {
        depth += token.sign == U'(' ? 1 : token.sign == U')' ? -1 : 0;
        // A surplus closing parenthesis would end the outermost sum early. One that is missing at
        // the end is accepted: (1+2 is 3.
        if (depth < 0)
            return Error::MissingOpeningParenthesis;
    }
    return Error::None;
}

/// Computes the value of the tokens. Numbers side by side are a sum, which binds less than a product.
class Evaluator {
public:
    Evaluator(const Tokens& tokens, double defaultFactor) : tokens_(tokens), defaultFactor_(defaultFactor) {}

    double Run() {
        const Value sum = ReadSum();
        // The default comes last, so that it counts once: 2*3 in feet is 6 * 0.3048 = 1.8288, not
        // 2' times 3'.
        return sum.factor ? sum.InBaseUnits() : sum.number * defaultFactor_;
    }

    Error GetError() const { return error_; }

private:
    // Limits the recursion from ReadFactor through ReadSum, and with it the stack.
    static constexpr int MaxDepth = 100;

    char32_t Sign() const { return position_ < tokens_.size() ? tokens_[position_].sign : 0; }
    bool IsAtEnd() const { return position_ == tokens_.size() || Sign() == U')'; }

    /// Any number of signs in a row: whether they make the value behind them negative.
    bool ReadSigns() {
        bool negative = false;
        for (; Sign() == U'+' || Sign() == U'-'; ++position_)
            negative ^= Sign() == U'-';
        return negative;
    }

    /// Up to the closing parenthesis or the end. A number without a sign of its own takes the last one: -5'
    /// 6" is less than -5'. Once a number has a unit, those without one take the default.
    Value ReadSum() {
        // Kept apart, as a unit may still follow: in 1 + 6" with feet as default, plain is 1 and
        // united 0.1524, which makes 0.4572.
        double plain = 0;
        double united = 0;
        bool hasUnit = false;
        bool negative = false;
        while (error_ == Error::None) {
            if (Sign() == U'+' || Sign() == U'-')
                negative = ReadSigns();
            if (IsAtEnd())
                break;
            if (Sign() == U'%') { // behind a parenthesis, where it says nothing new
                ++position_;
                continue;
            }
            const Value value = ReadProduct();
            double& sum = value.factor ? united : plain;
            sum += negative ? -value.InBaseUnits() : value.InBaseUnits();
            hasUnit |= value.factor != 0;
        }
        // The factor 1 marks a result that is in base units already, so that Run or an outer sum
        // doesn't apply the default again.
        return hasUnit ? Value{united + plain * defaultFactor_, 1} : Value{plain, 0};
    }

    Value ReadProduct() {
        Value product = ReadFactor();
        while (Sign() == U'*' || Sign() == U'/' || Sign() == U':') {
            const bool divides = tokens_[position_++].sign != U'*';
            const bool negative = ReadSigns();
            // A text that ends with the operator ignores it: 5* is 5.
            if (IsAtEnd())
                break;
            Value factor = ReadFactor();
            if (negative)
                factor.number = -factor.number;
            // The quotient is still computed, but Evaluate returns 0 once an error is set.
            if (divides && factor.number == 0)
                Fail(Error::DivisionByZero);
            product = Combine(product, factor, divides);
        }
        return product;
    }

    /// The unit of either side is that of the result: 1/2" is half an inch.
    static Value Combine(Value a, Value b, bool divides) {
        // Two units can't both be kept, so both sides go to base units: 1m/50cm becomes 1 / 0.5 =
        // 2 with factor 1, which is 2 m.
        if (a.factor && b.factor) {
            a = {a.InBaseUnits(), 1};
            b = {b.InBaseUnits(), 1};
        }
        return {divides ? a.number / b.number : a.number * b.number, a.factor ? a.factor : b.factor};
    }

    Value ReadFactor() {
        // The callers have tested IsAtEnd, so there is a token, and the tokenizer lets just a
        // number or an opening parenthesis stand here.
        const Token& token = tokens_[position_++];
        if (token.sign != U'(') {
            const Unit* unit = token.unit ? token.unit : GetFractionUnit();
            return {token.number, unit ? unit->factor : 0};
        }
        if (++depth_ > MaxDepth) {
            Fail(Error::NotANumber);
            return {};
        }
        const Value sum = ReadSum();
        --depth_;
        if (Sign() == U')')
            ++position_;
        return sum;
    }

    /// The 5 of 5 1/2" takes the unit of the fraction that follows.
    const Unit* GetFractionUnit() const {
        // The position is already behind the first number, and a fraction needs three more tokens.
        // For 5 1/2" they are 1, / and 2", so the 5 counts as inches and the sum is 0.1397 m; else
        // it would take the default.
        if (position_ + 3 > tokens_.size())
            return nullptr;
        const Token* next = &tokens_[position_];
        return !next[0].sign && !next[0].unit && next[1].sign == U'/' ? next[2].unit : nullptr;
    }

    void Fail(Error error) {
        // The first error stays; a division by the empty value of a failed ReadFactor must not
        // replace it.
        if (error_ == Error::None)
            error_ = error;
    }

    const Tokens& tokens_;
    double defaultFactor_;
    size_t position_ = 0;
    int depth_ = 0;
    Error error_ = Error::None;
};

// Writing

constexpr double Tolerance = 0.00005;

bool IsNearMultiple(double value, double step) {
    // A value just below a multiple leaves nearly a whole step: 0.29999 leaves 0.09999 of 0.1, and
    // counts too.
    const double remainder = std::abs(std::fmod(value, step));
    return remainder < Tolerance || remainder > step - Tolerance;
}

/// The whole part, to which what lies just below a whole number belongs already.
double GetWhole(double value) {
    // The sign of the tolerance follows the value: 2.99997 gives 3, and -2.99997 gives -3.
    return std::trunc(value + std::copysign(Tolerance, value));
}

bool IsWhole(double value) {
    return std::fmod(value, 1) == 0;
}

/// What is rounded to 0 has no sign.
String Write(double value, int precision) {
    const double step = std::pow(10, -precision);
    // With one decimal, -0.04 would come out as -0.0.
    if (std::abs(value) < step / 2)
        value = 0;
    return StringFormatter(U"{0}").AppendPrintfArgument("%.*f", precision, value).ToString();
}

String WriteWithFraction(double value, int precision) {
    return Write(value, IsWhole(value) ? 0 : precision);
}

String WriteMetricLength(double metres) {
    const double whole = GetWhole(metres);
    // Below one metre the text is in millimetres: 0.25 is 250mm, and 0.0123 is 12.3mm.
    if (whole == 0) {
        const double millimetres = metres * 1000;
        const double near = std::round(millimetres);
        return Write(millimetres, std::abs(millimetres - near) < 0.01 ? 0 : 1) + String(U"mm");
    }
    // The fewest decimals that still show the value: 1.5m, 1.25m, 1.234m.
    const int precision = metres == whole                ? 0
                          : IsNearMultiple(metres, 0.1)  ? 1
                          : IsNearMultiple(metres, 0.01) ? 2
                                                         : 3;
    return Write(metres, precision) + String(U"m");
}

String WriteImperialLength(double metres, bool feetAndInches) {
    const double feet = metres / Foot;
    // What is left over whole feet, without a sign: 1.6764 m is 5.5 feet and leaves 6 inches,
    // written 5' 6".
    const double inches = std::abs(std::fmod(metres, Foot)) / Inch;
    // 11.95 inches would be written as 12.
    if (IsNearMultiple(metres, Foot) || (feetAndInches && inches >= 11.95))
        return Write(feet, 0) + String(U"'");
    if (!feetAndInches)
        return Write(feet, 2) + String(U"'");
    const double whole = GetWhole(feet);
    const int precision = IsNearMultiple(inches, 1) ? 0 : 1;
    // Without whole feet, nothing else would carry the sign, so the inches take it from the
    // metres.
    if (whole == 0)
        return Write(std::copysign(inches, metres), precision) + String(U"\"");
    return Format(U"{0}' {1}\"", Write(whole, 0), Write(inches, precision));
}

/// Whether the length looks as if it was entered in inches, or in tenths of an inch below one foot.
bool IsInchMultiple(double metres) {
    metres = std::abs(metres);
    // Zero is a multiple of everything and says nothing. 0.1524 is 60 tenths of an inch; 0.3 lies
    // 0.00028 above 118 of them and counts as metric.
    return metres != 0 && IsNearMultiple(metres, metres > Foot ? Inch : Inch / 10);
}

/// Whole units, and the thousandths that are left.
String WriteInTwoUnits(double value, const String& unit, const String& thousandth) {
    double whole = GetWhole(value);
    double rest = std::round(std::abs(value - whole) * 1000);
    // The rest can round up to a whole unit: 1.9996 leaves 999.6, which becomes 1000 and makes
    // 2kg, not 1kg 1000g.
    if (rest >= 1000) {
        whole += std::copysign(1, value);
        rest = 0;
    }
    return Format(rest == 0 ? String(U"{0}{1}") : String(U"{0}{1} {2}{3}"), Write(whole, 0), unit,
                  Write(rest, 0), thousandth);
}

String WriteMetricMass(double kilograms) {
    if (IsWhole(kilograms) || IsNearMultiple(kilograms, 0.1))
        return WriteWithFraction(kilograms, 1) + String(U"kg");
    return WriteInTwoUnits(kilograms, U"kg", U"g");
}

String WriteImperialMass(double kilograms) {
    const double pounds = kilograms / (10 * TenthPound);
    return Write(pounds, IsNearMultiple(pounds, 1) ? 0 : 1) + String(U"lbs");
}

String WritePower(double watts) {
    const double kilowatts = watts / 1000;
    if (kilowatts < 1)
        return Write(watts, 0) + String(U"W");
    if (IsWhole(kilowatts))
        return Write(kilowatts, 0) + String(U"kW");
    if (IsNearMultiple(kilowatts, 0.1))
        return Write(kilowatts, 1) + String(U"KW");
    return WriteInTwoUnits(kilowatts, U"kW", U"W");
}

String WriteRatio(double ratio) {
    if (!(ratio > 0))
        return {};
    // A ratio below 1 is turned over, so the number is at least 1: 0.3333 gives 3.0003, near
    // enough to 3 for 1:3.
    const double number = ratio < 1 ? 1 / ratio : ratio;
    const String text = Write(number, std::abs(number - std::round(number)) < 0.0099 ? 0 : 2);
    return Format(ratio < 1 ? String(U"1:{0}") : String(U"{0}:1"), text);
}

/// The text of the user's own system, and of the other one where the value seems to come from there.
String WriteInBothSystems(const String& metric, const String& imperial, bool showImperial, bool showMetric) {
    if (IsImperial())
        return showMetric ? Format(U"{0} ({1})", imperial, metric) : imperial;
    return showImperial ? Format(U"{0} ({1})", metric, imperial) : metric;
}

String WriteLength(double metres, bool showOtherSystem, bool feetAndInches) {
    // Decides which text goes into the parentheses: a user of metres sees 0.3048 as 304.8mm (1'),
    // but 1 as 1m alone.
    const bool fromImperial = IsInchMultiple(metres);
    // Zero gets a text of its own, as WriteMetricLength would write 0mm.
    return WriteInBothSystems(metres == 0 ? String(U"0m") : WriteMetricLength(metres),
                              WriteImperialLength(metres, feetAndInches), showOtherSystem && fromImperial,
                              showOtherSystem && !fromImperial && metres != 0);
}

String WriteMass(double kilograms, bool showOtherSystem) {
    const bool fromImperial = IsNearMultiple(kilograms, TenthPound);
    return WriteInBothSystems(WriteMetricMass(kilograms), WriteImperialMass(kilograms),
                              showOtherSystem && fromImperial,
                              showOtherSystem && !fromImperial && kilograms != 0);
}

String WriteValue(double value, Kind kind, bool showOtherSystem, bool feetAndInches) {
    switch (kind) {
    case Kind::Number:
        return WriteWithFraction(value, 2);
    case Kind::Length:
    case Kind::Position:
        return WriteLength(value, showOtherSystem, feetAndInches);
    case Kind::Mass:
        return WriteMass(value, showOtherSystem);
    case Kind::Power:
        return WritePower(value);
    case Kind::Time:
        return WriteWithFraction(value, 3) + String(U"s");
    case Kind::Angle:
        return WriteWithFraction(value, 1) + String(U"°");
    case Kind::Frequency:
        return WriteWithFraction(value, 1) + String(U"Hz");
    case Kind::Percentage:
        return Write(value * 100, IsNearMultiple(value, 0.01) ? 0 : 1) + String(U"%");
    case Kind::Ratio:
        return WriteRatio(value);
    case Kind::TypeSize:
        return WriteWithFraction(value, 2) + String(U"pt");
    case Kind::Luminance:
        return WriteWithFraction(value, 2) + String(U"nit");
    case Kind::LuminousFlux:
        return WriteWithFraction(value, 2) + String(U"lm");
    case Kind::Exposure:
        return (value > 0 ? String(U"+") : String()) + WriteWithFraction(value, 2) + String(U"EV");
    case Kind::ColorTemperature:
        return WriteWithFraction(value, 1) + String(U"K");
    case Kind::Illuminance:
        return WriteWithFraction(value, 1) + String(U"lx");
    }
    return {};
}

} // namespace

float Evaluate(const String& text, Kind kind, DefaultUnit defaultUnit, Error& error) {
    if (text.IsNull()) {
        error = Error::NoText;
        return 0;
    }
    String plainText = text;
    // A comma is a decimal point here, so it can't group thousands: 1,5 is 1.5.
    plainText.ReplaceCharacter(U',', U'.');
    plainText.ReplaceCharacter(decimalSeparator, U'.');
    Tokens tokens;
    error = Tokenizer(plainText).Run(tokens);
    if (error == Error::None)
        error = Check(tokens, kind);
    if (error != Error::None)
        return 0;

    Evaluator evaluator(tokens, GetDefaultFactor(kind, defaultUnit));
    const auto value = static_cast<float>(evaluator.Run());
    error = evaluator.GetError();
    if (error == Error::None && !IsInRange(value, kind))
        error = Error::OutOfRange;
    // 0 is also a good result for many kinds, so the caller has to look at the error.
    return error == Error::None ? value : 0;
}

bool IsValid(const String& text, Kind kind, Error& error) {
    Evaluate(text, kind, GetDefaultUnit(), error);
    return error == Error::None;
}

String FormatValue(float value, Kind kind, bool showOtherSystem, bool feetAndInches) {
    // The text is built with points, and the separator is put in once at the end.
    return LocalizeDecimalSeparator(WriteValue(value, kind, showOtherSystem, feetAndInches));
}

String GetValidCharacters(Kind kind) {
    // In the order of Kind, which is the index: a new kind needs its letters at the same place.
    static constexpr const char32_t* Letters[] = {U"",   U"mcd'\"", U"mcd'\"", U"kglbs", U"kKwvaW", U"s",
                                                  U"°",  U"Hz",     U"%",      U":",     U"pt",     U"nit",
                                                  U"lm", U"EV",     U"K",      U"lx"};
    const auto index = static_cast<size_t>(kind);
    if (index >= std::size(Letters))
        return {};
    String characters = U".,-0123456789 \t\b";
    // Depends on the order of Kind as well: the kinds behind Percentage don't get +, *, / or
    // parentheses.
    if (kind <= Kind::Percentage)
        characters.Append(U"+*/()");
    return characters + String::FromUtf32(Letters[index]);
}

String LocalizeDecimalSeparator(String text) {
    text.ReplaceCharacter(U'.', decimalSeparator);
    text.ReplaceCharacter(U',', decimalSeparator);
    return text;
}

void SetImperial(bool imperial) {
    isImperial = imperial;
}

bool IsImperial() {
    return isImperial;
}

void SetDecimalSeparator(char32_t separator) {
    // Holds for later calls in both directions: Evaluate accepts it and FormatValue writes it.
    decimalSeparator = separator;
}

DefaultUnit GetDefaultUnit() {
    return isImperial ? DefaultUnit::Foot : DefaultUnit::Metre;
}

} // namespace Core::Types::Expression
