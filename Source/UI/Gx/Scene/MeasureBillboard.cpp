/*
 * Draws measures: distances, angles, styled lines, cables and scale bars, with their texts and
 * handles. DrawMeasure chooses by the type of the measure, and takes all positions from the frames
 * that the canvas has for the handles. Plain and dashed lines go to the canvas in world
 * coordinates, whereas arrows and scale bars are projected first and built on the screen in
 * pixels. A piece whose points can't be projected is left out. Nothing is kept between calls; a
 * ScaleBar lives for a single drawing.
 */
#include "UI/Gx/Scene/MeasureBillboard.h"

#include "Core/Types/Expression.h"
#include "Model/Base/Scenery/Measure.h"
#include "Model/Plots/PlotStyle.h"
#include "UI/Gx/Device/RenderResources.h"
#include "UI/Gx/Scene/BillboardCanvas.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace UI::Gx {

using Core::Types::String;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;
using Model::Base::Handle;
using Model::Base::Measure;
using Model::Base::MeasureHandle;
using Model::Base::PlotView;
using Support::DrawingState;
using LineStyles = Model::Base::Object::LineStyles;
using MeasureType = Measure::MeasureType;

namespace {

Vector3f GetPosition(const BillboardCanvas& canvas, const MeasureHandle& handle) {
    return canvas.GetFrame(handle).GetTranslation();
}

// Lines

/// From one point to the other. Dashes are as long as they are in the world.
void DrawStyledLine(const BillboardCanvas& canvas, const DrawingState& state, LineStyles style,
                    const Vector3f& a, const Vector3f& b) {
    switch (style) {
    case LineStyles::Solid:
        canvas.world.AddLine(state, a, b);
        break;
    case LineStyles::MediumDashes:
        canvas.world.AddDashedLine(state, a, b, 0.25f, 0.25f);
        break;
    case LineStyles::LongDashes:
        canvas.world.AddDashedLine(state, a, b, 0.35f, 0.1f);
        break;
    case LineStyles::MixedDashes: { // A long one, and a short one between its gaps.
        constexpr float Long = 0.4f;
        constexpr float Short = 0.1f;
        constexpr float Gap = 0.15f;
        // The pattern repeats every 0.8 m: the long dash from 0 to 0.4, the short one from 0.55 to
        // 0.65. It is drawn as two dashed lines with the same period, the second one shifted by
        // 0.55.
        const Vector3f start = (b - a).GetNormalized() * (Long + Gap);
        canvas.world.AddDashedLine(state, a, b, Long, Gap + Short + Gap);
        // On a shorter line, the shifted start would lie beyond the end, and the short dashes
        // would run backwards.
        if ((b - a).GetLength() > Long + Gap)
            canvas.world.AddDashedLine(state, a + start, b, Short, Gap + Long + Gap);
        break;
    }
    default:
        canvas.world.AddDashedLine(state, a, b, 0.15f, 0.45f);
        break;
    }
}

/// A filled one, which ends at the point.
void DrawArrow(const BillboardCanvas& canvas, const Vector3f& from, const Vector3f& tip, float length) {
    const std::optional<Vector3f> point = canvas.Project(tip);
    // The length is measured in the world before projecting, so an arrow that points towards the
    // viewer looks shorter.
    const std::optional<Vector3f> foot = canvas.Project(tip + (from - tip).GetNormalized() * length);
    if (!point || !foot)
        return;
    // At right angles to the arrow and a quarter as long, to either side. From a foot at (0, 0) to
    // a point at (8, 0), the side is (0, -2), so the base is 4 wide.
    const Vector3f side{(point->y - foot->y) / 4, (foot->x - point->x) / 4, 0};
    canvas.screen.AddTriangleFan(canvas.GetScreenState(canvas.GetColor()),
                                 std::array{*point, *foot + side, *foot - side});
}

/// Along all segments. What counts from the first handle on has arrows that all point away from it.
void DrawDistance(const BillboardCanvas& canvas, const DrawingState& state, const Measure& measure) {
    const bool hasArrows = canvas.view.style == RenderStyle::Plot;
    const float arrow = Handle::GetMarkerSize(canvas.view.plotStyle);
    // Adding 1 to the index, and not taking 1 from the count, keeps an empty list from wrapping
    // around to a huge unsigned number.
    for (uint32_t i = 0; i + 1 < measure.handles.GetCount(); ++i) {
        const Vector3f a = GetPosition(canvas, *measure.handles.At(i));
        const Vector3f b = GetPosition(canvas, *measure.handles.At(i + 1));
        canvas.world.AddLine(state, a, b);
        if (!hasArrows)
            continue;
        DrawArrow(canvas, a, b, arrow);
        // The first arrow points away from the first handle; a measure that isn't cumulative has
        // one at both ends of each segment.
        if (!measure.cumulative.Get())
            DrawArrow(canvas, b, a, arrow);
    }
}

// Scales

/// Where a scale has its zero and its segments, in metres from the first handle.
struct Division {
    float length;  ///< of the whole bar
    float segment; ///< 0 when it isn't divided
    float zero;
};

Division GetDivision(const Measure& measure, float length) {
    constexpr float MostSegments = 1000;
    const float segment = measure.segmentLength.Get();
    // A bar of 20 m with segments of 0.1 m has 200 and is divided; one of 200 m would have 2000
    // and is drawn as a plain frame. The limit also keeps the indices in Draw small enough for an
    // int.
    const bool isDivided = segment > 0 && std::isfinite(segment) && length / segment <= MostSegments;
    float zero = 0;
    if (measure.alignment.Get() == Measure::Alignments::Centre)
        zero = length / 2;
    else if (measure.alignment.Get() == Measure::Alignments::Right)
        zero = length;
    return {length, isDivided ? segment : 0, zero};
}

/// A bar on the screen, along a line in the world.
class ScaleBar {
public:
    ScaleBar(const BillboardCanvas& canvas, const Vector3f& start, const Vector3f& end,
             const Division& division)
        : canvas_(canvas), start_(start), direction_((end - start).GetNormalized()), division_(division) {
        const std::optional<Vector3f> a = canvas.Project(start);
        const std::optional<Vector3f> b = canvas.Project(end);
        // The scale at the middle of the bar is used for its whole width and for its texts, so
        // they don't shrink towards the far end.
        const std::optional<float> pixelsPerMetre = canvas.GetPixelsPerMetre((start + end) * 0.5f);
        if (!a || !b || !pixelsPerMetre)
            return;
        const Vector3f along = Vector3f{b->x - a->x, b->y - a->y, 0}.GetNormalized();
        const Model::Plots::PlotStyle* const style = canvas.view.plotStyle;
        textHeight_ = (style ? style->symbolTextSize.Get() : Model::Plots::PlotStyle::DefaultTextSize) *
                      *pixelsPerMetre;
        side_ = Vector3f{-along.y, along.x, 0} * (Handle::GetMarkerSize(style) / 2 * *pixelsPerMetre);
        constexpr float QuarterTurn = std::numbers::pi_v<float> / 2;
        const float angle = std::atan2(along.y, along.x);
        const long turns = std::lround(angle / QuarterTurn);
        // What is left after the nearest quarter turn is at most 45 degrees either way, so no text
        // stands on its head. A bar at 100 degrees has texts at 10 degrees that run across it; one
        // at 170 degrees has them at -10 degrees, along it.
        textAngle_ = angle - static_cast<float>(turns) * QuarterTurn;
        isAcross_ = turns % 2 != 0;
        pixelsPerSegment_ = division.segment * *pixelsPerMetre;
        // Set last, so that a bar which can't be projected returns early above and Draw does
        // nothing.
        isVisible_ = true;
    }

