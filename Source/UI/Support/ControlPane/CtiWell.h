#pragma once

#include "UI/Support/ControlPane/ColourWell.h"

namespace UI::Support::ControlPane {

/// Colour temperature and intensity of a light source that gives white light only.
class CtiWell : public ColourWell {
public:
    CtiWell(FixtureWindow& column, const FixtureFeatures::LightSource& light);

private:
    std::vector<Request> GetRequests() const override;
    Values ReadValues(const std::function<std::optional<float>(uint32_t feature)>& read) const override;
    Color UpdateColors() override;

    float GetTemperature() const { return least_ + (most_ - least_) * GetValue(0); }

    const float least_; ///< K
    const float most_;
};

} // namespace UI::Support::ControlPane
