/*
 * Converts a filter's measured colour between xyY, screen colours and light. The colour belongs to
 * the white of its reference temperature; the getters for light and for swatches go through
 * GetXyzUnderWhite, which carries it over to the white they want, while FromSrgb and ToSrgb
 * convert without that step. The rest stores the colour as four floats and reads them back.
 */
#include "Model/Base/Resources/FilterColor.h"

#include "Core/Types/ColorMatrix.h"

#include <cmath>
#include <cstring>

namespace Model::Base {

using Core::Types::Color;
using Core::Types::XyColor;
using Core::Types::XyyColor;
using Core::Types::Composite::Vector3f;

namespace {

/// Of ACEScg.
constexpr Vector3f White{0.95267f, 1, 1.00883f};

Vector3f GetWhite(float kelvin) {
    return XyColor::FromColorTemperature(kelvin).ToXyz();
}

} // namespace

FilterColor::FilterColor() : XyyColor(FromXyz(Core::Types::WhiteD65)) {}

FilterColor::FilterColor(const XyyColor& color, float temperature)
    : XyyColor(color), referenceTemperature(temperature) {}

FilterColor FilterColor::FromSrgb(Color color) {
    const Vector3f srgb{color.GetRed() / 255.0f, color.GetGreen() / 255.0f, color.GetBlue() / 255.0f};
    // The white of sRGB is D65, about 6504 K.
    return {FromXyz(Core::Types::ConvertSrgbToXyz(srgb)), 6504};
}

Color FilterColor::ToSrgb() const {
    return Core::Types::ConvertXyzToColor(ToXyz());
}

Color FilterColor::GetDisplayColor() const {
    return Core::Types::ConvertXyzToColor(GetXyzUnderWhite(Core::Types::WhiteD65));
}

Vector3f FilterColor::GetColorForTemperature(float kelvin) const {
    return Core::Types::ConvertXyzToLight(GetXyzUnderWhite(GetWhite(kelvin)));
}

Vector3f FilterColor::GetColorForWhite() const {
    return Core::Types::ConvertXyzToLight(GetXyzUnderWhite(White));
}

Vector3f FilterColor::GetXyzUnderWhite(const Vector3f& white) const {
    // Bradford adaptation takes the reference white to the new one, so a colour equal to the first
    // comes out as the second. Where both whites are the same, the colour stays as it is apart
    // from rounding.
    return Core::Types::CreateBradfordAdaptation(GetWhite(referenceTemperature), white).Transform(ToXyz());
}

void FilterColor::Serialize(Core::IO::StreamWriter& writer) const {
    writer.Write<float>(x);
    writer.Write<float>(y);
    writer.Write<float>(luminance);
    writer.Write<float>(referenceTemperature);
}

void FilterColor::Deserialize(Core::IO::StreamReader& reader) {
    x = reader.Read<float>();
    y = reader.Read<float>();
    // Read before the check below, which replaces the luminance along with x and y.
    luminance = reader.Read<float>();
    // Black was stored without a chromaticity.
    if (std::isnan(x) || std::isnan(y))
        static_cast<XyyColor&>(*this) = FromXyz({});
    referenceTemperature = reader.Read<float>();
}

bool FilterColor::ReadFromBlock(Core::IO::StreamingContext&, const Core::IO::BlockTree& block) {
    float values[4];
    // Four floats, 16 bytes; the test also keeps the copy below within the block.
    if (block.GetBytes().GetCount() != sizeof(values))
        return false;
    std::memcpy(values, block.GetBytes().GetData(), sizeof(values));
    *this = {{values[0], values[1], values[2]}, values[3]};
    return true;
}

} // namespace Model::Base
