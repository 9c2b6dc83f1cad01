/*
 * Keeps the table of aperture types as compile-time constants and finds the row for a number. Some
 * of the named fall-offs and shadows, such as Diffuse and Faint, serve several rows, so a change
 * to one of them alters each type that uses it.
 */
#include "Model/Base/Optics/ApertureType.h"

#include <algorithm>
#include <iterator>

namespace Model::Base {

namespace {

using enum ApertureType::OpeningShape;
using FallOff = ApertureType::FallOff;
using Shadows = ApertureType::Shadows;
using Curve = FallOff::Curve;
using Shaping = LuminosityImage::Photometric::Shaping;

namespace Since {
constexpr uint32_t PeakedBeam = 230000024;
} // namespace Since

constexpr Shaping Plain = Shaping::None;
constexpr Shaping Sharp = Shaping::SharpEdge;
constexpr Shaping Smooth = Shaping::SoftEdge;

// clang-format off

constexpr FallOff Even    {Curve::Even};
constexpr FallOff Spot    {Curve::Spot,    Sharp,  0.1f,   0.1f,    1.01f,      0.1f,   1,          0.1f};
constexpr FallOff Flat    {Curve::Flat,    Smooth, 0.03f,  0.0125f, 1.0702702f, 0.03f,  1.0404041f, 0.0125f};
constexpr FallOff Soft    {Curve::Soft,    Smooth, 0.03f,  0.0125f, 1.264151f,  0.03f,  1.4776119f, 0.0125f};
constexpr FallOff Oval    {Curve::Oval,    Smooth, 0.06f,  0.02f,   1.0769231f, 0.06f,  2.2857144f, 0.02f};
constexpr FallOff Centred {Curve::Centred, Plain,  0.01f,  0.01f,   1.1773279f, 0.01f,  1,          0.01f};
constexpr FallOff Lowered {Curve::Lowered, Plain,  0.01f,  0.01f,   1.2455089f, 0.01f,  1,          0.01f};
constexpr FallOff Diffuse {Curve::Diffuse, Smooth, 0.025f, 0.01f,   1.2978723f, 0.025f, 1.1967213f, 0.01f};
constexpr FallOff Peaked  {Curve::Peaked,  Smooth, 0.01f,  0.005f,  1.9473685f, 0.01f,  1.108108f,  0.005f};

// In each of the three, both parts add up to 1, the upper limit of softness.
constexpr Shadows Hard{0, 1};
constexpr Shadows Blurred{0.4f, 0.6f};
constexpr Shadows Faint{0.7f, 0.3f};

// Members that a row leaves out keep their defaults, so type 12 has hard shadows and a picture
// size of 128. Numbers must be unique, since the first match wins.
constexpr ApertureType Types[] = {
    {.number = 0, .shape = Round, .edgeWidth = 1, .fallOff = Spot, .shadows = Hard, .picture = {512, 512}},
    {.number = ApertureType::EvenRectangle, .shape = Rectangle, .fallOff = Even, .shadows = Hard,
     .picture = {1024, 1024}, .holdsIris = true},
    {.number = 2, .shape = Round, .edgeWidth = 6, .fallOff = Flat, .shadows = Blurred},
    {.number = 3, .shape = Round, .edgeWidth = 10, .fallOff = Soft, .shadows = Faint, .isRibbed = true},
    {.number = 4, .shape = Round, .edgeWidth = 11, .fallOff = Oval, .shadows = Blurred, .canBeOval = true},
    {.number = 5, .shape = Rectangle, .edgeWidth = 7, .fallOff = Centred, .shadows = Blurred},
    {.number = 6, .shape = Rectangle, .edgeWidth = 7, .fallOff = Lowered, .shadows = Blurred},
    {.number = 7, .shape = Round, .edgeWidth = 10, .fallOff = Diffuse, .shadows = Faint, .canBeOval = true},
    {.number = 8, .shape = Rectangle, .edgeWidth = 10, .fallOff = Diffuse, .shadows = Faint,
     .canBeOval = true},
    {.number = 9, .shape = RingSector, .fallOff = Diffuse, .shadows = Faint},
    {.number = 10, .shape = RingSector, .fallOff = Soft, .shadows = Faint},
    {.number = 11, .shape = Round, .fallOff = Peaked, .shadows = Hard, .picture = {128, 512},
     .firstVersion = Since::PeakedBeam},
    {.number = 12, .shape = Rectangle, .fallOff = Diffuse, .isStriped = true},
    {.number = 21, .shape = Tube},
};

// clang-format on

constexpr ApertureType Unknown;

} // namespace

// The reference points to static storage and stays valid. Number 13 has no row and gives Unknown,
// whose own number is 0, so the result's number cannot tell it from type 0.
const ApertureType& ApertureType::Get(uint32_t number) {
    const auto* const type = std::ranges::find(Types, number, &ApertureType::number);
    return type != std::end(Types) ? *type : Unknown;
}

} // namespace Model::Base
