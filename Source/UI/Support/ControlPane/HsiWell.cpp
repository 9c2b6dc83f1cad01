/*
 * Turns the hue, saturation and intensity of three sliders into the features a light source takes,
 * and those features back into slider values. GetRequests and ReadValues mirror each other and
 * both branch on system_, which the constructor settles once, so a change to one needs its
 * counterpart in the other. Colours are worked out at full brightness first; intensity then goes
 * into a feature of its own, or is multiplied into the colour where there is none.
 */
#include "UI/Support/ControlPane/HsiWell.h"

#include "Core/Phrases.h"
#include "UI/Support/ControlPane/EmitterMix.h"

#include <algorithm>
#include <cmath>

namespace UI::Support::ControlPane {

using Core::Types::XyColor;
using Core::Types::XyyColor;
using Core::Types::Composite::Vector3f;
using Emitters = Model::RealTime::MechanicalColorimetry::EmitterDefinition;
using LightControl = FixtureFeatures::LightControl;
using LightSource = FixtureFeatures::LightSource;

namespace {

// Has to tell the cases apart as GetSystem does, or the well would be given the cells of one kind
// of control and send requests for another.
const FixtureFeatures::Cells& GetCells(const LightSource& light) {
    const FixtureFeatures::CellSet& set = light.groups[light.GetLightGroup()];
    switch (light.GetLightControl()) {
    case LightControl::RgbColor:
        return set.rgbColorCells;
    case LightControl::HueColor:
        return set.hueCells;
    case LightControl::XyColor:
        return set.xyCells;
    default:
        return set.rgbEmitterCells;
    }
}

/// Within the emitters' reach.
XyColor FindXy(const Model::RealTime::MechanicalColorimetry& colorimetry, const Vector3f& rgb) {
    constexpr float WhiteTemperature = 6500;
    const XyyColor color = XyyColor::FromXyz(Core::Types::ConvertAp1ToXyz(rgb));
    return colorimetry.IsInGamut(color) ? color : colorimetry.ClipToGamut(color, WhiteTemperature);
}

} // namespace

// The order of the sliders is fixed: GetColor, ReadValues and UpdateColors count on hue at 0,
// saturation at 1 and intensity at 2. White is what no saturation looks like, black what no
// intensity does.
HsiWell::HsiWell(FixtureWindow& column, const LightSource& light)
    : ColourWell(column, column.GetState().style.light, Core::GetPhrase(U"Control", U"Light"),
                 {GetCells(light), light.GetLightGroup()}),
      colorimetry_(light.colorimetry), system_(GetSystem(light)) {
    const FixtureFeatures::CellSet& set = light.groups[light.GetLightGroup()];
    // Relies on the order of the enumeration, where the three kinds of emitter levels come before
    // RgbColor. HSI and xy leave both flags false, as their requests carry an intensity of their
    // own.
    if (system_ < System::RgbColor) {
        hasLevel_ = set.emittersHaveCellLevel;
        hasIntensity_ = set.emittersHaveIntensity;
    } else if (system_ == System::RgbColor) {
        hasLevel_ = set.rgbColorsHaveCellLevel;
        hasIntensity_ = set.rgbColorsHaveIntensity;
    }
    AddSlider(GxUiSlider::Look::Hue);
    AddSlider(GxUiSlider::Look::Gradient).backgroundColor = 0xFFFFFFFF;
    AddSlider(GxUiSlider::Look::Gradient).backgroundColor = 0xFF000000;
}

HsiWell::System HsiWell::GetSystem(const LightSource& light) {
    switch (light.GetLightControl()) {
    case LightControl::RgbColor:
        return System::RgbColor;
    case LightControl::HueColor:
        return System::HsiColor;
    case LightControl::XyColor:
        return System::XyColor;
    default: {
        // The flags have to match exactly; with any other set of emitters, the levels are solved
        // for instead.
        const uint16_t flags = light.colorimetry->GetDefinition().flags;
        return flags == Emitters::Rgb    ? System::Rgb
               : flags == Emitters::Wrgb ? System::Wrgb
                                         : System::Emitters;
    }
    }
}

// To the fixtures

std::vector<ColourWell::Request> HsiWell::GetRequests() const {
    const auto [hue, saturation, intensity] = GetColor();
    if (system_ == System::HsiColor)
        return {{Fixture::HueFeature, hue},
                {Fixture::SaturationFeature, saturation},
                {Fixture::HsiIntensityFeature, intensity}};
    if (system_ == System::XyColor)
        return GetXyRequests();

    std::vector<Request> requests = GetEmitterRequests(HsvColor{hue, saturation, 1}.ToRgb());
    // Here the colour itself carries the intensity, so at 0 all levels are 0 and the hue can't be
    // read back from them.
    if (!hasLevel_ && !hasIntensity_)
        for (Request& request : requests)
            request.value *= intensity;
    if (hasLevel_)
        requests.push_back({Fixture::CellLevelFeature, intensity});
    // With both, only one may dim, since ReadValues multiplies them: 0.5 in each would read as
    // 0.25.
    if (hasIntensity_)
        requests.push_back({Fixture::IntensityFeature, hasLevel_ ? 1 : intensity});
    return requests;
}

std::vector<ColourWell::Request> HsiWell::GetXyRequests() const {
    const XyColor color = FindXy(*colorimetry_, HsvColor{GetValue(0), GetValue(1), 1}.ToRgb());
    const XyColor controls = GetXyControls(colorimetry_->GetDefinition(), color);
    return {{Fixture::XFractionFeature, controls.x},
            {Fixture::YFractionFeature, controls.y},
            {Fixture::XyBrightnessFeature, GetValue(2)}};
}

/// For a colour whose largest component is 1.
std::vector<ColourWell::Request> HsiWell::GetEmitterRequests(const Vector3f& rgb) const {
    if (system_ == System::RgbColor)
        return {{Fixture::RedFeature, rgb.x}, {Fixture::GreenFeature, rgb.y}, {Fixture::BlueFeature, rgb.z}};
    std::vector<Request> requests;
    if (system_ == System::Emitters) {
        for (uint32_t i = 0; i < Model::RealTime::MechanicalColorimetry::MostEmitters; ++i)
            if (colorimetry_->GetDefinition().HasEmitter(i))
                requests.push_back({Fixture::DimmerFeature + i});
        // One level for each request, in the same order, which skips missing emitters: with
        // emitters 0, 2 and 5, levels[1] belongs to DimmerFeature + 2.
        std::vector<float> levels(requests.size());
        colorimetry_->SolveEmitterLevels(FindXy(*colorimetry_, rgb), levels);
        for (size_t i = 0; i < levels.size(); ++i)
            requests[i].value = levels[i];
        return requests;
    }
    // The white emitter takes over what all three have, but no more than a half: so all four shine at full.
    const float white = system_ == System::Wrgb ? std::min({rgb.x, rgb.y, rgb.z, 0.5f}) : 0;
    // Brings the largest component back to 1 after white is taken out. For 1, 0.8, 0.6 white is
    // 0.5 and the gain 2, which gives 1 for the white emitter and 1, 0.6, 0.2 for the others.
    const float gain = 1 / (1 - white);
    if (system_ == System::Wrgb)
        requests.push_back({Fixture::DimmerFeature, white * gain});
    for (uint32_t i = 0; const float component : {rgb.x, rgb.y, rgb.z})
        requests.push_back({Fixture::Emitter1Feature + i++, (component - white) * gain});
    return requests;
}

// From the fixtures

ColourWell::Values HsiWell::ReadValues(const Read& read) const {
    if (system_ == System::HsiColor)
        return {read(Fixture::HueFeature), read(Fixture::SaturationFeature),
                read(Fixture::HsiIntensityFeature)};
    const HsvColor color = HsvColor::FromRgb(ReadRgb(read));
    if (system_ == System::XyColor)
        return {color.FindHue(), color.saturation, read(Fixture::XyBrightnessFeature)};
    // A dimmer that can't be read counts as full.
    const float intensity = color.value * (hasLevel_ ? read(Fixture::CellLevelFeature).value_or(1) : 1) *
                            (hasIntensity_ ? read(Fixture::IntensityFeature).value_or(1) : 1);
    if (!(color.value > 0)) // Black may have been any colour.
        return {std::nullopt, std::nullopt, 0.0f};
    return {color.FindHue(), color.saturation, intensity};
}

/// Before it is dimmed.
Vector3f HsiWell::ReadRgb(const Read& read) const {
    const auto get = [&](uint32_t feature) { return read(feature).value_or(0); };
    switch (system_) {
    case System::Emitters:
        return MixEmitters(colorimetry_->GetDefinition(),
                           [&](uint32_t emitter) { return get(Fixture::DimmerFeature + emitter); });
    case System::XyColor: {
        const Emitters& emitters = colorimetry_->GetDefinition();
        // The controls are fractions of the range of x and y: between 0.1 and 0.7, a control of
        // 0.5 means 0.4. The luminance can be 1, as only hue and saturation are taken from the
        // result.
        const XyyColor color(
            std::lerp(emitters.smallestXy.x, emitters.greatestXy.x, get(Fixture::XFractionFeature)),
            std::lerp(emitters.smallestXy.y, emitters.greatestXy.y, get(Fixture::YFractionFeature)), 1);
        const auto [red, green, blue] = Core::Types::ConvertXyzToAp1(color.ToXyz());
        // Colours outside AP1 have negative components, which would push the saturation above 1.
        return {std::max(red, 0.0f), std::max(green, 0.0f), std::max(blue, 0.0f)};
    }
    case System::RgbColor:
        return {get(Fixture::RedFeature), get(Fixture::GreenFeature), get(Fixture::BlueFeature)};
    default:
        break;
    }
    const Vector3f rgb{get(Fixture::Emitter1Feature), get(Fixture::Emitter1Feature + 1),
                       get(Fixture::Emitter1Feature + 2)};
    const float white = system_ == System::Wrgb ? get(Fixture::DimmerFeature) : 0;
    const float largest = std::max({rgb.x, rgb.y, rgb.z});
    // Nothing shines, and the division below would be by 0.
    if (!(largest + white > 0))
        return {};
    // Adds the white emitter back in and undoes the gain: white at 1 with 1, 0.6, 0.2 sums to 2,
    // 1.6, 1.2, and the factor 1 / 2 makes that 1, 0.8, 0.6. White alone at full reads as a grey
    // of 0.5.
    return (rgb + Vector3f{white, white, white}) *
           (std::max(largest, (largest + white) / 2) / (largest + white));
}

Core::Types::Color HsiWell::UpdateColors() {
    const auto [hue, saturation, intensity] = GetColor();
    GetSlider(1).gradientColor = HsvColor{hue, 1, 1}.ToColor();
    GetSlider(2).gradientColor = HsvColor{hue, saturation, 1}.ToColor();
    return GetColor().ToColor();
}

} // namespace UI::Support::ControlPane
