/*
 * Attaches to a named live stream and hands out its current picture or laser frame. Connect
 * obtains a conduit from the communication manager, and Disconnect or the stream's own notice lets
 * go of it. Readers get the playback value first, then one held for a frozen clock, then the live
 * one. References are swapped into locals or parameters that outlive the lock guard, so their
 * release happens after unlocking.
 */
#include "Model/Base/Resources/MediaStreamBroker.h"

#include "Communication/Base/CommunicationManager.h"
#include "Model/Base/Resources/Services.h"
#include "Model/RealTime/RealTimeManager.h"

#include <utility>

namespace Model::Base {

using Communication::Base::LaserImage;
using Communication::Base::MediaConduit;
using Core::Imaging::Image;
using Core::Types::Ref;
using Core::Types::Uuid;

void MediaStreamBroker::SetBinding(const MediaStreamBinding& binding) {
    if (binding.pathKey == binding_.pathKey)
        return;
    Disconnect();
    binding_ = binding;
    Connect();
}

void MediaStreamBroker::Connect() {
    Communication::Base::CommunicationManager* const manager = GetServices().communicationManager;
    // An empty path key ends here, so binding to it amounts to disconnecting.
    if (!manager || binding_.pathKey.IsNullOrEmpty())
        return;
    {
        const std::lock_guard guard(lock_);
        if (isBound_)
            return;
    }
    Disconnect(); // From a stream that is gone.
    {
        // The new stream may go away as soon as it knows the broker, so this comes first.
        const std::lock_guard guard(lock_);
        isBound_ = true;
    }
    Ref<MediaConduit> conduit = manager->AttachMediaStreamConsumer(binding_, *this);
    // Set even if the stream has already gone again, so that Disconnect still detaches from it.
    if (conduit)
        stream_ = binding_.identity;
    const std::lock_guard guard(lock_);
    // If the stream went away during the call, isBound_ is false by now; the conduit is then not
    // kept, and a later Connect can try again.
    isBound_ = isBound_ && conduit;
    if (isBound_)
        std::swap(conduit_, conduit);
}

void MediaStreamBroker::Disconnect() {
    if (stream_.IsNil())
        return;
    if (Communication::Base::CommunicationManager* const manager = GetServices().communicationManager)
        manager->DetachMediaStreamConsumer(stream_, *this);
    stream_ = Uuid();
    // Clears the conduit just as the stream's own notice does, even when there is no manager.
    HandleMediaStreamGone();
}

void MediaStreamBroker::HandleMediaStreamGone() {
    Ref<MediaConduit> conduit; // Released after the lock.
    const std::lock_guard guard(lock_);
    isBound_ = false;
    std::swap(conduit_, conduit);
}

void MediaStreamBroker::SetPlayback(Ref<Image> image, Ref<LaserImage> frame) {
    const std::lock_guard guard(lock_);
    std::swap(playbackImage_, image);
    std::swap(playbackFrame_, frame);
}

Ref<Image> MediaStreamBroker::GetImage() const {
    return Get(playbackImage_, heldImage_, &MediaConduit::GetImage);
}

Ref<LaserImage> MediaStreamBroker::GetFrame() const {
    return Get(playbackFrame_, heldFrame_, &MediaConduit::GetFrame);
}

template <typename T>
T MediaStreamBroker::Get(const T& playback, Held<T>& held, T (MediaConduit::*getLive)() const) const {
    const RealTime::RealTimeManager* const clock = GetServices().realTimeManager;
    // 0 stands for a clock that runs.
    const uint32_t frozenTime = clock && clock->IsClockFrozen() ? clock->GetCurrentTime() : 0;
    Ref<MediaConduit> conduit;
    Held<T> outdated; // It is released after the lock.
    {
        const std::lock_guard guard(lock_);
        if (playback)
            return playback;
        // Frozen at 5000, the first call stores the live value with that time and later calls
        // return it. A freeze at 6000 no longer matches and takes a new one.
        if (frozenTime != 0 && held.time == frozenTime)
            return held.value;
        std::swap(held, outdated);
        conduit = conduit_;
    }
    // The local reference keeps the conduit while it is called without the lock.
    T live = conduit ? ((*conduit).*getLive)() : nullptr;
    if (frozenTime != 0) {
        const std::lock_guard guard(lock_);
        held = {live, frozenTime};
    }
    return live;
}

} // namespace Model::Base
