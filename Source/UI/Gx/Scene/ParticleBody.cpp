/*
 * Turns each particle into a square of two triangles that faces the eye, six vertices in all, and
 * uploads them in one go. The vertices are rebuilt for every call, while the buffer stays until it
 * is too small.
 */
#include "UI/Gx/Scene/ParticleBody.h"

#include "UI/Gx/View/ViewState.h"

#include <bit>

namespace UI::Gx {

void ParticleBody::Update(Renderer& renderer, RenderCommandEncoder& encoder,
                          std::span<const Particle> particles, const ViewState& view) {
    const Vector3f right = view.forward.Cross(view.up).GetNormalized();
    const Vector3f up = right.Cross(view.forward).GetNormalized();
    // Works out as minus `forward`, so it points at the viewer.
    const Vector3f normal = right.Cross(up);
    vertices_.clear();
    for (const Particle& particle : particles) {
        const auto addCorner = [&](float x, float y) {
            const Vector3f offset = (right * (x - 0.5f) + up * (y - 0.5f)) * particle.size;
            vertices_.push_back({particle.centre + offset, normal, {x, y}, {1, 1, 1, particle.opacity}});
        };
        addCorner(0, 0);
        addCorner(1, 0);
        addCorner(1, 1);
        addCorner(0, 0);
        addCorner(1, 1);
        addCorner(0, 1);
    }
    // The buffer then still holds the previous particles, so go by GetVertices to see whether
    // there is anything to draw.
    if (vertices_.empty())
        return;
    const std::span bytes(reinterpret_cast<const uint8_t*>(vertices_.data()),
                          vertices_.size() * sizeof(Vertex));
    if (vertices_.size() > capacity_) {
        // Rounded up to a power of two, so that a growing jet seldom needs a new buffer: 100
        // particles are 600 vertices and get room for 1024.
        capacity_ = std::bit_ceil(vertices_.size());
        buffer_ = renderer.CreateBuffer(
            {.size = static_cast<uint32_t>(capacity_ * sizeof(Vertex)), .usage = BufferUsage::Dynamic}, {});
    }
    encoder.SetBufferData(buffer_, bytes);
}

} // namespace UI::Gx
