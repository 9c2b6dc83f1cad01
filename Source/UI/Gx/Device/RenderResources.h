#pragma once

#include "Core/CriticalSection.h"
#include "Core/Destructable.h"
#include "Core/FontList.h"
#include "UI/Gx/Device/RenderImages.h"
#include "UI/Gx/Device/RenderPrograms.h"
#include "UI/Gx/Device/ShaderProgramCache.h"
#include "UI/Support/Primitives/PrimitiveFont.h"

#include <array>
#include <map>
#include <memory>
#include <span>
#include <tuple>

namespace UI::Gx {

/// What all renderers share, made once at start-up.
class RenderResources : public Core::Destructable {
public:
    using Font = Ref<Support::PrimitiveFont>;
    using Fonts = std::array<Ref<Core::FontList>, 2>; ///< regular and bold

    /// None when a program or a texture can't be made; the log says why.
    static std::unique_ptr<RenderResources> Create(Renderer& renderer, const Fonts& fonts);

    Renderer& GetRenderer() const { return renderer_; }

    /// For texts in lines of this height. Null without any face.
    Font GetUiFont(int32_t pixelHeight, bool bold);
    /// For texts that are shaped already.
    Font GetFreeTypeFont(const Ref<Core::FreeTypeFace>& face, int32_t pixelSize, float opticalSize);

    /// Every window holds it while it draws.
    Core::CriticalSection frameLock;

    ShaderProgramCache programCache;
    const RenderPrograms programs; ///< all others come from the cache

    const RenderImages images;
    const Fonts fontLists;  ///< for those who shape texts
    const Font regularFont; ///< 128 pixels high, for texts of any size
    const Font boldFont;
    static constexpr float DefaultTextScale = 0.09375F; ///< makes them 12 pixels high

    Ref<TextureHandle> volumetricNoise;     ///< a volume, see VolumetricNoise.h
    Ref<TextureHandle> blueNoise;           ///< flat and grey: neighbours differ as much as they can
    Ref<VertexLayoutHandle> positionLayout; ///< three floats
    Ref<VertexLayoutHandle> quadLayout;     ///< position, normal, texture coordinates
    Ref<BufferHandle> standardBox;          ///< 12 triangles from -1 to 1
    Ref<BufferHandle> xyQuad;               ///< a strip of 4 vertices: the unit square that faces +z,
    Ref<BufferHandle> xzQuad;               ///< and the one that faces +y

private:
    RenderResources(Renderer& renderer, const Fonts& fonts);

    Ref<BufferHandle> CreateVertices(std::span<const float> numbers);

    Renderer& renderer_;
    std::map<std::pair<int32_t, bool>, Font> uiFonts_;
    std::map<std::tuple<const Core::FreeTypeFace*, int32_t, float>, Font>
        freeTypeFonts_; ///< which hold the faces
};

} // namespace UI::Gx
