/*
 * Opens the options window at one of three tabs, with a template instance for each. Open works
 * with the settings and key bindings that are stored in files, and with the program's own
 * providers. Pose builds all of it anew, without a settings file and with a single provider whose
 * answers are fixed, so its pictures don't depend on the machine.
 */
#include "Application/Options/Configuration.h"
#include "Application/Options/Translator.h"
#include "Communication/Base/CommunicationManager.h"
#include "Communication/Providers/Providers.h"
#include "Core/Types/IntProperty.h"
#include "Core/Types/StringProperty.h"
#include "Gallery/FormPage.h"
#include "UI/Support/Commands/KeyBindingsFile.h"
#include "UI/Windows/OptionsWindow.h"

namespace Gallery {

using Application::Configuration;
using Application::Translator;
using Communication::Base::CommunicationManager;
using Communication::Base::Provider;
using Core::Windows::WindowHandle;
using UI::Windows::OptionsWindow;
using Tab = OptionsWindow::Tab;

namespace {

/// With all live links, and kept in files as the program does it.
template <Tab First>
void Open(const WindowHandle& owner) {
    // Statics in a template exist once for each First, so every page makes its own set when it is
    // first opened and keeps it. The order matters: the configuration uses the translator, and the
    // manager uses the configuration.
    static const auto translator = Translator::Create();
    static const auto configuration = [] {
        auto loaded = std::make_unique<Configuration>(*translator, Configuration::GetSettingsFilePath());
        loaded->Load();
        return loaded;
    }();
    static const auto manager =
        CommunicationManager::Create(*configuration, Communication::Providers::GetProviders());
    // Not static, so the bindings are read from their file again at each opening.
    UI::Support::UserActionRegistry actions;
    UI::Support::KeyBindingsFile::Load(actions);
    OptionsWindow::Run(owner, {*configuration, *manager, actions}, First);
}

/// It only shows settings.
class PosedProvider : public Provider {
public:
    explicit PosedProvider(CommunicationManager& manager) : Provider(manager, U"BlackTrax") {}

    bool Initialize() override { return true; }
    void Cleanup() override {}
    Status GetStatus() const override { return Status::Working; }
    bool IsReceiving() const override { return false; }
    // The pointers lead to members, so they are good only as long as this provider lives.
    std::vector<Core::Types::Property*> GetSettingsProperties() override { return {&address_, &port_}; }

private:
    Core::Types::StringProperty address_{U"Multicast address", U"238.210.10.1"};
    Core::Types::IntProperty port_{U"Port", 24002, 1, 65535};
};

template <Tab First>
void Pose(const WindowHandle& owner) {
    const auto translator = Translator::Create();
    // Without a path and without a call to Load, it keeps its defaults.
    Configuration configuration(*translator, nullptr);
    const CommunicationManager::CreateProvider providers[] = {
        [](CommunicationManager& created) -> std::unique_ptr<Provider> {
            return std::make_unique<PosedProvider>(created);
        }};
    const auto manager = CommunicationManager::Create(configuration, providers);
    UI::Support::UserActionRegistry actions;
    // Gives two actions the same binding, so the tab of keys has a duplicate to show.
    actions.openProject.Bind(actions.saveProject.binding);
    OptionsWindow::Run(owner, {configuration, *manager, actions}, First);
}

const AddPage general{MakeFormPage<&Open<Tab::General>, &Pose<Tab::General>>("options")};
const AddPage links{
    MakeFormPage<&Open<Tab::Connectivity>, &Pose<Tab::Connectivity>>("options of live links")};
const AddPage keys{MakeFormPage<&Open<Tab::KeyBindings>, &Pose<Tab::KeyBindings>>("options of keys")};

} // namespace

} // namespace Gallery
