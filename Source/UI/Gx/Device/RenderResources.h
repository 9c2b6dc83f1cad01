#pragma once

#include "Core/CriticalSection.h"
#include "Core/Destructable.h"
#include "UI/Gx/Device/RenderPrograms.h"
#include "UI/Gx/Device/ShaderProgramCache.h"

#include <memory>
#include <span>

namespace UI::Gx {

/// What all renderers share, made once at start-up.
class RenderResources : public Core::Destructable {
public:
    /// None when a program or a texture can't be made; the log says why.
    static std::unique_ptr<RenderResources> Create(Renderer& renderer);

    Renderer& GetRenderer() const { return renderer_; }

    /// Every window holds it while it draws.
    Core::CriticalSection frameLock;

    ShaderProgramCache programCache;
    const RenderPrograms programs; ///< all others come from the cache

    Ref<TextureHandle> volumetricNoise;      ///< a volume, see VolumetricNoise.h
    Ref<VertexLayoutHandle> positionLayout;  ///< three floats
    Ref<VertexLayoutHandle> quadLayout;      ///< position, normal, texture coordinates
    Ref<BufferHandle> materialMappingMarker; ///< 6 lines: the unit square with its diagonals
    Ref<BufferHandle> standardBox;           ///< 12 triangles from -1 to 1
    Ref<BufferHandle> xyQuad;                ///< a strip of 4 vertices: the unit square that faces +z,
    Ref<BufferHandle> xzQuad;                ///< and the one that faces +y

private:
    explicit RenderResources(Renderer& renderer);

    Ref<BufferHandle> CreateVertices(std::span<const float> numbers);

    Renderer& renderer_;
};

} // namespace UI::Gx
