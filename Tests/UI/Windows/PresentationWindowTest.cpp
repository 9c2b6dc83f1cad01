/*
 * Starts the main window through the file dialog, as a user would, and checks how it deals with
 * unsuitable files, a failed graphics device and full screen. The fixture sets up resources,
 * fonts, phrases and the time manager first, and takes them down in reverse order once the window
 * is gone. Dialogs block the call that opens them, so their answers are handed to Play beforehand.
 */
#include "UI/Windows/PresentationWindow.h"

#include "Assets/Pack.h"
#include "Core/Phrases.h"
#include "Core/Resource.h"
#include "Core/Windows/WindowFixture.h"
#include "DefaultConfiguration.h"
#include "LiveSources.h"
#include "Model/Base/Cameras/SimulatorView.h"
#include "Model/Base/Project/Project.h"
#include "Model/RealTime/RealTimeManager.h"
#include "ProjectFileWriter.h"
#include "UI/Dialogs/AboutDialog.h"
#include "UI/Gx/Device/D3D11Renderer.h"

namespace {

using Core::Types::String;
using Platform::Windows::Key;

class TestProgram : public UI::Program {
public:
    Application::Configuration& GetConfiguration() const override { return *configuration_; }
    String BuildAboutPage() const override { return U"<p>About</p>"; }
    // The resources are made from the renderer, which therefore has to come first.
    bool InitializeGx() override {
        renderer_ = std::make_unique<UI::Gx::D3D11Renderer>(Core::Windows::Direct3D11::Adapter::Create({}));
        renderResources_ = UI::Gx::RenderResources::Create(
            *renderer_, {Core::FontList::CreatePackList(false), Core::FontList::CreatePackList(true)});
        return true;
    }

private:
    DefaultConfiguration configuration_;
};

/// The main window with an empty project, which the user has chosen. Its frames don't run.
class GxPresentationWindow : public Core::Windows::WindowFixture {
protected:
    GxPresentationWindow() {
        Core::Resource::Initialize(Assets::Pack());
        Core::FreeTypeFace::StartLibrary();
        Core::SetPhraseSource([](const auto&, const auto& key) { return key; });
        Model::Base::GetServices().realTimeManager = &realTimeManager;
        const auto project = Model::Base::Project::Create();
        // The same project is saved twice. This first file has no view and serves as one that can
        // be read but not shown; the second gets a view and can be opened.
        Save(*project, "without views.tvp");
        project->views.AppendWithoutUndo(
            Model::Base::SimulatorView::Create(project.get(), 1, {0, 0, 10}, {}));
        Save(*project, "a.tvp");
        // Start blocks in the file dialog, so the choice must be waiting for it.
        Play({Choose("a.tvp")});
        Start();
    }
    ~GxPresentationWindow() override {
        // The window goes while the manager, the phrases, the fonts and the resources it works
        // with are still there.
        main.Destroy();
        Model::Base::GetServices().realTimeManager = nullptr;
        Core::SetPhraseSource(nullptr);
        Core::FreeTypeFace::StopLibrary();
        Core::Resource::Shutdown();
    }

    void Save(const Model::Base::Project& project, const std::string& name) const {
        Model::Base::ProjectSerializationContext context(Model::Base::ProjectStream::NewestVersion);
        EXPECT_TRUE(ProjectFileWriter::Save(String::FromUtf8(folder / name),
                                            ProjectFileWriter::GetBytes(project, context)));
    }
    std::function<void()> Choose(const std::string& name) const {
        // The name is captured by value because the step runs after this function has returned.
        return [this, name] {
            display->Type(String::FromUtf8(folder / name).GetView());
            display->Press(Key::Enter);
        };
    }
    void Start() {
        EXPECT_TRUE(UI::Windows::PresentationWindow::Create(program));
        // No other top-level window is open at this point, so the first one is the main window.
        main = Platform::Windows::GetTopLevels().front();
    }

    /// Half a second has passed.
    void LookAtDevice() const {
        // The timer's message is sent directly, so that a test doesn't have to wait for the time
        // to pass.
        Platform::Windows::Message timer;
        timer.code = Platform::Windows::Code::Timer;
        Platform::Windows::Send(main.GetHandle(), timer);
    }

