#pragma once

#include "UI/Support/ControlPane/ColourWell.h"

namespace UI::Support::ControlPane {

/// Colours the light by flags of cyan, magenta and yellow.
class CmyFlagWell : public ColourWell {
public:
    explicit CmyFlagWell(FixtureWindow& column);

private:
    std::vector<Request> GetRequests() const override;
    Values ReadValues(const std::function<std::optional<float>(uint32_t feature)>& read) const override;
    Color UpdateColors() override;
};

} // namespace UI::Support::ControlPane
