#pragma once

#include "UI/Support/ControlPane/Well.h"

namespace UI::Support::ControlPane {

/// Says which fixtures the column is for: their type, their channels on the console, and their patch.
class HeaderWell : public Well {
public:
    explicit HeaderWell(FixtureWindow& column);
    ~HeaderWell() override;

    void Update() override;
    void Refresh() override {}

private:
    class PatchLabel;

    const Ref<GxUiLabel> name_;
    const Ref<GxUiLabel> channels_;
    const Ref<PatchLabel> patches_;
};

} // namespace UI::Support::ControlPane
