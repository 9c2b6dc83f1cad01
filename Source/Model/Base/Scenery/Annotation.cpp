/*
 * Places, turns and measures the labels that plots draw for objects, and lets them follow their
 * object's layer and place. Points are row vectors, so the factors of a matrix product act from
 * left to right, and the rows of a matrix are the axes it leads to. GetLabelPlane builds the way
 * from a label's own plane into the world, and GetBounds relies on it. Transform writes what the
 * user moves into the view's offset, which has to fit the order of factors in GetLabelPlane.
 */
#include "Model/Base/Scenery/Annotation.h"

#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/ProjectVisitor.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/StoredProperties.h"
#include "Model/Base/Scenery/TextMetrics.h"
#include "Model/Plots/PlotStyle.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace Model::Base {

using Core::Types::String;
using Core::Types::Composite::Extent;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;

namespace {

/// What a quarter turn leaves of the cosine.
constexpr float Residue = 8.742278e-8f;

/// From the plane of a label into the plane of the view.
Matrix4f GetViewPlane(PlotView view) {
    const Matrix4f front{{1, 0, 0, 0, 0, -1, -Residue, 0, 0, Residue, -1, 0, 0, 0, 0, 1}};
    switch (view) {
    case PlotView::Top:
        return {{1, 0, 0, 0, 0, -Residue, 1, 0, 0, -1, -Residue, 0, 0, 0, 0, 1}};
    case PlotView::Section:
        // The first factor sends x to -z and front turns that into +z, so labels in the section
        // run along z, the rightward direction of GetScreenDirection.
        return Matrix4f{{-Residue, 0, -1, 0, 0, 1, 0, 0, 1, 0, -Residue, 0, 0, 0, 0, 1}} * front;
    default:
        return front;
    }
}

/// Where a direction leads on the screen: to the right, and down.
Vector2f GetScreenDirection(PlotView view, const Vector3f& direction) {
    return {view == PlotView::Section ? direction.z : direction.x,
            view == PlotView::Top ? direction.z : -direction.y};
}

/// From 0 to a full turn.
float GetAngle(float y, float x) {
    const float angle = std::atan2(y, x);
    return angle < 0 ? angle + 2 * std::numbers::pi_v<float> : angle;
}

PlotView GetView(PlotSpace space) {
    switch (space) {
    case PlotSpace::Top:
        return PlotView::Top;
    case PlotSpace::Front:
        return PlotView::Front;
    case PlotSpace::Section:
        return PlotView::Section;
    default:
        return PlotView::None;
    }
}

namespace Since {
constexpr uint32_t Shown = 2020000003;
constexpr uint32_t Style = 2021000016;
} // namespace Since

// The one list behind Serialize, Deserialize and CopyFrom. Its order is that of the record, so a
// field added here is stored before the three matrices and copied as well.
void ListFields(const auto& fields) {
    fields.Since(Since::Shown, &Annotation::shown);
    fields.Since(Since::Style, &Annotation::style);
}

} // namespace

Annotation::Annotation(uint32_t typeValue, Object& annotated, const Layout& layout)
    : Object(Kind::Annotation, OnPlots::Movable, annotated.GetProject(), typeValue), annotated_(annotated),
      layout_(layout) {}

Vector3f Annotation::GetAnchorOffset(const Plots::PlotStyle*) const {
    return {};
}

// Takes only a heading within the view from the object, so its scale and tilt don't deform the
// label. The top view uses the object's x axis: m[0] = 0 and m[2] = 1 give a quarter turn, and the
// label's x axis becomes (0, 0, 1). The other two views use the y axis.
Matrix4f Annotation::GetPlotPlacement(PlotView view, const Scene* scene) const {
    const Matrix4f& place = annotated_.GetTransformation(scene);
    // In the first two views, the label of an object that is only mirrored stays upright.
    if (view == PlotView::Top) {
        // For m[0] = -1 and m[2] = 0 atan2 would give half a turn; the test gives none. It is
        // exact, so a real half turn, whose sine is rounded to about 8.7e-8, still turns the
        // label.
        const float angle = place.m[2] == 0 ? 0 : GetAngle(place.m[2], place.m[0]);
        const float c = std::cos(angle), s = std::sin(angle);
        return {{c, 0, s, 0, 0, 1, 0, 0, -s, 0, c, 0, 0, 0, 0, 1}};
    }
    if (view == PlotView::Front) {
        const float angle = place.m[4] == 0 ? 0 : GetAngle(place.m[4], place.m[5]);
        const float c = std::cos(angle), s = std::sin(angle);
        return {{c, -s, 0, 0, s, c, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}};
    }
    if (view == PlotView::Section) {
        // There is no test for zero here: m[5] = -1 with m[6] = 0 gives half a turn.
        const float angle = GetAngle(-place.m[6], place.m[5]);
        const float c = std::cos(angle), s = std::sin(angle);
        return {{1, 0, 0, 0, 0, c, -s, 0, 0, s, c, 0, 0, 0, 0, 1}};
    }
    return {};
}

