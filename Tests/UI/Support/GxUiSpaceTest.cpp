/*
 * Checks the space that holds the widgets: which one gets the mouse and the keys, how they are
 * drawn and laid out, and what happens when they are destroyed during an event. Probe widgets
 * write each event into a shared log, and the tests compare that log with the order they expect.
 * Events come either through the fixture's display and window or straight through the space's
 * Handle methods. A long random run mixes input with widgets that are created and destroyed inside
 * their own callbacks.
 */
#include "Core/Windows/KeyBinding.h"
#include "UI/Support/WidgetFixture.h"
#include "UI/Support/Widgets/GxUiButton.h"
#include "UI/Support/Widgets/GxUiEditBox.h"
#include "UI/Support/Widgets/GxUiLayout.h"
#include "UI/Support/Widgets/GxUiScrollView.h"
#include "UI/Support/Widgets/GxUiSlider.h"

#include <random>

using namespace UI::Support;
using Core::Types::MakeRef;
using Core::Windows::KeyCode;
using Platform::Windows::Button;
using Rectangle = Core::Types::Composite::Rectangle;

namespace {

/// Writes down what it gets.
class Probe : public GxUiWindow {
public:
    Probe(GxUiSpace& space, std::string name, std::vector<std::string>& log, uint32_t style = Plain)
        : GxUiWindow(space, style), name_(std::move(name)), log_(log) {}
    Probe(GxUiWindow& parent, std::string name, std::vector<std::string>& log, uint32_t style = Plain)
        : GxUiWindow(parent, style), name_(std::move(name)), log_(log) {}

    bool OnMouse(MouseKind kind, Vector2i point, Vector2f, uint32_t) override {
        // Indexed by the value of MouseKind, so the order has to match that enum. The empty name
        // keeps the place of a kind that has no word here.
        static constexpr const char* Names[] = {"down",  "double",   "up",   "middle", "middle up",
                                                "right", "right up", "move", "",       "wheel"};
        Write(Names[static_cast<size_t>(kind)], point);
        // By default nothing is taken, so the log shows who is asked next.
        return takes;
    }
    bool OnKey(uint32_t keyCode, bool, uint32_t) override {
        log_.push_back(name_ + " key " + std::to_string(keyCode));
        return takes;
    }
    void OnFocusGained() override { log_.push_back(name_ + " focus"); }
    void OnFocusLost() override { log_.push_back(name_ + " blur"); }

    bool takes = false;

private:
    void Write(const std::string& what, Vector2i point) {
        log_.push_back(name_ + " " + what + " " + std::to_string(point.x) + " " + std::to_string(point.y));
    }

    const std::string name_;
    // Belongs to the fixture, so it outlives the probes that the tests hold in local variables.
    std::vector<std::string>& log_;
};

class GxWidgetSpace : public WidgetFixture {
protected:
    using Log = std::vector<std::string>;

    // Also empties the log, so each comparison sees just what came since the last one.
    Log Take() { return std::exchange(log, {}); }

