/*
 * Shows each widget of one table in two styles, either as a picture of four states or alive in a
 * window. Each table entry has a function that creates its widget in a Panel, which owns it and
 * receives its events. DrawStates feeds made-up mouse events to a space without a window and
 * renders after each setup into a shared buffer. FillWidgets puts the same entries into two real
 * child windows, where a timer runs the frames. GetPlace lays out both forms, so a new entry in
 * the table appears in each.
 */
#include "Gallery/DrawnPage.h"
#include "Model/Base/Resources/Services.h"
#include "Model/RealTime/RealTimeManager.h"
#include "UI/Support/Widgets/GxUiButton.h"
#include "UI/Support/Widgets/GxUiEditBox.h"
#include "UI/Support/Widgets/GxUiLinkButton.h"
#include "UI/Support/Widgets/GxUiScrollView.h"
#include "UI/Support/Widgets/GxUiSlider.h"
#include "UI/Windows/GxUiSpaceWindow.h"

#include <cstdio>

namespace Gallery {
namespace {

using namespace UI::Support;
using Core::Types::Color;
using Core::Types::MakeRef;
using Core::Types::String;
using Core::Windows::WindowHandle;
using UI::Windows::GxUiSpaceWindow;

// For 96 DPI
constexpr int RowHeight = 40;
constexpr int ColumnWidth = 150;
constexpr int WidgetWidth = 130;
constexpr int LiveWidth = 204; ///< the track of a slider has 200
constexpr int Columns = 4;
constexpr uint32_t DarkGround = 0xFF1F2E2E;
constexpr uint32_t LightGround = 0xFFE0E8E8;
// 4 * 150 + 20 gives 620, the width of one style; the picture has two of them side by side.
constexpr int Width = Columns * ColumnWidth + 20;

/// Holds the widgets and hears of them. A text of "x" is not valid.
class Panel : public GxUiWindow,
              public GxUiButtonHandler,
              public GxUiLinkButtonHandler,
              public GxUiSliderHandler,
              public GxUiEditBoxHandler {
public:
    using GxUiWindow::GxUiWindow;

    template <typename T, typename... Arguments>
    T& Add(Arguments&&... arguments) {
        // The panel keeps a reference to the widget, so the plain reference returned here is valid
        // as long as the panel lives.
        const Ref<T> widget = MakeRef<T>(std::forward<Arguments>(arguments)...);
        widgets_.push_back(widget);
        return *widget;
    }

    void OnButtonClicked(GxUiButton&) override { Count(); }
    void OnLinkButtonClicked(GxUiLinkButton&) override { Count(); }
    void OnSliderValueChanged(GxUiSlider&, float value, bool) override {
        std::printf("value %.3f\n", static_cast<double>(value));
        std::fflush(stdout);
    }
    // Accepts any range that the user drags.
    bool OnSliderRangeRequested(GxUiSlider&, const SliderRange&, bool, bool) override { return true; }
    bool IsEditBoxTextValid(GxUiEditBox& box) override { return !(box.GetText() == String(U"x")); }

    GxUiLabel* counter = nullptr;

private:
    void Count() {
        // The counter is set by the first sample. In DrawStates each panel holds a single sample,
        // so a button there has no label to update and its clicks are not counted.
        if (counter)
            counter->text = String::FromUtf8(std::to_string(++clicks_) + " clicks");
    }

    std::vector<Ref<GxUiWindow>> widgets_;
    int clicks_ = 0;
};

/// A kind of widget, and where the mouse shall press it.
struct Sample {
    // A plain function pointer, so the lambdas in the table can't capture anything; what they need
    // comes from the panel.
    GxUiWindow& (*create)(Panel& panel, bool isEnabled);
    int width = WidgetWidth;
    int height = 17;
    // Distance from the widget's left edge to the point where the mouse goes, for 96 DPI.
    int grip = 20;
};

GxUiSlider& AddSlider(Panel& panel, bool isEnabled, GxUiSlider::Look look) {
    // The panel is passed twice: as the parent and as the handler.
    auto& slider = panel.Add<GxUiSlider>(panel, panel, look);
    slider.isEnabled = isEnabled;
    slider.SetValue(0.12f);
    return slider;
}

const Sample Samples[] = {
    {[](Panel& panel, bool) -> GxUiWindow& {
        auto& label = panel.Add<GxUiLabel>(panel, U"Exposure");
        panel.counter = &label;
        return label;
    }},
    {[](Panel& panel, bool) -> GxUiWindow& {
        return panel.Add<GxUiLabel>(panel, U"0 EV", GxUiLabel::Alignment::Right);
    }},
    {[](Panel& panel, bool) -> GxUiWindow& {
        return panel.Add<GxUiLabel>(panel, U"A name that is much too long");
    }},
    {.create = [](Panel& panel, bool isEnabled) -> GxUiWindow& {
         const auto& icon = panel.GetSpace().GetResources().images.viewOptions;
         auto& button = panel.Add<GxUiButton>(panel, Vector2i{28, 28}, icon, panel);
         button.isEnabled = isEnabled;
         return button;
     },
     .width = 28,
     .height = 28},
    {[](Panel& panel, bool isEnabled) -> GxUiWindow& {
        auto& link = panel.Add<GxUiLinkButton>(panel, U"More..", panel);
        link.isEnabled = isEnabled;
        return link;
    }},
    {[](Panel& panel, bool isEnabled) -> GxUiWindow& {
        auto& box = panel.Add<GxUiEditBox>(panel, panel);
        box.SetText(U"14.5° jÅ");
        if (isEnabled)
            return box;
        // The panel rejects the exact text "x" and nothing else, so this relies on the typed
        // character replacing the whole text once the box has the focus.
        panel.GetSpace().SetFocus(&box); // it can't be disabled, but its text may be wrong
        box.OnCharacter(U'x', 0);
        return box;
    }},
    {[](Panel& panel, bool isEnabled) -> GxUiWindow& {
        return AddSlider(panel, isEnabled, GxUiSlider::Look::Filled);
    }},
    {[](Panel& panel, bool isEnabled) -> GxUiWindow& {
        auto& slider = AddSlider(panel, isEnabled, GxUiSlider::Look::Filled);
        // The range begins at 0.12, the value that AddSlider has set.
        slider.SetRange({0.12f, 0.7f});
        return slider;
    }},
    {[](Panel& panel, bool isEnabled) -> GxUiWindow& {
        auto& slider = AddSlider(panel, isEnabled, GxUiSlider::Look::Gradient);
        slider.backgroundColor = 0xFFFFFFFF;
        slider.gradientColor = 0xFF00A0FF;
        return slider;
    }},
    {[](Panel& panel, bool isEnabled) -> GxUiWindow& {
        return AddSlider(panel, isEnabled, GxUiSlider::Look::Hue);
    }},
    {.create = [](Panel& panel, bool) -> GxUiWindow& {
         auto& view = panel.Add<GxUiScrollView>(panel);
         const GxUiSpace& space = panel.GetSpace();
         const Vector2i size{space.Scale(110), space.Scale(16)};
         // Eight rows of 16 make a content of 128 in a view of 64, so there is something to
         // scroll. The labels are children of the content, but the panel holds them like the other
         // widgets.
         for (int i = 0; i < 8; ++i)
             panel.Add<GxUiLabel>(view.GetContent(), String::FromUtf8("Fixture " + std::to_string(i + 1)))
                 .SetBounds(Rectangle::FromSize({0, i * size.y}, size));
         view.GetContent().SetBounds(Rectangle::FromSize({0, 0}, {size.x, 8 * size.y}));
         return view;
     },
     .height = 64,
     .grip = WidgetWidth - 7},
};

// The 11 samples give 11 * 40 + 60 = 500. The last row starts at 410 and is 64 high, so it ends at
// 474.
constexpr int Height = static_cast<int>(std::size(Samples)) * RowHeight + 60;

/// The place of a sample in a space. Most have the width that all share.
Rectangle GetPlace(const GxUiSpace& space, const Sample& sample, int column, int left,
                   int width = WidgetWidth) {
    // The row is the sample's index in the table, found from its address. The argument must
    // therefore be an element of Samples itself; a copy would give a meaningless row.
    const auto row = static_cast<int32_t>(&sample - Samples);
    // Another width replaces the shared one of 130, while a sample with its own, such as the
    // button of 28, keeps it. For column 2 of the light style the left edge is 620 + 10 + 2 * 150
    // = 930 before scaling.
    return Rectangle::FromSize(
        {space.Scale(left + 10 + column * ColumnWidth), space.Scale(10 + row * RowHeight)},
        {space.Scale(sample.width == WidgetWidth ? width : sample.width), space.Scale(sample.height)});
}

/// There is one mouse only, so each state has a panel of its own: at rest, under the mouse, pressed, and
/// disabled.
void DrawStates(const DrawnPage& page, PrimitiveBuffer& buffer, const Ref<GxUiSpace>& space,
                const GxUiStyle& style, int left) {
    space->style = style;
    for (int column = 0; column < Columns; ++column) {
        for (const Sample& sample : Samples) {
            // The panel covers the whole page but holds one widget, and it is released at the end
            // of the round, before the next one is made.
            const auto panel = MakeRef<Panel>(*space);
            const Rectangle place = GetPlace(*space, sample, column, left);
            panel->SetBounds(Rectangle::FromSize({0, 0}, {page.size.width, page.size.height}));
            sample.create(*panel, column != 3).SetBounds(place);
            // A third of the way down and at the grip, which for the scroll view is 123 of 130,
            // close to its right edge.
            const Vector2i mouse{place.left + space->Scale(sample.grip), place.top + place.GetHeight() / 3};
            // Columns 1 to 3 get the mouse over the widget, so the disabled one is shown under the
            // mouse too. Column 2 is pressed in addition.
            if (column > 0)
                space->HandleMouse(MouseKind::Move, mouse, {}, 0);
            if (column == 2)
                space->HandleMouse(MouseKind::LeftDown, mouse, {}, 0);
            // Rendered while the button is still down. The release and the move to a point outside
            // come afterwards, so that the next panel, in the same space, starts at rest.
            space->RenderWindows(buffer, {page.size.width, page.size.height});
            space->HandleMouse(MouseKind::LeftUp, mouse, {}, 0);
            space->HandleMouse(MouseKind::Move, {-1, -1}, {}, 0);
        }
    }
}

void DrawWidgets(const DrawnPage& page) {
    PrimitiveBuffer buffer(false);
    DrawingState ground = page.GetState();
    ground.color = DarkGround;
    buffer.AddRectangle(ground, 0, 0, Width, Height);
    ground.color = LightGround;
    buffer.AddRectangle(ground, Width, 0, Width, Height);
    const auto space = MakeRef<GxUiSpace>(WindowHandle(), page.resources, nullptr);
    DrawStates(page, buffer, space, {}, 0);
    // The same space is used again with another style, moved right by the width of the first half.
    DrawStates(page, buffer, space, GxUiStyle::CreateLight(), Width);
    page.Draw(buffer);
}

/// Both styles, with everything alive.
void FillWidgets(Handle window) {
    // Static, because the window's program runs the manager long after this function has returned,
    // and the panels must stay alive with their widgets. Filling the page again drops the old
    // panels first.
    static Model::RealTime::RealTimeManager manager;
    static std::vector<Ref<Panel>> panels;
    Model::Base::GetServices().realTimeManager = &manager;
    panels.clear();
    UI::Gx::RenderResources* const resources = GetResources();
    // Without render resources the page stays empty and no timer is started.
    if (!resources)
        return;
    int left = 0;
    for (const bool isLight : {false, true}) {
        struct SpaceWindow : GxUiSpaceWindow {
            using GxUiSpaceWindow::GetSpace;
            using GxUiSpaceWindow::GxUiSpaceWindow;
        };
        auto made = std::make_unique<SpaceWindow>(*resources, isLight ? LightGround : DarkGround);
        // The track of 204 starts at 10, so 20 more leaves the same margin on both sides.
        const int width = Platform::Drawing::Theme::Scale(LiveWidth + 20, Platform::Windows::GetDpi(window));
        const int height = Platform::Drawing::Theme::Scale(Height, Platform::Windows::GetDpi(window));
        SpaceWindow* const view = Core::Windows::Window::Create(
            std::move(made), window, U"", GxUiSpaceWindow::Flags, left, 0, width, height);
        if (!view)
            return;
        left += width;
        GxUiSpace& space = *view->GetSpace();
        if (isLight)
            space.style = GxUiStyle::CreateLight();
        panels.push_back(MakeRef<Panel>(space));
        panels.back()->SetBounds(Rectangle::FromSize({0, 0}, {width, height}));
        for (const Sample& sample : Samples)
            sample.create(*panels.back(), true).SetBounds(GetPlace(space, sample, 0, 0, LiveWidth));
        view->Show();
    }
    Platform::Windows::StartTimer(window, 1, 16);
    Platform::Windows::SetProgram(window, [](Handle self, const Platform::Windows::Message& message) {
        // The timer takes the place of a render loop. The message then goes on to RunButtons like
        // any other.
        if (message.code == Platform::Windows::Code::Timer)
            manager.RunFrame();
        return RunButtons(self, message);
    });
}

const AddPage widgets{
    {.name = "widgets", .size = {2 * Width, Height}, .fill = FillWidgets, .draw = DrawWidgets}};

} // namespace
} // namespace Gallery
