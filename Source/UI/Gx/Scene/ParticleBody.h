#pragma once

#include "Core/Types/Composite/Vector2f.h"
#include "Core/Types/Composite/Vector3f.h"
#include "Model/RealTime/ParticleSystem.h"
#include "UI/Gx/Device/RenderCommandEncoder.h"
#include "UI/Gx/Device/Renderer.h"

#include <array>
#include <span>
#include <vector>

namespace UI::Gx {

struct ViewState;

/// A jet of water, fire or gas: many small pictures that turn towards the eye.
class ParticleBody {
public:
    using Vector2f = Core::Types::Composite::Vector2f;
    using Vector3f = Core::Types::Composite::Vector3f;

    using Particle = Model::RealTime::ParticleSystem::Particle;
    struct Vertex {
        Vector3f position;
        Vector3f normal;
        Vector2f textureCoordinate;
        std::array<float, 4> color{1, 1, 1, 1};
    };
    static_assert(sizeof(Vertex) == 48);

    /// Takes the particles of this frame, as the view sees them.
    void Update(Renderer& renderer, RenderCommandEncoder& encoder, std::span<const Particle> particles,
                const ViewState& view);

    /// Triangles, in the world.
    const std::vector<Vertex>& GetVertices() const { return vertices_; }
    /// The same on the device.
    const Ref<BufferHandle>& GetBuffer() const { return buffer_; }

private:
    std::vector<Vertex> vertices_;
    Ref<BufferHandle> buffer_;
    size_t capacity_ = 0; ///< of the buffer, in vertices
};

} // namespace UI::Gx