    void Draw() const {
        if (!isVisible_)
            return;
        DrawPart(0, division_.length, false);
        if (division_.segment == 0)
            return;
        constexpr float Tolerance = 1e-3f; // of a segment: 3 * 0.1 lies within 0.3
        // Indices count segments from the zero, and are negative before it. A centred bar of 1 m
        // with segments of 0.3 m has its zero at 0.5, so they go from -1 to 1.
        const int first = static_cast<int>(std::ceil(-division_.zero / division_.segment - Tolerance));
        const int last =
            static_cast<int>(std::floor((division_.length - division_.zero) / division_.segment + Tolerance));
        // The index farthest from zero stands for the longest text, on whichever side it is.
        const int step = GetValueStep(std::max(-first, last));
        for (int i = first; i <= last; ++i)
            if (i % step == 0)
                DrawValue(i);
        // Every other segment is filled, beginning one before the first mark to include a cut one.
        // In a centred bar of 1 m with segments of 0.3 m, index -2 fills 0 to 0.2 and index 0
        // fills 0.5 to 0.8.
        for (int i = first - 1; i <= last; ++i)
            if (i % 2 == 0)
                DrawPart(GetPlace(i), GetPlace(i + 1), true);
    }

private:
    /// In metres from the start. The last segments may be cut.
    float GetPlace(int index) const {
        return std::clamp(division_.zero + static_cast<float>(index) * division_.segment, 0.0f,
                          division_.length);
    }

