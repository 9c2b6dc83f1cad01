#pragma once

#include "Core/Types/Composite/Vector3f.h"
#include "UI/Gx/Device/RenderCommandEncoder.h"

#include <functional>

namespace UI::Gx {

class BodyRenderInstance;
class LightSources;
class ShaderProgramCache;

/// What glass is seen with: the picture so far, and the light around it.
struct GlassSurroundings {
    const LightSources& lights;
    Core::Types::Composite::Vector3f ambient; ///< in cd/m2 of a white surface
    Ref<TextureHandle> blurred;               ///< the picture behind, for frosted glass
    /// Draws all else that is farther away than this depth, and isn't there yet.
    std::function<void(float depth)> drawFarther;
};

/// Knows how a body is drawn that light passes through: it dims what lies behind it, and adds what it shows
/// by itself and under each group of lamps.
class GlassRenderer {
public:
    /// Draws the body's faces with the programs in the encoder's state.
    using DrawFaces = std::function<void()>;

    explicit GlassRenderer(ShaderProgramCache& programs) : programs_(programs) {}

    void Draw(RenderCommandEncoder& encoder, const BodyRenderInstance& body,
              const GlassSurroundings& surroundings, const DrawFaces& drawFaces) const;
    /// Only into the depth buffer.
    void DrawDepth(RenderCommandEncoder& encoder, const BodyRenderInstance& body,
                   const DrawFaces& drawFaces) const;

private:
    ShaderProgramCache& programs_;
};

} // namespace UI::Gx
