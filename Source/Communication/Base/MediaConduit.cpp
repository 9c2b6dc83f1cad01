/*
 * Refills the present laser frame when it is large enough, and otherwise puts a new one in its
 * place.
 */
#include "Communication/Base/MediaConduit.h"

namespace Communication::Base {

void MediaConduit::ShowPoints(std::span<const LaserImage::SourcePoint> points, size_t capacity) {
    const Core::Types::Ref<LaserImage> present = GetFrame();
    if (present && present->GetCapacity() >= capacity) {
        present->SetPoints(points);
    } else if (const auto frame = LaserImage::Create(static_cast<uint32_t>(capacity))) {
        // Filled before it is set, so no consumer picks up an empty frame.
        frame->SetPoints(points);
        SetFrame(frame);
    }
}

} // namespace Communication::Base
