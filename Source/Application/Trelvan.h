#pragma once

#include "Application/Options/Configuration.h"
#include "Application/Options/Translator.h"
#include "Communication/Base/CommunicationManager.h"
#include "Core/EventManager.h"
#include "Core/FontList.h"
#include "Core/Windows/WindowHandle.h"
#include "Core/Windows/WindowSystem.h"
#include "Model/Base/Resources/ModelResources.h"
#include "Model/RealTime/RealTimeManager.h"
#include "UI/Program.h"

#include <array>
#include <span>

namespace Application {

/// The application object: it owns what lives as long as the program does.
class Trelvan : public UI::Program {
public:
    using String = Core::Types::String;

    /// Starts the program's services one after another. False: one of them failed, and the user knows which.
    /// The asset pack must outlive the program.
    static bool Startup(std::span<const uint8_t> assets, const String& applicationDirectory);
    /// Stops what `Startup` has started, also when it failed. All threads have ended then.
    static void Shutdown();

    /// Null before start-up and after the end.
    static Trelvan* GetInstance();

    void Start(int showCommand, String file) override; ///< opens the main window
    void Activate() override;
    void OpenFile(String path) override;
    void Close() override;
    void Exit() override { Shutdown(); }

    bool InitializeGx() override;
    String BuildAboutPage() const override;

    Configuration& GetConfiguration() const override { return *configuration_; }

private:
    /// Indexed as long as anything may ask for an item.
    struct AssetIndex {
        explicit AssetIndex(std::span<const uint8_t> assets);
        ~AssetIndex();
    };
    using Fonts = std::array<Core::Types::Ref<Core::FontList>, 2>; ///< regular and bold

    explicit Trelvan(std::span<const uint8_t> assets);

    bool CreateEventManager();
    bool CreateTranslator();
    void DeleteTranslator();
    bool LoadFonts();
    bool CreateConfiguration();
    bool CreateDeviceNotices();
    bool CreateCommunicationManager();
    void DeleteCommunicationManager();
    bool CreateModelResources();
    void DeleteModelResources();
    bool CreateRealTimeManager();
    void DeleteRealTimeManager();

    AssetIndex assetIndex_;
    Core::Windows::WindowSystem windowSystem_;
    std::unique_ptr<Core::EventManager> eventManager_;
    std::unique_ptr<Translator> translator_;
    std::unique_ptr<Configuration> configuration_;
    Core::Windows::WindowHandle deviceNotices_; ///< hears of cameras that come and go
    std::unique_ptr<Communication::Base::CommunicationManager> communicationManager_;
    std::unique_ptr<const Model::Base::ModelResources> modelResources_;
    std::unique_ptr<Model::RealTime::RealTimeManager> realTimeManager_;
    Fonts fonts_;       ///< of the asset pack
    Fonts systemFonts_; ///< for texts in views
};

} // namespace Application
