#pragma once

#include "Communication/Providers/Levels/CompuliteVCUniverse.h"
#include "Communication/Providers/NetworkProvider.h"
#include "Communication/Providers/Packet.h"
#include "Core/Networking/UDPSocket.h"
#include "Core/Types/IntProperty.h"

#include <vector>

namespace Communication::Providers {

/// Levels of a Compulite console, which sends each universe to a port of its own. A universe stays until the
/// end.
class CompuliteVC : public NetworkProvider, public Core::Networking::UDPSocket::Handler {
public:
    static constexpr uint16_t FirstPort = 4097;

    explicit CompuliteVC(Base::CommunicationManager& manager, uint16_t firstPort = FirstPort);
    ~CompuliteVC() override { Cleanup(); }

    bool Initialize() override;
    void Cleanup() override;
    bool IsReceiving() const override { return isReceiving_; }

    void LoadSettings(const Core::Preferences& preferences) override;
    void SaveSettings(Core::Preferences& preferences) const override;
    std::vector<Core::Types::Property*> GetSettingsProperties() override { return {&universeCount_}; }

    void OnDatagram(Core::Networking::UDPSocket& socket, uint32_t sender, uint16_t senderPort,
                    const uint8_t* data, uint32_t length) override;

private:
    /// One universe and its port.
    struct Input {
        Core::Networking::UDPSocket socket;
        Core::Types::Ref<CompuliteVCUniverse> universe; ///< null before the first packet
    };

    void CopySettings() override { countInUse_ = static_cast<size_t>(universeCount_.GetValue()); }
    void Close();

    const uint16_t firstPort_;
    Core::Types::IntProperty universeCount_;
    size_t countInUse_ = 0;     ///< a copy
    std::vector<Input> inputs_; ///< stay where they are while the thread runs
    std::atomic<bool> isReceiving_ = false;
};

} // namespace Communication::Providers
