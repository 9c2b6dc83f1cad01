#pragma once

#include "Application/Options/Configuration.h"
#include "Application/Options/Translator.h"
#include "Communication/Base/CommunicationManager.h"
#include "Live/SelectionPrinter.h"
#include "Live/Watcher.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Resources/ModelResources.h"
#include "Model/RealTime/RealTimeManager.h"
#include "UI/Gx/Device/RenderResources.h"
#include "UI/Gx/Device/Renderer.h"
#include "UI/Support/Console/ConsoleLink.h"
#include "UI/Support/Console/ProjectCoordinator.h"
#include "UI/Support/Console/SnapshotPlayback.h"

#include <memory>
#include <string>
#include <vector>

namespace Live {

/// What of the program runs here, and what the commands work on.
class Program {
public:
    using String = Core::Types::String;

    /// Without a file, every setting has its first value.
    explicit Program(const std::string& settingsFile);
    ~Program();

    void OpenProject(const std::string& file);
    void CloseProject();

    Communication::Base::CommunicationManager& GetManager() const { return *manager_; }
    Watcher& GetWatcher() { return *watcher_; }
    const Application::Configuration& GetConfiguration() const { return *configuration_; }
    Model::Base::Project& GetProject() const;           ///< Throws when none is open.
    UI::Support::SnapshotPlayback& GetPlayback() const; ///< Of the project. Throws when none is open.
    const UI::Support::ProjectCoordinator& GetCoordinator() const { return coordinator_; }
    /// Draws without a display. Throws when there is nothing to draw with.
    UI::Gx::RenderResources& GetRenderResources();

    /// What the main window does 60 times a second.
    void RunFrame();
    /// Runs frames for so many milliseconds.
    void Wait(uint32_t milliseconds);

private:
    std::unique_ptr<Application::Translator> translator_;
    std::unique_ptr<Application::Configuration> configuration_;
    std::unique_ptr<Communication::Base::CommunicationManager> manager_;
    std::unique_ptr<Watcher> watcher_;
    std::unique_ptr<const Model::Base::ModelResources> modelResources_;
    std::unique_ptr<Model::RealTime::RealTimeManager> realTimeManager_;
    std::unique_ptr<UI::Gx::Renderer> renderer_;
    std::unique_ptr<UI::Gx::RenderResources> renderResources_;
    std::unique_ptr<Model::Base::Project> project_;
    UI::Support::ProjectCoordinator coordinator_;
    // There when the project is.
    std::unique_ptr<SelectionPrinter> selectionPrinter_;
    std::unique_ptr<UI::Support::ConsoleLink> consoleLink_;
    std::unique_ptr<UI::Support::SnapshotPlayback> playback_;
};

/// Prints one line, from any thread.
void Print(const std::string& line);
/// " 255 128": up to the last one that is not 0.
std::string Format(const Communication::Base::Levels& levels);

} // namespace Live
