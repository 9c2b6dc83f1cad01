#pragma once

#include "UI/Support/ControlPane/Well.h"
#include "UI/Support/Widgets/GxUiSlider.h"

namespace UI::Support::ControlPane {

/// A field in a colour. Without one it shows its text.
class ColourPreviewWindow : public GxUiLabel {
public:
    explicit ColourPreviewWindow(GxUiWindow& parent) : GxUiLabel(parent, U"-", Alignment::Right) {}

    void Draw(const GxUiRenderContext& context, const DrawingState& state) override;

    std::optional<Core::Types::Color> color;
};

/// Sliders that make a colour together, which stands beside the title. Whichever moves, all are sent.
class ColourWell : public Well, private GxUiSliderHandler {
public:
    void Refresh() override;
    void EnableSliders(bool areEnabled) override;

protected:
    using Color = Core::Types::Color;
    using Values = std::vector<std::optional<float>>;
    /// What is asked of each cell of each fixture.
    struct Request {
        uint32_t feature = 0;
        float value = 0;
    };

    /// Where the features are: the cells, from 1 on, and their group.
    struct Place {
        FixtureFeatures::Cells cells{1};
        uint8_t group = 0;
    };

    ColourWell(FixtureWindow& column, const PaneStyle::Image& icon, const String& title, Place place);

    GxUiSlider& AddSlider(GxUiSlider::Look look);
    GxUiSlider& GetSlider(size_t index) const { return *sliders_[index]; }
    /// Of a slider. Where fixtures differ it shows none, but this one would be sent: that of the first
    /// fixture.
    float GetValue(size_t index) const { return values_[index]; }

    /// For these values.
    virtual std::vector<Request> GetRequests() const = 0;
    /// By slider, from what `read` says of features. Sliders without a value stay as they are.
    virtual Values ReadValues(const std::function<std::optional<float>(uint32_t feature)>& read) const = 0;
    /// Whether no slider has a value where one of them differs.
    virtual bool AreValuesJoined() const { return true; }
    /// Gives the sliders their colours, and returns that of the light.
    virtual Color UpdateColors() = 0;

private:
    void OnSliderValueChanged(GxUiSlider& slider, float value, bool isFirst) override;
    void UpdateTexts() override;

    const Place place_;
    const Ref<ColourPreviewWindow> preview_;
    std::vector<Ref<GxUiSlider>> sliders_;
    std::vector<float> values_;
};

} // namespace UI::Support::ControlPane
