#pragma once

#include "Core/Types/Composite/Vector3f.h"
#include "UI/Gx/Scene/MaterialCache.h"

#include <memory>
#include <vector>

namespace Model::Base {
class EffectFixture;
}

namespace UI::Gx {

class CommandBuffer;
class EnvironmentLighting;
class LightSources;
class RenderCommandEncoder;
class RenderResources;
struct ViewState;

/// Draws what leaves the jets of a project. Fire shines by itself, water and gas in the light of lamps.
class JetRenderer {
public:
    JetRenderer(RenderResources& resources, MaterialCache& materials);
    /// Jets that are still there lose all of their extensions.
    ~JetRenderer();

    /// It is drawn until it leaves the document.
    void AddInstance(Model::Base::EffectFixture& fixture);

    // For each view

    /// What lights those that don't burn.
    struct Light {
        const LightSources& lamps; ///< With the light lists of the view.
        const EnvironmentLighting& panorama;
        Core::Types::Composite::Vector3f ambient; ///< The luminance that it gives to what is white.
    };

    /// Takes what flies now, and finds the light on it.
    void Prepare(CommandBuffer& buffer, const ViewState& view, const Light& light);
    bool IsAnySeen() const;
    /// Into the lit picture. Those that are nearer than this depth, from 0 to 1, wait for the next call.
    void Draw(RenderCommandEncoder& encoder, const ViewState& view, float depth);

private:
    class Jet;

    void DrawLight(CommandBuffer& buffer, const ViewState& view, const Light& light, Jet& jet);

    RenderResources& resources_;
    MaterialCache& materials_;
    const Ref<VertexLayoutHandle> layout_;
    std::vector<std::unique_ptr<Jet>> jets_;
};

} // namespace UI::Gx
