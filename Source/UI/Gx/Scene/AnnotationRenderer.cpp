#include "UI/Gx/Scene/AnnotationRenderer.h"

#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Scenery/Annotation.h"
#include "Model/Base/Scenery/Group.h"
#include "UI/Gx/Scene/LabelCache.h"
#include "UI/Support/Primitives/PickResult.h"

#include <algorithm>
#include <array>
#include <memory>
#include <utility>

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

namespace {

/// What hides the labels behind it.
bool IsScenery(const Object& object) {
    const Object::Kind kind = object.GetKind();
    return kind == Object::Kind::Static || kind == Object::Kind::Truss || kind == Object::Kind::Wizard;
}

bool IsDrawnAsSymbol(const Object& object, PlotView view) {
    return object.GetKind() == Object::Kind::Symbol ||
           (object.GetKind() == Object::Kind::Fixture &&
            static_cast<const Fixture&>(object).IsDrawnAsSymbol(view));
}

/// What the object fills when it has gone through the matrix.
Extent GetBody(const Object& object, PlotView view, const Matrix4f& matrix) {
    if (object.GetKind() != Object::Kind::Group)
        return object.GetBounds({.view = view, .mode = BoundsMode::Plot, .matrix = matrix});
    Extent body;
    const Extent members = static_cast<const Model::Base::Group&>(object).GetMembersBounds();
    if (members.valid) {
        body.Include(matrix.TransformPoint(members.minimum));
        body.Include(matrix.TransformPoint(members.maximum));
    }
    return body;
}

} // namespace

class AnnotationRenderer::Instance final : public ListedInstance<Instance> {
public:
    /// Of scenery in one view of a plot. Its place is along the axes of the view.
    struct Shape {
        Extent body; ///< Not valid until somebody asks.
        std::unique_ptr<Silhouette> silhouette;
    };

    explicit Instance(Annotation& item)
        : ListedInstance(Kind::Annotation, item), annotation(item),
          isScenery(IsScenery(item.GetAnnotated())) {}

    void OnNodeChanged(DocumentNode&, uint32_t propertyId, bool) override { drawings.NoteChange(propertyId); }
    void OnChildChanged(DocumentNode&, uint32_t, bool) override {}
    void OnReferencedNodeChanged(DocumentNode&, uint32_t propertyId, Model::Base::ChangeFlags) override {
        drawings.NoteChange(propertyId);
        hasNewShape_ |= propertyId == Object::DrawingChanged;
    }

    Shape& GetShape(const ViewState& view) {
        if (std::exchange(hasNewShape_, false))
            shapes_ = {};
        return shapes_[static_cast<size_t>(view.GetPlotView())];
    }
    /// What the annotated object fills, along the axes of the view.
    Extent GetBody(const ViewState& view) {
        const Object& object = annotation.GetAnnotated();
        const Matrix4f axes = view.view.WithoutTranslation();
        if (view.IsDragged({.marked = object.marked.Get(), .selected = object.selected.Get()}))
            return Gx::GetBody(object, view.GetPlotView(), view.dragTransformation * axes);
        if (!isScenery)
            return Gx::GetBody(object, view.GetPlotView(), axes);
        Extent& body = GetShape(view).body;
        if (!body.valid)
            body = Gx::GetBody(object, view.GetPlotView(), axes);
        return body;
    }

    Annotation& annotation;
    const bool isScenery; ///< The annotated object hides other labels.
    LabelCache drawings;

private:
    std::array<Shape, 3> shapes_;
    bool hasNewShape_ = false;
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
    hasScenery_ = false;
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

void AnnotationRenderer::CollectScenery(const ViewState& view) {
    scenery_.Clear();
    for (const auto& instance : instances_) {
        if (!instance->isScenery)
            continue;
        const Object& object = instance->annotation.GetAnnotated();
        if (view.IsObjectVisible(object, object.selected.Get()))
            scenery_.Add(object, instance->GetBody(view), instance->GetShape(view).silhouette);
    }
    scenery_.Sort();
}

PlanScenery::Range AnnotationRenderer::GetDepths(Instance& instance, float anchor, const ViewState& view) {
    constexpr float OverSymbols = 2.5f;
    constexpr float OverDiagrams = 0.6f;
    constexpr float OverFace = 0.1f;
    const Object& object = instance.annotation.GetAnnotated();
    // Measures lie where they measure.
    if (IsDrawnAsSymbol(object, view.GetPlotView()) || object.GetKind() == Object::Kind::Measure)
        return {anchor + OverSymbols, anchor + OverSymbols};
    const Extent body = instance.GetBody(view);
    if (!body.valid)
        return {anchor + OverDiagrams, anchor + OverDiagrams};
    const float least = std::max(body.maximum.z, anchor) + OverFace;
    if (object.GetKind() == Object::Kind::Fixture)
        return {least, std::max(least, anchor + OverDiagrams)};
    float wanted = least + PlanScenery::LabelSpace;
    if (object.GetKind() == Object::Kind::Group) // Its members may have symbols.
        wanted = std::max(wanted, anchor + OverSymbols);
    if (const Object* const hoist = object.FindMotionFixture()) { // A truss lies in or behind its diagram.
        const Vector3f place = hoist->GetTransformation(view.scene).GetTranslation();
        const float depth = view.view.TransformDirection(place).z;
        if (depth - anchor < 1)
            wanted = std::max(wanted, depth + OverDiagrams);
    }
    return {least, wanted};
}

float AnnotationRenderer::GetLift(Instance& instance, const Extent& bounds, const Vector3f& anchor,
                                  const ViewState& view) {
    if (!std::exchange(hasScenery_, true)) // Most shadows have no labels.
        CollectScenery(view);
    const Model::Base::Layer* const layer = instance.annotation.GetAnnotated().layer.Get();
    const float depth = view.view.TransformDirection(anchor - view.GetLayerOffset(layer)).z;
    Extent label;
    label.Include(view.view.TransformDirection(bounds.minimum));
    label.Include(view.view.TransformDirection(bounds.maximum));
    return scenery_.FindDepth(label, layer, GetDepths(instance, depth, view), view) - depth;
}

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

    const Matrix4f move = view.GetPlotMove(appearance, 0);
    Matrix4f original = annotation.GetOriginalLabelPlane(plotView, view.plotStyle, view.scene) * move;
    const bool isMoved =
        view.phase != DrawPhase::PlotShadow && annotation.GetPlotOffset(plotView) != Matrix4f();
    Matrix4f plane =
        isMoved ? annotation.GetLabelPlane(plotView, view.plotStyle, view.scene) * move : original;
    const Extent bounds = drawing.GetBounds(plane);
    Extent reach = bounds;
    if (drawing.tail && !view.picks)
        reach.Include(original.TransformPoint({drawing.tail->x, drawing.tail->y, 0}));
    if (!view.IsInPicture(reach))
        return;
    const Matrix4f lift =
        Matrix4f::CreateTranslation(view.forward * -GetLift(instance, bounds, plane.GetTranslation(), view));
    plane.Multiply(lift);
    original = isMoved ? original * lift : plane;

    const uint32_t pickId = view.picks ? view.picks->AddDrawnObject(instance.annotation) : 0;
    if (view.picks && pickId == 0)
        return;
    painter_.Begin(view, view.GetLabelStyle(appearance), pickId);
    painter_.AddBoxes(view, drawing, plane);
    if (pickId == 0)
        DrawJoints(drawing, original, plane);
}

} // namespace UI::Gx
