#pragma once

#include "Communication/Base/LaserImage.h"
#include "Communication/Base/LiveBinding.h"
#include "Communication/Base/MediaConduit.h"
#include "Communication/Base/MediaStreamConsumer.h"
#include "Core/Imaging/Image.h"
#include "Core/Types/Ref.h"

#include <mutex>

namespace Model::Base {

using MediaStreamBinding = Communication::Base::LiveBinding;

/// Brings a material or a fixture the live pictures of the stream that its binding names. While a snapshot is
/// played back, what it has stored takes their place. While the clock is frozen, so are the pictures.
///
/// The owner binds it while it is attached to the document, and gives it an empty binding when it is
/// detached, all on the main thread. Frames may be set and taken on any thread.
class MediaStreamBroker : private Communication::Base::MediaStreamConsumer {
public:
    MediaStreamBroker() = default;
    MediaStreamBroker(const MediaStreamBroker&) = delete;
    MediaStreamBroker& operator=(const MediaStreamBroker&) = delete;
    ~MediaStreamBroker() { Disconnect(); }

    /// Nothing happens for the same path key: another identity or name is no other stream.
    void SetBinding(const MediaStreamBinding& binding);
    /// For brokers that have not found their stream, or have lost it: looks for it again.
    void Connect();
    void Disconnect();
    /// With the identity and the name that the stream has now.
    const MediaStreamBinding& GetBinding() const { return binding_; }

    // Either may be null; the live one is then shown.

    void SetPlayback(Core::Types::Ref<Core::Imaging::Image> image,
                     Core::Types::Ref<Communication::Base::LaserImage> frame);
    void ClearPlayback() { SetPlayback(nullptr, nullptr); }

    Core::Types::Ref<Core::Imaging::Image> GetImage() const;
    Core::Types::Ref<Communication::Base::LaserImage> GetFrame() const;

private:
    void HandleMediaStreamGone() override;

    /// What was live when the clock was frozen.
    template <typename T>
    struct Held {
        T value{};
        uint32_t time = 0; ///< 0: nothing is held.
    };

    /// The playback value, and the live one when there is none.
    template <typename T>
    T Get(const T& playback, Held<T>& held, T (Communication::Base::MediaConduit::*getLive)() const) const;

    // The main thread's alone.

    MediaStreamBinding binding_;
    /// Of the stream that the broker is attached to, though it may be gone already; nil otherwise.
    Core::Types::Uuid stream_;

    mutable std::mutex lock_; ///< Guards what follows, and is never held while others are called.
    bool isBound_ = false;
    Core::Types::Ref<Communication::Base::MediaConduit> conduit_;
    Core::Types::Ref<Core::Imaging::Image> playbackImage_;
    Core::Types::Ref<Communication::Base::LaserImage> playbackFrame_;
    mutable Held<Core::Types::Ref<Core::Imaging::Image>> heldImage_;
    mutable Held<Core::Types::Ref<Communication::Base::LaserImage>> heldFrame_;
};

} // namespace Model::Base
