#pragma once

#include "UI/Support/ControlPane/Well.h"

namespace Model::Base {
class LightingFixtureWheel;
}

namespace UI::Support::ControlPane {

/// Shows a wheel with its colours and gobos. A click puts one of them into the beam.
class WheelWell : public Well {
public:
    WheelWell(FixtureWindow& column, uint32_t index);
    ~WheelWell() override;

    /// Of the column's first fixture. Null when there is nothing to choose.
    static const Model::Base::LightingFixtureWheel* Find(const FixtureWindow& column, uint32_t index);

    void Refresh() override;
    void EnableSliders(bool areEnabled) override;

private:
    class Picture;

    const uint32_t index_;
    const Ref<Picture> picture_;
};

} // namespace UI::Support::ControlPane