    std::optional<Vector3f> Project(float place) const {
        return canvas_.Project(start_ + direction_ * place);
    }

    void DrawPart(float from, float to, bool isFilled) const {
        const std::optional<Vector3f> a = Project(from);
        const std::optional<Vector3f> b = Project(to);
        // Clamping can leave a segment beyond the ends with no length, and it is dropped here.
        if (!a || !b || from >= to)
            return;
        const DrawingState state = canvas_.GetScreenState(canvas_.GetColor());
        // The fifth corner repeats the first to close the frame; a filled part needs only four.
        const Vector3f corners[] = {*a - side_, *b - side_, *b + side_, *a + side_, *a - side_};
        if (isFilled)
            canvas_.screen.AddTriangleFan(state, std::span(corners).first(4));
        else
            canvas_.screen.AddLineStrip(state, corners);
    }

    String GetValue(int index) const {
        // Both sides of the zero count upwards, without a sign.
        return Core::Types::Expression::FormatValue(static_cast<float>(std::abs(index)) * division_.segment,
                                                    Core::Types::Expression::Kind::Length, false, false);
    }
    float MeasureValue(int index) const {
        Support::PrimitiveFont* const font = canvas_.resources.regularFont.Get();
        return font ? font->MeasureText(GetValue(index), GetTextScale(*font)) : 0;
    }
    float GetTextScale(const Support::PrimitiveFont& font) const {
        return textHeight_ / static_cast<float>(font.GetPixelSize());
    }

    /// Every so many segments have a value, so that none cuts the next one.
    int GetValueStep(int longest) const {
        // Texts across the bar need only their height along it; the others need their width and
        // half a height as a gap.
        const float length = isAcross_ ? textHeight_ : MeasureValue(longest) + textHeight_ / 2;
        const float step = std::ceil(length / pixelsPerSegment_);
        // Texts of 70 pixels on segments of 30 give a step of 3, so 0, 3 and 6 have values. The
        // limit comes before the cast, as a huge or infinite step doesn't fit into an int.
        return step > 1 ? static_cast<int>(std::min(step, 1e6f)) : 1;
    }

    /// Beside the bar, as level as a multiple of a quarter turn away from the bar can be.
    void DrawValue(int index) const {
        const std::optional<Vector3f> point = Project(GetPlace(index));
        if (!point || !canvas_.resources.regularFont)
            return;
        Support::PrimitiveFont& font = *canvas_.resources.regularFont;
        const float depth = isAcross_ ? MeasureValue(index) : textHeight_;
        // Half the bar, a gap, and half of what the text takes up away from the bar. With a side
        // of 5 and a level text 12 high, that is 5 + 3 + 6 = 14 pixels.
        const float reach = side_.GetLength() + 0.25f * textHeight_ + depth / 2;
        // The side vector turns round when the handles change places. Choosing by its sign puts
        // the values on the same side of the bar either way.
        const bool isDown = isAcross_ ? side_.x > 0 : side_.y > 0;
        const Vector3f middle = *point + side_.GetNormalized() * (isDown ? reach : -reach);

        DrawingState state = canvas_.GetScreenState(canvas_.GetColor());
        // The text is laid out around the origin, turned there and only then moved. If the
        // translation came first, the turn would swing it away from its place.
        state.transform.m[0] = state.transform.m[5] = std::cos(textAngle_);
        state.transform.m[1] = std::sin(textAngle_);
        state.transform.m[4] = -state.transform.m[1];
        state.transform.Multiply(Matrix4f::CreateTranslation(middle));
        state.colorMode = Support::ColorMode::Text;
        font.DrawCenteredText(canvas_.screen, state, GetValue(index), {0, -textHeight_ / 2},
                              GetTextScale(font));
    }

