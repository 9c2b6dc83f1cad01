#pragma once

#include "Communication/Base/CommunicationManager.h"
#include "Communication/Providers/Levels/EntTecDMXUSBProUniverse.h"

#include <array>

namespace Communication::Providers {

class EntTecDMXUSBPro;

/// One widget, with a universe for each DMX port that reports. Its messages are:
///
///   7E | label | length of the data, little-endian | data ... | E7
class EntTecDMXUSBProBox final : public Base::VCPDevice::Handler {
public:
    /// The maker gives it out. Without it the second port stays silent.
    using ApiKey = std::array<uint8_t, 4>;

    static constexpr uint8_t GetParameters[] = {0x7E, 3, 2, 0, 0, 0, 0xE7};
    /// Whether a whole message stands anywhere in these bytes.
    static bool HasMessage(std::span<const uint8_t> bytes);

    /// Owns the device from now on, and has it report what arrives.
    EntTecDMXUSBProBox(EntTecDMXUSBPro& provider, Base::VCPDevice& device);
    EntTecDMXUSBProBox(const EntTecDMXUSBProBox&) = delete;
    EntTecDMXUSBProBox& operator=(const EntTecDMXUSBProBox&) = delete;
    ~EntTecDMXUSBProBox();

    /// All of this port, once. Afterwards it reports changes again.
    void RequestLevels(uint8_t port);

    void HandleDataRead(Base::VCPDevice& device, std::vector<uint8_t>& received) override;
    void HandleReadError(Base::VCPDevice& device) override;

private:
    void ProcessMessage(uint8_t label, std::span<const uint8_t> data);
    void StartSecondPort();
    /// Made when it is first needed.
    EntTecDMXUSBProUniverse& GetUniverse(uint8_t port);

    EntTecDMXUSBPro& provider_;
    Base::VCPDevice& device_;
    std::array<Core::Types::Ref<EntTecDMXUSBProUniverse>, 2> universes_; ///< by port
};

} // namespace Communication::Providers
