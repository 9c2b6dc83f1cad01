/*
 * Folds one mechanical state into another and works out the colour that blinder and flags let
 * through. Merge has a rule for each kind of quantity: parts that block light combine as layers,
 * angles and offsets add up, scales multiply, and iris, focus and blade depth take the stronger or
 * smaller value. Blades can be turned into the depths of their two ends and back.
 */
#include "Model/RealTime/MechanicalState.h"

#include "Core/Types/Composite/Angles.h"

#include <algorithm>
#include <cmath>

namespace Model::RealTime {

using Core::Types::Composite::Degree;
using Core::Types::Composite::Vector3f;

namespace {

/// What both keep from the light, where each part is from 0 to 1.
float Join(float a, float b) {
    // Multiplies what each lets through: 0.5 and 0.5 keep back 0.75, and the result stays within 0
    // to 1.
    return 1 - (1 - a) * (1 - b);
}

} // namespace

MechanicalState::Blade MechanicalState::Blade::FromEnds(const Ends& ends) {
    // Ends at 1 and 0 give an insertion of 0.5 and about 26.6 degrees. GetEnds reverses this: the
    // tangent is 0.5 again, so it returns 1 and 0.
    return {(ends.a + ends.b) / 2, std::atan((ends.a - ends.b) / 2) / Degree};
}

MechanicalState::Blade::Ends MechanicalState::Blade::GetEnds() const {
    const float slope = std::tan(angle * Degree);
    return {insertion + slope, insertion - slope};
}

void MechanicalState::Merge(const MechanicalState& accessory) {
    for (size_t i = 0; i < std::min(cells.size(), accessory.cells.size()); ++i) {
        Cell& cell = cells[i];
        const Cell& other = accessory.cells[i];
        cell.closedFraction = Join(cell.closedFraction, other.closedFraction);
        // The larger code wins, so a frequency above 0 beats Closing (-1), which beats Open (-2).
        cell.shutterCode = std::max(cell.shutterCode, other.shutterCode);
        cell.zoom = std::max(cell.zoom, other.zoom);
    }
    blinder = Join(blinder, accessory.blinder);
    for (size_t i = 0; i < frost.size(); ++i)
        frost[i] = std::min(frost[i] + accessory.frost[i], 1.0f);
    focus = std::min(focus, accessory.focus);
    iris = std::max(iris, accessory.iris);
    filamentAngle += accessory.filamentAngle;
    for (size_t i = 0; i < blades.size(); ++i) {
        blades[i].insertion = std::max(blades[i].insertion, accessory.blades[i].insertion);
        blades[i].angle += accessory.blades[i].angle;
    }
    framingRotation += accessory.framingRotation;
    mediaScale = {mediaScale.x * accessory.mediaScale.x, mediaScale.y * accessory.mediaScale.y};
    mediaKeystone = mediaKeystone + accessory.mediaKeystone;
    mediaOffset = mediaOffset + accessory.mediaOffset;
    mediaShift = mediaShift + accessory.mediaShift;
    for (size_t i = 0; i < colorFlags.size(); ++i)
        colorFlags[i] = Join(colorFlags[i], accessory.colorFlags[i]);
    for (size_t i = 0; i < std::min(heads.size(), accessory.heads.size()); ++i) {
        Head& head = heads[i];
        const Head& other = accessory.heads[i];
        // An accessory's 0 means that it has no say, so it can't bring a head back to the centre.
        head.pan = other.pan != 0 ? other.pan : head.pan;
        head.tilt = other.tilt != 0 ? other.tilt : head.tilt;
        head.pitch = other.pitch != 0 ? other.pitch : head.pitch;
        head.isSpinning |= other.isSpinning;
    }
}

Vector3f MechanicalState::GetFilteredColor(const std::array<Vector3f, 5>& flags) const {
    if (iris == 1)
        return {};
    Vector3f color = Vector3f{1, 1, 1} * (1 - blinder);
    for (size_t i = 0; i < flags.size(); ++i) {
        const float inserted = colorFlags[i];
        const auto pass = [inserted](float component, float transmission) {
            // Blends between no filter and the full flag: half inserted with a transmission of
            // 0.2, it passes 0.1 + 0.5 = 0.6.
            return component * (transmission * inserted + 1 - inserted);
        };
        color = {pass(color.x, flags[i].x), pass(color.y, flags[i].y), pass(color.z, flags[i].z)};
    }
    return color;
}

} // namespace Model::RealTime
