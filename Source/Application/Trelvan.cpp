#include "Application/Trelvan.h"

#include "Application/AboutPage.h"
#include "Application/GraphicsWarnings.h"
#include "Communication/Providers/Providers.h"
#include "Core/Concurrency/WorkerPool.h"
#include "Core/FailAssertion.h"
#include "Core/FontDataCache.h"
#include "Core/Imaging/Video/WMFVideoFramework/NotificationWindow.h"
#include "Core/Locale.h"
#include "Core/Log.h"
#include "Core/Phrases.h"
#include "Core/Resource.h"
#include "Core/Types/StringFormatter.h"
#include "Core/Windows/MessageBox.h"
#include "Model/Base/Resources/Services.h"
#include "Platform/Windows/X11Display.h"
#include "UI/Gx/Device/D3D11Renderer.h"
#include "UI/Windows/PresentationWindow.h"

#include <cstdio>
#include <functional>
#include <vector>

#include <unicode/uclean.h>

namespace Application {

using Core::GetPhrase;
using Core::Types::Format;
using Core::Types::String;
namespace Expression = Core::Types::Expression;

namespace {

using Core::LogLevel;

Trelvan* instance = nullptr;

/// What stops the services that run, in the order in which they were started.
std::vector<void (*)()> running;

/// One service. A failure is told in a message box, or in a line on the error stream where there are no
/// phrases yet; steps with neither don't fail.
struct Step {
    std::function<bool()> start;
    void (*stop)() = nullptr;
    const char* line = nullptr;
    String (*getMessage)() = nullptr;
};

bool StartIcu() {
    UErrorCode error = U_ZERO_ERROR;
    u_init(&error);
    return U_SUCCESS(error);
}

bool StartWorkers() {
    Core::Concurrency::StartWorkers();
    return true;
}

void Report(const Step& failed) {
    if (failed.line) {
        std::fprintf(stderr, "%s\n", failed.line);
        return;
    }
    Core::Windows::ShowMessageBox({}, failed.getMessage(),
                                  GetPhrase(U"Application", U"StartupErrorTitle", U"Startup error"),
                                  Core::Windows::AnswerOk, Core::Windows::MessageIcon::Error);
}

std::unique_ptr<Platform::Windows::Display> OpenDisplay() {
    return Platform::Windows::OpenX11Display([](const std::string& problem) {
        Core::Log(LogLevel::Warning, U"Application::Trelvan", String::FromUtf8(problem));
    });
}

bool LoadLocale() {
    using Core::LocaleInformation;
    Expression::SetImperial(Core::GetLocaleInfoString(LocaleInformation::MeasurementSystem) == String(U"1"));
    const String separator = Core::GetLocaleInfoString(LocaleInformation::DecimalSeparator);
    Expression::SetDecimalSeparator(separator.IsNullOrEmpty() ? U'.' : separator[0]);
    return true;
}

/// For those who look for the cause of a slow or broken picture.
void ReportGraphics(const Core::Windows::Direct3D11::Adapter& adapter, Configuration& configuration) {
    const String source = U"Application::Trelvan::InitializeGx";
    const Core::Windows::GxAdapter::DriverInfo info = adapter.GetDriverInfo();
    Core::Log(LogLevel::Information, source,
              info.valid ? Format(U"Running on {0}, driver version {1}, driver date {2}.", info.description,
                                  info.driverVersion, info.driverDate.ToString())
                         : Format(U"Running on {0}.", info.description));
    Configuration::SaveStartupGpu(info.description, info.valid ? info.driverVersion : String());
    const GraphicsTimeouts none; // this system has no such settings
    Warn(FindGraphicsWarnings(none, info, Core::Types::DateTime::Now()), configuration);
    if (adapter.GetDevice().GetInfo().software)
        Core::Log(LogLevel::Information, source, U"The processor draws. Performance will be extremely poor.");
}

} // namespace

Trelvan* Trelvan::GetInstance() {
    return instance;
}

bool Trelvan::Startup(std::span<const uint8_t> assets, const String& applicationDirectory) {
    const Step steps[] = {
        {StartIcu, u_cleanup, "The data about languages can't be used."},
        {StartWorkers, Core::Concurrency::StopWorkers},
        {Core::FreeTypeFace::StartLibrary, Core::FreeTypeFace::StopLibrary, "The fonts can't be used."},
        {[&] {
             instance = new Trelvan(assets);
             instance->SetApplicationDirectory(applicationDirectory);
             return true;
         },
         [] {
             delete instance;
             instance = nullptr;
         }},
        {[] { return instance->CreateEventManager(); }, [] { instance->eventManager_ = nullptr; },
         "The thread for connections can't be started."},
        {[] { return instance->CreateTranslator(); }, [] { instance->DeleteTranslator(); }, nullptr,
         [] { return String(U"Could not initialize translation support"); }},
        {[] { return instance->LoadFonts(); }},
        {LoadLocale},
        {[] { return instance->CreateConfiguration(); }, [] { instance->configuration_ = nullptr; }, nullptr,
         [] { return GetPhrase(U"Application", U"StartupConfigurationErrorMessage"); }},
        {[] { return instance->CreateDeviceNotices(); }, [] { instance->deviceNotices_.Destroy(); }},
        {[] { return instance->CreateCommunicationManager(); },
         [] { instance->DeleteCommunicationManager(); }, nullptr,
         [] { return GetPhrase(U"Application", U"StartupExternalConnectivityErrorMessage"); }},
        {[] { return instance->CreateModelResources(); }, [] { instance->DeleteModelResources(); }, nullptr,
         [] { return GetPhrase(U"Application", U"StartupLoadResourcesErrorMessage"); }},
        {[] { return instance->CreateRealTimeManager(); }, [] { instance->DeleteRealTimeManager(); }},
    };
    for (const Step& step : steps) {
        if (!step.start()) {
            Report(step);
            return false;
        }
        if (step.stop)
            running.push_back(step.stop);
    }
    return true;
}

void Trelvan::Shutdown() {
    while (!running.empty()) {
        running.back()();
        running.pop_back();
    }
    Core::CloseLog();
}

Trelvan::AssetIndex::AssetIndex(std::span<const uint8_t> assets) {
    const bool initialized = Core::Resource::Initialize(assets);
    CORE_ASSERT(initialized);
}

Trelvan::AssetIndex::~AssetIndex() {
    Core::Resource::Shutdown();
}

Trelvan::Trelvan(std::span<const uint8_t> assets) : assetIndex_(assets), windowSystem_(OpenDisplay()) {}

bool Trelvan::CreateEventManager() {
    eventManager_ = Core::EventManager::Create(U"Trelvan");
    return eventManager_ != nullptr;
}

bool Trelvan::CreateTranslator() {
    translator_ = Translator::Create();
    if (!translator_)
        return false;
    Core::SetPhraseSource(
        [this](const String& section, const String& key) { return translator_->GetPhrase(section, key); });
    return true;
}

void Trelvan::DeleteTranslator() {
    Core::SetPhraseSource(nullptr);
    translator_ = nullptr;
}

/// Where the system's fonts can't be used, those of the pack stand in.
bool Trelvan::LoadFonts() {
    Core::FontDataCache cache;
    for (const bool bold : {false, true}) {
        fonts_[bold] = Core::FontList::CreatePackList(bold);
        const auto system = Core::FontList::CreateSystemList(cache, bold);
        systemFonts_[bold] = system ? system : fonts_[bold];
    }
    return true;
}

bool Trelvan::CreateConfiguration() {
    const String path = Configuration::GetSettingsFilePath();
    if (path.IsNull())
        return false;
    configuration_ = std::make_unique<Configuration>(*translator_, path);
    configuration_->Load();
    const int32_t measurements = configuration_->measurements.GetValue();
    if (measurements != Configuration::ComputerMeasurements)
        Expression::SetImperial(measurements == Configuration::Imperial);
    return true;
}

/// Without a display nothing will play, and nobody needs them.
bool Trelvan::CreateDeviceNotices() {
    using Core::Imaging::Video::WMFVideoFramework::NotificationWindow;
    if (const NotificationWindow* const window = NotificationWindow::Create())
        deviceNotices_ = *window;
    return true;
}

bool Trelvan::CreateCommunicationManager() {
    communicationManager_ = Communication::Base::CommunicationManager::Create(
        *configuration_, Communication::Providers::GetProviders());
    Model::Base::GetServices().communicationManager = communicationManager_.get();
    return communicationManager_ != nullptr;
}

void Trelvan::DeleteCommunicationManager() {
    Model::Base::GetServices().communicationManager = nullptr;
    communicationManager_ = nullptr;
}

bool Trelvan::CreateModelResources() {
    modelResources_ = Model::Base::ModelResources::Create();
    Model::Base::GetServices().modelResources = modelResources_.get();
    return modelResources_ != nullptr;
}

void Trelvan::DeleteModelResources() {
    Model::Base::GetServices().modelResources = nullptr;
    modelResources_ = nullptr;
}

bool Trelvan::CreateRealTimeManager() {
    realTimeManager_ = std::make_unique<Model::RealTime::RealTimeManager>();
    Model::Base::GetServices().realTimeManager = realTimeManager_.get();
    return true;
}

void Trelvan::DeleteRealTimeManager() {
    Model::Base::GetServices().realTimeManager = nullptr;
    realTimeManager_ = nullptr;
}

void Trelvan::Start(int, String) {
    UI::Windows::PresentationWindow::Create(*this);
}

void Trelvan::Activate() {
    if (handler_)
        handler_->Activate();
}

void Trelvan::OpenFile(String path) {
    if (handler_)
        handler_->OpenFile(path);
}

void Trelvan::Close() {
    if (handler_)
        handler_->Close();
}

bool Trelvan::InitializeGx() {
    const Platform::Windows::NativeView screen = Platform::Windows::GetDisplay()->Native(0);
    auto adapter = Core::Windows::Direct3D11::Adapter::Create(
        {.display = reinterpret_cast<_XDisplay*>(screen.connection)});
    if (!adapter)
        return false;
    ReportGraphics(*adapter, *configuration_);
    renderer_ = std::make_unique<UI::Gx::D3D11Renderer>(std::move(adapter));
    renderResources_ = UI::Gx::RenderResources::Create(*renderer_, systemFonts_);
    return renderResources_ != nullptr;
}

String Trelvan::BuildAboutPage() const {
    const Core::Resource::Item* const page = Core::Resource::Find("Texts/About.html");
    return page ? FillAboutPage(page->Bytes(), renderer_->GetAdapter().GetDriverInfo()) : String();
}

} // namespace Application
