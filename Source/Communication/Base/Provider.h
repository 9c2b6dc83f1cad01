#pragma once

#include "Core/Comparer.h"
#include "Core/Destructable.h"
#include "Core/Networking/Network.h"
#include "Core/Preferences.h"
#include "Core/Types/AlternativesProperty.h"
#include "Core/Types/String.h"
#include "Core/Windows/WindowHandle.h"

#include <vector>

namespace Communication::Base {

class CommunicationManager;
class Universe;
class VCPDevice;

/// A live link: one network protocol, or one kind of device. It runs on a thread of its own, and tells the
/// manager what it receives.
///
/// The manager makes it, loads its settings, starts it, and in the end saves them and stops it. Settings are
/// read at the start only.
class Provider : public Core::Destructable {
public:
    using String = Core::Types::String;

    class AlphabeticComparer;

    enum class Status {
        Working,
        Failed,
        NotInitialized,
        MaybeBlocked, ///< It runs, but a firewall may keep everything from it.
    };

    Provider(CommunicationManager& manager, String name) : manager_(manager), name_(std::move(name)) {}
    Provider(const Provider&) = delete;
    Provider& operator=(const Provider&) = delete;

    CommunicationManager& GetManager() const { return manager_; }
    const String& GetName() const { return name_; } ///< Its settings have this name, too.
    bool IsHidden() const { return isHidden_; }     ///< Lists of providers leave it out.

    /// False: it doesn't run. It may be tried again.
    [[nodiscard]] virtual bool Initialize() = 0;
    /// Stops all that `Initialize` has started, if it has.
    virtual void Cleanup() = 0;
    /// Comes every two seconds, on the manager's thread: what couldn't start may start now. True when it has
    /// just begun to run.
    virtual bool StartAgain() { return false; }

    // From any thread

    virtual Status GetStatus() const = 0;
    virtual bool IsReceiving() const = 0; ///< At present.

    // Settings. All this is for the main thread.

    virtual void LoadSettings(const Core::Preferences& /*preferences*/) {}
    virtual void SaveSettings(Core::Preferences& /*preferences*/) const {}
    /// For a table in which the user edits them. They stay the provider's.
    virtual std::vector<Core::Types::Property*> GetSettingsProperties() { return {}; }
    /// For settings that no table can show; the handle is empty when there are none.
    virtual Core::Windows::WindowHandle CreateSettingsWindow(const Core::Windows::WindowHandle& /*parent*/) {
        return {};
    }

    /// Levels of a universe have arrived, with the flags of `UniverseHandler`. The call comes on the thread
    /// of the universe's provider, also while this one doesn't run.
    virtual void HandleUniverseChanged(Universe& /*universe*/, uint8_t /*flags*/) {}

    /// A widget was plugged in. Who knows it adds a handler and makes it the widget's owner. As long as
    /// nobody does, the call comes again. It comes with the lock of `VCPDriver`, also while this one doesn't
    /// run.
    virtual void HandleVCPDeviceDetected(VCPDevice& /*device*/) {}

protected:
    /// The choices of a setting for the network interface: all of this computer, or one. Once more before the
    /// user sees them, since networks come and go.
    static void PopulateInterfacesProperty(Core::Types::AlternativesProperty& property);
    /// A choice that isn't connected yet stays.
    static void LoadInterface(Core::Types::AlternativesProperty& property,
                              const Core::Preferences& preferences);
    static void SaveInterface(const Core::Types::AlternativesProperty& property,
                              Core::Preferences& preferences);

    using Interface = Core::Networking::Network::HostInterface;
    /// How such a setting names an interface: by a hash that is never "Automatic".
    static int32_t GetChoice(const Interface& interface);

    bool isHidden_ = false;

private:
    CommunicationManager& manager_;
    const String name_;
};

class Provider::AlphabeticComparer : public Core::Comparer<Provider> {
public:
    int Compare(const Provider& a, const Provider& b) const override { return a.name_.Compare(b.name_); }
};

} // namespace Communication::Base
