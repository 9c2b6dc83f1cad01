#pragma once

#include "UI/Gx/Device/RenderCommandEncoder.h"
#include "UI/Gx/Device/TextureCache.h"

#include <optional>

namespace Model::Wizards {
class Panel;
}

namespace UI::Gx {

struct CachedMaterial;
class ShaderProgramCache;
struct ViewState;

/// Knows how the face of an LED panel is drawn. Whoever has its mesh draws it.
class PanelRenderer {
public:
    using Panel = Model::Wizards::Panel;

    PanelRenderer(ShaderProgramCache& programs, TextureCache& textures)
        : programs_(programs), textures_(textures) {}

    /// What is on a panel; none when it is dark.
    static const TextureCache::Entry& GetPicture(const CachedMaterial& material);

    /// The light of its LEDs, to be added to what is there. False when nothing is on it.
    bool SetUpLight(RenderCommandEncoder& encoder, const Panel& panel, const CachedMaterial& material);
    /// The sides of a panel's frame may be narrower than the lines of the picture. They would come and go in
    /// steps as the camera turns. So they shine like the face, when that is drawn here once more: behind
    /// itself, and larger. None where no side is that narrow.
    static std::optional<Core::Types::Composite::Matrix4f>
    PlaceOnSides(const Panel& panel, const Core::Types::Composite::Matrix4f& place, const ViewState& view);
    /// What a panel with gaps hides of the picture behind it.
    void SetUpStrips(RenderCommandEncoder& encoder, const Panel& panel);

private:
    void SetUp(RenderCommandEncoder& encoder, const Panel& panel, const char* program,
               const Core::Types::Composite::Matrix4f& toPicture);

    ShaderProgramCache& programs_;
    TextureCache& textures_;
};

} // namespace UI::Gx
