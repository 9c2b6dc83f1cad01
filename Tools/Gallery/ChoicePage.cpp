/*
 * Lays out check boxes, combo boxes, sliders and tabs in their states, through the samples given
 * to AddStates. Small functions create each control and set its value, and the samples only add a
 * title and a size. A further combo box stands below them, so that a picture can show its list
 * open.
 */
#include "Gallery/States.h"
#include "Platform/Controls/CheckBox.h"
#include "Platform/Controls/ComboBox.h"
#include "Platform/Controls/Tabs.h"
#include "Platform/Controls/TrackBar.h"
#include "Platform/Drawing/Theme.h"

namespace Gallery {

using namespace Platform;
using namespace Platform::Controls;
using Drawing::Theme::Scale;

namespace {

// Set by Fill and read by Pose, so the page must be filled before it is posed.
Handle openList = 0;

Handle CreateCheckBox(Handle parent, bool checked) {
    const Handle box = CheckBox::Create(parent, "Show beams", 0);
    CheckBox::SetChecked(box, checked);
    return box;
}

Handle CreateComboBox(Handle parent, int items, int selected) {
    const Handle box = ComboBox::Create(parent);
    for (int i = 1; i <= items; ++i)
        ComboBox::AddItem(box, "Universe " + std::to_string(i));
    ComboBox::Select(box, selected);
    return box;
}

Handle CreateTrackBar(Handle parent, bool hasTicks) {
    const Handle bar = TrackBar::Create(parent);
    // With ticks the range is short, 0 to 4 with the thumb at 1; without them it is 0 to 100 with
    // the thumb at 60.
    TrackBar::SetRange(bar, 0, hasTicks ? 4 : 100);
    TrackBar::SetPosition(bar, hasTicks ? 1 : 60);
    TrackBar::SetTicks(bar, hasTicks);
    return bar;
}

Handle CreateTabs(Handle parent) {
    const Handle tabs = Tabs::Create(parent);
    for (const char* title : {"DMX", "Keys"})
        Tabs::Insert(tabs, Tabs::Count(tabs), title);
    return tabs;
}

std::vector<Sample> Samples() {
    return {
        {"Check box", {110, 18}, [](Handle parent) { return CreateCheckBox(parent, false); }},
        {"Checked", {110, 18}, [](Handle parent) { return CreateCheckBox(parent, true); }},
        {"Combo box", {110, ComboBox::Height}, [](Handle parent) { return CreateComboBox(parent, 3, 1); }},
        {"Slider", {110, TrackBar::Height}, [](Handle parent) { return CreateTrackBar(parent, false); }},
        {"With ticks",
         {110, TrackBar::HeightWithTicks},
         [](Handle parent) { return CreateTrackBar(parent, true); }},
        {"Tabs", {110, 29}, CreateTabs},
    };
}

void Fill(Handle page) {
    const int dpi = Windows::GetDpi(page);
    AddStates(page, {12, 12}, Samples());
    openList = CreateComboBox(page, 40, 2);
    Windows::SetPlace(openList, {Scale(122, dpi), Scale(270, dpi), Scale(232, dpi), Scale(295, dpi)});
}

void Pose(const std::function<void()>& shoot) {
    PoseStates([&] {
        // The list is opened inside the callback, so it is opened anew before every shot that
        // PoseStates asks for.
        ComboBox::ShowList(openList, true);
        shoot();
    });
}

const AddPage choices{{"choices", {24 + 708, 470}, Fill, Pose}};

} // namespace

} // namespace Gallery
