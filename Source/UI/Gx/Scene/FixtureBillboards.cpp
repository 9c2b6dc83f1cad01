/*
 * Draws diagrams for motion and effect fixtures: a square at the origin, then lines and names that
 * depend on the kind of fixture. Both entry points ask HasDiagram first and take colour and frame
 * from the canvas. They differ in their space: DrawMotionFixture puts the frame into the drawing
 * state, so its helpers give points relative to the fixture, while DrawEffectFixture leaves the
 * state as it is and computes points in the world. A helper moved from one to the other would have
 * to change its points.
 */
#include "UI/Gx/Scene/FixtureBillboards.h"

#include "Core/Types/Composite/Angles.h"
#include "Model/Base/Fixtures/EffectFixture.h"
#include "Model/Base/Fixtures/MotionFixture.h"
#include "Model/Plots/PlotStyle.h"
#include "UI/Gx/Scene/BillboardCanvas.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace UI::Gx {

using Core::Types::Color;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::StoredDegree;
using Core::Types::Composite::Vector3f;
using Model::Base::EffectFixture;
using Model::Base::Fixture;
using Model::Base::MotionFixture;
using Support::DrawingState;

namespace {

// In a plot only the plot view and the symbol decide, and neither light nor selection matters.
// Elsewhere a lit view hides the diagram unless the fixture is selected or the caller wants it.
bool HasDiagram(const BillboardCanvas& canvas, const Fixture& fixture, bool isWantedInLight) {
    if (canvas.view.style == RenderStyle::Plot)
        return canvas.view.GetPlotView() == Model::Base::PlotView::None || !fixture.plotSymbol.Get();
    return !canvas.IsLit() || canvas.IsSelected() || isWantedInLight;
}

/// Of this size in metres, but always seen.
void DrawOrigin(const BillboardCanvas& canvas, Color color, const Vector3f& origin, float size) {
    // At 20 pixels per metre a size of 0.1 would give 2 pixels, and is raised to 3; at 100 it
    // gives 10.
    constexpr float LeastPixels = 3;
    const std::optional<Vector3f> middle = canvas.Project(origin);
    const std::optional<float> pixelsPerMetre = canvas.GetPixelsPerMetre(origin);
    if (middle && pixelsPerMetre)
        canvas.screen.AddCenteredSquare(canvas.GetScreenState(color, *middle), {},
                                        std::max(size * *pixelsPerMetre, LeastPixels));
}

} // namespace

// Motion

namespace {

/// Through the origin, with its name at the positive end. Nothing when one would see only the name.
void DrawAxis(const BillboardCanvas& canvas, const DrawingState& state, int axis) {
    // The sine of the angle between axis and sight, if both have length 1: about 3 degrees. In
    // perspective the sight differs from place to place, so the axis is always drawn.
    constexpr float LeastAngle = 0.05f;
    const Core::Types::String names[] = {U"X", U"Y", U"Z"};
    constexpr Vector3f ends[] = {{0.5f, 0, 0}, {0, 0.5f, 0}, {0, 0, 0.5f}};
    const Vector3f direction = state.transform.GetAxis(axis).GetNormalized();
    if (canvas.view.direction != Model::Base::ViewDirection::Perspective &&
        direction.Cross(canvas.view.forward).GetLength() < LeastAngle)
        return;
    canvas.world.AddLine(state, ends[axis] * -1, ends[axis]);
    // Text takes a place in the world, so the transform that lines get from the state is applied
    // here by hand. The factor puts the name just beyond the end.
    canvas.DrawText(names[axis], state.transform.TransformPoint(ends[axis] * 1.15f), {}, state.color);
}

/// The way of a point in front of the fixture, with the borders that it can't cross.
void DrawTurn(const BillboardCanvas& canvas, const DrawingState& state, const MotionFixture& fixture) {
    constexpr float FullTurn = 360;
    const float range = std::clamp(fixture.rotationRange.Get(), -FullTurn, FullTurn);
    // 36 pieces: 10 degrees each for a full turn, 2.5 for a quarter.
    std::array<Vector3f, 37> points;
    for (size_t i = 0; i < points.size(); ++i) {
        const float part = static_cast<float>(i) / static_cast<float>(points.size() - 1);
        const float angle = (fixture.rotationOrigin.Get() + part * range) * StoredDegree;
        points[i] = Matrix4f::CreateRotation({0, 1, 0}, angle).TransformPoint({0, 0, 0.5f});
    }
    canvas.world.AddLineStrip(state, points);
    // A full turn has no borders. The comparison is exact, since clamping returns the limit
    // itself.
    if (std::abs(range) < FullTurn)
        for (const Vector3f& end : {points.front(), points.back()})
            canvas.world.AddLine(state, {}, end);
}

} // namespace

