/*
 * Draws the labels of annotated objects in plot views, with lines that join their boxes and tie
 * them to the object. Draw brings the scenery up to date, lets DrawInstance hand the boxes and
 * lines of each visible label to painter_, and has that draw them all at the end. FindPlace
 * decides where a label lies and lifts it in front of its object. In the shadow phase, only
 * selected or highlighted labels are drawn, at their original place.
 */
#include "UI/Gx/Plans/AnnotationRenderer.h"

#include "Model/Base/Project/Layer.h"
#include "Model/Base/Scenery/Annotation.h"
#include "UI/Gx/Plans/PlotCache.h"
#include "UI/Support/Primitives/PickResult.h"

#include <memory>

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

// Ties an annotation to its cached drawings. Changes of the annotation and of nodes it refers to
// are passed on to the cache; changes of children are not.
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

// Defined here because instances_ is given unique pointers to Instance, and deleting one needs the
// complete type.
AnnotationRenderer::~AnnotationRenderer() = default;

void AnnotationRenderer::AddInstance(Annotation& annotation) {
    scenery_.Add(annotation.GetAnnotated());
    // An annotation that already has an extension of this kind gets no second Instance, so adding
    // it again doesn't draw it twice.
    if (!annotation.FindExtension(Model::Base::DocumentNodeExtension::Kind::Annotation))
        instances_.Add(std::make_unique<Instance>(annotation));
}

void AnnotationRenderer::Draw(RenderCommandEncoder& encoder, const ViewState& view) {
    if (view.style != RenderStyle::Plot || view.GetPlotView() == PlotView::None)
        return;
    // FindPlace asks the scenery for the front of an object, so this has to come before the
    // instances. In the shadow phase it returns before asking.
    if (view.phase != DrawPhase::PlotShadow)
        scenery_.Update(view, styleVersion_);
    instances_.ForEachWithNode([&](Instance& instance) { DrawInstance(instance, view); });
    painter_.Draw(encoder, view);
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
    const LabelDrawing& drawing = instance.drawings.Get(view, styleVersion_, [&] {
        return annotation.GetDrawing({.view = view.GetPlotView(),
                                      .mode = BoundsMode::Plot,
                                      .style = view.plotStyle,
                                      .metrics = painter_.GetMetrics()});
    });
    if (drawing.boxes.empty())
        return;
    const std::optional<Place> place = FindPlace(appearance, drawing, view);
    if (!place)
        return;
    // Asked for only once the label is known to have a place, so that labels out of the picture
    // take no id. 0 stands for drawing without picking, hence a 0 from picks itself has to end
    // here.
    const uint32_t pickId = view.picks ? view.picks->AddDrawnObject(instance.annotation) : 0;
    if (view.picks && pickId == 0)
        return;
    painter_.Begin(view, view.GetLabelStyle(appearance), pickId);
    painter_.AddBoxes(view, drawing, place->plane);
    // Lines aren't drawn for picking, so only the boxes can be hit. FindPlace leaves the tail out
    // of its reach then, too.
    if (pickId == 0)
        DrawJoints(drawing, *place);
}

std::optional<AnnotationRenderer::Place> AnnotationRenderer::FindPlace(const ObjectAppearance& label,
                                                                       const LabelDrawing& drawing,
                                                                       const ViewState& view) const {
    // Holds because DrawInstance puts the annotation itself into the appearance, not the annotated
    // object.
    const auto& annotation = static_cast<const Annotation&>(*label.object);
    const PlotView plotView = view.GetPlotView();
    const bool isShadow = view.phase == DrawPhase::PlotShadow;
    const Matrix4f move = view.GetMove(label);
    Place place;
    place.plane = (isShadow ? annotation.GetOriginalLabelPlane(plotView, view.plotStyle, view.scene)
                            : annotation.GetLabelPlane(plotView, view.plotStyle, view.scene)) *
                  move;
    place.object = isShadow || !drawing.tail
                       ? place.plane
                       : annotation.GetObjectPlane(plotView, view.plotStyle, view.scene) * move;
    const Extent bounds = drawing.GetBounds(place.plane);
    // Includes the far end of the tail, so a label outside the picture is still drawn when its
    // line may reach into it.
    Extent reach = bounds;
    if (drawing.tail && !view.picks)
        reach.Include(place.object.TransformPoint({drawing.tail->x, drawing.tail->y, 0}));
    if (!view.IsInPicture(reach))
        return std::nullopt;
    if (isShadow)
        return place;
    const Vector3f middle = view.view.TransformDirection((bounds.minimum + bounds.maximum) * 0.5f);
    const std::optional<float> front = scenery_.FindFront(annotation.GetAnnotated(), middle);
    if (!front)
        return std::nullopt;
    // Moves the label from its own depth to the front of the object and a little further. With the
    // middle at 2, the front at 5 and a label lift of 1, it goes 4 against the view's direction.
    // Both planes move alike, which keeps the tail attached.
    const float lift = *front - middle.z + view.GetLabelLift();
    const Matrix4f nearer = Matrix4f::CreateTranslation(view.forward * -lift);
    place.plane.Multiply(nearer);
    place.object.Multiply(nearer);
    return place;
}

void AnnotationRenderer::DrawJoints(const LabelDrawing& drawing, const Place& place) {
    const auto getEnd = [&place](const LabelDrawing::Box& box, float side) {
        return place.plane.TransformPoint({box.middle.x, box.middle.y + side * box.size.y / 2, 0});
    };
    // Joins the upper end in y of each box to the lower end of the next; a single box gets no
    // line.
    for (size_t i = 1; i < drawing.boxes.size(); ++i)
        painter_.AddLine(getEnd(drawing.boxes[i - 1], 1), getEnd(drawing.boxes[i], -1));
    if (!drawing.tail)
        return;
    const Vector3f tail = place.object.TransformPoint({drawing.tail->x, drawing.tail->y, 0});
    // The two outer ends of the row of boxes; the tail goes to the nearer one, and to head if they
    // are equally far. DrawInstance has returned already if there are no boxes, so front and back
    // exist.
    const Vector3f head = getEnd(drawing.boxes.front(), -1);
    const Vector3f foot = getEnd(drawing.boxes.back(), 1);
    painter_.AddLine(tail, (head - tail).GetLength() <= (foot - tail).GetLength() ? head : foot);
}

} // namespace UI::Gx
