#pragma once

#include "Communication/Base/Provider.h"
#include "Communication/Providers/Levels/EntTecDMXUSBProBox.h"

#include <atomic>
#include <memory>

namespace Communication::Providers {

/// DMX cables that are plugged in through an EntTec DMX USB Pro. It asks every new device for its parameters;
/// one that answers in the right form gets a box.
class EntTecDMXUSBPro : public Base::Provider, private Base::VCPDevice::Handler {
public:
    explicit EntTecDMXUSBPro(Base::CommunicationManager& manager)
        : Provider(manager, U"EntTec DMX USB Pro") {}
    ~EntTecDMXUSBPro() override { Cleanup(); }

    bool Initialize() override;
    void Cleanup() override;
    Status GetStatus() const override { return isRunning_ ? Status::Working : Status::NotInitialized; }
    bool IsReceiving() const override { return boxCount_ > 0; }

    void LoadSettings(const Core::Preferences& preferences) override;
    void SaveSettings(Core::Preferences& preferences) const override;

    void HandleVCPDeviceDetected(Base::VCPDevice& device) override;

    /// From any thread.
    void RequestLevels(uint8_t box, uint8_t port);

    // For its boxes

    const EntTecDMXUSBProBox::ApiKey& GetApiKey() const { return apiKey_; }
    /// Deletes the box of this device.
    void RemoveBox(const Base::VCPDevice& device);

private:
    void HandleDataRead(Base::VCPDevice& device, std::vector<uint8_t>& received) override;
    void HandleReadError(Base::VCPDevice& device) override;

    EntTecDMXUSBProBox::ApiKey apiKey_{};
    std::atomic<bool> isRunning_ = false;
    std::atomic<uint32_t> boxCount_ = 0;
    /// By the number of the device. For those who hold the driver's lock.
    std::array<std::unique_ptr<EntTecDMXUSBProBox>, Base::VCPDriver::MostDevices> boxes_;
};

} // namespace Communication::Providers
