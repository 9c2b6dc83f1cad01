/*
 * Gives each emitter of a light source its own gradient slider, and adds one for the common
 * intensity where the first group has it. `features_` holds the feature of each slider in the same
 * order, which requests, reading and mixing rely on.
 */
#include "UI/Support/ControlPane/DirectWell.h"

#include "Core/Phrases.h"
#include "Core/Types/PackedColor.h"
#include "UI/Support/ControlPane/EmitterMix.h"

namespace UI::Support::ControlPane {

DirectWell::DirectWell(FixtureWindow& column, const FixtureFeatures::LightSource& light)
    : ColourWell(column, column.GetState().style.light, Core::GetPhrase(U"Control", U"Light"),
                 {light.groups[0].emitterCells}),
      colorimetry_(light.colorimetry) {
    const auto& emitters = colorimetry_->GetDefinition();
    for (uint32_t i = 0; i < emitters.emitters.size(); ++i) {
        if (!emitters.HasEmitter(i))
            continue;
        // Sliders skip missing emitters, features don't: with emitters 0 and 2 only, slider 1
        // controls `DimmerFeature` + 2.
        features_.push_back(Fixture::DimmerFeature + i);
        GxUiSlider& slider = AddSlider(GxUiSlider::Look::Gradient);
        slider.backgroundColor = 0xFF000000;
        slider.gradientColor =
            Core::Types::PackColor(Core::Types::ConvertXyzToNormalizedSrgb(emitters.emitters[i].ToXyz()));
    }
    if (light.groups[0].emittersHaveIntensity) {
        features_.push_back(Fixture::IntensityFeature);
        AddSlider(GxUiSlider::Look::Filled);
    }
}

std::vector<ColourWell::Request> DirectWell::GetRequests() const {
    std::vector<Request> requests;
    for (size_t i = 0; i < features_.size(); ++i)
        requests.push_back({features_[i], GetValue(i)});
    return requests;
}

ColourWell::Values
DirectWell::ReadValues(const std::function<std::optional<float>(uint32_t feature)>& read) const {
    Values values;
    for (const uint32_t feature : features_)
        values.push_back(read(feature));
    return values;
}

Core::Types::Color DirectWell::UpdateColors() {
    size_t slider = 0;
    // `MixEmitters` asks once for each existing emitter in ascending order, as the constructor
    // added them, so counting up finds the slider.
    const auto mix = MixEmitters(colorimetry_->GetDefinition(), [&](uint32_t) { return GetValue(slider++); });
    // Now `slider` is the number of emitters. With three and an intensity, 3 < 4 reads the last
    // slider; without one, 3 < 3 fails and nothing dims the mix.
    const float intensity = slider < features_.size() ? GetValue(slider) : 1;
    return Core::Types::ConvertXyzToColor(Core::Types::ConvertAp1ToXyz(mix * intensity));
}

} // namespace UI::Support::ControlPane
