#pragma once

#include "Core/Types/Color.h"
#include "Core/Windows/Controls/Slider.h"
#include "UI/Dialogs/Form.h"

#include <array>

namespace UI::Dialogs {

/// Mixes a colour of red, green and blue.
class ColorDialog : public Form, private Core::Windows::Controls::SliderHandler {
public:
    using Color = Core::Types::Color;

    /// True when the user has confirmed. The alpha stays as it is.
    static bool Run(const WindowHandle& owner, const String& title, Color& color);

    explicit ColorDialog(Color& color) : color_(color) {}

private:
    using Slider = Core::Windows::Controls::Slider;
    class Sample;

    struct Component {
        Slider* slider = nullptr;
        EditBox* field = nullptr;
    };

    void Build(FormGroup& column) override;
    bool AcceptValues() override;
    void Confirm() override { color_ = GetColor(); }
    void OnSliderMoved(Slider& slider) override;
    Color GetColor() const;

    Color& color_;
    Sample* sample_ = nullptr;
    std::array<Component, 3> components_;
};

} // namespace UI::Dialogs
