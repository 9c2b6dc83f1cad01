/*
 * Drives a combo box, a slider and a check box with key presses in a real window and checks what
 * they report. The combo box and the slider write their notices into one text, which Take returns
 * and empties, so each check sees only what came since the last. Changes made by code are expected
 * to be silent; only those made by keys are reported.
 */
#include "Core/Windows/Controls/CheckBox.h"
#include "Core/Windows/Controls/ComboBox.h"
#include "Core/Windows/Controls/Slider.h"
#include "Core/Windows/WindowFixture.h"
#include "Platform/Controls/TrackBar.h"

#include <string>

namespace Core::Windows::Controls {

using Platform::Windows::Key;
using Types::String;

namespace {

struct Notes : ComboBoxHandler, SliderHandler {
    void OnSelectionChanged(ComboBox& box) override {
        // Reads the selection within the notice, so the box must have updated it before calling.
        text += "changed to " + box.GetSelectedItem()->GetText().ToStdString() + " ";
    }
    void OnListClosed(ComboBox&, bool) override { text += "closed "; }
    void OnSliderMoved(Slider&) override { text += "moved "; }

    std::string Take() { return std::exchange(text, {}); }

    std::string text;
};

class Choices : public WindowFixture {
protected:
    Notes notes;
    Window* window = Open();
};

} // namespace

TEST_F(Choices, ComboBoxSortsNaturally) {
    ComboBox* const box = ComboBox::Create(*window, &notes, true);
    for (const char32_t* const text : {U"Universe 10", U"Universe 2", U"Universe 1"})
        box->AddItem(std::make_unique<GenericComboBoxItem<int>>(String::FromUtf32(text), 0));
    const char32_t* const sorted[] = {U"Universe 1", U"Universe 2", U"Universe 10"};
    for (uint32_t i = 0; i < 3; ++i) {
        EXPECT_EQ(box->GetItem(i)->GetText(), String::FromUtf32(sorted[i]));
        EXPECT_EQ(box->GetItem(i)->GetIndex(), static_cast<int32_t>(i));
    }
    EXPECT_EQ(box->GetSelectedItem(), nullptr);
    box->SelectItem(2);
    EXPECT_EQ(box->GetSelectedItem(), box->GetItem(2));
    // Settling before the check gives a late notice the chance to show up.
    Settle();
    EXPECT_EQ(notes.Take(), "");
}

TEST_F(Choices, ComboBoxReportsOnceAndAfterTheListHasClosed) {
    ComboBox* const box = ComboBox::Create(*window, &notes);
    box->Move({10, 10}, {100, 25});
    for (const char32_t* const text : {U"a", U"b", U"c"})
        box->AddItem(std::make_unique<ComboBoxItem>(String::FromUtf32(text)));
    box->SelectItem(0);
    box->SetFocus();
    Settle();
    // With the list closed, a key changes the choice at once. With it open, the change is held
    // back until the list closes, and then comes before the notice of closing.
    Press(Key::Down);
    EXPECT_EQ(notes.Take(), "changed to b ");
    Press(Key::F4);
    Press(Key::Down);
    EXPECT_EQ(notes.Take(), "");
    Press(Key::Enter);
    EXPECT_EQ(notes.Take(), "changed to c closed ");
    // Up moves to b and Escape goes back to c. The change is still reported, though the choice is
    // the same as before the list opened.
    Press(Key::F4);
    Press(Key::Up);
    Press(Key::Escape); // the old choice again
    EXPECT_EQ(notes.Take(), "changed to c closed ");
    box->Enable(false);
    // Disabling the box must reach the window inside it as well.
    EXPECT_FALSE(WindowHandle(Platform::Windows::GetChildren(box->GetHandle()).front()).IsEnabled());
}

TEST_F(Choices, ComboBoxMayBeDestroyedByItsHandler) {
    struct Destroyer : ComboBoxHandler {
        void OnSelectionChanged(ComboBox& box) override { box.Destroy(); }
        void OnListClosed(ComboBox&, bool) override { ADD_FAILURE(); }
    } destroyer;
    ComboBox* const box = ComboBox::Create(*window, &destroyer);
    // Copied beforehand, because the box is gone once its handler has run. No notice of closing
    // may follow, as it would come from a destroyed box.
    const WindowHandle handle = *box;
    box->AddItem(std::make_unique<ComboBoxItem>(U"a"));
    box->Move({10, 10}, {100, 25});
    box->SetFocus();
    Settle();
    Press(Key::F4);
    Press(Key::Enter);
    EXPECT_FALSE(handle.Exists());
}

TEST_F(Choices, SliderHasStepsOrAPositionForEachPixel) {
    Slider* const slider = Slider::Create(*window, &notes);
    slider->maximum = 4;
    slider->SetValue(2);
    for (const int width : {100, 300, 60}) { // the value outlasts the size
        slider->Move({}, {width, 24});
        // Without steps the value is only as fine as the width: at 100 pixels it may be off by
        // 4/100 = 0.04.
        EXPECT_NEAR(slider->GetValue(), 2, 4.0 / width);
    }
    slider->SetSteps(4, true);
    slider->SetValue(2.5f);
    // With four steps over a maximum of 4, each step is worth 1, and 2.5 goes up to 3.
    EXPECT_EQ(slider->GetValue(), 3);
    slider->SetFocus();
    Settle();
    Press(Key::Left);
    EXPECT_EQ(slider->GetValue(), 2);
    EXPECT_EQ(notes.Take(), "moved ");
    slider->SetSteps(0, false);
    EXPECT_EQ(slider->GetValue(), 0);
}

TEST_F(Choices, CheckBoxHasChangedWhenItNotifies) {
    struct Parent : Window {
        void OnCommand(Event&, const WindowHandle&, uint32_t, uint32_t id) override {
            // Reads the box inside the notice, so it fails if the parent is told before the mark
            // has changed. The id is compared first, which keeps other commands from using the
            // box.
            checked = id == 101 && box->IsChecked();
        }
        CheckBox* box = nullptr;
        bool checked = false;
    };
    auto* const parent = Open<Parent>(WindowFlags::WindowBackground);
    parent->box = CheckBox::Create(*parent, U"Don't show this again", 101);
    parent->box->Move({}, {200, 20});
    EXPECT_GT(parent->box->GetPreferredSize().x, 100);
    parent->box->SetFocus();
    Settle();
    Press(Key::Space);
    EXPECT_TRUE(parent->checked);
    // The pixel in the far upper corner, beyond the text, must show the color of the window
    // behind.
    EXPECT_EQ(display->PixelAt({PlaceOf(*parent).left + 199, PlaceOf(*parent).top + 1}), Theme::Window);
}

} // namespace Core::Windows::Controls
