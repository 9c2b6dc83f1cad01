#include "UI/Gx/Scene/AnnotationRenderer.h"

#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Scenery/Annotation.h"
#include "UI/Gx/Scene/LabelCache.h"
#include "UI/Support/Primitives/PickResult.h"

#include <algorithm>

namespace UI::Gx {

using Core::Types::Composite::Extent;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Model::Base::Annotation;
using Model::Base::BoundsMode;
using Model::Base::DocumentNode;
using Model::Base::Fixture;
using Model::Base::LabelDrawing;
using Model::Base::Object;
using Model::Base::PlotView;

class AnnotationRenderer::Instance final : public ListedInstance<Instance> {
public:
    explicit Instance(Annotation& item) : ListedInstance(Kind::Annotation, item), annotation(item) {}

    void OnNodeChanged(DocumentNode&, uint32_t propertyId, bool) override { drawings.NoteChange(propertyId); }
    void OnChildChanged(DocumentNode&, uint32_t, bool) override {}
    void OnReferencedNodeChanged(DocumentNode&, uint32_t propertyId, Model::Base::ChangeFlags) override {
        drawings.NoteChange(propertyId);
    }

    Annotation& annotation;
    LabelCache drawings;
};

AnnotationRenderer::AnnotationRenderer(RenderResources& resources) : painter_(resources) {}

AnnotationRenderer::~AnnotationRenderer() = default;

void AnnotationRenderer::AddInstance(Annotation& annotation) {
    if (!annotation.FindExtension(Model::Base::DocumentNodeExtension::Kind::Annotation))
        instances_.Add(std::make_unique<Instance>(annotation));
}

void AnnotationRenderer::Draw(RenderCommandEncoder& encoder, const ViewState& view) {
    if (view.style != RenderStyle::Plot || view.GetPlotView() == PlotView::None)
        return;
    instances_.ForEachWithNode([&](Instance& instance) { DrawInstance(instance, view); });
    painter_.Draw(encoder, view);
}

void AnnotationRenderer::DrawJoints(const LabelDrawing& drawing, const Matrix4f& original,
                                    const Matrix4f& plane) {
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
    painter_.AddLine(tail, (head - tail).GetLength() <= (foot - tail).GetLength() ? head : foot);
}

namespace {

/// How far a label stands before the origin of its object: over what plots draw of that, but not over what
/// stands before it.
float GetLift(const Object& object, const ViewState& view) {
    constexpr float OverSymbols = 2.5f;
    constexpr float OverDiagrams = 0.6f; // A truss lies in that of its hoist.
    constexpr float OverFace = 0.1f;
    const Fixture* const fixture =
        object.GetKind() == Object::Kind::Fixture ? static_cast<const Fixture*>(&object) : nullptr;
    const bool isSymbol =
        fixture ? fixture->IsDrawnAsSymbol(view.GetPlotView()) : object.GetKind() == Object::Kind::Symbol;
    // Groups have no face, and measures lie where they measure.
    if (isSymbol || object.GetKind() == Object::Kind::Group || object.GetKind() == Object::Kind::Measure)
        return OverSymbols;
    const Matrix4f& place = object.GetTransformation();
    const Extent body = fixture ? fixture->GetBodyBounds(place) : object.GetBounds({});
    if (!body.valid)
        return OverDiagrams;
    const Vector3f toEye = view.forward * -1;
    const Vector3f nearest{toEye.x > 0 ? body.maximum.x : body.minimum.x,
                           toEye.y > 0 ? body.maximum.y : body.minimum.y,
                           toEye.z > 0 ? body.maximum.z : body.minimum.z};
    return std::max((nearest - place.GetTranslation()).Dot(toEye) + OverFace, OverDiagrams);
}

} // namespace

void AnnotationRenderer::DrawInstance(Instance& instance, const ViewState& view) {
    const Annotation& annotation = instance.annotation;
    const bool standsOut = annotation.selected.Get() || annotation.highlighted.Get();
    if (view.phase == DrawPhase::PlotShadow && !standsOut)
        return; // at once, for most of them
    const Object& annotated = annotation.GetAnnotated();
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

    const Matrix4f move = view.GetPlotMove(appearance, GetLift(annotated, view));
    const Matrix4f original = annotation.GetOriginalLabelPlane(plotView, view.plotStyle, view.scene) * move;
    const bool isMoved =
        view.phase != DrawPhase::PlotShadow && annotation.GetPlotOffset(plotView) != Matrix4f();
    const Matrix4f plane =
        isMoved ? annotation.GetLabelPlane(plotView, view.plotStyle, view.scene) * move : original;
    Extent bounds = drawing.GetBounds(plane);
    if (drawing.tail && !view.picks)
        bounds.Include(original.TransformPoint({drawing.tail->x, drawing.tail->y, 0}));
    if (!view.IsInPicture(bounds))
        return;

    const uint32_t pickId = view.picks ? view.picks->AddDrawnObject(instance.annotation) : 0;
    if (view.picks && pickId == 0)
        return;
    painter_.Begin(view, view.GetLabelStyle(appearance), pickId);
    painter_.AddBoxes(view, drawing, plane);
    if (pickId == 0)
        DrawJoints(drawing, original, plane);
}

} // namespace UI::Gx
