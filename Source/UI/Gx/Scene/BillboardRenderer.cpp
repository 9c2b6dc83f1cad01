/*
 * Lets the functions of all visible billboards fill two buffers through one canvas, then draws the
 * buffers. Places in the world go first, with the views the encoder already has; those on the
 * screen follow with a flat view, as their states bring their own projection.
 */
#include "UI/Gx/Scene/BillboardRenderer.h"

#include "Model/Base/Scenery/Object.h"
#include "UI/Gx/Device/RenderCommandEncoder.h"
#include "UI/Gx/Device/RenderResources.h"

namespace UI::Gx {

using Model::Base::DocumentNode;
using Model::Base::Object;

// Ignores all changes, because nothing is cached: the function runs anew in each pass.
class BillboardRenderer::Instance final : public ListedInstance<Instance> {
public:
    Instance(Object& item, Function function, bool inPlots)
        : ListedInstance(Kind::Billboard, item), object(item), draw(std::move(function)), isInPlots(inPlots) {
    }

    void OnNodeChanged(DocumentNode&, uint32_t, bool) override {}
    void OnChildChanged(DocumentNode&, uint32_t, bool) override {}
    void OnReferencedNodeChanged(DocumentNode&, uint32_t, Model::Base::ChangeFlags) override {}

    Object& object;
    const Function draw;
    const bool isInPlots;
};

BillboardRenderer::BillboardRenderer(RenderResources& resources)
    : resources_(resources), renderer_(resources, PrimitiveRenderer::DepthRange::Positive) {}

BillboardRenderer::~BillboardRenderer() = default;

void BillboardRenderer::Add(Object& object, Function draw, bool isInPlots) {
    if (!object.FindExtension(Model::Base::DocumentNodeExtension::Kind::Billboard))
        instances_.Add(std::make_unique<Instance>(object, std::move(draw), isInPlots));
}

void BillboardRenderer::Draw(RenderCommandEncoder& encoder, const ViewState& view) {
    Buffers& buffers = view.phase == DrawPhase::Billboards ? drawn_ : picked_;
    BillboardCanvas canvas(view, resources_, buffers.world, buffers.screen);
    // Begin must come right before the function of the same object, since the canvas holds the
    // state of one object at a time.
    for (const auto& instance : instances_)
        if ((instance->isInPlots || view.style != RenderStyle::Plot) && canvas.Begin(instance->object))
            instance->draw(canvas);
    encoder.ResetDrawState();
    renderer_.Draw(encoder, buffers.world, view);
    // The encoder gets a span over this view, so it is a local that outlives the call.
    const RenderCommandEncoder::View flat;
    encoder.SetViews({&flat, 1});
    renderer_.Draw(encoder, buffers.screen, view);
}

} // namespace UI::Gx
