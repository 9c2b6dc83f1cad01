#pragma once

#include "UI/Support/ControlPane/PositionWell.h"

namespace Model::Base {
class MotionFixture;
}

namespace UI::Support::ControlPane {

/// Where hoists and wagons stand along their axes, or how far a revolve has turned.
class MotionWell : public PositionWell {
public:
    enum class Way { Travel, Rotation };

    MotionWell(FixtureWindow& column, Way way);

    void Refresh() override;
    void Draw(const GxUiRenderContext& context, const DrawingState& state) override;

private:
    /// Negative ranges go the other way.
    static float GetSignedRange(const Model::Base::MotionFixture& fixture, uint32_t feature);

    std::optional<Range> GetRange(const Fixture& fixture, uint32_t feature) const override;
    std::optional<float> GetPosition(const Fixture& fixture, uint32_t feature) const override;
    void SetPosition(Fixture& fixture, uint32_t feature, float position, Levels& levels) const override;
    void SetValue(Fixture& fixture, uint32_t feature, float value, Levels& levels) const override;
    String Format(float value) const override;

    const Way way_;
    bool areMoving_ = true; ///< So there is something new to show in the next frame.
};

} // namespace UI::Support::ControlPane
