/*
 * Checks that the controls of the debug pane are updated while it is shown and left alone while it
 * is hidden, and that it keeps within the height of the view.
 */
#include "SimulatorViewFixture.h"

namespace {

struct Counter : UI::Support::DebugControl {
    explicit Counter(GxUiWindow& parent) : DebugControl(parent, Plain) {}
    UI::Support::Vector2i GetPreferredSize() const override { return {50, 40}; }
    void Update() override { ++updates; }
    int updates = 0;
};

TEST_F(GxSimulatorView, DevelopersHaveAPaneOfTheirOwn) {
    UI::Support::DebugPane& pane = view->GetDebugPane();
    const auto first = pane.Add<Counter>();
    const auto second = pane.Add<Counter>();
    // The same action shows and hides the pane, so the second call below hides it.
    const auto show = [this] {
        EXPECT_TRUE(Core::Windows::DispatchUserAction(*view, actions.debugPane));
        Settle();
        RunFrames();
    };
    RunFrames(2);
    EXPECT_EQ(first->updates, 0);
    show();
    EXPECT_EQ(first->updates, 1);
    EXPECT_EQ(second->updates, 1);
    // The controls are 40 high and stacked from the top, the pane beginning at x = 230.
    EXPECT_EQ(view->GetSpace()->FindWindowAt({245, 15}), first.Get());
    EXPECT_EQ(view->GetSpace()->FindWindowAt({245, 85}), second.Get());
    for (int i = 0; i < 10; ++i)
        pane.Add<Counter>();
    // Twelve controls need at least 12 * 40 = 480 pixels, more than the 300 there are.
    EXPECT_EQ(pane.GetBounds(), Place(230, 0, 170, 300)) << "no higher than the view";
    show();
    EXPECT_EQ(first->updates, 1);
    EXPECT_FALSE(pane.IsVisible());
}

} // namespace
