#include "UI/Gx/Scene/BillboardRenderer.h"

#include "Model/Base/Scenery/Object.h"
#include "UI/Gx/Device/RenderCommandEncoder.h"
#include "UI/Gx/Device/RenderResources.h"

#include <algorithm>

namespace UI::Gx {

using Model::Base::DocumentNode;
using Model::Base::Object;

/// Hangs on an object.
class BillboardRenderer::Instance : public Model::Base::DocumentNodeExtension {
public:
    Instance(BillboardRenderer& renderer, Object& item, Function function)
        : DocumentNodeExtension(Kind::Billboard), object(item), draw(std::move(function)),
          renderer_(renderer) {}

    void OnNodeReleased(DocumentNode&) override {
        // Searched from the end: a project that goes loses the latest ones first.
        auto& instances = renderer_.instances_;
        const auto found = std::find_if(instances.rbegin(), instances.rend(),
                                        [this](const auto& entry) { return entry.get() == this; });
        instances.erase(std::next(found).base());
    }
    void OnNodeChanged(DocumentNode&, uint32_t, bool) override {}
    void OnChildChanged(DocumentNode&, uint32_t, bool) override {}
    void OnReferencedNodeChanged(DocumentNode&, uint32_t, Model::Base::ChangeFlags) override {}

    Object& object;
    const Function draw;

private:
    BillboardRenderer& renderer_;
};

BillboardRenderer::BillboardRenderer(RenderResources& resources)
    : resources_(resources), renderer_(resources, PrimitiveRenderer::DepthRange::Positive) {}

BillboardRenderer::~BillboardRenderer() {
    while (!instances_.empty())
        instances_.back()->object.ReleaseExtensions();
}

void BillboardRenderer::Add(Object& object, Function draw) {
    if (object.FindExtension(Model::Base::DocumentNodeExtension::Kind::Billboard))
        return;
    instances_.push_back(std::make_unique<Instance>(*this, object, std::move(draw)));
    object.AddExtension(instances_.back().get());
}

void BillboardRenderer::Draw(RenderCommandEncoder& encoder, const ViewState& view) {
    Buffers& buffers = view.phase == DrawPhase::Billboards ? drawn_ : picked_;
    BillboardCanvas canvas(view, resources_, buffers.world, buffers.screen);
    for (const std::unique_ptr<Instance>& instance : instances_)
        if (canvas.Begin(instance->object))
            instance->draw(canvas);
    encoder.ResetDrawState();
    renderer_.Draw(encoder, buffers.world, view);
    const RenderCommandEncoder::View flat;
    encoder.SetViews({&flat, 1});
    renderer_.Draw(encoder, buffers.screen, view);
}

} // namespace UI::Gx
