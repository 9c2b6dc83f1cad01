/*
 * Keeps the list of announced media servers and decides which of them to connect to. Update
 * records an announcement; Serve forgets silent peers and then offers some of the waiting ones to
 * the callback. Each attempt uses up the announcement, so a peer must be heard again before the
 * next one. The list holds pointers, so a peer's address stays the same while others come and go.
 */
#include "Communication/Providers/CITP/CITPPeers.h"

#include <algorithm>

namespace Communication::Providers {

namespace {

/// Anybody can announce a server.
constexpr size_t MostPeers = 64;
/// Each may take some time, while pictures wait.
constexpr size_t MostAttempts = 4;

constexpr uint32_t LongestSilence = 5000; ///< ms
constexpr uint32_t RetryPeriod = 10000;   ///< ms

bool MayConnect(const CITPPeer& peer, uint32_t now) {
    // The unsigned difference stays right when the millisecond clock wraps to 0.
    return !peer.isConnected && peer.isCalling &&
           (!peer.lastAttempt || now - *peer.lastAttempt >= RetryPeriod);
}

} // namespace

bool CITPPeer::IsMediaServer(const Core::Types::String& type) {
    return type == U"Media Server" || type == U"MediaServer";
}

void CITPPeers::Update(const CITPPeer& announced, uint32_t now) {
    const auto found = std::ranges::find_if(
        peers_, [&](const std::unique_ptr<CITPPeer>& peer) { return peer->IsSameAs(announced); });
    if (found == peers_.end() && peers_.size() == MostPeers)
        return;
    CITPPeer& peer =
        found == peers_.end() ? *peers_.emplace_back(std::make_unique<CITPPeer>(announced)) : **found;
    peer.name = announced.name;
    peer.isCalling = true;
    peer.lastHeard = now;
    isEmpty_ = false;
}

void CITPPeers::Serve(uint32_t now, const Connect& connect) {
    std::erase_if(peers_, [=](const std::unique_ptr<CITPPeer>& peer) {
        // A connected peer stays however long it is silent, because its session points to it.
        return !peer->isConnected && now - peer->lastHeard > LongestSilence;
    });
    isEmpty_ = peers_.empty();

    std::vector<CITPPeer*> waiting;
    for (const std::unique_ptr<CITPPeer>& peer : peers_) {
        if (MayConnect(*peer, now))
            waiting.push_back(peer.get());
    }
    // An empty lastAttempt sorts below any time.
    std::ranges::stable_sort(waiting, {}, &CITPPeer::lastAttempt); // New ones first.
    waiting.resize(std::min(waiting.size(), MostAttempts));
    for (CITPPeer* const peer : waiting) {
        peer->lastAttempt = now;
        peer->isCalling = false;
        peer->isConnected = connect(*peer);
    }
}

void CITPPeers::Clear() {
    peers_.clear();
    isEmpty_ = true;
}

} // namespace Communication::Providers