Matrix4f Annotation::GetLabelPlane(PlotView view, const Matrix4f& offset, const Plots::PlotStyle* style,
                                   const Scene* scene) const {
    const Matrix4f placement = GetPlotPlacement(view, scene);
    const Matrix4f viewPlane = GetViewPlane(view);
    const Matrix4f heading = viewPlane * placement;
    const Vector3f direction = GetTextDirection(scene);
    // The parts of the text's direction along the label's own axes. The default direction is zero,
    // which leaves the label unturned below.
    const Vector2f along{direction.Dot(heading.GetAxis(0)), direction.Dot(heading.GetAxis(1))};
    const float length = std::hypot(along.x, along.y);
    // A text runs to the right where it is seen from its end.
    const float c = length > 1e-4f ? along.x / length : 1;
    const float s = length > 1e-4f ? along.y / length : 0;
    // The text turns about its origin, moves to its anchor within the label's plane, enters the
    // view, takes the user's offset, then the object's heading and last its position. As the
    // offset comes before the heading, a moved label swings around with its object.
    return Matrix4f{{c, s, 0, 0, -s, c, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}} *
           Matrix4f::CreateTranslation(GetAnchorOffset(style)) * viewPlane * offset * placement *
           Matrix4f::CreateTranslation(annotated_.GetTransformation(scene).GetTranslation());
}

Matrix4f Annotation::GetObjectPlane(PlotView view, const Plots::PlotStyle* style, const Scene* scene) const {
    const Matrix4f& offset = annotated_.GetPlotOffset(view);
    if (annotated_.IsDrawnAsSymbol(view)) // It turns after it was moved, as labels do.
        return GetLabelPlane(view, offset, style, scene);
    // An object that isn't drawn as a symbol has its offset applied after its heading, about its
    // position. Both translations cancel out when the offset only moves, but a turn needs them to
    // keep the object in place.
    const Vector3f place = annotated_.GetTransformation(scene).GetTranslation();
    return GetOriginalLabelPlane(view, style, scene) * Matrix4f::CreateTranslation(place * -1) * offset *
           Matrix4f::CreateTranslation(place);
}

Matrix4f Annotation::GetLabelMatrix(PlotView view, const Matrix4f& plane, const Vector2f& middle) {
    Matrix4f matrix = Matrix4f::CreateTranslation(middle.x, middle.y, 0) * plane;
    Vector2f right = GetScreenDirection(view, matrix.GetAxis(0));
    const Vector2f down = GetScreenDirection(view, matrix.GetAxis(1));
    Vector2f signs{1, 1};
    // A negative cross product means mirrored: right = (-1, 0) with down = (0, 1) gives -1.
    // Flipping x makes right (1, 0) again.
    if (right.x * down.y < right.y * down.x) { // The user has mirrored it, or what it belongs to.
        signs.x = -1;
        right = Vector2f() - right;
    }
    // What runs straight up is read from the right, whichever way the last digits are rounded.
    const float tolerance = 1e-4f * std::hypot(right.x, right.y);
    // Flipping both signs is half a turn, so it can't mirror the text again. Text that runs
    // straight down, right = (0, 1), is turned to run up.
    if (right.x < -tolerance || (right.x <= tolerance && right.y > 0))
        signs = Vector2f() - signs;
    // The signs act before the translation to the middle, so that point stays where it is.
    matrix.PreMultiply({{signs.x, 0, 0, 0, 0, signs.y, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}});
    return matrix;
}

Extent Annotation::GetBounds(const BoundsRequest& request) const {
    if (!shown.Get() || request.mode != BoundsMode::Plot || request.view == PlotView::None)
        return {};
    return GetLabelBounds(request, GetLabelPlane(request.view, request.style) * request.matrix);
}

float Annotation::GetTextHeight(const Plots::PlotStyle* style) {
    return style ? style->objectTextSize.Get() : Plots::PlotStyle::DefaultTextSize;
}

Vector2f Annotation::MeasureBox(const TextMetrics* metrics, const String& text, float textHeight) const {
    const float width = metrics ? metrics->MeasureText(text) : 0;
    // Metrics measure in text heights. With the default margins, a text 3 wide at height 0.5 gets
    // a box of (3 + 0.46) * 0.5 = 1.73 by 1.22 * 0.5 = 0.61.
    return {(width + 2 * layout_.horizontalMargin) * textHeight,
            (1 + 2 * layout_.verticalMargin) * textHeight};
}

Vector2f Annotation::MeasureLabel(const TextMetrics* metrics, const String& text, float textHeight) const {
    const float height = (2 * layout_.verticalMargin + 1) * textHeight;
    const float width = metrics ? metrics->MeasureText(text) * textHeight : 0;
    // The slanted ends take 0.6 of the height, and the minimum keeps short texts in a proper
    // hexagon. At text height 1 and the default margin the height is 1.22: an empty text gets
    // 0.976, one 3 wide gets 3.732. The horizontal margin plays no part.
    return {std::max(0.8f * height, 0.6f * height + width), height};
}

