#include "Communication/Providers/Levels/EntTecDMXUSBPro.h"

#include "Core/Log.h"
#include "Core/Types/StringFormatter.h"
#include "Platform/Clock.h"
#include "Platform/Threads.h"

namespace Communication::Providers {

using Base::VCPDevice;
using Core::CriticalSectionGuard;
using Core::Types::String;

namespace {

constexpr char32_t ApiKeyKey[] = U"ApiKey";

constexpr uint64_t TimeToAnswer = 100'000'000; ///< ns

/// A device that has sent more without a message is something else.
constexpr size_t MostNoise = 1024;

void Log(const String& operation, const String& pattern, const VCPDevice& device) {
    Core::Log(Core::LogLevel::Information,
              Core::Types::Format(U"Communication::Providers::EntTecDMXUSBPro::{0}()", operation),
              Core::Types::Format(pattern, device.GetNumber()));
}

} // namespace

bool EntTecDMXUSBPro::Initialize() {
    isRunning_ = true;
    return true;
}

void EntTecDMXUSBPro::Cleanup() {
    if (!isRunning_)
        return;
    const CriticalSectionGuard guard(GetManager().GetVCPDriver().lock);
    boxes_ = {};
    boxCount_ = 0;
    isRunning_ = false;
}

void EntTecDMXUSBPro::LoadSettings(const Core::Preferences& preferences) {
    preferences.ReadBinaryInto(ApiKeyKey, apiKey_.data(), apiKey_.size());
}

void EntTecDMXUSBPro::SaveSettings(Core::Preferences& preferences) const {
    preferences.WriteBinary(ApiKeyKey, apiKey_.data(), apiKey_.size());
}

void EntTecDMXUSBPro::HandleVCPDeviceDetected(VCPDevice& device) {
    if (!isRunning_)
        return;
    device.AddHandler(*this);
    Log(U"HandleVCPDeviceDetected",
        U"Sending get parameters request to VCP device {0} and awaiting response.", device);
    device.Write(EntTecDMXUSBProBox::GetParameters);
    Platform::SleepUntil(Platform::Nanoseconds() + TimeToAnswer);
}

void EntTecDMXUSBPro::RequestLevels(uint8_t box, uint8_t port) {
    const CriticalSectionGuard guard(GetManager().GetVCPDriver().lock);
    if (boxes_[box])
        boxes_[box]->RequestLevels(port);
}

/// Takes nothing out: the device may be another provider's.
void EntTecDMXUSBPro::HandleDataRead(VCPDevice& device, std::vector<uint8_t>& received) {
    if (!isRunning_) {
        device.RemoveHandler(*this);
    } else if (device.HasOwner()) {
        Log(U"HandleDataRead", U"VCP device {0} ownership taken already taken, abandoning device.", device);
        device.RemoveHandler(*this);
    } else if (EntTecDMXUSBProBox::HasMessage(received)) {
        Log(U"HandleDataRead", U"VCP device {0} transmitted valid data - acquiring ownership.", device);
        device.RemoveHandler(*this);
        auto& box = boxes_[device.GetNumber()];
        box = std::make_unique<EntTecDMXUSBProBox>(*this, device);
        ++boxCount_;
        box->HandleDataRead(device, received);
    } else if (received.size() > MostNoise) {
        Log(U"HandleDataRead", U"VCP device {0} transmitted too much invalid data, abandoning device.",
            device);
        device.RemoveHandler(*this);
    }
}

void EntTecDMXUSBPro::HandleReadError(VCPDevice& device) {
    Log(U"HandleReadError", U"VCP device {0} read error occured.", device);
    device.RemoveHandler(*this);
}

void EntTecDMXUSBPro::RemoveBox(const VCPDevice& device) {
    boxes_[device.GetNumber()] = nullptr;
    --boxCount_;
}

} // namespace Communication::Providers
