#pragma once

#include "UI/Gx/Scene/MaterialCache.h"

#include <memory>
#include <vector>

namespace Model::Base {
class EffectFixture;
}

namespace UI::Gx {

class RenderCommandEncoder;
class RenderResources;
struct ViewState;

/// Draws what burns in a project: jets of fire shine by themselves.
class FlameRenderer {
public:
    FlameRenderer(RenderResources& resources, MaterialCache& materials);
    /// Jets that are still there lose all of their extensions.
    ~FlameRenderer();

    /// The jet keeps its flame until it leaves the document.
    void AddInstance(Model::Base::EffectFixture& fixture);
    /// Adds their light to a lit picture.
    void Draw(RenderCommandEncoder& encoder, const ViewState& view);

private:
    class Flame;

    RenderResources& resources_;
    MaterialCache& materials_;
    const Ref<VertexLayoutHandle> layout_;
    MaterialCache::Entry material_; ///< None before the first jet.
    std::vector<std::unique_ptr<Flame>> flames_;
};

} // namespace UI::Gx
