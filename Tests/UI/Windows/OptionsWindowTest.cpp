/*
 * Runs the modal options window with prepared input and checks what becomes of key bindings and
 * settings, and when the user is told to start the program again. Each run is given its steps in
 * advance, followed by one that closes the window. The count of ended modal loops then tells
 * whether a message came after it. Settings are written below a temporary folder, which the tests
 * read back.
 */
#include "UI/Windows/OptionsWindow.h"

#include "Core/Phrases.h"
#include "Core/Types/IntProperty.h"
#include "Core/Windows/MessageBox.h"
#include "Core/Windows/WindowFixture.h"
#include "LiveSources.h"

#include <cstdlib>

namespace {

using Core::Windows::WindowHandle;
using Platform::Windows::Key;
using Platform::Windows::ModifierCtrl;
using Platform::Windows::ModifierShift;
using UI::Windows::OptionsWindow;

// A provider whose single setting is a port, 1000 to begin with. It gives the connectivity tab
// something to change, to save and to load.
struct TrackerLink : TestProvider {
    using TestProvider::TestProvider;
    static std::unique_ptr<Provider> Create(Communication::Base::CommunicationManager& manager) {
        return std::make_unique<TrackerLink>(manager);
    }
    std::vector<Core::Types::Property*> GetSettingsProperties() override { return {&port}; }
    void LoadSettings(const Core::Preferences& preferences) override { port.LoadFrom(preferences, U"Port"); }
    void SaveSettings(Core::Preferences& preferences) const override { port.SaveTo(preferences, U"Port"); }

    Core::Types::IntProperty port{U"Port", 1000, 1, 65535};
};

class OptionsWindowTest : public Core::Windows::WindowFixture {
protected:
    OptionsWindowTest() {
        // The folder is a member, so it exists before this body runs. The variable leads the
        // program's preferences into it.
        setenv("XDG_CONFIG_HOME", folder.GetPath().c_str(), 1);
        Core::SetPhraseSource([](const auto&, const auto& key) { return key; }); // Menus need titles.
    }
    ~OptionsWindowTest() override {
        Core::SetPhraseSource(nullptr);
        unsetenv("XDG_CONFIG_HOME");
    }

    /// True: it ended with the message that the program must start again.
    bool Run(OptionsWindow::Tab tab, std::vector<std::function<void()>> steps) {
        // This step comes last and closes the window with Escape. Both keys are sent at once, so
        // the Enter is already waiting if a message opens.
        steps.push_back([this] {
            display->Press(Key::Escape);
            display->Press(Key::Enter); // for the message
        });
        // The steps have to be ready before Run, which returns when the window has closed.
        Play(std::move(steps));
        const uint32_t ends = Core::Windows::ModalEndCount;
        OptionsWindow::Run({}, {manager.GetConfiguration(), *manager, actions}, tab);
        // The options window accounts for one ended loop. A difference of 2 therefore means that
        // the message was shown as well.
        return Core::Windows::ModalEndCount - ends > 1;
    }
    void PressAll(std::initializer_list<Key> keys) {
        for (const Key key : keys)
            display->Press(key);
    }
    static WindowHandle GetFocus() { return Platform::Windows::GetFocus(); }

    TemporaryFolder folder;
    LiveManager manager{std::array{TrackerLink::Create}};
    UI::Support::UserActionRegistry actions;
};

/// With the keyboard alone, for the first command of the menu bar that can have others.
TEST_F(OptionsWindowTest, RecordAKey) {
    WindowHandle recorder;
    EXPECT_FALSE(Run(OptionsWindow::Tab::KeyBindings,
                     {[&] {
                          // Three rows below the first one is the action that the later steps know
                          // as measure. Enter opens the recorder for it.
                          PressAll({Key::Tab, Key::Home, Key::Down, Key::Down, Key::Down, Key::Enter});
                      },
                      [&] {
                          recorder = GetFocus();
                          // None of these keys may close the recorder or take the focus from it,
                          // which the next step checks. Escape then ends it and leaves the binding
                          // as it was.
                          display->Type(U"n ");
                          PressAll({Key::Tab, Key::Enter, Key::Down});
                      },
                      [&] {
                          EXPECT_EQ(GetFocus(), recorder);
                          display->Press(Key::Escape);
                      },
                      [&] {
                          EXPECT_FALSE(recorder.Exists());
                          EXPECT_FALSE(actions.measure.IsRebound());
                          display->Press(Key::Enter);
                          // Ctrl+1 already belongs to swingToTop. It is accepted all the same:
                          // both actions have it, and it is reported as one conflict.
                          display->Press(static_cast<Key>('1'), ModifierCtrl);
                      },
                      [&] {
                          EXPECT_EQ(actions.measure.binding, actions.swingToTop.binding);
                          EXPECT_EQ(actions.FindConflictingBindings(actions.GetAll()).size(), 1u);
                          PressAll({Key::Tab, Key::Enter}); // Clear
                      },
                      [&] {
                          EXPECT_TRUE(actions.measure.binding.GetText().IsNull());
                          // The same two keys reach the same button, which now resets the action
                          // instead of clearing it.
                          PressAll({Key::Tab, Key::Enter}); // Reset, for there is nothing to clear
                      },
                      [&] {
                          EXPECT_FALSE(actions.measure.IsRebound());
                          display->Press(Key::Enter);
                          // Four keys after F1 is F5, here with Shift. It is the binding that
                          // remains for the file.
                          display->Press(static_cast<Key>(static_cast<int>(Key::F1) + 4), ModifierShift);
                      }}));
    // The content has zero bytes in it, so its length of 17 is given; without it the string would
    // end at the first zero.
    EXPECT_EQ(folder.Read("Trelvan 2024/KeyBindings.cnf"),
              std::string("\x01\0\0\0\x1E\0\0\x02\x01\x84\0\0\0\x01\0\0\0", 17));
}

TEST_F(OptionsWindowTest, TellWhatNeedsANewStart) {
    auto& hdr = manager.GetConfiguration().useHdr;
    // What counts is the difference between opening and closing: a value that is changed and
    // changed back needs no new start. The third run opens with the 0 left by the second, so it
    // has nothing to tell either.
    EXPECT_FALSE(Run(OptionsWindow::Tab::General, {[&] { hdr.SetValue(0); }, [&] { hdr.SetValue(1); }}));
    EXPECT_TRUE(Run(OptionsWindow::Tab::General, {[&] { hdr.SetValue(0); }}));
    EXPECT_FALSE(Run(OptionsWindow::Tab::General, {}));

    auto& port = dynamic_cast<TrackerLink&>(*manager->GetProviders()[0]).port;
    // Unlike the HDR setting, a port that ends at 1000 again still brings the message.
    EXPECT_TRUE(
        Run(OptionsWindow::Tab::Connectivity, {[&] { port.SetValue(7); }, [&] { port.SetValue(1000); }}));
    EXPECT_TRUE(Run(OptionsWindow::Tab::Connectivity, {[&] { port.SetValue(7); }}));
    const auto kept = manager.GetConfiguration().GetProviderPreferences(U"Test");
    // It starts with 0, so the 7 can come from nowhere but the kept preferences.
    Core::Types::IntProperty known(U"", 0, 0, 65535);
    EXPECT_TRUE(known.LoadFrom(*kept, U"Port"));
    EXPECT_EQ(known.GetValue(), 7);
}

} // namespace