void DrawMotionFixture(BillboardCanvas& canvas, MotionFixture& fixture) {
    if (!HasDiagram(canvas, fixture, canvas.view.fixtureInformation))
        return;
    const Color color = canvas.GetDiagramColor();
    DrawingState state = canvas.GetWorldState(color);
    state.transform = canvas.GetFrame(fixture);
    const Model::Plots::PlotStyle* const style = canvas.view.plotStyle;
    DrawOrigin(canvas, color, state.transform.GetTranslation(), style ? style->trussTextSize.Get() : 0.1f);

    const float ranges[] = {fixture.xRange.Get(), fixture.yRange.Get(), fixture.zRange.Get()};
    switch (fixture.motionType) {
    case MotionFixture::MotionType::Travel:
        // A range of 0 means that the fixture can't move along this axis. The sign doesn't matter.
        for (int axis = 0; axis < 3; ++axis)
            if (ranges[axis] != 0)
                DrawAxis(canvas, state, axis);
        break;
    case MotionFixture::MotionType::Rotation:
        DrawTurn(canvas, state, fixture);
        break;
    case MotionFixture::MotionType::Construct:
        for (int axis = 0; axis < 3; ++axis)
            DrawAxis(canvas, state, axis);
        canvas.DrawText(fixture.construct.Get().displayName, state.transform.TransformPoint({0, -0.5f, 0}),
                        {0, 10}, color);
        break;
    }
}

// Effects

namespace {

/// From the nozzle to where it comes down, when that is ahead.
void DrawWaterJet(const BillboardCanvas& canvas, const DrawingState& state, const EffectFixture& fixture,
                  const Matrix4f& frame) {
    constexpr float Gravity = 9.80665f;
    // A negative height would make the root below NaN.
    const float height = std::max(fixture.verticalHeight.Get(), 0.0f);
    // The speed that reaches this height when thrown straight up, v = sqrt(2gh): about 9.9 m/s for
    // 5 metres. A tilted jet stays lower.
    const Vector3f velocity = frame.GetAxis(1) * std::sqrt(2 * Gravity * height);
    // A jet that starts level or downwards is left out, and so is one without height. Written this
    // way, the test also catches NaN.
    if (!(velocity.y > 0))
        return;
    const float rise = velocity.y / Gravity; // in seconds
    const float drop = std::max(fixture.floorOffset.Get(), 0.0f);
    // The later root of v * t - g / 2 * t * t = -drop, where v is the upward speed. Straight up to
    // 5 metres with a drop of 2, the rise takes 1.01 seconds and the whole flight 2.20.
    const float time = rise + std::sqrt(rise * rise + 2 * drop / Gravity);
    std::array<Vector3f, 20> points;
    // The first point is at the nozzle, the last at the moment of landing.
    for (size_t i = 0; i < points.size(); ++i) {
        const float t = time * static_cast<float>(i) / static_cast<float>(points.size() - 1);
        points[i] = frame.GetTranslation() + velocity * t - Vector3f{0, Gravity / 2 * t * t, 0};
    }
    canvas.world.AddLineStrip(state, points);
}

} // namespace

void DrawEffectFixture(BillboardCanvas& canvas, EffectFixture& fixture) {
    // In a lit view, only a selection brings it up.
    if (!HasDiagram(canvas, fixture, false))
        return;
    const Color color = canvas.GetDiagramColor();
    const Matrix4f frame = canvas.GetFrame(fixture);
    const Vector3f origin = frame.GetTranslation();
    const Model::Plots::PlotStyle* const style = canvas.view.plotStyle;
    DrawOrigin(canvas, color, origin,
               style ? style->regularTextSize.Get() : Model::Plots::PlotStyle::DefaultTextSize);
    const DrawingState state = canvas.GetWorldState(color);
    canvas.world.AddLine(state, origin, origin + frame.GetAxis(0) * 0.5f);
    // Other effects get a straight line along the same axis. There a negative height is kept, and
    // points the other way.
    if (fixture.effectKind == EffectFixture::EffectKind::Water)
        DrawWaterJet(canvas, state, fixture, frame);
    else
        canvas.world.AddLine(state, origin, origin + frame.GetAxis(1) * fixture.verticalHeight.Get());
}

} // namespace UI::Gx
