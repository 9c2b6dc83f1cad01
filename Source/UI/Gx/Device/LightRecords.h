#pragma once

#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/Composite/Plane.h"
#include "Core/Types/Composite/Vector2f.h"
#include "Core/Types/Composite/Vector3f.h"

#include <array>
#include <cstddef>
#include <cstdint>

/// Lights as the shaders read them: LightRecords.glsl has the same fields in the same order. A vector of
/// three shares its 16 bytes with the number after it.
namespace UI::Gx {

/// Lengths are metres in the world, angles radians.
struct BeamRecord {
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using Plane = Core::Types::Composite::Plane;
    using Vector2f = Core::Types::Composite::Vector2f;
    using Vector3f = Core::Types::Composite::Vector3f;

    Vector3f light{};           ///< Candela where profile and picture are white: lux at 1 m from the apex.
    uint32_t slot = 0;          ///< In the other texture arrays. The light list sets it.
    Vector3f apex{};            ///< Where all rays meet, behind the lens.
    float range = 0;            ///< From the lens on.
    Vector3f lensCentre{};      //
    float extent = 0;           ///< The edge of the square in which the cells are placed, from 0 to 1.
    Vector3f direction{};       ///< From the lens to the target, of unit length.
    float farDistance = 0;      ///< From the apex to the end of the range.
    Vector3f side{};            ///< Where the x of the cells grows, of unit length.
    uint32_t cellCount = 0;     ///< The light list sets it,
    Vector3f up{};              ///< Where the y of the cells grows, of unit length.
    uint32_t firstCell = 0;     ///< and where they begin in the tables of cells.
    Vector2f openingSize{};     ///< Of the whole face.
    Vector2f framingTurn{};     ///< From its picture to barn doors, in widths of their soft edge.

    // Of the angle that counts, from edge to edge

    float halfAngle = 0;
    float halfAngleCosine = 1;
    float angleFactor = 1; ///< By how much the fixture has widened it.

    uint32_t pictureLevels = 0;              ///< log2 of the edge of its picture.
    std::array<float, 4> blades{1, 1, 1, 1}; ///< How far barn doors are open, from the middle on.

    // 0 or 1

    uint32_t hasPicture = 0; ///< Else it shines from cells.
    uint32_t hasProfile = 0; ///< Lasers have none.
    uint32_t isCone = 0;     ///< Else it lights a square.
    uint32_t isUneven = 0;   ///< Its cells stand in a bar, or its picture has several profiles.
    float openLevel = 1;     ///< The mean of its picture when nothing stands in the gate.
    uint32_t isPanel = 0;    ///< Its picture stands on its face.
    uint32_t picture = 0;    ///< Its layer in the group's array of pictures.
    uint32_t unused = 0;
    Matrix4f toPicture{};    ///< From the world to its picture and its profile, before the division by w.
    Matrix4f toShadowMap{};  //
    std::array<Plane, 6> planes{}; ///< Of all that it lights; their positive sides point inwards.
};
static_assert(offsetof(BeamRecord, openingSize) == 96 && offsetof(BeamRecord, blades) == 128 &&
              offsetof(BeamRecord, hasPicture) == 144 && offsetof(BeamRecord, toPicture) == 176 &&
              offsetof(BeamRecord, planes) == 304 && sizeof(BeamRecord) == 400);

/// A light that shines to all sides. Lengths are metres in the world, angles radians.
struct OmniRecord {
    using Vector3f = Core::Types::Composite::Vector3f;

    Vector3f light{};       ///< Lux at its own surface: flux by 4 pi r2.
    uint32_t slot = 0;      ///< In the texture arrays of the group. The light list sets it.
    Vector3f position{};    //
    float range = 0;        ///< It fades out from half of that on.
    Vector3f axis{};        ///< Along a tube.
    float radius = 0;       ///< Of the light itself.
    Vector3f front{};       ///< The middle of the arc into which a tube shines.
    float arc = 0;          ///< From edge to edge; 0 for other lights.
    float tubeLength = 0;   ///< Of a tube.
    uint32_t cellCount = 0; ///< Along a tube. The light list sets it,
    uint32_t firstCell = 0; ///< and where they begin in the tables of cells.
    uint32_t unused = 0;
};
static_assert(offsetof(OmniRecord, tubeLength) == 64 && sizeof(OmniRecord) == 80);

/// An opening of a lamp. The lamp's face reaches from 0 to 1 both ways.
struct LightCell {
    Core::Types::Composite::Vector2f centre;
    Core::Types::Composite::Vector2f size;
};
static_assert(sizeof(LightCell) == 16);

/// Of an opening that is a part of a ring.
struct LightCellRing {
    float hole = 0; ///< Inner by outer diameter.
    float start = 0;
    float sweep = 0;
    float unused = 0;
};

struct LightCellColor {
    Core::Types::Composite::Vector3f color;
    float phase = 0; ///< Of beams that spin.
};
static_assert(sizeof(LightCellColor) == 16);

} // namespace UI::Gx
