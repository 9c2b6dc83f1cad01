/*
 * Gives tests a working communication manager and hand-made live sources to put on it. LiveManager
 * builds a translator, a configuration and the manager, each on top of the one before, and
 * publishes the manager in the model's global services. The sources below refer to that manager,
 * directly or through their provider or server. They register in their constructors and unregister
 * in their destructors, so a test must declare the LiveManager first and its sources after it:
 * they are then destroyed while the manager still exists.
 */
#pragma once

#include "Application/Options/Configuration.h"
#include "Application/Options/Translator.h"
#include "AsBytes.h"
#include "Communication/Base/CommunicationManager.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Resources/Services.h"
#include "TemporaryFolder.h"

#include <string_view>

/// The manager of live links, as the program gives it to the model. Its settings go with it.
class LiveManager {
public:
    using Manager = Communication::Base::CommunicationManager;

    // The settings are the text of a configuration file. They go through a real file in the
    // temporary folder because the configuration is given a path; without settings that file is
    // empty. The manager is published last, when it is complete. The global holds one pointer, so
    // a second LiveManager would replace the first one there, and whichever is destroyed first
    // clears it for both.
    explicit LiveManager(std::span<const Manager::CreateProvider> providers = {},
                         std::string_view settings = {}) {
        // The one language of the translator. Its ISO line carries the same code that Create is
        // asked for below.
        static constexpr std::string_view English =
            "Language English\nISO en\nVersion 1\nWarnings 0\nAuthor A\n";
        Application::Translator::Languages languages;
        languages.push_back(Application::Translator::Language::Parse(AsBytes(std::string(English))));
        translator_ = Application::Translator::Create(std::move(languages), U"en", nullptr);
        const std::string path = folder_.Write("settings.cfg", std::string(settings));
        configuration_ =
            std::make_unique<Application::Configuration>(*translator_, Core::Types::String::FromUtf8(path));
        manager_ = Manager::Create(*configuration_, providers);
        Model::Base::GetServices().communicationManager = manager_.get();
    }
    // The body of a destructor runs before the members are destroyed, so the services never point
    // to a manager that is gone.
    ~LiveManager() { Model::Base::GetServices().communicationManager = nullptr; }

    Application::Configuration& GetConfiguration() const { return *configuration_; }
    Manager& operator*() const { return *manager_; }
    Manager* operator->() const { return manager_.get(); }

private:
    // The order of these members matters. They are destroyed from the last to the first: the
    // manager goes before the configuration it was created with, that one before its translator,
    // and the folder with the settings file goes last.
    TemporaryFolder folder_;
    std::unique_ptr<Application::Translator> translator_;
    std::unique_ptr<Application::Configuration> configuration_;
    std::unique_ptr<Manager> manager_;
};

/// A live link on which nothing comes by itself: tests bring its sources.
class TestProvider : public Communication::Base::Provider {
public:
    // A factory that needs nothing but the manager, so the provider keeps its default name.
    static std::unique_ptr<Provider> Create(Communication::Base::CommunicationManager& manager) {
        return std::make_unique<TestProvider>(manager);
    }

    explicit TestProvider(Communication::Base::CommunicationManager& manager, String name = U"Test")
        : Provider(manager, std::move(name)) {}

    bool Initialize() override { return true; }
    void Cleanup() override {}
    Status GetStatus() const override { return Status::Working; }
    bool IsReceiving() const override { return true; }
};

/// "Test/1" is number 0. Registered as long as it is held here.
class TestUniverse {
public:
    using String = Core::Types::String;

    // Numbers count from 1 here, as in the path key, while the universe itself reports them from
    // 0.
    TestUniverse(Communication::Base::Provider& provider, uint32_t number)
        : universe_(Core::Types::MakeRef<Universe>(provider, number)) {
        provider.GetManager().RegisterUniverse(*universe_);
    }
    // A copy would share the universe, and its destructor would unregister the same one a second
    // time.
    TestUniverse(const TestUniverse&) = delete;
    TestUniverse& operator=(const TestUniverse&) = delete;
    ~TestUniverse() { universe_->GetProvider().GetManager().UnregisterUniverse(*universe_); }

    Communication::Base::Universe& operator*() const { return *universe_; }
    Communication::Base::Universe* operator->() const { return universe_.Get(); }

private:
    // Inside TestUniverse this class hides the base of the same name, which is why the base is
    // written out in full.
    class Universe : public Communication::Base::Universe {
    public:
        Universe(Communication::Base::Provider& provider, uint32_t number)
            : Communication::Base::Universe(provider), number_(number) {}

        String GetDisplayName() const override { return Core::Types::Format(U"Test Universe {0}", number_); }
        String GetShortKey() const override { return Core::Types::Format(U"Test{0}", number_); }
        String GetPathKey() const override { return Core::Types::Format(U"Test/{0}", number_); }
        // Keeps the low 8 bits only: "Test/257" has the whole number 256 but gives 0 here.
        uint8_t GetNumber() const override { return static_cast<uint8_t>(number_ - 1); }
        uint32_t GetWholeNumber() const override { return number_ - 1; }

    private:
        const uint32_t number_;
    };

    const Core::Types::Ref<Universe> universe_;
};

class TestServer : public Communication::Base::MediaServer {
public:
    explicit TestServer(Communication::Base::CommunicationManager& manager) : MediaServer(manager) {
        // Called here and not left to the base, whose constructor could not reach the overrides of
        // this class yet. The destructor unregisters for the same reason, while they can still be
        // called.
        Register();
    }
    ~TestServer() override { Unregister(); }

    String GetName() const override { return U"Server"; }
    Entry CreateEntry() const override { return {GetIdentity(), GetName(), U"127.0.0.1"}; }
};

/// Registered as long as it lives.
class TestStream : public Communication::Base::MediaStream {
public:
    TestStream(Communication::Base::MediaServer& server, String key)
        : MediaStream(server, Kind::Laser), key_(std::move(key)) {
        // The key is already set at this point, so the stream can be asked for its path key while
        // it registers.
        Register();
    }
    ~TestStream() override { Unregister(); }

    String GetDisplayName() const override { return key_ + U" live"; }
    String GetPathKey() const override { return key_; }
    Entry CreateEntry() const override {
        return {GetServer().GetIdentity(),
                GetKind(),
                GetIdentity(),
                GetServer().GetName(),
                GetDisplayName(),
                GetPathKey(),
                1};
    }

private:
    const String key_;
};

/// Registered as long as it lives.
class TestConstruct : public Communication::Base::MotionConstruct {
public:
    TestConstruct(Communication::Base::Provider& provider, String key)
        : MotionConstruct(provider, true), key_(std::move(key)) {
        Register();
    }
    ~TestConstruct() override { Unregister(); }

    // The key "A" gives the name "A live", so a test can tell a name from a key.
    String GetDisplayName() const override { return key_ + U" live"; }
    String GetShortKey() const override { return key_; }
    String GetPathKey() const override { return key_; }

private:
    const String key_;
};
