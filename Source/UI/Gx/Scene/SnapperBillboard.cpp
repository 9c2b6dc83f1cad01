/*
 * Draws the marks of a snapper as lines in the world buffer of a canvas, in its diagram colour.
 * DrawSnapper first decides whether the snapper shows, then picks a shape by its type: a marker, a
 * marker with a ring, or a line with markers at its two handles. Places come from the frames that
 * the canvas gives.
 */
#include "UI/Gx/Scene/SnapperBillboard.h"

#include "Model/Base/Scenery/Snapper.h"
#include "UI/Gx/Scene/BillboardCanvas.h"

namespace UI::Gx {

using Core::Types::Color;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Model::Base::Snapper;
using Support::DrawingState;

namespace {

/// A short line along the x axis of the place, and one upwards, which ends in an arrow if it has a direction.
void DrawMarker(const BillboardCanvas& canvas, const DrawingState& state, const Matrix4f& place,
                bool hasArrow) {
    constexpr float Length = 0.2f; // in metres
    constexpr float HalfWidth = 5; // in pixels
    const Vector3f origin = place.GetTranslation();
    const std::optional<float> pixelsPerMetre = canvas.GetPixelsPerMetre(origin);
    if (!pixelsPerMetre)
        return;
    // The width stays the same on the screen: at 50 pixels per metre, 5 / 50 makes 0.1 m to either
    // side, 10 pixels in all.
    const Vector3f side = place.GetAxis(0).GetNormalized() * (HalfWidth / *pixelsPerMetre);
    const Vector3f tip = origin + place.GetAxis(1) * Length;
    canvas.world.AddLine(state, origin - side, origin + side);
    canvas.world.AddLine(state, origin, tip);
    if (!hasArrow)
        return;
    // The barbs reach back by 30% of the line, 0.06 m of 0.2 m, and as far aside as the lower
    // line.
    const Vector3f back = (origin - tip) * 0.3f;
    canvas.world.AddLine(state, tip, tip + back + side);
    canvas.world.AddLine(state, tip, tip + back - side);
}

// The state comes by value because its transform is replaced: ring points are relative to the
// place, while DrawMarker adds points of the world.
void DrawRing(const BillboardCanvas& canvas, DrawingState state, const Snapper& snapper,
              const Matrix4f& place) {
    constexpr float Dash = 0.1f;
    const std::vector<Vector3f> points = snapper.GetRingPoints();
    if (points.empty())
        return;
    state.transform = place;
    canvas.world.AddLineStrip(state, points);
    // A full circle has no ends. An arc gets dashed lines from the origin of the place to both of
    // its ends.
    const bool isOpen = snapper.angle.Get() < 360;
    if (isOpen)
        for (const Vector3f& end : {points.front(), points.back()})
            canvas.world.AddDashedLine(state, {}, end, Dash, Dash);
}

} // namespace

void DrawSnapper(BillboardCanvas& canvas, Snapper& snapper) {
    if ((canvas.IsLit() && !canvas.IsSelected()) || canvas.IsHiddenInGroup(snapper))
        return;
    // Asked anew for each shape, so a marker drawn after Begin gets the state that the canvas
    // gives then.
    const auto getState = [&canvas] { return canvas.GetWorldState(canvas.GetDiagramColor()); };
    const Matrix4f place = canvas.GetFrame(snapper);
    switch (snapper.snapperType) {
    case Snapper::SnapperType::Point:
    case Snapper::SnapperType::Direction:
        DrawMarker(canvas, getState(), place, snapper.snapperType == Snapper::SnapperType::Direction);
        break;
    case Snapper::SnapperType::Ring:
        DrawMarker(canvas, getState(), place, false);
        DrawRing(canvas, getState(), snapper, place);
        break;
    case Snapper::SnapperType::Line: {
        // Both handles must be set, since their frames are read at once.
        Model::Base::SnapperHandle* const handles[] = {snapper.firstHandle.Get(), snapper.secondHandle.Get()};
        canvas.world.AddLine(getState(), canvas.GetFrame(*handles[0]).GetTranslation(),
                             canvas.GetFrame(*handles[1]).GetTranslation());
        for (Model::Base::SnapperHandle* const handle : handles)
            if (canvas.Begin(*handle))
                DrawMarker(canvas, getState(), canvas.GetFrame(*handle), false);
        break;
    }
    }
}

} // namespace UI::Gx
