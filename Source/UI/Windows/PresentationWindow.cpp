/*
 * Runs the main window and the one project it shows. Create makes the window; OnCreate then builds
 * graphics, project, console link, playback and view in the order in which they need each other,
 * and OnDestroy takes them down again. In between, the program calls RunFrame for each frame.
 * Threads of live links only set atomic flags, which RunFrame picks up, so the project is changed
 * on the thread of the window. The end is a posted quit with exitCode_, which means failure until
 * the start succeeds or the user declines to choose a project.
 */
#include "UI/Windows/PresentationWindow.h"

#include "Communication/Base/CommunicationManager.h"
#include "Core/Clock.h"
#include "Core/IO/File.h"
#include "Core/Phrases.h"
#include "Core/Types/StringFormatter.h"
#include "Core/Windows/Dialogs/FileRequest.h"
#include "Core/Windows/MessageBox.h"
#include "Core/Windows/WindowSystem.h"
#include "Model/Base/Cameras/RenderingSettings.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/ProjectFile.h"
#include "Model/Base/Resources/Services.h"
#include "Model/RealTime/RealTimeManager.h"
#include "Platform/Windows/WaitCursor.h"
#include "Platform/Windows/Window.h"
#include "UI/Dialogs/AboutDialog.h"
#include "UI/Dialogs/VideoCardIssuesDialog.h"
#include "UI/Support/Commands/KeyBindingsFile.h"
#include "UI/Windows/QuietScreen.h"
#include "UI/Windows/SimulatorViewWindow.h"
#include "UI/Windows/SnapshotPane.h"
#include "UI/Windows/Universes/UniversesToolPane.h"
#include "UI/Windows/VisualisationSettingsWindow.h"

#include <optional>
#include <utility>

