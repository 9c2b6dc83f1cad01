/*
 * Collects the labels of a plot as boxes and lines in the painter, which sends them to the encoder
 * once all instances have been visited. The scenery has to be updated before that visit, because
 * it tells how far forward a label must come to lie before its object. Each instance caches what
 * its label shows, and a change of a property or of the style version reaches that cache. Nothing
 * is drawn outside of plots.
 */
#include "UI/Gx/Scene/AnnotationRenderer.h"

#include "Model/Base/Project/Layer.h"
#include "Model/Base/Scenery/Annotation.h"
#include "UI/Gx/Scene/PlotCache.h"
#include "UI/Support/Primitives/PickResult.h"

#include <memory>
#include <optional>

namespace UI::Gx {

using Core::Types::Composite::Extent;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Model::Base::Annotation;
using Model::Base::BoundsMode;
using Model::Base::DocumentNode;
using Model::Base::LabelDrawing;
using Model::Base::Object;
using Model::Base::PlotView;

// Passes the ids of changed properties to the cache, whether they belong to the label or to a node
// it refers to. Changes of children are ignored.
class AnnotationRenderer::Instance final : public ListedInstance<Instance> {
public:
    explicit Instance(Annotation& item) : ListedInstance(Kind::Annotation, item), annotation(item) {}

    void OnNodeChanged(DocumentNode&, uint32_t propertyId, bool) override { drawings.NoteChange(propertyId); }
    void OnChildChanged(DocumentNode&, uint32_t, bool) override {}
    void OnReferencedNodeChanged(DocumentNode&, uint32_t propertyId, Model::Base::ChangeFlags) override {
        drawings.NoteChange(propertyId);
    }

    Annotation& annotation;
    PlotCache<LabelDrawing> drawings;
};

AnnotationRenderer::AnnotationRenderer(RenderResources& resources) : painter_(resources) {}

AnnotationRenderer::~AnnotationRenderer() = default;

// The annotated object goes to the scenery even if the label is listed already, since only the
// instance is guarded by the extension.
void AnnotationRenderer::AddInstance(Annotation& annotation) {
    scenery_.Add(annotation.GetAnnotated());
    if (!annotation.FindExtension(Model::Base::DocumentNodeExtension::Kind::Annotation))
        instances_.Add(std::make_unique<Instance>(annotation));
}

void AnnotationRenderer::Draw(RenderCommandEncoder& encoder, const ViewState& view) {
    if (view.style != RenderStyle::Plot || view.GetPlotView() == PlotView::None)
        return;
    // Shadows don't ask for a front, so their phase can do without the update.
    if (view.phase != DrawPhase::PlotShadow)
        scenery_.Update(view, styleVersion_);
    instances_.ForEachWithNode([&](Instance& instance) { DrawInstance(instance, view); });
    painter_.Draw(encoder, view);
}

// The boxes must not be empty if there is a tail, since their first and last are read;
// DrawInstance returns before that. The tail starts in the original plane and the boxes lie in the
// other, so a label that was moved stays tied to its object.
void AnnotationRenderer::DrawJoints(const LabelDrawing& drawing, const Matrix4f& original,
                                    const Matrix4f& plane) {
    // With the middle at y = 10 and a height of 4, side 1 gives 12 and side -1 gives 8.
    const auto getEnd = [&plane](const LabelDrawing::Box& box, float side) {
        return plane.TransformPoint({box.middle.x, box.middle.y + side * box.size.y / 2, 0});
    };
    for (size_t i = 1; i < drawing.boxes.size(); ++i)
        painter_.AddLine(getEnd(drawing.boxes[i - 1], 1), getEnd(drawing.boxes[i], -1));
    if (!drawing.tail)
        return;
    const Vector3f tail = original.TransformPoint({drawing.tail->x, drawing.tail->y, 0});
    const Vector3f head = getEnd(drawing.boxes.front(), -1);
    const Vector3f foot = getEnd(drawing.boxes.back(), 1);
    // The line ends at the nearer end of the column of boxes, or at the first box if both are
    // equally far.
    painter_.AddLine(tail, (head - tail).GetLength() <= (foot - tail).GetLength() ? head : foot);
}

void AnnotationRenderer::DrawInstance(Instance& instance, const ViewState& view) {
    const Annotation& annotation = instance.annotation;
    const bool standsOut = annotation.selected.Get() || annotation.highlighted.Get();
    if (view.phase == DrawPhase::PlotShadow && !standsOut)
        return; // at once, for most of them
    const Object& annotated = annotation.GetAnnotated();
    // Layer and visibility come from the annotated object, but marking, selection and highlighting
    // from the label itself.
    const ObjectAppearance appearance{.object = &annotation,
                                      .layer = annotated.layer.Get(),
                                      .hidden = annotated.IsHidden(view.scene),
                                      .marked = annotation.marked.Get(),
                                      .selected = annotation.selected.Get(),
                                      .highlighted = annotation.highlighted.Get()};
    if (!annotation.shown.Get() || !view.IsVisible(appearance))
        return;
    const PlotView plotView = view.GetPlotView();
    const LabelDrawing& drawing = instance.drawings.Get(view, styleVersion_, [&] {
        return annotation.GetDrawing({.view = plotView,
                                      .mode = BoundsMode::Plot,
                                      .style = view.plotStyle,
                                      .metrics = painter_.GetMetrics()});
    });
    if (drawing.boxes.empty())
        return;

    const bool isShadow = view.phase == DrawPhase::PlotShadow;
    const Matrix4f move = view.GetMove(appearance);
    Matrix4f original = annotation.GetOriginalLabelPlane(plotView, view.plotStyle, view.scene) * move;
    // A shadow stays at the original place even if the label has an offset.
    const bool isMoved = !isShadow && annotation.GetPlotOffset(plotView) != Matrix4f();
    Matrix4f plane =
        isMoved ? annotation.GetLabelPlane(plotView, view.plotStyle, view.scene) * move : original;
    const Extent bounds = drawing.GetBounds(plane);
    Extent reach = bounds;
    // The tail can lie in the picture when the boxes don't. It doesn't count for picking, where no
    // lines are drawn.
    if (drawing.tail && !view.picks)
        reach.Include(original.TransformPoint({drawing.tail->x, drawing.tail->y, 0}));
    if (!view.IsInPicture(reach))
        return;
    const Vector3f middle = view.view.TransformDirection((bounds.minimum + bounds.maximum) * 0.5f);
    float lift = 0;
    if (!isShadow) {
        const std::optional<float> front = scenery_.FindFront(annotated, middle);
        if (!front)
            return;
        // Over everything in its layer, but before the eye: layers lie four times as far apart.
        lift = *front - middle.z + view.farDistance / 12;
    }
    // With a front of 5, a middle at z = 2 and a far distance of 120, the lift is 5 - 2 + 10 = 13,
    // so the label ends up 10 before the front. Both planes move alike, or the tail would lean in
    // depth.
    const Matrix4f nearer = Matrix4f::CreateTranslation(view.forward * -lift);
    plane.Multiply(nearer);
    original.Multiply(nearer);
    const uint32_t pickId = view.picks ? view.picks->AddDrawnObject(instance.annotation) : 0;
    // Without an id the label couldn't be told apart in the pick result, so it is left out.
    if (view.picks && pickId == 0)
        return;
    painter_.Begin(view, view.GetLabelStyle(appearance), pickId);
    painter_.AddBoxes(view, drawing, plane);
    if (pickId == 0)
        DrawJoints(drawing, original, plane);
}

} // namespace UI::Gx