    TemporaryFolder folder;
    LiveManager live;
    Model::RealTime::RealTimeManager realTimeManager;
    TestProgram program;
    Core::Windows::WindowHandle main;
};

TEST_F(GxPresentationWindow, AsksUntilAProjectCanBeShown) {
    // The fixture has already started a window with a good project; this test needs the start
    // itself once more.
    main.Destroy();
    folder.Write("notes.tvp", "no project");
    const auto confirm = [this] { display->Press(Key::Enter); };
    const uint32_t ends = Platform::Windows::ModalEndCount;
    Play({Choose("notes.tvp"), confirm, Choose("without views.tvp"), confirm, Choose("a.tvp")});
    Start();
    // Three file dialogs and two messages: each of the two unsuitable files costs one message and
    // leads back to the choice.
    EXPECT_EQ(Platform::Windows::ModalEndCount - ends, 5u);
}

TEST_F(GxPresentationWindow, TellsOnceThatTheDeviceHasFailed) {
    const auto expectWindows = [](size_t count) {
        EXPECT_EQ(Platform::Windows::GetTopLevels().size(), count);
    };
    // The device fails while the About dialog is open. The look at it must add no window to the
    // two that are there, so the message has to wait until the dialog has closed.
    Play({[&] {
        program.GetRenderer()->GetAdapter().HandleError(0x887A0005);
        LookAtDevice();
        expectWindows(2);
        display->Press(Key::Escape);
    }});
    UI::Dialogs::AboutDialog::Run(main, program.BuildAboutPage());
    // The next look opens two modal windows in turn, the first ended with Escape and the second
    // with Enter. There are two windows in both steps, so they don't stack up.
    Play({[&] {
              expectWindows(2);
              display->Press(Key::Escape);
          },
          [&] {
              expectWindows(2);
              display->Press(Key::Enter);
          }});
    LookAtDevice();
    expectWindows(1);
    EXPECT_EQ(frames, 2u);
    LookAtDevice(); // Another one would wait for ever.
    EXPECT_EQ(frames, 2u);
}

TEST_F(GxPresentationWindow, KeysOnlyLeadOutOfFullScreen) {
    using Core::Windows::UserAction;
    const auto isFull = [this] {
        return Platform::Windows::GetState(main.GetHandle()) == Platform::Windows::WindowState::FullScreen;
    };
    const Core::Windows::Menu& menu = *Core::Windows::GetWindowObject(main)->GetMenu();
    UserAction* fullScreen = nullptr;
    // The phrase source returns the keys themselves, so the item has the text "Fullscreen"
    // whatever the language. Its pointer leads back from the native menu to the action, which is
    // then given a key of its own.
    for (const auto& list : menu.GetNative()->items)
        for (const auto& item : list.submenu->items)
            if (item.text == "Fullscreen")
                fullScreen = menu.Find(item.pointer);
    ASSERT_TRUE(fullScreen);
    fullScreen->binding = Core::Windows::KeyBinding::FromKey(Core::Windows::KeyCode::F1);
    Settle();

    Press(Key::F1);
    ASSERT_TRUE(isFull());
    // The last argument marks the key as already held down. Such a repeat must not end full
    // screen, while a new press does.
    display->Press(Key::Escape, 0, {}, true);
    Settle();
    EXPECT_TRUE(isFull()) << "it was held before";
    Press(Key::Escape);
    EXPECT_FALSE(isFull());
    // Escape leads out of full screen but not back into it.
    Press(Key::Escape);
    EXPECT_FALSE(isFull());

    Press(Key::F1);
    // With the focus in a window that belongs to the main one, Escape is left to that window, but
    // the key of the action still works.
    auto* const tool = Open(0, main);
    tool->SetFocus();
    Press(Key::Escape);
    EXPECT_TRUE(isFull()) << "means the tool";
    Press(Key::F1);
    EXPECT_FALSE(isFull());
}

} // namespace
