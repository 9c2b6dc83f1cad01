#pragma once

#include "Core/Types/Expression.h"
#include "UI/Support/ControlPane/Well.h"
#include "UI/Support/Widgets/GxUiEditBox.h"
#include "UI/Support/Widgets/GxUiSlider.h"

namespace UI::Support::ControlPane {

/// A well whose controls stand for something that can be measured: each has a slider, and a box that says the
/// value with its unit and takes another one.
class PositionWell : public Well, private GxUiSliderHandler, private GxUiEditBoxHandler {
public:
    void Refresh() override;
    void EnableSliders(bool areEnabled) override;
    void Draw(const GxUiRenderContext& context, const DrawingState& state) override;

protected:
    using Levels = Model::Base::DmxUniverseFeedbackBuffer;

    /// The values at the ends of a slider.
    struct Range {
        float from = 0;
        float to = 0;
        friend bool operator==(const Range&, const Range&) = default;
    };

    PositionWell(FixtureWindow& column, Core::Types::Expression::Kind kind) : Well(column), kind_(kind) {}

    /// Adds a box to the row, and a slider below it.
    void AddControl(GxUiLayout& row, int32_t stretch, uint32_t feature);

    // Of a single fixture

    /// Nothing when the fixture has no such control.
    virtual std::optional<Range> GetRange(const Fixture& fixture, uint32_t feature) const = 0;
    /// Where the slider stands, from 0 to 1.
    virtual std::optional<float> GetPosition(const Fixture& fixture, uint32_t feature) const = 0;
    virtual void SetPosition(Fixture& fixture, uint32_t feature, float position, Levels& levels) const = 0;
    virtual void SetValue(Fixture& fixture, uint32_t feature, float value, Levels& levels) const = 0;

    virtual Core::Types::String Format(float value) const;

private:
    struct Control {
        uint32_t feature = 0;
        Ref<GxUiEditBox> box;
        Ref<GxUiSlider> slider;
        std::optional<Range> range; ///< Nothing when the fixtures differ.
    };

    void UpdateTexts() override;

    void OnSliderValueChanged(GxUiSlider& slider, float position, bool isFirst) override;

    void OnEditBoxFocusGained(GxUiEditBox& box) override;
    bool IsEditBoxTextValid(GxUiEditBox& box) override;
    void OnEditBoxCommitted(GxUiEditBox& box) override;

    const Core::Types::Expression::Kind kind_;
    std::vector<Control> controls_;
};

} // namespace UI::Support::ControlPane
