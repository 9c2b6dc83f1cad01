#pragma once

#include "Communication/Base/CommunicationManagerHandler.h"
#include "Core/Windows/BoxLayout.h"
#include "Core/Windows/Window.h"
#include "Platform/SleepWatch.h"
#include "UI/Program.h"
#include "UI/Support/Commands/MainMenu.h"
#include "UI/Support/Commands/ModelViewRegistry.h"
#include "UI/Support/Console/ConsoleLink.h"
#include "UI/Support/Console/ProjectCoordinator.h"
#include "UI/Support/Console/SnapshotPlayback.h"
#include "UI/Windows/ToolPaneWindow.h"

#include <atomic>

namespace Model::Base {
class Project;
}

namespace UI::Windows {

class QuietScreen;
class SimulatorViewWindow;
class SnapshotPane;

/// The main window. It opens one project, and when it goes, the program ends.
class PresentationWindow : public Core::Windows::Window,
                           public Program::ApplicationHandler,
                           private Communication::Base::CommunicationManagerHandler {
public:
    /// False: the program ends as soon as the main loop runs, and the user knows why.
    static bool Create(Program& program);
    explicit PresentationWindow(Program& program);
    ~PresentationWindow() override;

    void Activate() override { BringToForeground(); }
    void OpenFile(const Core::Types::String&) override {} ///< One project is open from the start to the end.
    void Close() override { Destroy(); }

    bool OnCreate(Event& event) override;
    void OnFocusChanged(Event& event) override;
    Core::Windows::UserAction* FindAction(const Core::Windows::KeyBinding& press) override;
    void UpdateUserActions(Event& event, Window& menuWindow) override;
    bool OnUserAction(Core::Windows::UserAction& action) override;
    void OnTimer(Event& event, uint32_t id) override;
    void OnSize(Event& event, uint32_t width, uint32_t height) override;
    void OnDestroy(Event& event) override;

private:
    void Prepare(Platform::Windows::WindowRequest& request) override;

    // On the threads of live links

    void HandleUniversesChanged() override { haveUniversesChanged_ = true; }
    void HandleMediaStreamsChanged() override { haveStreamsChanged_ = true; }
    void HandleMotionConstructsChanged() override { haveConstructsChanged_ = true; }

    /// The one beside the program, or else one that the user chooses. False: the user has given up.
    bool OpenStartupProject();

    /// Once in each step of the main loop and of modal loops.
    void RunFrame();
    /// A graphics card may lose in its sleep what nobody but it has drawn. All of that is made anew.
    void RenewLostDrawings();
    /// The show begins when the window is there, and the user can see that the program is at work.
    bool IsOpening();
    /// The project looks for its sources once a frame, however many come and go.
    void FollowLiveLinks();
    /// Once the user has closed the window. There is no way back, for the frame has stopped halfway.
    bool IsClosing();

    /// Once, but not in the middle of a dialog.
    void TellDeviceFailure();

    /// The picture alone, without title and menu bar, on the whole screen.
    void ToggleFullScreen();
    void ToggleSnapshots();
    void AddSnapshots();
    void LayOut();

    Program& program_;
    Support::UserActionRegistry actions_;
    Support::MainMenu menu_{actions_};
    Support::ProjectCoordinator coordinator_;
    Core::Windows::BoxLayout layout_{Core::Windows::Orientation::Vertical};
    SimulatorViewWindow* view_ = nullptr;                ///< none without graphics or a project
    SnapshotPane* snapshotPane_ = nullptr;               ///< none without snapshots
    Core::Windows::BoxLayout* snapshotColumn_ = nullptr; ///< the pane, and the gap above it
    Support::ModelViewRegistry modelViews_;
    ToolPaneSlot universesPane_;
    std::unique_ptr<Model::Base::Project> project_;
    std::unique_ptr<Support::ConsoleLink> consoleLink_;   ///< There when the project is.
    std::unique_ptr<Support::SnapshotPlayback> playback_; ///< There when the project is.
    std::atomic<bool> haveUniversesChanged_ = true;
    std::atomic<bool> haveStreamsChanged_ = true;
    std::atomic<bool> haveConstructsChanged_ = true;
    std::unique_ptr<QuietScreen> quietScreen_; ///< in full screen
    Platform::SleepWatch sleepWatch_;
    uint32_t titleFrames_ = 0;
    bool isFailureTold_ = false; ///< of the graphics device
    bool isClosing_ = false;
    uint32_t closeQuestionTime_ = 0;       ///< in milliseconds
    int exitCode_ = ExitCode::FailedStart; ///< until the window is there
};

} // namespace UI::Windows
