/*
 * A modal window with one control of several kinds is walked through with Tab and then with
 * Shift+Tab, and the focus is checked before each press. OnCreate fills the list of expected stops
 * while it makes the controls, so the order of creation is the order the test demands. RunModal
 * doesn't return until the dialog ends, so the key presses are queued with Play first, and the
 * last step ends the dialog.
 */
#include "Core/Windows/Controls/CheckBox.h"
#include "Core/Windows/Controls/ComboBox.h"
#include "Core/Windows/Controls/EditBox.h"
#include "Core/Windows/Controls/PushButton.h"
#include "Core/Windows/Controls/Slider.h"
#include "Core/Windows/Controls/Static.h"
#include "Core/Windows/Controls/TabWindow.h"
#include "Core/Windows/Controls/TextWindow.h"
#include "Core/Windows/Controls/WebBrowser.h"
#include "Core/Windows/WindowFixture.h"

namespace Core::Windows::Controls {

using Platform::Windows::Key;

/// One of each kind, with a page in the tab window.
struct Everything : Window {
    bool OnCreate(Event&) override {
        Static::Create(*this, U"No stop");
        stops.push_back(*EditBox::Create(*this, nullptr));
        auto* const choice = ComboBox::Create(*this, nullptr);
        choice->AddItem(std::make_unique<ComboBoxItem>(U"Choice"));
        stops.push_back(*choice);
        stops.push_back(*Slider::Create(*this, nullptr));
        stops.push_back(*CheckBox::Create(*this, U"Check", 101));
        PushButton::Create(*this, U"Disabled", 102)->Enable(false);
        auto* const tabs = TabWindow::Create(*this);
        stops.push_back(*tabs);
        stops.push_back(AddPage(*tabs, U"Shown"));
        // The handle is dropped, as the text on a page that isn't shown must be passed over, like
        // the static text and the disabled button.
        AddPage(*tabs, U"Hidden");
        stops.push_back(*Create(std::make_unique<WebBrowser>(), *this, U"", WindowFlags::Child));
        stops.push_back(*PushButton::Create(*this, U"OK", 1));
        stops.front().SetFocus();
        return true;
    }
    static WindowHandle AddPage(TabWindow& tabs, const Types::String& title) {
        const Window* const page = Create(std::make_unique<Window>(), tabs, U"", WindowFlags::Child);
        tabs.AddTab(*page, title);
        return *TextWindow::Create(*page, TextWindow::HasEdge);
    }
    std::vector<WindowHandle> stops;
};

struct TabStops : WindowFixture {};

TEST_F(TabStops, AreReachedInOrderAndRound) {
    auto made = std::make_unique<Everything>();
    Everything& dialog = *made;
    std::vector<std::function<void()>> steps;
    const auto add = [&](size_t count, uint32_t modifiers, auto next) {
        // Each step captures its own copy of the stop. Going forward they expect 0 to 7, and the
        // eighth Tab leads from 7 round to 0. Going back they expect 0, 7, 6 and so on to 1, and
        // the last press ends at 0 again.
        for (size_t i = 0, stop = 0; i < count; ++i) {
            steps.push_back([=, this, &dialog] {
                EXPECT_TRUE(dialog.stops[stop].HasFocus()) << stop;
                display->Press(Key::Tab, modifiers, U"\t");
            });
            stop = next(stop);
        }
    };
    constexpr size_t Count = 8;
    add(Count, 0, [](size_t stop) { return stop + 1; });
    add(Count, Platform::Windows::ModifierShift, [](size_t stop) { return (stop + Count - 1) % Count; });
    steps.push_back([&] {
        EXPECT_EQ(dialog.stops.size(), Count);
        EXPECT_TRUE(dialog.stops.front().HasFocus());
        dialog.EndModal();
    });
    Play(std::move(steps));
    Window::RunModal(std::move(made), {}, U"Dialog", 0, 300, 200);
}

} // namespace Core::Windows::Controls
