#include "UI/Support/ControlPane/ZoomWell.h"

#include "Core/Phrases.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Fixtures/LightingFixture.h"

namespace UI::Support::ControlPane {

using Model::Base::LightingFixture;

ZoomWell::ZoomWell(FixtureWindow& column, uint32_t lightSource)
    : PositionWell(column, Core::Types::Expression::Kind::Angle), lightSource_(lightSource) {
    AddControl(*AddTitle(GetStyle().zoom, Core::GetPhrase(U"Control", U"Zoom")), 2, Fixture::ZoomFeature);
}

/// Without a DMX channel for it, the user may always set the zoom.
void ZoomWell::EnableSliders(bool areEnabled) {
    if (GetColumn().GetFeatures().lightSources[lightSource_].isZoomControllable)
        PositionWell::EnableSliders(areEnabled);
}

std::optional<PositionWell::Range> ZoomWell::GetRange(const Fixture& fixture, uint32_t) const {
    if (fixture.GetFixtureKind() != Fixture::FixtureKind::Lighting)
        return {};
    const auto* const light =
        static_cast<const LightingFixture&>(fixture).lightSources.At(static_cast<int32_t>(lightSource_));
    const auto* const optics = light ? light->GetActiveOptics() : nullptr;
    if (!optics)
        return {};
    return Range{optics->minimumField.GetMeanAngle(), optics->maximumField.GetMeanAngle()};
}

std::optional<float> ZoomWell::GetPosition(const Fixture& fixture, uint32_t feature) const {
    const std::optional<float> zoom = fixture.GetFeatureValue(feature, lightSource_);
    return zoom ? std::optional(1 - *zoom) : std::nullopt;
}

void ZoomWell::SetPosition(Fixture& fixture, uint32_t feature, float position, Levels& levels) const {
    fixture.RequestFeature(feature, lightSource_, 1 - position, false, &levels);
}

void ZoomWell::SetValue(Fixture& fixture, uint32_t, float value, Levels& levels) const {
    fixture.RequestFeature(Fixture::ZoomAngleFeature, lightSource_, value, false, &levels);
}

Core::Types::String ZoomWell::Format(float value) const {
    return Core::Types::StringFormatter(U"{0}\u00B0").AppendPrintfArgument("%.1f", value).ToString();
}

} // namespace UI::Support::ControlPane
