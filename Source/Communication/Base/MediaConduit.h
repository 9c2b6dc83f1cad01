#pragma once

#include "Communication/Base/LaserImage.h"
#include "Core/Imaging/Image.h"
#include "Core/ReferenceCounted.h"
#include "Core/Types/Ref.h"

#include <mutex>

namespace Communication::Base {

/// Where a media stream leaves what it shows at present, and its consumers pick it up: a picture, or a frame
/// of a laser show. Either may be null. It outlives its stream as long as somebody watches. Any thread may
/// come.
class MediaConduit : public Core::ReferenceCounted {
public:
    Core::Types::Ref<Core::Imaging::Image> GetImage() const { return Get(image_); }
    void SetImage(Core::Types::Ref<Core::Imaging::Image> image) { Replace(image_, image); }

    Core::Types::Ref<LaserImage> GetFrame() const { return Get(frame_); }
    void SetFrame(Core::Types::Ref<LaserImage> frame) { Replace(frame_, frame); }
    /// The next frame of a laser show. It fills the present one again when that has room for all that may
    /// come, so that a running show allocates nothing. Without memory for a new one, the old one stays.
    void ShowPoints(std::span<const LaserImage::SourcePoint> points, size_t capacity);

private:
    template <typename T>
    T Get(const T& value) const {
        const std::lock_guard guard(lock_);
        return value;
    }
    /// The old value is destroyed after the lock was given back.
    template <typename T>
    void Replace(T& value, T& newValue) {
        const std::lock_guard guard(lock_);
        std::swap(value, newValue);
    }

    mutable std::mutex lock_;
    Core::Types::Ref<Core::Imaging::Image> image_;
    Core::Types::Ref<LaserImage> frame_;
};

} // namespace Communication::Base