void Annotation::Transform(PlotSpace space, const Matrix4f& matrix, TransformMode mode, bool undo) {
    const PlotView view = GetView(space);
    if (view == PlotView::None) // In the world, the label follows its object.
        return;
    if (mode != TransformMode::AboutOrigin) {
        Object::Transform(space, matrix, mode, undo);
        return;
    }
    const Matrix4f placement = GetPlotPlacement(view);
    Matrix4f inverse = placement;
    if (!inverse.Invert())
        return;
    const Vector3f position = GetTransformation().GetTranslation();
    DocumentProperty<Matrix4f>& offset = *FindPlotTransformation(space);
    // Solves for the offset that makes GetLabelPlane end in the old plane followed by the matrix,
    // so heading and position are applied, then taken back. For an object turned by a quarter in
    // the top view, a move by (1, 0, 0) is stored as (0, 0, -1), which the heading turns back into
    // (1, 0, 0). A change to the order in GetLabelPlane must be repeated here.
    offset.Set(offset.Get() * placement * Matrix4f::CreateTranslation(position) * matrix *
                   Matrix4f::CreateTranslation(position * -1) * inverse,
               undo);
}

void Annotation::ResetPlotTransformation(PlotSpace space, bool undo) {
    DocumentProperty<Matrix4f>* const offset = FindPlotTransformation(space);
    // The label doesn't return to a zero offset but to the translation of its object's own offset
    // in this view; turns and scales are dropped.
    if (offset)
        offset->Set(
            Matrix4f::CreateTranslation(annotated_.FindPlotTransformation(space)->Get().GetTranslation()),
            undo);
}

void Annotation::Attach(DocumentNode* owner, bool byUndo, bool reparentOnly) {
    if (!reparentOnly) {
        annotatedObject.Store(&annotated_); // The reference is lost when undo removes both together.
        FollowObject();
    }
    Object::Attach(owner, byUndo, reparentOnly);
}

void Annotation::FollowObject() {
    if (layer.Get() != annotated_.layer.Get())
        layer.Store(annotated_.layer.Get());
    transformation.Store(annotated_.GetTransformation());
}

void Annotation::PropertyChanged(uint32_t propertyId, ChangeFlags flags) {
    Object::PropertyChanged(propertyId, flags);
    // This calls the same method again, so PlotAppearanceChanged must differ from both ids, or it
    // would never end.
    if (IsAttached() && (propertyId == ShownId || propertyId == StyleId))
        PropertyChanged(PlotAppearanceChanged, flags);
}

void Annotation::ReferencedItemPropertyChanged(DocumentNode& referencedNode, uint32_t propertyId,
                                               ChangeFlags flags) {
    if (propertyId == LayerId && &referencedNode == &annotated_)
        layer.Set(annotated_.layer.Get(), false);
    else if (propertyId == TransformationId && &referencedNode == &annotated_)
        SetTransformation(annotated_.GetTransformation(), false);
    Object::ReferencedItemPropertyChanged(referencedNode, propertyId, flags);
}

void Annotation::CopyFrom(const Object& source, uint32_t flags) {
    Object::CopyFrom(source, flags);
    // The test of the kind is what makes the cast below valid. The label stays with its own
    // object; only the listed fields are taken over.
    if (!(flags & CopyState) || source.GetKind() != Kind::Annotation)
        return;
    ListFields(SetFields(static_cast<const Annotation&>(source), *this));
}

void Annotation::VisitSelf(ProjectVisitor& visitor) {
    visitor.VisitAnnotation(*this);
}

// Records

void Annotation::Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const {
    ListFields(WriteFields(context, writer, *this));
    WriteProperties(writer, plotTopTransformation, plotFrontTransformation, plotSectionTransformation);
}

void Annotation::Deserialize(ProjectDeserializationContext& context, Core::IO::StreamReader& reader) {
    ListFields(ReadFields(context, reader, *this));
    // The order must match Serialize: top, front, section, 16 floats each, with no marks between
    // them.
    ReadProperties(reader, plotTopTransformation, plotFrontTransformation, plotSectionTransformation);
}

void Annotation::DeserializeTransformations(ProjectDeserializationContext& context,
                                            const Core::IO::BlockTree& block, const String& prefix) {
    const auto read = [&](const String& key, DocumentProperty<Matrix4f>& offset,
                          const DocumentProperty<Matrix4f>& otherwise) {
        // The object's own offset stands unless the block replaces it, so the object's offsets
        // have to be loaded before those of its labels.
        Matrix4f matrix = otherwise.Get();
        block.GetMatrix4f(context, prefix + key, matrix);
        offset.Store(matrix);
    };
    read(U"PlotTopTransformation", plotTopTransformation, annotated_.plotTopTransformation);
    read(U"PlotFrontTransformation", plotFrontTransformation, annotated_.plotFrontTransformation);
    read(U"PlotSectionTransformation", plotSectionTransformation, annotated_.plotSectionTransformation);
}

} // namespace Model::Base
