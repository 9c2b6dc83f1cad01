/*
 * Lends layers of a texture array to lamps and counts the users of each. A layer that nobody uses
 * keeps its gate and picture, so a lamp with the same gate can take it up again without drawing.
 * Take comes first, then BeginDrawing tells whether to draw, and GiveBack ends the use.
 */
#include "UI/Gx/Lighting/GatePictures.h"

#include "UI/Gx/Device/Renderer.h"

#include <algorithm>
#include <bit>
#include <utility>

namespace UI::Gx {

uint32_t GatePictures::Take(Renderer& renderer, const LightBeamInstance& light, uint32_t mostLayers) {
    const uint32_t hash = light.HashGate();
    const auto found = std::ranges::find_if(layers_, [&](const Layer& layer) {
        // The hash only sorts out quickly; equal hashes may still belong to different gates.
        return layer.hash == hash && layer.gate && light.HasSameGate(*layer.gate);
    });
    if (found != layers_.end()) {
        const auto index = static_cast<uint32_t>(found - layers_.begin());
        // An unused layer is still in the free list, and would otherwise be lent a second time for
        // another gate.
        if (found->users++ == 0)
            std::erase(free_, index);
        return index;
    }

    // When nothing is free, `mostLayers` must exceed the present number, or there is no layer to
    // take.
    if (free_.empty())
        Grow(renderer, mostLayers);
    const uint32_t index = free_.back();
    free_.pop_back();
    Layer& layer = layers_[index];
    layer.users = 1;
    layer.isDrawn = false;
    layer.hash = hash;
    if (!layer.gate)
        layer.gate = std::make_unique<LightBeamInstance::Gate>();
    layer.gate->definition = light.beam.GetDefinition();
    layer.gate->state = light.GetState();
    return index;
}

void GatePictures::GiveBack(uint32_t layer, bool mayReturn) {
    // Take picks from the end, so a picture that may return goes to the front and is replaced
    // last.
    if (--layers_[layer].users == 0)
        free_.insert(mayReturn ? free_.begin() : free_.end(), layer);
}

bool GatePictures::BeginDrawing(uint32_t layer) {
    return !std::exchange(layers_[layer].isDrawn, true);
}

/// All pictures have to be drawn again.
void GatePictures::Grow(Renderer& renderer, uint32_t mostLayers) {
    constexpr uint32_t Few = 4;
    const auto count = static_cast<uint32_t>(layers_.size());
    // With at most 10 layers, the number goes 4, 8, 10.
    const uint32_t newCount = std::min(std::max(2 * count, Few), mostLayers);
    layers_.resize(newCount);
    for (Layer& layer : layers_)
        layer.isDrawn = false;
    // Pushed from high to low, so the lowest new layer is taken first.
    for (uint32_t layer = newCount; layer > count; --layer)
        free_.push_back(layer - 1);
    // An edge of 256 gives 8 levels, the last 2 texels wide. This counts on a power of two.
    texture_ = renderer.CreateTexture(
        {.kind = TextureKind::FlatArray,
         .flags = TextureFlags::ShaderReadable | TextureFlags::Target | TextureFlags::GeneratedMipmaps,
         .format = TextureFormat::Rg11B10F,
         .width = edge_,
         .height = edge_,
         .levels = static_cast<uint32_t>(std::countr_zero(edge_)),
         .arraySize = newCount,
         .name = "Beam Image Array"},
        {});
}

} // namespace UI::Gx
