#pragma once

#include "UI/Support/ControlPane/PositionWell.h"

namespace UI::Support::ControlPane {

/// The angle of a light source's beam.
class ZoomWell : public PositionWell {
public:
    /// The light source is counted from 0.
    ZoomWell(FixtureWindow& column, uint32_t lightSource);

    void EnableSliders(bool areEnabled) override;

private:
    std::optional<Range> GetRange(const Fixture& fixture, uint32_t feature) const override;
    std::optional<float> GetPosition(const Fixture& fixture, uint32_t feature) const override;
    void SetPosition(Fixture& fixture, uint32_t feature, float position, Levels& levels) const override;
    void SetValue(Fixture& fixture, uint32_t feature, float value, Levels& levels) const override;
    String Format(float value) const override;

    const uint32_t lightSource_;
};

} // namespace UI::Support::ControlPane