    const BillboardCanvas& canvas_;
    const Vector3f start_;
    const Vector3f direction_;
    const Division division_;
    Vector3f side_; ///< from the middle line to the edge, in pixels
    float pixelsPerSegment_ = 0;
    float textHeight_ = 0; ///< in pixels
    float textAngle_ = 0;
    bool isAcross_ = false; ///< Texts run across the bar, not along it.
    bool isVisible_ = false;
};

// Texts and handles

/// Plots have labels of their own, which can be moved.
void DrawTexts(const BillboardCanvas& canvas, const Measure& measure) {
    constexpr Vector2f above{0, -9};
    const auto draw = [&](uint32_t label, const Vector3f& place) {
        // There may be fewer labels than segments; a missing one counts as an empty text and isn't
        // drawn.
        const String text =
            label < measure.labels.GetCount() ? measure.labels.At(label)->GetText() : String();
        if (!text.IsNullOrEmpty())
            canvas.DrawText(text, place, above, canvas.GetColor());
    };
    // An angle has its one label at the vertex, and a distance has one in the middle of each
    // segment. The other types get no text here.
    if (measure.measureType == MeasureType::Angle)
        draw(0, canvas.GetFrame(measure).GetTranslation());
    else if (measure.measureType == MeasureType::Distance)
        for (uint32_t i = 0; i + 1 < measure.handles.GetCount(); ++i)
            draw(i, (GetPosition(canvas, *measure.handles.At(i)) +
                     GetPosition(canvas, *measure.handles.At(i + 1))) *
                        0.5f);
}

bool ShowsHandles(const BillboardCanvas& canvas, const Measure& measure) {
    const auto isSelected = [](const MeasureHandle& handle) { return handle.selected.Get(); };
    // Handles are drawn for picking even when they are otherwise hidden, so that they can be hit.
    // A single selected handle brings up all of them.
    return canvas.IsPicking() || canvas.IsSelected() ||
           (canvas.view.selection && measure.handles.FindIf(isSelected));
}

} // namespace

void DrawMeasure(BillboardCanvas& canvas, Measure& measure) {
    if (canvas.IsLit())
        return;
    const DrawingState state = canvas.GetWorldState(canvas.GetColor());
    // There is no check of the index: angles, lines and scales need at least two handles.
    const auto getPosition = [&](uint32_t index) { return GetPosition(canvas, *measure.handles.At(index)); };
    switch (measure.measureType) {
    case MeasureType::Distance:
        DrawDistance(canvas, state, measure);
        break;
    case MeasureType::Angle: {
        // The vertex is the place of the measure itself and not a handle; the handles are the ends
        // of the two legs.
        const Vector3f vertex = canvas.GetFrame(measure).GetTranslation();
        canvas.world.AddLine(state, vertex, getPosition(0));
        canvas.world.AddLine(state, vertex, getPosition(1));
        break;
    }
    case MeasureType::Line:
        DrawStyledLine(canvas, state, measure.lineStyle.Get(), getPosition(0), getPosition(1));
        break;
    case MeasureType::Scale: {
        // Measured between the handles in the world, so the values on the bar don't depend on the
        // view.
        const float length = (getPosition(1) - getPosition(0)).GetLength();
        ScaleBar(canvas, getPosition(0), getPosition(1), GetDivision(measure, length)).Draw();
        break;
    }
    case MeasureType::Cable:
        for (uint32_t i = 0; i + 1 < measure.handles.GetCount(); ++i)
            DrawStyledLine(canvas, state, measure.lineStyle.Get(), getPosition(i), getPosition(i + 1));
        break;
    }
    const bool hasLabels =
        canvas.view.style == RenderStyle::Plot && canvas.view.GetPlotView() != PlotView::None;
    if (!hasLabels)
        DrawTexts(canvas, measure);
    if (!ShowsHandles(canvas, measure))
        return;
    // Handles come after the lines and texts, which belong to the measure as a whole. Each is
    // begun by itself, and skipped if the canvas declines it.
    for (MeasureHandle* const handle : measure.handles)
        if (canvas.Begin(*handle))
            canvas.DrawHandle(GetPosition(canvas, *handle));
}

} // namespace UI::Gx
