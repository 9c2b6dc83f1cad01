/*
 * Computes the four corners of a video, either flat on the face of a lamp or thrown by a
 * projector. Both ways fill a Corners with rows counted downwards and end in MakeStrip, which
 * turns y upwards and adds the weights that keep the picture straight in a skewed quadrilateral.
 * Only the projected picture takes keystone and aspect into account; only the one on the panel
 * takes the offset.
 */
#include "UI/Gx/Lighting/ApertureVideo.h"

#include "Model/Base/Optics/LightBeamRealTimeParameters.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace UI::Gx {

using Core::Types::Composite::Vector2f;
using Model::Base::LightBeamRealTimeParameters;

namespace {

/// Rows count from the top of the picture, as texture coordinates do.
struct Corners {
    Vector2f left[2]; ///< in the first row and in the last one
    Vector2f right[2];
};

/// How long the edges on both sides remain when the picture leans by this.
std::pair<float, float> GetEdges(float keystone) {
    // A keystone of 0.3 gives {1, 0.7}, one of -0.3 gives {0.7, 1}: one edge shrinks, the other
    // stays.
    return {keystone < 0 ? 1 + keystone : 1, keystone > 0 ? 1 - keystone : 1};
}

/// Both ends move along their line, towards the axis or away from it.
void Stretch(float Vector2f::*axis, float Vector2f::*other, Vector2f& start, Vector2f& end, float scale) {
    const float length = end.*axis - start.*axis;
    if (!(length > 0))
        return;
    // From (-1, -0.5) to (1, -0.3) the slope is 0.1 and the middle -0.4. A scale of 0.5 along x
    // then gives (-0.5, -0.45) and (0.5, -0.35), still on the same line.
    const float slope = (end.*other - start.*other) / length;
    const float middle = start.*other - slope * (start.*axis);
    for (Vector2f* const point : {&start, &end}) {
        point->*axis *= scale;
        point->*other = middle + slope * (point->*axis);
    }
}

/// The weights of opposite corners, from where the diagonals meet.
std::array<float, 4> GetWeights(const Corners& corners) {
    const Vector2f& a = corners.left[0];
    const Vector2f& b = corners.left[1];
    const Vector2f ac{corners.right[1].x - a.x, corners.right[1].y - a.y};
    const Vector2f bd{corners.right[0].x - b.x, corners.right[0].y - b.y};
    const float area = ac.x * bd.y - ac.y * bd.x;
    if (std::abs(area) < 1e-6f)
        return {1, 1, 1, 1};
    // How far along the diagonal from a the other diagonal crosses it, as a share of its length.
    const float part = ((b.x - a.x) * bd.y - (b.y - a.y) * bd.x) / area;
    const Vector2f middle{a.x + part * ac.x, a.y + part * ac.y};
    const auto getDistance = [&middle](const Vector2f& corner) {
        return std::max(std::hypot(corner.x - middle.x, corner.y - middle.y), 0.0001f);
    };
    const float toA = getDistance(a);
    const float toB = getDistance(b);
    const float toC = getDistance(corners.right[1]);
    const float toD = getDistance(corners.right[0]);
    // In the order of the strip: a, b, d, c. If the diagonals halve each other, each weight is 2;
    // if a is half as far from the crossing as c, a gets 1.5 and c gets 3.
    return {(toA + toC) / toC, (toB + toD) / toD, (toB + toD) / toB, (toA + toC) / toA};
}

ApertureVideoCorners MakeStrip(const Corners& corners) {
    const auto [a, b, d, c] = GetWeights(corners);
    const auto makeCorner = [](const Vector2f& place, float s, float t, float weight) {
        return ApertureVideoCorner{{place.x, -place.y}, {s * weight, t * weight, 0, weight}};
    };
    return {makeCorner(corners.left[0], 0, 0, a), makeCorner(corners.left[1], 0, 1, b),
            makeCorner(corners.right[0], 1, 0, d), makeCorner(corners.right[1], 1, 1, c)};
}

} // namespace

ApertureVideoCorners PlaceVideoOnPanel(const LightBeamRealTimeParameters& parameters) {
    const auto& [x, y] = parameters.pictureOffset;
    const auto& [width, height] = parameters.pictureScale;
    // An offset of 0.25 and a width of 0.5 put the left edge at 0.5 and the right one at -0.5,
    // which mirrors the picture.
    const float left = 1 - 2 * x;
    const float right = left - 2 * width;
    const float top = 2 * y - 1;
    const float bottom = top + 2 * height;
    return MakeStrip({{{left, top}, {left, bottom}}, {{right, top}, {right, bottom}}});
}

ApertureVideoCorners PlaceVideoInBeam(const LightBeamRealTimeParameters& parameters, float aspect) {
    // The picture fills the beam in its longer direction.
    const Vector2f size{std::min(aspect, 1.0f), aspect > 1 ? 1 / aspect : 1};
    const auto [topEdge, bottomEdge] = GetEdges(parameters.keystone.x);
    const auto [rightEdge, leftEdge] = GetEdges(parameters.keystone.y);
    // The keystone holds for the full beam, so a flatter picture gets less of it: with a topEdge
    // of 0.6 and a size of 1 by 0.5, the half width of the top row is 0.8.
    const float top = size.x * (1 - (1 - topEdge) * size.y);
    const float bottom = size.x * (1 - (1 - bottomEdge) * size.y);
    Corners corners{
        {{-top, -size.y * (1 - (1 - leftEdge) * top)}, {-bottom, size.y * (1 - (1 - leftEdge) * bottom)}},
        {{top, -size.y * (1 - (1 - rightEdge) * top)}, {bottom, size.y * (1 - (1 - rightEdge) * bottom)}}};

    const auto& [width, height] = parameters.pictureScale;
    // Rows go first, as the sides are then stretched between the corners that the rows have moved.
    for (int row = 0; row < 2; ++row)
        Stretch(&Vector2f::x, &Vector2f::y, corners.left[row], corners.right[row], width);
    Stretch(&Vector2f::y, &Vector2f::x, corners.left[0], corners.left[1], height);
    Stretch(&Vector2f::y, &Vector2f::x, corners.right[0], corners.right[1], height);
    return MakeStrip(corners);
}

} // namespace UI::Gx
