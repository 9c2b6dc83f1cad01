#pragma once

#include "UI/Support/ControlPane/Well.h"

namespace UI::Support::ControlPane {

/// Says which fixtures the column is for: their type, their channels on the console, and their patch.
class HeaderWell : public Well {
public:
    explicit HeaderWell(FixtureWindow& column);

    void Update() override;
    void Refresh() override {}

private:
    const Ref<GxUiLabel> name_;
    const Ref<GxUiLabel> channels_;
    const Ref<GxUiLabel> patches_;
};

} // namespace UI::Support::ControlPane