    Log log;
};

TEST_F(GxWidgetSpace, GivesTheMouseToWhatLiesOnTop) {
    const auto back = MakeRef<Probe>(*space, "back", log, GxUiWindow::HoverEvents);
    // Made after back and lies above it where the two overlap, from 100 to 200. Among the children
    // of one parent it is the other way round, and the earlier one wins.
    const auto front = MakeRef<Probe>(*space, "front", log);
    const auto first = MakeRef<Probe>(*front, "first", log);
    const auto second = MakeRef<Probe>(*front, "second", log);
    back->SetBounds(Place(0, 0, 200, 100));
    front->SetBounds(Place(100, 0, 200, 100));
    first->SetBounds(Place(10, 10, 20, 20));
    second->SetBounds(Place(20, 10, 20, 20));
    EXPECT_EQ(space->FindWindowAt({199, 99}), front.Get()); // the last column and row belong to it
    EXPECT_EQ(space->FindWindowAt({125, 15}), first.Get()); // the earlier child
    // The right edge is 100 + 200 = 300, and it no longer belongs to the window.
    EXPECT_EQ(space->FindWindowAt({300, 5}), nullptr);
    // Hides the children too, so the point goes to what lies behind them.
    front->SetVisible(false);
    EXPECT_EQ(space->FindWindowAt({125, 15}), back.Get());
    front->SetVisible(true);

    // Only those that want it hear of a mouse that hovers; the others' parents may.
    PointAt({50, 5});
    // This is over second, which has no HoverEvents. Back lies below it but isn't its parent, so
    // it hears nothing.
    PointAt({135, 15});
    EXPECT_EQ(Take(), (Log{"back move 50 5"}));

    // A held button keeps the mouse, whatever is below it, and other buttons wait.
    PressAt({135, 15});
    PointAt({5, 5});
    display->Press(Button::Right);
    display->Release(Button::Right);
    Settle();
    EXPECT_TRUE(second->IsMouseInside());
    Release();
    EXPECT_FALSE(second->IsMouseInside());
    // Points are relative to the widget and may leave it: second starts at 120, 10, so 5, 5
    // becomes -115, -5. The right button leaves no trace.
    EXPECT_EQ(Take(), (Log{"second down 15 5", "second move -115 -5", "second up -115 -5"}));

    // A finger may press while the mouse does. One release is for both.
    PressAt({135, 15});
    PressAt({5, 500});
    // The second press has already ended the capture, before the button is released.
    EXPECT_EQ(Platform::Windows::GetCapture(), 0u);
    Release();

    // The wheel goes up until somebody takes it.
    front->takes = true;
    PointAt({115, 15});
    // Drops what the presses and moves above have logged.
    Take();
    display->Turn(120);
    Settle();
    // Each widget gets the point in its own coordinates: 115 - 110 = 5 for first, and 115 - 100 =
    // 15 for front.
    EXPECT_EQ(Take(), (Log{"first wheel 5 5", "front wheel 15 15"}));
}

TEST_F(GxWidgetSpace, GivesKeysToTheFocusFirst) {
    const auto first = MakeRef<Probe>(*space, "first", log);
    const auto second = MakeRef<Probe>(*space, "second", log);
    first->SetBounds(Place(0, 0, 50, 50));
    second->SetBounds(Place(50, 0, 50, 50));
    space->SetFocus(second.Get());
    first->takes = true;
    EXPECT_TRUE(space->HandleKeyEvent(KeyCode::Home, true, 0));
    // The focus is asked first. As it doesn't take the key, the other window gets it too.
    EXPECT_EQ(Take(), (Log{"second focus", "second key 123", "first key 123"}));
    EXPECT_FALSE(space->HandleCharacter(KeyCode::Enter, 0));

    // A press beside all widgets leaves the focus; one on another widget takes it away first.
    ClickAt({200, 200});
    EXPECT_EQ(space->GetFocus(), second.Get());
    ClickAt({5, 5});
    EXPECT_EQ(Take(), (Log{"second blur", "first down 5 5", "first up 5 5"}));
    // The press took the focus from second but didn't give it to first; a plain widget doesn't get
    // it by a click.
    EXPECT_EQ(space->GetFocus(), nullptr);

    // In a drag, Escape isn't left to others.
    first->takes = false;
    const auto handlesEscape = [this] { return space->HandleKeyEvent(KeyCode::Escape, true, 0); };
    EXPECT_FALSE(handlesEscape());
    PressAt({5, 5});
    // No widget takes the key, but the held button is enough to keep it from whoever asks next.
    EXPECT_TRUE(handlesEscape());
    Release();
}

/// Ends its tool: itself, the strip that it is in, and all the rest.
class Tool : public GxUiWindow, public GxUiButtonHandler {
public:
    explicit Tool(GxUiSpace& space) : GxUiWindow(space) {
        strip = MakeRef<GxUiWindow>(*this, Plain);
        button = MakeRef<GxUiButton>(*strip, Vector2i{20, 20}, nullptr, *this);
        // Has to come before the children are placed, as they take their size from GetLocalRect.
        SetBounds(Rectangle::FromSize({0, 0}, {20, 20}));
        strip->SetBounds(GetLocalRect());
        button->SetBounds(GetLocalRect());
    }
    void OnButtonClicked(GxUiButton&) override {
        end();
        // Runs after end, which may have dropped the last outside reference. The tool therefore
        // has to live until the click is dealt with.
        ++clicks;
    }

