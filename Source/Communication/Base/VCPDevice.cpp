/*
 * Serves one serial port by a timer on the event manager's thread, under the driver's lock. Each
 * tick gathers what has arrived, shows it to the handlers, and then sends what has been queued.
 * When reading or sending fails, or no owner is there in time, the device tells its handlers and
 * has the driver delete it. `Write` goes to the port at once, while `Send` only fills a queue that
 * has a mutex of its own.
 */
#include "Communication/Base/VCPDevice.h"

#include "Communication/Base/VCPDriver.h"
#include "Core/Clock.h"
#include "Core/Log.h"
#include "Core/Types/StringFormatter.h"

#include <array>

namespace Communication::Base {

using Core::GetMilliseconds;
using Core::Types::Format;

namespace {

constexpr int ReadTimer = 1;
constexpr uint32_t ReadPeriod = 25;            ///< ms
constexpr uint32_t LongestWaitForOwner = 5000; ///< The driver offers it three times, 2 s apart.

/// A device for which more waits doesn't read.
constexpr size_t MostUnsent = 4 << 20;

/// At one time. A device that sends without end may not keep the thread.
constexpr int MostBlocks = 128;

} // namespace

VCPDevice::VCPDevice(VCPDriver& driver, Core::EventManager& eventManager, uint8_t number,
                     const Platform::SerialDevice& device)
    : driver_(driver), eventManager_(eventManager), number_(number), connection_(device.connection),
      openedAt_(GetMilliseconds()) {
    if (!port_.Open(device.path))
        return;
    Core::Log(Core::LogLevel::Information, U"Communication::Providers::VCPDevice::Open()",
              Format(U"Opened VCP device {0}.", number_));
    eventManager_.AddTimer(this, ReadTimer, ReadPeriod);
}

VCPDevice::~VCPDevice() {
    if (!IsOpen())
        return;
    eventManager_.RemoveTimer(this, ReadTimer);
    Core::Log(Core::LogLevel::Information, U"Communication::Providers::VCPDevice::Close()",
              Format(U"Closing VCP device {0}.", number_));
}

void VCPDevice::AddHandler(Handler& handler) {
    if (!handlers_.Contains(&handler))
        handlers_.AddUnowned(&handler);
}

void VCPDevice::RemoveHandler(Handler& handler) {
    handlers_.Remove(&handler);
    if (owner_ == &handler)
        owner_ = nullptr;
}

void VCPDevice::SetOwner(Handler& handler) {
    owner_ = &handler;
    // This stays true when the owner leaves, so a device that is given back and finds no new owner
    // ends at its next tick.
    hadOwner_ = true;
}

void VCPDevice::Write(std::span<const uint8_t> bytes) {
    // After one failure nothing is written any more. The caller isn't told: `Read` sees the flag
    // at the next tick and ends the device.
    isStuck_ = isStuck_ || !port_.Write(bytes);
}

void VCPDevice::Send(std::span<const uint8_t> bytes) {
    const std::lock_guard lock(unsentMutex_);
    unsent_.insert(unsent_.end(), bytes.begin(), bytes.end());
}

size_t VCPDevice::GetUnsentLength() {
    const std::lock_guard lock(unsentMutex_);
    return unsent_.size();
}

bool VCPDevice::SendQueued() {
    const std::lock_guard lock(unsentMutex_);
    const std::optional<size_t> count = unsent_.empty() ? 0 : port_.WriteSome(unsent_);
    if (!count)
        return false;
    unsent_.erase(unsent_.begin(), unsent_.begin() + static_cast<ptrdiff_t>(*count));
    // Up to 4,194,304 bytes may be left over; one more ends the device.
    return unsent_.size() <= MostUnsent;
}

void VCPDevice::OnTimer(int) {
    // The guard is released after `Remove` has deleted this object, so it must refer to the
    // driver's lock itself and not reach it through a member.
    Core::CriticalSection& lock = driver_.lock;
    const Core::CriticalSectionGuard guard(lock);
    if (Read() && SendQueued())
        return;
    for (Handler* const handler : handlers_)
        handler->HandleReadError(*this);
    driver_.Remove(*this); // Nothing of this is there any more.
}

bool VCPDevice::Read() {
    std::array<uint8_t, 512> block;
    bool hasRead = false;
    // 128 blocks of 512 bytes are 65,536 bytes in a tick; what is left waits for the next one.
    for (int i = 0; i < MostBlocks; ++i) {
        const std::optional<size_t> count = port_.Read(block);
        if (!count)
            return false;
        if (*count == 0)
            break;
        received_.insert(received_.end(), block.begin(), block.begin() + *count);
        hasRead = true;
    }
    if (hasRead) {
        for (Handler* const handler : handlers_)
            handler->HandleDataRead(*this, received_);
    }
    if (isStuck_)
        return false;
    // An answer counts also when the thread was late to read it.
    return owner_ || (!hadOwner_ && GetMilliseconds() - openedAt_ <= LongestWaitForOwner);
}

} // namespace Communication::Base
