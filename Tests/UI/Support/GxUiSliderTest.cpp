/*
 * Checks how a slider turns mouse drags into values, or into a range with a low and a high end.
 * The fixture is the slider's handler and notes each value together with the flag that marks the
 * first change of a drag. During a drag the slider locks the pointer, so the tests move it
 * relative to where it really stands and check that the lock is gone afterwards, even when the
 * slider is destroyed in the middle.
 */
#include "UI/Support/Widgets/GxUiSlider.h"

#include "UI/Support/WidgetFixture.h"

#include <optional>

using namespace UI::Support;
using Core::Types::MakeRef;
using namespace Platform::Windows;

namespace {

class GxSlider : public WidgetFixture, public GxUiSliderHandler {
protected:
    /// The track has 200 pixels, the thumb 6.
    GxSlider() : slider(MakeRef<GxUiSlider>(*MakeParent(), *this)) {
        slider->SetBounds(Place(0, 0, 204, 20));
    }

    // Runs while the slider is being initialized, so parent has to be declared before slider. It
    // stores the window there, which keeps it alive for the slider.
    const Ref<GxUiWindow>& MakeParent() {
        parent = MakeRef<GxUiWindow>(*space);
        parent->SetBounds(Place(50, 100, 204, 20));
        return parent;
    }
    void OnSliderValueChanged(GxUiSlider&, float value, bool isFirst) override {
        changes.emplace_back(value, isFirst);
        // Comes after the note is taken, since onChange may destroy the slider that is calling.
        if (onChange)
            onChange();
    }
    // A handler that returns false here keeps the slider at a single value.
    bool OnSliderRangeRequested(GxUiSlider&, const SliderRange&, bool, bool) override { return takesRanges; }

    bool IsPointerHidden() const { return GetPointerLock(window->GetHandle()).locked; }
    Point GetPointer() const {
        const Point screen = Platform::Windows::GetPointer();
        const auto client = window->ToClient({screen.x, screen.y});
        return {client.x, client.y};
    }

    /// While the pointer is locked it stands near its anchor, whatever the hand does.
    void MoveBy(int x, uint32_t modifiers = 0) {
        // Read anew for each move, because the lock may have put the pointer back since the last
        // one.
        const Point pointer = GetPointer();
        PointAt({pointer.x + x, pointer.y}, modifiers);
    }

    Ref<GxUiWindow> parent;
    Ref<GxUiSlider> slider;
    std::vector<std::pair<float, bool>> changes;
    std::function<void()> onChange;
    bool takesRanges = false;
};

TEST_F(GxSlider, FollowsTheMouseAtHalfTheSpeed) {
    slider->SetValue(0.25f);
    const Point thumb{50 + 2 + 50, 110}; // 198 / 4 from the left, and 3 into the thumb
    PressAt({thumb.x + 40, thumb.y});    // beside it nothing happens
    PointAt({thumb.x, thumb.y});
    Release();
    EXPECT_TRUE(changes.empty());

    PressAt(thumb);
    EXPECT_TRUE(IsPointerHidden());
    // 60 and 40 pixels are half of the track of 200; at half the speed that adds 0.25.
    MoveBy(60);
    MoveBy(40);
    EXPECT_FLOAT_EQ(slider->GetRange().low, 0.5f);
    // Shift makes it ten times finer: 100 pixels are 0.025 instead of 0.25.
    MoveBy(-100, ModifierShift);
    EXPECT_FLOAT_EQ(slider->GetRange().low, 0.475f);
    MoveBy(-900);
    EXPECT_EQ(slider->GetRange().low, 0);
    // Counts from 0 at once. What the hand went too far to the left isn't kept, so 200 pixels give
    // 0.5.
    MoveBy(200);
    Release();

    EXPECT_FALSE(IsPointerHidden());
    EXPECT_FLOAT_EQ(slider->GetRange().low, 0.5f);
    // In sum the hand went 700 pixels to the left, yet the pointer comes back on the thumb at its
    // new place.
    EXPECT_EQ(GetPointer(), (Point{thumb.x + 49, thumb.y})); // where it took hold of the thumb
    // One for each move; neither the press nor the release reports a change.
    ASSERT_EQ(changes.size(), 5u);
    for (size_t i = 0; i < changes.size(); ++i)
        EXPECT_EQ(changes[i].second, i == 0);
}

TEST_F(GxSlider, WithoutAValueJumpsToTheMouse) {
    PressAt({50 + 2 + 150, 110});
    PointAt({50 + 2 + 160, 110});
    Release();
    ASSERT_EQ(changes.size(), 2u);
    // 150 of 200 pixels, reported at the press itself.
    EXPECT_EQ(changes[0], (std::pair{0.75f, true}));
    EXPECT_FALSE(changes[1].second);

    // Without a value a press would jump again, so it is isEnabled alone that stops this one.
    slider->Clear();
    slider->isEnabled = false;
    ClickAt({100, 110});
    EXPECT_EQ(changes.size(), 2u);
}

TEST_F(GxSlider, PullsAValueApartAndTogether) {
    slider->SetValue(0.5f);
    const Point thumb{50 + 102, 110};
    takesRanges = true;
    PressAt(thumb);
    // 40 pixels are 0.1 at half the speed. Ctrl moves the ends apart by that much on both sides of
    // 0.5.
    MoveBy(40, ModifierCtrl);
    ASSERT_TRUE(slider->HasRange());
    EXPECT_FLOAT_EQ(slider->GetRange().low, 0.4f);
    EXPECT_FLOAT_EQ(slider->GetRange().high, 0.6f);
    MoveBy(40, ModifierAlt); // moves both
    EXPECT_FLOAT_EQ(slider->GetRange().low, 0.5f);
    EXPECT_FLOAT_EQ(slider->GetRange().high, 0.7f);
    MoveBy(-40); // the high end alone
    EXPECT_FLOAT_EQ(slider->GetRange().high, 0.6f);
    // The high end stops at the low one, and on release the two are a single value again.
    MoveBy(-400); // never below the low one
    Release();
    EXPECT_TRUE(slider->HasValue());
    EXPECT_FLOAT_EQ(slider->GetRange().low, 0.5f);
}

TEST_F(GxSlider, GivesThePointerBackWhenItDies) {
    for (const bool inHandler : {false, true}) {
        slider = MakeRef<GxUiSlider>(*parent, *this);
        slider->SetBounds(Place(0, 0, 204, 20));
        slider->SetValue(0.5f);
        // The second pass destroys the slider from within its own call to the handler, the first
        // from outside.
        if (inHandler)
            onChange = [this] { slider = nullptr; };
        PressAt({50 + 102, 110});
        EXPECT_TRUE(IsPointerHidden());
        if (inHandler)
            PointAt({50 + 122, 110});
        else
            slider = nullptr;
        EXPECT_FALSE(IsPointerHidden());
        const Point before = GetPointer();
        PointAt({before.x + 20, 110});
        // With the lock gone, the pointer stays where it was put instead of returning to an
        // anchor.
        EXPECT_EQ(GetPointer(), (Point{before.x + 20, 110}));
        Release();
    }
}

} // namespace
