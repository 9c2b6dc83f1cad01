/*
 * Keeps the list of laser senders and their projectors for the links built on it. Such a link
 * joins its groups with ListenTo, unscrambles a packet and asks FindOrAdd for the device that
 * takes the piece. A timer drops the devices that show nothing, and then the senders left without
 * any. isReceiving_ tells whether there are senders, so it changes together with the list.
 */
#include "Communication/Providers/Lasers/LaserProvider.h"

#include "Core/Clock.h"

#include <algorithm>

namespace Communication::Providers {

namespace {

constexpr int ExpiryTimer = 101;
constexpr uint32_t ExpiryPeriod = 1000; ///< in milliseconds

/// Anybody can send numbers.
constexpr size_t MostProjectors = 256;

} // namespace

LaserProvider::LaserProvider(Base::CommunicationManager& manager, String name, uint16_t port,
                             uint32_t pointsPerPiece)
    : MulticastProvider(manager, std::move(name), {{ExpiryTimer, ExpiryPeriod}}), port_(port),
      pointsPerPiece_(pointsPerPiece) {}

bool LaserProvider::ListenTo(uint8_t x, uint8_t y) {
    // ListenTo(0, 1) gives 0xEFFF0001, which is 239.255.0.1.
    return Listen(0xEFFF0000U | static_cast<uint32_t>(x) << 8 | y, port_, Unicasts::LeftToOthers);
}

LaserDevice* LaserProvider::FindOrAdd(uint32_t address, std::string_view name, uint8_t projector) {
    const auto found = std::ranges::find(senders_, address, &LaserSender::GetAddress);
    LaserSender* sender = found == senders_.end() ? nullptr : found->get();
    LaserDevice* const device = sender ? sender->FindDevice(projector) : nullptr;
    // The limit is for all senders together. Projectors already known are still found when it is
    // reached; only new ones get null, and no sender is made for them.
    if (device || CountProjectors() == MostProjectors)
        return device;
    if (!sender) {
        senders_.push_back(std::make_unique<LaserSender>(*this, name, address));
        sender = senders_.back().get();
        sender->Register();
        isReceiving_ = true;
    }
    return &sender->AddDevice(projector, pointsPerPiece_);
}

size_t LaserProvider::CountProjectors() const {
    size_t count = 0;
    for (const auto& sender : senders_)
        count += sender->GetDeviceCount();
    return count;
}

void LaserProvider::HandleTimer(int) {
    const uint32_t now = Core::GetMilliseconds();
    for (const auto& sender : senders_)
        sender->DropSilentDevices(now);
    // This has to come after the devices are dropped, so that a sender goes in the same round as
    // its last device.
    std::erase_if(senders_, [](const auto& sender) { return sender->GetDeviceCount() == 0; });
    isReceiving_ = !senders_.empty();
}

void LaserProvider::DropSources() {
    senders_.clear();
    isReceiving_ = false;
}

} // namespace Communication::Providers
