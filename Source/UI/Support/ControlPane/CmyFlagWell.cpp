/*
 * Turns hue and saturation into positions of three flags and back, at full brightness throughout.
 * The base class calls these functions when it reads the fixtures, sends a change or colours the
 * sliders.
 */
#include "UI/Support/ControlPane/CmyFlagWell.h"

#include "Core/Phrases.h"
#include "UI/Support/ControlPane/HsvColor.h"

namespace UI::Support::ControlPane {

// The empty place stands for its defaults, cell 1 of group 0.
CmyFlagWell::CmyFlagWell(FixtureWindow& column)
    : ColourWell(column, column.GetState().style.cmyFlag, Core::GetPhrase(U"Control", U"Colour"), {}) {
    // The order counts: value 0 is the hue and value 1 the saturation everywhere below.
    AddSlider(GxUiSlider::Look::Hue);
    AddSlider(GxUiSlider::Look::Gradient).backgroundColor = 0xFFFFFFFF;
}

std::vector<ColourWell::Request> CmyFlagWell::GetRequests() const {
    // Each flag takes away its opposite colour: full red needs cyan 0, magenta 1 and yellow 1, and
    // white leaves all at 0.
    const auto [red, green, blue] = HsvColor{GetValue(0), GetValue(1), 1}.ToRgb();
    return {{Fixture::CyanFlagFeature, 1 - red},
            {Fixture::MagentaFlagFeature, 1 - green},
            {Fixture::YellowFlagFeature, 1 - blue}};
}

ColourWell::Values
CmyFlagWell::ReadValues(const std::function<std::optional<float>(uint32_t feature)>& read) const {
    const auto cyan = read(Fixture::CyanFlagFeature);
    const auto magenta = read(Fixture::MagentaFlagFeature);
    const auto yellow = read(Fixture::YellowFlagFeature);
    // With one flag unknown there is no colour, and the empty list adds nothing to the comparison.
    if (!cyan || !magenta || !yellow)
        return {};
    const HsvColor color = HsvColor::FromRgb({1 - *cyan, 1 - *magenta, 1 - *yellow});
    return {color.FindHue(), color.saturation};
}

ColourWell::Color CmyFlagWell::UpdateColors() {
    GetSlider(1).gradientColor = HsvColor{GetValue(0), 1, 1}.ToColor();
    return HsvColor{GetValue(0), GetValue(1), 1}.ToColor();
}

} // namespace UI::Support::ControlPane
