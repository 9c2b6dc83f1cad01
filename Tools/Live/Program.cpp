/*
 * Sets up the services a project needs, opens and closes one project at a time, and runs its
 * frames without a window. The constructor builds each service after those it is given, and the
 * destructor takes them down the other way round, beginning with the project. Wait calls RunFrame
 * at a steady rate, and each frame passes news from the links to the project before the real-time
 * manager runs. Graphics are set up apart from this, when they are first asked for.
 */
#include "Live/Program.h"

#include "Assets/Pack.h"
#include "Communication/Providers/Providers.h"
#include "Core/Concurrency/WorkerPool.h"
#include "Core/Phrases.h"
#include "Core/Resource.h"
#include "Model/Base/Project/ProjectFile.h"
#include "Model/Base/Resources/Services.h"
#include "Platform/Clock.h"
#include "Platform/Threads.h"
#include "UI/Gx/Device/D3D11Renderer.h"

#include <cstdio>
#include <stdexcept>

namespace Live {

using Communication::Base::CommunicationManager;

namespace {

constexpr uint32_t FramesPerSecond = 60;

} // namespace

Program::Program(const std::string& settingsFile) {
    Core::Concurrency::StartWorkers();
    Core::Resource::Initialize(Assets::Pack());
    translator_ = Application::Translator::Create();
    // The function holds on to this object, so the destructor takes it back.
    Core::SetPhraseSource(
        [this](const String& section, const String& key) { return translator_->GetPhrase(section, key); });
    configuration_ =
        std::make_unique<Application::Configuration>(*translator_, String::FromUtf8(settingsFile));
    configuration_->Load();
    manager_ = CommunicationManager::Create(*configuration_, Communication::Providers::GetProviders());
    // The services hold bare pointers to what this object owns. The destructor clears each of them
    // before it frees the object behind it.
    Model::Base::GetServices().communicationManager = manager_.get();
    for (const auto& provider : manager_->GetProviders()) {
        // A provider that fails is reported, and the program goes on with the others.
        if (provider->GetStatus() != Communication::Base::Provider::Status::Working)
            Print("! " + provider->GetName().ToStdString() + " doesn't run");
    }
    watcher_ = std::make_unique<Watcher>(*manager_);
    modelResources_ = Model::Base::ModelResources::Create();
    Model::Base::GetServices().modelResources = modelResources_.get();
    realTimeManager_ = std::make_unique<Model::RealTime::RealTimeManager>();
    Model::Base::GetServices().realTimeManager = realTimeManager_.get();
}

Program::~Program() {
    // Playback and the console link were given the managers freed below, so they must go first.
    CloseProject();
    // The resources were made with the renderer and go before it.
    renderResources_ = nullptr;
    renderer_ = nullptr;
    Model::Base::GetServices().realTimeManager = nullptr;
    realTimeManager_ = nullptr;
    Model::Base::GetServices().modelResources = nullptr;
    modelResources_ = nullptr;
    watcher_ = nullptr;
    Model::Base::GetServices().communicationManager = nullptr;
    manager_ = nullptr;
    configuration_ = nullptr;
    Core::SetPhraseSource(nullptr);
    Core::Resource::Shutdown();
    Core::Concurrency::StopWorkers();
}

void Program::OpenProject(const std::string& file) {
    Model::Base::ProjectError error;
    // The old project goes before the new one is read, so after a failure none is open.
    CloseProject();
    project_ = Model::Base::ProjectFile::Open(String::FromUtf8(file), error);
    if (!project_)
        throw std::runtime_error(error.GetMessage().ToStdString());
    project_->StartMediaPlayers();
    selectionPrinter_ = std::make_unique<SelectionPrinter>(*project_);
    consoleLink_ = std::make_unique<UI::Support::ConsoleLink>(
        *manager_, *project_, coordinator_, configuration_->automaticConsoleLink.GetValue(), false, nullptr);
    coordinator_.console = consoleLink_.get();
    playback_ = std::make_unique<UI::Support::SnapshotPlayback>(*project_, coordinator_, *realTimeManager_);
}

void Program::CloseProject() {
    // The reverse of the order in OpenProject: what was given the project goes before the project,
    // and the coordinator lets go of the link before it is freed. Without a project this does
    // nothing harmful, as all are null already.
    playback_ = nullptr;
    coordinator_.console = nullptr;
    consoleLink_ = nullptr;
    selectionPrinter_ = nullptr;
    project_ = nullptr;
}

Model::Base::Project& Program::GetProject() const {
    if (!project_)
        throw std::runtime_error("no project is open");
    return *project_;
}

UI::Support::SnapshotPlayback& Program::GetPlayback() const {
    if (!playback_)
        throw std::runtime_error("no project is open");
    return *playback_;
}

UI::Gx::RenderResources& Program::GetRenderResources() {
    // Commands that draw nothing never get here, so they work on a machine without suitable
    // graphics.
    if (!renderResources_) {
        auto adapter = Core::Windows::Direct3D11::Adapter::Create({});
        if (!adapter)
            throw std::runtime_error("there are no graphics that suffice");
        renderer_ = std::make_unique<UI::Gx::D3D11Renderer>(std::move(adapter));
        Core::FreeTypeFace::StartLibrary();
        renderResources_ = UI::Gx::RenderResources::Create(
            *renderer_, {Core::FontList::CreatePackList(false), Core::FontList::CreatePackList(true)});
    }
    if (!renderResources_)
        throw std::runtime_error("the render resources can't be made");
    return *renderResources_;
}

void Program::RunFrame() {
    // Called without a project too, because it also prints what has changed.
    const bool hasChanged = watcher_->PrintChanges();
    if (project_) {
        // Only a change in the links makes the project look for its sources again; other frames
        // skip this.
        if (hasChanged) {
            project_->ReconnectUniverses();
            project_->RecreateVideoStreams();
            project_->ReconnectMotionFixtures();
        }
        // Levels and messages are taken in before playback steps, and the real-time manager runs
        // last, so it follows the input of the same frame.
        project_->TakeReceivedLevels();
        consoleLink_->HandleMessages();
        playback_->Step();
    }
    realTimeManager_->RunFrame();
}

void Program::Wait(uint32_t milliseconds) {
    // The factor is 64 bits wide, as 5000 ms are already 5,000,000,000 ns, more than 32 bits hold.
    const uint64_t end = Platform::Nanoseconds() + milliseconds * 1'000'000ULL;
    for (uint64_t next = Platform::Nanoseconds(); next < end;) {
        RunFrame();
        // Counts from when the last frame was due, not from now, so a slow frame shortens the next
        // sleep instead of delaying all that follow. A wait of 20 ms runs frames at 0 and about
        // 16.7 ms and returns at 20; a wait of 0 runs none.
        next = std::min(end, next + 1'000'000'000 / FramesPerSecond);
        Platform::SleepUntil(next);
    }
}

void Print(const std::string& line) {
    std::printf("%s\n", line.c_str());
    // Whoever reads the output through a pipe gets each line at once.
    std::fflush(stdout);
}

std::string Format(const Communication::Base::Levels& levels) {
    size_t count = levels.size();
    // Drops the zeros at the end but keeps the first level: 255 128 0 0 gives " 255 128", and
    // zeros alone give " 0". Without levels the text is empty.
    while (count > 1 && levels[count - 1] == 0)
        --count;
    std::string text;
    for (size_t i = 0; i < count; ++i)
        text += " " + std::to_string(levels[i]);
    return text;
}

} // namespace Live
