/*
 * Draws square masks of 128 x 128 texels and keeps each finished one, so that a repeated request
 * gets the same image. Get searches the list first; on a miss it names a new image by a hash of
 * the request, fills it with one of two texel tests and stores it.
 */
#include "Model/Wizards/PanelMaskTextureCache.h"

#include "Core/SuperFastHash.h"
#include "Core/Types/Uuid.h"
#include "Model/Base/Bodies/MeshKey.h"

#include <algorithm>
#include <cmath>

namespace Model::Wizards {

using Core::Imaging::Image;
using Core::Types::Ref;
using Core::Types::Uuid;
using Core::Types::Composite::Vector2f;

namespace {

constexpr uint32_t Resolution = 128;
// The tests take 2 * Middle for the full width, so the resolution has to be even.
constexpr int Middle = Resolution / 2;

/// The same in every run.
Uuid GetIdentity(PanelMaskTextureCache::Kind kind, const Vector2f& size) {
    static constexpr Uuid Space("671AC8E5-0EE6-49E2-B153-F6631FD01A4F");
    Base::MeshKey key(Core::SuperFastHashSeed);
    key.Add(kind, size.x, size.y, Resolution);
    return Uuid::CreateNameBased(Space, key.GetHash());
}

/// A block in the middle, of 2 x 2 texels at least.
bool IsPixelLit(const Vector2f& size, int column, int row) {
    // A part of 0.5 gives a half of 32 and lights places 31 to 96; a part of 0 still lights 63 and
    // 64.
    const auto isInside = [](float part, int place) {
        const float half = std::min(part, 1.0f) * Middle;
        return static_cast<float>(place) >= std::floor(Middle - 0.5f - half) &&
               static_cast<float>(place) <= std::ceil(Middle - 0.5f + half);
    };
    return isInside(size.x, column) && isInside(size.y, row);
}

// A share of 0.25 puts the bands below 16 and above 112, and the axis lights what lies between. An
// axis with a share of 0 lights nothing, which leaves the choice to the other. With both set, only
// the corners where the bands cross stay dark.
bool IsOutsideGaps(const Vector2f& size, int column, int row) {
    const auto isInBand = [](float part, int place) {
        const float half = part * Middle;
        return static_cast<float>(place) < half || static_cast<float>(place) > 2 * Middle - half;
    };
    return isInBand(size.x, column) != (size.x > 0) || isInBand(size.y, row) != (size.y > 0);
}

} // namespace

Ref<Image> PanelMaskTextureCache::Get(Kind kind, const Vector2f& size) {
    const auto found = std::ranges::find_if(
        masks_, [&](const Mask& mask) { return mask.kind == kind && mask.size == size; });
    if (found != masks_.end())
        return found->image;
    const Ref<Image> image = Image::Create(GetIdentity(kind, size), Resolution, Resolution,
                                           Core::Imaging::Alpha::Present, Core::Imaging::PixelFormat::Bgra8);
    // Nothing is stored on failure, so the next call tries again.
    if (!image)
        return nullptr;
    uint32_t* pixel = image->GetPixels().data();
    for (int row = 0; row < 2 * Middle; ++row) {
        for (int column = 0; column < 2 * Middle; ++column)
            *pixel++ = (kind == Kind::Pixel ? IsPixelLit : IsOutsideGaps)(size, column, row) ? 0xFFFFFFFF : 0;
    }
    masks_.push_back({kind, size, image});
    return image;
}

} // namespace Model::Wizards