namespace UI::Windows {

using Core::GetPhrase;
using Core::Imaging::Image;
using Core::Types::Format;
using Core::Types::String;
using Model::Base::ProjectError;
using Model::Base::ProjectFile;
namespace FileRequest = Core::Windows::Dialogs::FileRequest;

namespace {

// Both timers arrive in OnTimer, which tells them apart by these numbers, so they must differ.
constexpr uint32_t DeviceTimer = 102;
constexpr uint32_t QuietScreenTimer = 103;

// A project without a name goes by the path of its file; with neither, the caption is empty.
String GetCaption(const Model::Base::Project& project) {
    const String name = project.projectName.Get();
    return name.IsNullOrEmpty() && project.file ? project.file->GetPath() : name;
}

Communication::Base::CommunicationManager& GetCommunicationManager() {
    return *Model::Base::GetServices().communicationManager;
}

// The reason is the key of a phrase, not the text itself. The message has no owner and stays on
// top, because a start can fail before there is a window.
void ReportFailedStart(const String& reason) {
    Core::Windows::ShowMessageBox({}, GetPhrase(U"Application", reason),
                                  GetPhrase(U"Application", U"StartupErrorTitle"), Core::Windows::AnswerOk,
                                  Core::Windows::MessageIcon::Error, Core::Windows::AnswerNone,
                                  Core::Windows::MessageBoxTopMost);
}

void ReportProject(const Core::Windows::WindowHandle& owner, const String& problem) {
    Core::Windows::ShowMessageBox(owner, problem, GetPhrase(U"ProjectErrors", U"Title"),
                                  Core::Windows::AnswerOk, Core::Windows::MessageIcon::Error);
}

} // namespace

PresentationWindow::PresentationWindow(Program& program) : program_(program) {
    Support::KeyBindingsFile::Load(actions_);
}
// Defined here because the unique_ptr members need the complete types Project and QuietScreen to
// delete them, and the header only declares these.
PresentationWindow::~PresentationWindow() = default;

bool PresentationWindow::Create(Program& program) {
    if (!Platform::Windows::GetDisplay()) {
        ReportFailedStart(U"StartupDisplayErrorMessage");
        // There is no window yet whose OnDestroy could post the quit, so it is done here.
        Core::Windows::PostQuit(ExitCode::FailedStart);
        return false;
    }
    PresentationWindow* const window = Window::Create(std::make_unique<PresentationWindow>(program), {},
                                                      ProductTitle, 0, Default, Default, 1920, 1080);
    if (!window)
        return false;
    // OnCreate has run inside Window::Create, so project_ and view_ are set from here on.
    window->SetTitle(GetCaption(*window->project_));
    window->SetMenu(&window->menu_);
    program.SetApplicationHandler(window);
    window->Show();
    window->view_->SetFocus();
    return true;
}

/// Where it grows, the picture will be: in a dark room, nothing bright comes before it.
void PresentationWindow::Prepare(Platform::Windows::WindowRequest& request) {
    request.background = 0;
}

bool PresentationWindow::OnCreate(Event&) {
    if (const auto icon = Image::LoadFromPack("Icons/Program.png"))
        SetIcon(*icon);
    if (!program_.InitializeGx()) {
        ReportFailedStart(U"StartupGraphicsErrorMessage");
        return false;
    }
    program_.GetRenderer()->isAbandoned = [this] { return IsClosing(); };
    // Set before the project is opened, because the dialogs of OpenStartupProject run loops that
    // call RunFrame too. This is why RunFrame and its helpers have to cope with a missing project,
    // view or playback.
    program_.SetFrameHandler([this] { RunFrame(); });
    if (!OpenStartupProject())
        return false;
    project_->StartMediaPlayers();
    consoleLink_ = std::make_unique<Support::ConsoleLink>(
        GetCommunicationManager(), *project_, coordinator_,
        program_.GetConfiguration().automaticConsoleLink.GetValue(), false, nullptr);
    // A plain pointer to what consoleLink_ owns; OnDestroy clears it before the link goes.
    coordinator_.console = consoleLink_.get();
    playback_ = std::make_unique<Support::SnapshotPlayback>(*project_, coordinator_,
                                                            *Model::Base::GetServices().realTimeManager);
    // At(0) exists, because OpenStartupProject accepts no project without views.
    view_ = Window::Create(std::make_unique<SimulatorViewWindow>(program_.GetConfiguration(),
                                                                 *program_.GetRenderResources(), actions_,
                                                                 coordinator_, *project_->views.At(0)),
                           *this, U"", SimulatorViewWindow::Flags);
    if (!view_) {
        ReportFailedStart(U"StartupGraphicsErrorMessage");
        return false;
    }
    SetMainView(*view_);
    layout_.spacing = 0;
    layout_.AddWindow(*view_, {}, {1, 1});
    AddSnapshots();
    // Changes announced before this point are not missed: the three flags start as true, so the
    // first frame that follows the links connects everything.
    GetCommunicationManager().AddHandler(*this);
    StartTimer(DeviceTimer, 500);
    // Each failure above returns before this line and leaves the code at FailedStart, unless the
    // user gave up choosing a project.
    exitCode_ = ExitCode::Ended;
    return true;
}

/// The first one plays, so that there is something to see without a console.
void PresentationWindow::AddSnapshots() {
    // Leaves snapshotColumn_ null, by which UpdateUserActions and LayOut know that there is no
    // pane.
    if (project_->snapshots.IsEmpty())
        return;
    snapshotPane_ = Window::Create(std::make_unique<SnapshotPane>(*project_, *playback_), *this, U"",
                                   SnapshotPane::Flags);
    if (!snapshotPane_)
        return;
    snapshotColumn_ = layout_.AddBoxLayout(Core::Windows::Orientation::Vertical);
    snapshotColumn_->spacing = 0;
    snapshotColumn_->stretch = {1, 0};
    snapshotColumn_->AddSpacer({0, 7}, {0, 0});
    snapshotColumn_->AddWindow(*snapshotPane_, {0, SnapshotPane::Height}, {1, 0});
    snapshotPane_->PlayFirst();
    actions_.snapshots.SetChecked(true);
}

bool PresentationWindow::OpenStartupProject() {
    ProjectError error;
    std::unique_ptr<Model::Base::Project> project = ProjectFile::OpenPackaged(error);
    bool isTold = !project && error.code == ProjectError::Code::NotFound; // Nobody has put one there.
    while (!project || project->views.IsEmpty()) {
        // Skips the message once at most. If the packaged project is not found, the file dialog
        // comes up at once; if the file chosen there is broken, the next round reports it.
        if (!std::exchange(isTold, false))
            ReportProject(*this, project ? GetPhrase(U"ProjectErrors", U"NoViews") : error.GetMessage());
        const String filter =
            Format(U"{0} (*.tvp;*.bin)#*.tvp;*.bin#", GetPhrase(U"FileTypes", U"TrelvanProjectFiles"));
        String path;
        if (!FileRequest::RequestOpenFile(*this, GetPhrase(U"MainWindow", U"OpenProject"), filter, &path)) {
            // Giving up is the user's choice and no failed start, although OnCreate returns false
            // for both.
            exitCode_ = ExitCode::Ended;
            return false;
        }
        project = ProjectFile::Open(path, error);
    }
    // Handed over only when it is usable, so frames that run during the dialogs see no project
    // instead of a rejected one.
    project_ = std::move(project);
    return true;
}

/// Keys are for the view.
void PresentationWindow::OnFocusChanged(Event&) {
    // Passes the focus on only if this window itself has it, so that a child that has just
    // received it keeps it.
    if (view_ && Platform::Windows::GetFocus() == GetHandle())
        view_->SetFocus();
}

/// In full screen, keys only lead out of it: with the buttons of the view hidden, there is no other way.
Core::Windows::UserAction* PresentationWindow::FindAction(const Core::Windows::KeyBinding& press) {
    using Core::Windows::KeyBinding;
    if (!actions_.fullscreen.checked)
        return Window::FindAction(press);
    // Escape counts only while the focus is inside this window, so a separate window can use it
    // for itself. The key bound to full screen works wherever the focus is, and all other keys
    // find no action.
    const bool isInside = Platform::Windows::GetRoot(Platform::Windows::GetFocus()) == GetHandle();
    const bool isEscape = press == KeyBinding::FromKey(Core::Windows::KeyCode::Escape);
    return press == actions_.fullscreen.binding || (isEscape && isInside) ? &actions_.fullscreen : nullptr;
}

void PresentationWindow::UpdateUserActions(Event& event, Window& menuWindow) {
    Window::UpdateUserActions(event, menuWindow);
    actions_.exit.SetEnabled(true);
    actions_.fullscreen.SetEnabled(true);
    actions_.snapshots.SetEnabled(snapshotColumn_);
    actions_.visualisationSettings.SetEnabled(true);
    actions_.universes.SetEnabled(true);
    actions_.about.SetEnabled(true);
}

bool PresentationWindow::OnUserAction(Core::Windows::UserAction& action) {
    // Actions are recognised by their address in actions_, so a copy of one would match none of
    // them.
    if (&action == &actions_.exit)
        Destroy();
    else if (&action == &actions_.fullscreen)
        ToggleFullScreen();
    else if (&action == &actions_.snapshots)
        ToggleSnapshots();
    else if (&action == &actions_.visualisationSettings)
        VisualisationSettingsWindow::Open(*this, *project_->renderingSettings.Get(), modelViews_,
                                          coordinator_);
    else if (&action == &actions_.universes)
        UniversesToolPane::Open(*this, universesPane_,
                                {*program_.GetRenderResources(), *project_, coordinator_, modelViews_},
                                {program_.GetConfiguration(), GetCommunicationManager(), actions_});
    else if (&action == &actions_.about)
        Dialogs::AboutDialog::Run(*this, program_.BuildAboutPage());
    else
        return false;
    return true;
}

void PresentationWindow::OnTimer(Event&, uint32_t id) {
    if (id != QuietScreenTimer)
        TellDeviceFailure();
    else if (quietScreen_)
        quietScreen_->Update();
}

void PresentationWindow::TellDeviceFailure() {
    const auto& adapter = program_.GetRenderer()->GetAdapter();
    // Nothing is lost by returning during a dialog: the timer goes on and asks again at its next
    // tick.
    if (adapter.IsHealthy() || isFailureTold_ || Core::Windows::ModalDepth > 0)
        return;
    // Set before the dialog runs, because its loop goes on delivering timer messages.
    isFailureTold_ = true;
    Dialogs::VideoCardIssuesDialog::Run(*this, false, adapter.GetLastError());
    RequestActionUpdate();
}

void PresentationWindow::ToggleFullScreen() {
    const bool isEntering = !actions_.fullscreen.checked;
    // Changed first, because LayOut reads it and may already be called by a size message while the
    // window changes.
    actions_.fullscreen.SetChecked(isEntering);
    SetMenu(isEntering ? nullptr : &menu_);
    SetFullScreen(isEntering);
    quietScreen_ = isEntering ? std::make_unique<QuietScreen>(*view_) : nullptr;
    if (isEntering)
        StartTimer(QuietScreenTimer, QuietScreen::Period);
    else
        StopTimer(QuietScreenTimer);
    LayOut();
}

void PresentationWindow::ToggleSnapshots() {
    actions_.snapshots.SetChecked(!actions_.snapshots.checked);
    LayOut();
}

void PresentationWindow::OnSize(Event&, uint32_t, uint32_t) {
    LayOut();
}

/// A picture that stands alone in a large window fills it to its edge.
void PresentationWindow::LayOut() {
    // Full screen hides the snapshots without clearing their check mark, so they return when it
    // ends.
    const bool hasSnapshots = snapshotColumn_ && actions_.snapshots.checked && !actions_.fullscreen.checked;
    if (snapshotColumn_)
        snapshotColumn_->SetHidden(!hasSnapshots);
    const bool isLarge = GetPlacementState().showState != Core::Windows::ShowState::Normal;
    // A maximised window without snapshots gets a margin of 0; with snapshots, or at normal size,
    // it is 12.
    layout_.margin = isLarge && !hasSnapshots ? 0 : 12;
    layout_.Place(*this, {}, GetContentSize());
}

void PresentationWindow::OnDestroy(Event& event) {
    event.handled = false;
    // Comes first, so that link threads no longer reach a window that is being taken apart.
    GetCommunicationManager().RemoveHandler(*this);
    // Reads project_ at the time of each call: handlers first hear of the project while it still
    // exists, and after its end they get null.
    const auto announceClosing = [this] {
        for (Support::ProjectCoordinatorHandler* const handler : coordinator_.handlers)
            handler->HandleNodeClosing(project_.get());
    };
    if (project_)
        announceClosing();
    // The quiet screen was made with a reference to the view, so it has to go before it.
    quietScreen_ = nullptr;
    if (view_)
        view_->Destroy();
    if (snapshotPane_)
        snapshotPane_->Destroy();
    // Playback and console link were both given references to the project and go before it.
    playback_ = nullptr;
    coordinator_.console = nullptr;
    consoleLink_ = nullptr;
    project_ = nullptr;
    announceClosing();
    program_.SetApplicationHandler(nullptr);
    program_.SetFrameHandler(nullptr);
    // Graphics are released last, after the view and the project.
    program_.ReleaseGx();
    Core::Windows::PostQuit(exitCode_);
}

void PresentationWindow::FollowLiveLinks() {
    // The exchange clears the flag before the work starts. A change that arrives during the work
    // sets it again and is handled in the next frame, while several changes between two frames
    // cost one reconnection.
    if (haveUniversesChanged_.exchange(false))
        project_->ReconnectUniverses();
    if (haveStreamsChanged_.exchange(false))
        project_->RecreateVideoStreams();
    if (haveConstructsChanged_.exchange(false))
        project_->ReconnectMotionFixtures();
    if (!Model::Base::GetServices().realTimeManager->IsClockFrozen()) // Else a still is being made.
        project_->TakeReceivedLevels();
    if (consoleLink_)
        consoleLink_->HandleMessages();
}

void PresentationWindow::RunFrame() {
    // Until the title has been shown, a frame does nothing else, so slow work does not delay it.
    if (!IsOpening()) {
        std::optional<Platform::Windows::WaitCursor> cursor;
        // Held by the optional until the end of this block, so it covers the whole first frame.
        if (view_ && !view_->HasPicture())
            cursor.emplace();
        if (project_) // There is none yet while the user chooses one.
            FollowLiveLinks();
        if (playback_)
            playback_->Step();
        RenewLostDrawings();
        Model::Base::GetServices().realTimeManager->RunFrame();
    }
    // The renderer learns of the closing in the middle of its work, where the window cannot be
    // destroyed. That waits until here, when the frame has returned, and also works while the
    // title is still up.
    if (isClosing_)
        Destroy();
}

/// NVIDIA's driver keeps it only when it was told to.
void PresentationWindow::RenewLostDrawings() {
    if (!sleepWatch_.HasSlept() || program_.GetRenderer()->GetAdapter().GetDevice().GetInfo().software)
        return;
    for (Support::ProjectCoordinatorHandler* const handler : coordinator_.handlers)
        handler->HandleDrawingsLost();
}

/// A window that opens behind others or as an icon never hears that it is there.
bool PresentationWindow::IsOpening() {
    constexpr uint32_t Longest = 60;
    // Without a view the answer is no, so frames go on while a project is being chosen.
    if (!view_ || titleFrames_ == Longest)
        return false;
    // Success jumps to the limit, so the next call returns false. Without it, 60 frames pass
    // before the program starts its work anyway.
    titleFrames_ = view_->ShowTitle() ? Longest : titleFrames_ + 1;
    return true;
}

/// The renderer wants to know for each command, and the display takes 10 microseconds to answer.
bool PresentationWindow::IsClosing() {
    const uint32_t now = Core::GetMilliseconds();
    // Asks at most once in 10 milliseconds and never again after a yes. The unsigned difference
    // survives the wrap of the clock: from 4294967290 to 6 it is 12.
    if (!isClosing_ && now - closeQuestionTime_ >= 10) {
        closeQuestionTime_ = now;
        isClosing_ = Platform::Windows::IsCloseWaiting(GetHandle());
    }
    return isClosing_;
}

} // namespace UI::Windows
