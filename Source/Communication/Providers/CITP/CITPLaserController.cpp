/*
 * Keeps the feeds of a laser controller in step with the lists it sends, and decrypts its frames
 * before they reach their feed. The session's thread changes feeds and cipher under the mutex,
 * while frames may come from elsewhere and hold the same mutex until they are done. The first list
 * registers the controller; Withdraw takes everything back.
 */
#include "Communication/Providers/CITP/CITPLaserController.h"

#include "Communication/Providers/CITP/CITP.h"
#include "Core/Log.h"
#include "Core/Networking/IPv4Address.h"
#include "Core/Types/StringFormatter.h"

#include <chrono>

namespace Communication::Providers {

using namespace CITPProtocol;

using Core::Cryptography::Rijndael;
using Core::Types::Ref;

namespace {

constexpr uint8_t FrameRate = 25;

const Core::Types::String DailyKey = U"REALTIME"; ///< the only scheme that is known
constexpr size_t BaseNumber = 11;                 ///< of the user's keys

CITPLaserController::Key CreateKeyOfToday(std::span<const uint8_t, 16> base, uint16_t port) {
    // The system clock counts in UTC, so the key changes at midnight there and not at local
    // midnight.
    const std::chrono::year_month_day today(
        std::chrono::floor<std::chrono::days>(std::chrono::system_clock::now()));
    return CITPLaserController::CreateKey(base, port, static_cast<uint8_t>(unsigned{today.month()}),
                                          static_cast<uint8_t>(unsigned{today.day()}));
}

} // namespace

CITPLaserController::Key CITPLaserController::CreateKey(std::span<const uint8_t, 16> base, uint16_t port,
                                                        uint8_t month, uint8_t day) {
    // Four bytes, repeated over the sixteen of the key. Port 0x1234 on 5 March gives 34 12 05 03
    // in hexadecimal.
    const uint8_t mask[] = {static_cast<uint8_t>(port), static_cast<uint8_t>(port >> 8), day, month};
    Key key;
    for (size_t i = 0; i < key.size(); ++i)
        key[i] = base[i] ^ mask[i % std::size(mask)];
    return key;
}

CITPLaserController::CITPLaserController(CITPSession& session)
    : MediaServer(session.GetProvider().GetManager()), session_(session) {}

Core::Types::String CITPLaserController::GetName() const {
    return session_.GetName();
}

Base::MediaServer::Entry CITPLaserController::CreateEntry() const {
    return {GetIdentity(), GetName(), Core::Networking::FormatIPv4Address(session_.GetAddress())};
}

/// Only this thread changes the list.
void CITPLaserController::Handle(const QVEX_LaserFeedList& message) {
    if (!std::exchange(isRegistered_, true))
        Register();
    const size_t oldCount = feeds_.size();
    // Works on a copy, so that frames can go on using the old list. Feeds keep their index and
    // object: going from three to five adds two, going from three to one drops the last two.
    std::vector<Ref<CITPLaserFeed>> feeds = feeds_;
    feeds.resize(std::min(oldCount, message.feeds.size()));
    while (feeds.size() < message.feeds.size())
        feeds.emplace_back(new CITPLaserFeed(*this, session_, static_cast<uint8_t>(feeds.size())));
    for (size_t i = 0; i < feeds.size(); ++i)
        feeds[i]->SetName(CleanText(message.feeds[i].name));
    {
        const std::lock_guard lock(mutex_);
        source_ = message.source;
        feeds_.swap(feeds);
    }
    // After the swap, the local list is the old one and still holds the feeds that were dropped.
    for (size_t i = feeds_.size(); i < oldCount; ++i)
        feeds[i]->Unregister();
    for (size_t i = oldCount; i < feeds_.size(); ++i) {
        feeds_[i]->Register();
        // Asks for frames of the new feeds only; the others were asked for when they were added.
        session_.Answer(0, QVEX_LaserFeedControl{static_cast<uint8_t>(i), FrameRate});
    }
}

void CITPLaserController::Handle(const QVEX_LaserFeedEncryption& message) {
    const std::vector<uint8_t>& base = session_.GetProvider().GetKeys()[BaseNumber];
    const bool isEncrypted = message.identifier == DailyKey;
    // The size is checked first because the key is cut to a fixed 16 bytes below. A key that the
    // user doesn't have is empty and falls through.
    if (isEncrypted && base.size() == std::tuple_size_v<Key>) {
        SetKey(CreateKeyOfToday(std::span(base).first<16>(), session_.GetProvider().GetListeningPort()));
        return;
    }
    if (isEncrypted && !std::exchange(isKeyMissed_, true))
        Core::Log(Core::LogLevel::Information, U"Communication::Providers::CITPLaserController",
                  Core::Types::Format(U"There is no key for the laser frames of '{0}'.", GetName()));
    // With the known scheme but no key, the flag is set and the cipher null, which makes the frame
    // handler drop frames. Any other identifier means that frames are read as they come.
    const std::lock_guard lock(mutex_);
    isEncrypted_ = isEncrypted;
    cipher_ = nullptr;
}

void CITPLaserController::SetKey(const Key& key) {
    const auto cipher = Core::Types::MakeRef<Rijndael>();
    cipher->Initialize(Rijndael::ElectronicCodebook, key.data(), Rijndael::Bits128);
    const std::lock_guard lock(mutex_);
    isEncrypted_ = true;
    cipher_ = cipher;
}

// Before the first list there is no source, and no number matches, not even 0.
bool CITPLaserController::HasSource(uint32_t source) const {
    const std::lock_guard lock(mutex_);
    return source_ == source;
}

/// What doesn't fill a block comes as it is.
void CITPLaserController::Handle(QVEX_LaserFeedFrame& message) {
    const std::lock_guard lock(mutex_);
    if (message.feed >= feeds_.size() || (isEncrypted_ && !cipher_))
        return;
    if (cipher_)
        cipher_->BlockDecrypt(message.points.data(), static_cast<int32_t>(message.points.size() * 8),
                              message.points.data());
    // Still under the lock, which gives the feed its frames from one thread at a time, as it needs
    // them.
    feeds_[message.feed]->HandleFrame(message);
}

void CITPLaserController::Withdraw() {
    if (!isRegistered_)
        return;
    // Feeds go before the controller they belong to, the reverse of how they came.
    for (const Ref<CITPLaserFeed>& feed : feeds_)
        feed->Unregister();
    Unregister();
}

} // namespace Communication::Providers