    Ref<GxUiWindow> strip;
    Ref<GxUiButton> button;
    std::function<void()> end;
    int clicks = 0;
};

TEST_F(GxWidgetSpace, AClickMayEndEverything) {
    const auto open = [&] { return MakeRef<Tool>(*space); };
    auto tool = open();
    // From here on each case ends more than the one before: the button, its strip, the whole tool,
    // and at last the window and the space as well.
    tool->end = [&] { tool->button = nullptr; };
    ClickAt({5, 5});
    EXPECT_EQ(tool->clicks, 1);

    // Open would otherwise run before the old tool is released, and two tools would lie at the
    // same place for a moment.
    tool = nullptr;
    tool = open();
    tool->end = [&] { tool->strip = nullptr; };
    ClickAt({5, 5});
    EXPECT_EQ(tool->clicks, 1);

    tool = nullptr;
    tool = open();
    tool->end = [&] { tool = nullptr; };
    ClickAt({5, 5});
    EXPECT_EQ(space->FindWindowAt({5, 5}), nullptr);

    tool = open();
    // The space goes before the tool, so the widgets must also cope with being destroyed after it.
    const auto end = [&] {
        top.Destroy();
        space = nullptr;
        tool = nullptr;
    };
    tool->end = end;
    ClickAt({5, 5});
    EXPECT_FALSE(tool);
    EXPECT_FALSE(top.Exists());
}

/// Users, handlers and timers do what they like in any order.
TEST_F(GxWidgetSpace, SurvivesWidgetsThatComeAndGo) {
    // One handler for all the widgets. Nearly every callback calls Change, so a widget may be
    // gone, or have new neighbours, when its call to the handler returns.
    struct Owner : GxUiButtonHandler, GxUiSliderHandler, GxUiEditBoxHandler {
        Owner(GxUiSpace& space, std::mt19937& random) : space(space), random(random) {}

        // Gives 0 to sides - 1, and sides must not be 0. A plain remainder yields the same numbers
        // with each standard library, which the standard distributions don't promise.
        int Roll(int sides) { return static_cast<int>(random() % static_cast<uint32_t>(sides)); }
        // Width and height may be 0, so empty widgets occur as well.
        Rectangle RollPlace() { return Rectangle::FromSize({Roll(150), Roll(100)}, {Roll(200), Roll(150)}); }

        void Change() {
            // The check for an empty list comes first, since Roll(0) would divide by zero.
            if (!widgets.empty() && Roll(3) == 0)
                widgets.erase(widgets.begin() + Roll(static_cast<int>(widgets.size())));
            if (Roll(40) == 0)
                widgets.clear();
            // Keeps the number of widgets small, so that they go on being replaced instead of
            // piling up.
            if (widgets.size() > 30 || Roll(2) == 0)
                return;
            // An empty list always gets a window, as the next line needs something to choose from.
            // The rolled style mixes the lowest two flags.
            if (widgets.empty() || Roll(4) == 0)
                widgets.push_back(MakeRef<GxUiWindow>(space, static_cast<uint32_t>(Roll(4))));
            // May be any widget, so buttons, sliders and edit boxes become parents too.
            GxUiWindow& parent = *widgets[static_cast<size_t>(Roll(static_cast<int>(widgets.size())))];
            const auto add = [&](Ref<GxUiWindow> widget) {
                widget->SetBounds(RollPlace());
                // One in three gets a layout, which takes the place of any that the parent had.
                // The widget itself may die long before that layout does.
                if (Roll(3) == 0) {
                    const auto layout = MakeRef<GxUiLayout>(space, Core::Windows::Orientation::Horizontal);
                    layout->AddWindow(*widget, 1);
                    parent.SetLayout(layout);
                }
                widgets.push_back(std::move(widget));
            };
            switch (Roll(4)) {
            case 0:
                return add(MakeRef<GxUiButton>(parent, Vector2i{20, 20}, nullptr, *this));
            case 1:
                return add(MakeRef<GxUiSlider>(parent, *this));
            case 2:
                return add(MakeRef<GxUiEditBox>(parent, *this));
            default:
                return add(MakeRef<GxUiScrollView>(parent));
            }
        }
        void OnButtonClicked(GxUiButton&) override { Change(); }
        void OnSliderValueChanged(GxUiSlider&, float, bool) override { Change(); }
        bool OnSliderRangeRequested(GxUiSlider&, const SliderRange&, bool, bool) override {
            // Comes before the answer, so the slider that asked may no longer exist when it is
            // given.
            Change();
            return Roll(2) == 0;
        }
        void OnSliderRangeChanged(GxUiSlider&, const SliderRange&, bool) override { Change(); }
        void OnEditBoxFocusGained(GxUiEditBox&) override { Change(); }
        bool IsEditBoxTextValid(GxUiEditBox&) override {
            Change();
            // One text in four is rejected.
            return Roll(4) != 0;
        }
        void OnEditBoxTab(GxUiEditBox&, uint32_t) override { Change(); }
        void OnEditBoxCommitted(GxUiEditBox&) override { Change(); }
        void OnEditBoxCancelled(GxUiEditBox&) override { Change(); }
        void OnEditBoxFocusLost(GxUiEditBox&) override { Change(); }

        GxUiSpace& space;
        std::mt19937& random;
        std::vector<Ref<GxUiWindow>> widgets;
    };
    // The fixed seed repeats the same run each time, so a failure can be found again.
    std::mt19937 random(7);
    Owner owner(*space, random);
    PrimitiveBuffer buffer(false);
    constexpr uint32_t Keys[] = {KeyCode::Backspace, KeyCode::Tab,  KeyCode::Enter, KeyCode::Escape,
                                 KeyCode::Left,      KeyCode::Home, KeyCode::End,   KeyCode::Delete};
    // Move stands here twice to come twice as often. Kinds are picked without regard to order, so
    // releases without a press and presses without a release both happen.
    constexpr MouseKind Kinds[] = {MouseKind::LeftDown, MouseKind::LeftUp,   MouseKind::LeftDoubleClick,
                                   MouseKind::Move,     MouseKind::Move,     MouseKind::Wheel,
                                   MouseKind::RightUp,  MouseKind::RightDown};
    for (int i = 0; i < 100000; ++i) {
        const auto modifiers = static_cast<uint32_t>(owner.Roll(16));
        const Vector2i point{owner.Roll(400), owner.Roll(300)};
        // One in eight changes the widgets directly, one is a key and one a character; the other
        // five are the mouse.
        switch (owner.Roll(8)) {
        case 0:
            owner.Change();
            break;
        case 1:
            space->HandleKeyEvent(Keys[random() % std::size(Keys)], owner.Roll(2) == 0, modifiers);
            break;
        case 2:
            space->HandleCharacter(U'a' + random() % 26, modifiers);
            break;
        default:
            space->HandleMouse(Kinds[random() % std::size(Kinds)], point, {2, 2}, modifiers);
        }
        // Rendering just every thousandth time keeps the run short.
        if (i % 1000 == 0)
            space->RenderWindows(buffer, {400, 300});
        buffer.Clear();
    }
    // May happen in the middle of a drag or of editing, so the focus, the search by point and the
    // pointer lock must all forget the widgets.
    owner.widgets.clear();
    EXPECT_EQ(space->GetFocus(), nullptr);
    EXPECT_EQ(space->FindWindowAt({1, 1}), nullptr);
    EXPECT_FALSE(Platform::Windows::GetPointerLock(window->GetHandle()).locked);
}

TEST_F(GxWidgetSpace, DrawsChildrenAboveTheirParentAndInItsPlace) {
    struct Mark : GxUiWindow {
        using GxUiWindow::GxUiWindow;
        // One rectangle for each widget that is drawn, so batches and records can be counted.
        void Draw(const GxUiRenderContext& context, const DrawingState& state) override {
            context.buffer.AddRectangle(state, 0, 0, 1, 1);
        }
    };
    const auto back = MakeRef<Mark>(*space);
    const auto front = MakeRef<Mark>(*space, GxUiWindow::Clip);
    const auto child = MakeRef<Mark>(*front, GxUiWindow::Plain);
    const auto grandchild = MakeRef<Mark>(*child, GxUiWindow::Plain);
    // Never gets bounds, so it stays empty and adds no batch to the four below.
    const auto unplaced = MakeRef<Mark>(*front, GxUiWindow::Plain); // draws nothing
    back->SetBounds(Place(0, 0, 10, 10));
    front->SetBounds(Place(100, 50, 40, 30));
    child->SetBounds(Place(5, 6, 100, 100));
    grandchild->SetBounds(Place(1, 1, 10, 10));
    grandchild->layerOffset = 5;
    // Offsets add up along the parents: 100 + 5 + 1 = 106 and 50 + 6 + 1 = 57. The size isn't cut
    // by front, although child sticks out of it.
    EXPECT_EQ(grandchild->GetScreenRect(), Place(106, 57, 10, 10));

    PrimitiveBuffer buffer(false);
    space->RenderWindows(buffer, {400, 300});
    const auto& batches = buffer.GetTriangles().batches;
    ASSERT_EQ(batches.GetCount(), 4u);
    const std::vector<uint32_t> layers{batches[0].layer, batches[1].layer, batches[2].layer,
                                       batches[3].layer};
    // Each widget takes the next layer in the order of drawing. The grandchild would have 4, and
    // its offset of 5 makes that 9.
    EXPECT_EQ(layers, (std::vector<uint32_t>{1, 2, 3, 9}));
    EXPECT_EQ(batches[0].scissor, PixelArea());
    // The clip of front reaches down to its grandchild, while back has none.
    EXPECT_EQ(batches[3].scissor, (PixelArea{100, 50, 40, 30}));
    // A rectangle is two triangles, so the fourth one starts at record 6.
    EXPECT_EQ(buffer.GetTriangles().records[6].vertices[0].position, (Vector3f{106, 57, 0}));

    buffer.Clear();
    front->SetBounds(Place(100, 50, 0, 30));
    space->RenderWindows(buffer, {400, 300});
    // Front has no width now, so it isn't drawn, and neither are its children, although they have
    // a size. Back is left.
    EXPECT_EQ(buffer.GetTriangles().batches.GetCount(), 1u);
}

TEST_F(GxWidgetSpace, LayoutsShareOutTheRoom) {
    struct Box : GxUiWindow {
        Box(GxUiWindow& parent, Vector2i size) : GxUiWindow(parent, Plain), size(size) {}
        Vector2i GetPreferredSize() const override { return size; }
        Vector2i size;
    };
    const auto parent = MakeRef<GxUiWindow>(*space);
    const auto layout = MakeRef<GxUiLayout>(*space, Core::Windows::Orientation::Horizontal);
    const auto column = MakeRef<GxUiLayout>(*space, Core::Windows::Orientation::Vertical);
    parent->SetLayout(layout);
    const auto a = MakeRef<Box>(*parent, Vector2i{20, 10});
    auto b = MakeRef<Box>(*parent, Vector2i{40, 30});
    auto c = MakeRef<Box>(*parent, Vector2i{10, 10});
    layout->margin = 5;
    layout->spacing = 4;
    layout->AddWindow(*a, 1);
    layout->AddLayout(column, 3);
    column->AddWindow(*b);
    column->AddWindow(*c);
    // Width: 5 + 20 + 4 + 40 + 5 = 74, where the column is as wide as its widest box. Height: 5 +
    // 30 + 10 + 5 = 50, as the column has no spacing of its own.
    EXPECT_EQ(parent->GetPreferredSize(), (Vector2i{74, 50}));

    parent->SetBounds(Place(100, 100, 94, 60)); // 20 more than needed, shared 1 to 3
    // Gets 5 of the 20 and the column 15, so the column starts at 5 + 25 + 4 = 34 and is 55 wide.
    // Both boxes in it keep their heights, since they were added without a share.
    EXPECT_EQ(a->GetBounds(), Place(5, 5, 25, 50));
    EXPECT_EQ(b->GetBounds(), Place(34, 5, 55, 30));
    EXPECT_EQ(c->GetBounds(), Place(34, 35, 55, 10));
    parent->SetBounds(Place(100, 100, 37, 60)); // half of what is needed
    // Margins shrink with the rest, and 2.5 is rounded down to 2. The height still suffices, so
    // the upper margin stays 5.
    EXPECT_EQ(a->GetBounds(), Place(2, 5, 10, 50));
    EXPECT_EQ(b->GetBounds().GetWidth(), 20);

    // The invisible and the dead take no room.
    a->SetVisible(false);
    // The spacing beside the hidden box goes too: 5 + 40 + 5.
    EXPECT_EQ(parent->GetPreferredSize(), (Vector2i{50, 50}));
    b = nullptr;
    EXPECT_EQ(parent->GetPreferredSize(), (Vector2i{20, 20}));
    c = nullptr;
    // No widget is left to share the room, and the two margins alone fill these 10 pixels. The
    // layout has to get through that as well.
    parent->SetBounds(Place(0, 0, 10, 10));
}

} // namespace
