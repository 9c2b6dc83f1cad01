/*
 * Shows a white light as two gradient sliders, colour temperature first and intensity second, and
 * turns slider positions into kelvin and back. Position 0 is the lowest temperature of the light's
 * first group, 1 the highest.
 */
#include "UI/Support/ControlPane/CtiWell.h"

#include "Core/Phrases.h"
#include "Core/Types/PackedColor.h"

namespace UI::Support::ControlPane {

using Core::Types::Color;

namespace {

Color GetTemperatureColor(float kelvin) {
    const auto white = Core::Types::XyColor::FromColorTemperature(kelvin);
    return Core::Types::PackColor(
        Core::Types::ConvertXyzToNormalizedSrgb(white.ToXyz())); // Clipped, warm white is yellow.
}

} // namespace

CtiWell::CtiWell(FixtureWindow& column, const FixtureFeatures::LightSource& light)
    : ColourWell(column, column.GetState().style.light, Core::GetPhrase(U"Control", U"Light"),
                 {light.groups[0].ctiCells}),
      least_(light.groups[0].ctiMin), most_(light.groups[0].ctiMax) {
    GxUiSlider& temperature = AddSlider(GxUiSlider::Look::Gradient);
    temperature.backgroundColor = GetTemperatureColor(least_);
    temperature.gradientColor = GetTemperatureColor(most_);
    // Only the dark end is fixed; `UpdateColors` sets the bright end, which follows the
    // temperature.
    AddSlider(GxUiSlider::Look::Gradient).backgroundColor = 0xFF000000;
}

std::vector<ColourWell::Request> CtiWell::GetRequests() const {
    return {{Fixture::ColorTemperatureFeature, GetTemperature()}, {Fixture::IntensityFeature, GetValue(1)}};
}

ColourWell::Values
CtiWell::ReadValues(const std::function<std::optional<float>(uint32_t feature)>& read) const {
    const std::optional<float> kelvin = read(Fixture::ColorTemperatureFeature);
    // Without a temperature there are no values at all, even if the intensity could be read.
    if (!kelvin)
        return {};
    // With 2000 to 6000 K, 3000 K gives 1000 / 4000 = 0.25. An empty range gives 0 instead of a
    // division by zero.
    return {most_ > least_ ? (*kelvin - least_) / (most_ - least_) : 0, read(Fixture::IntensityFeature)};
}

Color CtiWell::UpdateColors() {
    const Color full = GetTemperatureColor(GetTemperature());
    GetSlider(1).gradientColor = full;
    return Dim(full, GetValue(1));
}

} // namespace UI::Support::ControlPane
