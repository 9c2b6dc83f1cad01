#pragma once

#include "UI/Gx/Device/RenderCommandEncoder.h"
#include "UI/Gx/Device/TextureCache.h"

namespace Model::Wizards {
class Panel;
}

namespace UI::Gx {

struct CachedMaterial;
class ShaderProgramCache;

/// Knows how the face of an LED panel is drawn. Whoever has its mesh draws it.
class PanelRenderer {
public:
    using Panel = Model::Wizards::Panel;

    PanelRenderer(ShaderProgramCache& programs, TextureCache& textures)
        : programs_(programs), textures_(textures) {}

    /// What is on a panel; none when it is dark.
    static const TextureCache::Entry& GetPicture(const CachedMaterial& material);
    /// From metres on the face, from its lower left corner on, to the picture.
    static Core::Types::Composite::Matrix4f GetPictureMatrix(const Panel& panel,
                                                             const CachedMaterial& material);

    /// The light of its LEDs, to be added to what is there. False when nothing is on it.
    bool SetUpLight(RenderCommandEncoder& encoder, const Panel& panel, const CachedMaterial& material);
    /// What a panel with gaps hides of the picture behind it.
    void SetUpStrips(RenderCommandEncoder& encoder, const Panel& panel);

private:
    void SetUp(RenderCommandEncoder& encoder, const Panel& panel, const char* program,
               const Core::Types::Composite::Matrix4f& toPicture);

    ShaderProgramCache& programs_;
    TextureCache& textures_;
};

} // namespace UI::Gx
