#pragma once

#include "UI/Support/ControlPane/ColourWell.h"

namespace UI::Support::ControlPane {

/// The emitters of a light source, each by itself, and what dims them together.
class DirectWell : public ColourWell {
public:
    DirectWell(FixtureWindow& column, const FixtureFeatures::LightSource& light);

private:
    std::vector<Request> GetRequests() const override;
    Values ReadValues(const std::function<std::optional<float>(uint32_t feature)>& read) const override;
    bool AreValuesJoined() const override { return false; }
    Color UpdateColors() override;

    const Model::RealTime::MechanicalColorimetries::Handle colorimetry_;
    std::vector<uint32_t> features_; ///< By slider.
};

} // namespace UI::Support::ControlPane
