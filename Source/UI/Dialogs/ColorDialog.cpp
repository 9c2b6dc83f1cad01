/*
 * Mixes a colour with three sliders and three number fields, and shows it in a sample. The fields
 * hold the values that count: a moved slider writes into its field, AcceptValues sets sliders and
 * sample from the fields, and GetColor reads the fields alone. The caller's colour is held by
 * reference and stays unchanged until Confirm.
 */
#include "UI/Dialogs/ColorDialog.h"

#include "Core/Phrases.h"
#include "Core/Types/StringFormatter.h"
#include "Platform/Controls/TrackBar.h"

#include <cmath>

namespace UI::Dialogs {

using Core::GetPhrase;

namespace {

constexpr int32_t Full = 255;

} // namespace

class ColorDialog::Sample : public Core::Windows::Window {
public:
    void Show(Color color) {
        color_ = color;
        Repaint();
    }
    void OnPaint(Event&, Core::Windows::PaintContext& context) override {
        const Vector2i size = GetClientSize();
        const Platform::Drawing::Rect whole{0, 0, size.x, size.y};
        // Masks off the top byte, so that 0xFFC8C8C8 is filled as 0xC8C8C8.
        context.canvas.Fill(whole, color_.value & 0xFFFFFF);
        context.canvas.Frame(whole, 0);
    }

private:
    Color color_;
};

bool ColorDialog::Run(const WindowHandle& owner, const String& title, Color& color) {
    return Form::Run(std::make_unique<ColorDialog>(color), owner, title);
}

void ColorDialog::Build(FormGroup& column) {
    sample_ = Create(std::make_unique<Sample>(), *this, U"",
                     Core::Windows::WindowFlags::Child | Core::Windows::WindowFlags::Plain);
    column.AddWindow(*sample_, {0, 40}, {1, 0});
    FormGroup table = column.AddTable(3, 3);
    const auto add = [&](const String& name, uint8_t value) {
        table.AddLabel(name);
        Slider* const slider = Slider::Create(*this, this);
        // As many steps as the maximum, so one step is one unit of the field.
        slider->maximum = Full;
        slider->SetSteps(Full, false);
        table.AddWindow(*slider, {200, Platform::Controls::TrackBar::Height}, {1, 0});
        return Component{slider, table.AddInteger(value, 0, Full, 50)};
    };
    // Braces are evaluated from left to right, so the rows appear as red, green and blue, the
    // order in which GetColor reads them.
    components_ = {add(GetPhrase(U"ColorDialog", U"Red"), color_.GetRed()),
                   add(GetPhrase(U"ColorDialog", U"Green"), color_.GetGreen()),
                   add(GetPhrase(U"ColorDialog", U"Blue"), color_.GetBlue())};
    column.AddButtons(GetPhrase(U"Common", U"Ok"));
}

ColorDialog::Color ColorDialog::GetColor() const {
    const auto get = [this](size_t component) {
        return static_cast<uint8_t>(components_[component].field->GetIntValue());
    };
    return Color::FromBytes(get(0), get(1), get(2), color_.GetAlpha());
}

bool ColorDialog::AcceptValues() {
    // Sets all three sliders, whichever field has changed. It needs the sample and the components
    // that Build creates.
    for (const auto& [slider, field] : components_)
        slider->SetValue(static_cast<float>(field->GetIntValue()));
    sample_->Show(GetColor());
    return true;
}

void ColorDialog::OnSliderMoved(Slider& slider) {
    // The field takes whole numbers, so a slider at 127.6 writes 128.
    for (const Component& component : components_)
        if (component.slider == &slider)
            component.field->SetText(Core::Types::Format(U"{0}", std::lround(slider.GetValue())));
    Check();
}

} // namespace UI::Dialogs
