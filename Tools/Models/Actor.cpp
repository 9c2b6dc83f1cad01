/*
 * Models the hands and shoes of the built-in figure from simple solids, and hands out any of its
 * parts by name. Functions describe solids as lofted rings, limbs of tapering points and joins of
 * these; the Parts table pairs each with the box and settings for turning it into a surface.
 * CreateActorPart tries the parts of the head first, then this table, and adds the surfaces of all
 * pieces into one. Hands are in metres, but feet are relative to the figure's height, so their
 * numbers can't be compared.
 */
#include "Models/Actor.h"

#include "Models/Head.h"

#include <algorithm>
#include <iterator>
#include <utility>

// y is up and the figure faces +z, so its right side is at negative x. The program adds the clothes; so each
// part here ends inside of them.

namespace {

// The right hand hangs along -y from the wrist, with its palm towards +x and the thumb in front; the left one
// is mirrored. In metres.

Solid CreatePalm() {
    // Rings from the fingers up to the wrist. Each has its height y, then its centre and its
    // extent in x and z: the palm is thin in x and wide in z.
    return Loft(Axis::Y, 0.008f,
                {{-0.104f, {-0.001f, -0.002f}, {0.0095f, 0.036f}, 2.4f},
                 {-0.085f, {-0.001f, -0.002f}, {0.0130f, 0.0395f}, 2.4f},
                 {-0.060f, {0, -0.002f}, {0.0150f, 0.038f}, 2.4f},
                 {-0.035f, {0, -0.004f}, {0.0165f, 0.031f}, 2.2f},
                 {-0.015f, {0.001f, -0.007f}, {0.0185f, 0.0265f}},
                 {0.002f, {0.0015f, -0.008f}, {0.0190f, 0.0255f}}});
}

// Each limb runs from the root to the tip and gets thinner. The roots lie above the palm's lower
// end at y -0.104, so that the fingers grow out of it, and x increases towards the tips, which
// bends them slightly to the palm's side.
Solid CreateOpenHand() {
    const Solid index = Limb({{{-0.001f, -0.092f, 0.026f}, 0.0098f},
                              {{0.002f, -0.130f, 0.031f}, 0.0085f},
                              {{0.008f, -0.153f, 0.033f}, 0.0076f},
                              {{0.015f, -0.167f, 0.033f}, 0.0064f}});
    const Solid middle = Limb({{{-0.002f, -0.096f, 0.008f}, 0.0100f},
                               {{0.001f, -0.137f, 0.010f}, 0.0087f},
                               {{0.007f, -0.161f, 0.010f}, 0.0078f},
                               {{0.013f, -0.174f, 0.010f}, 0.0066f}});
    const Solid ring = Limb({{{-0.002f, -0.093f, -0.011f}, 0.0096f},
                             {{0.003f, -0.131f, -0.012f}, 0.0083f},
                             {{0.010f, -0.154f, -0.013f}, 0.0074f},
                             {{0.017f, -0.167f, -0.013f}, 0.0063f}});
    const Solid little = Limb({{{-0.001f, -0.086f, -0.028f}, 0.0086f},
                               {{0.005f, -0.117f, -0.033f}, 0.0072f},
                               {{0.012f, -0.134f, -0.035f}, 0.0065f},
                               {{0.018f, -0.145f, -0.035f}, 0.0056f}});
    const Solid thumb = Limb({{{0.004f, -0.032f, 0.016f}, 0.0140f},
                              {{0.012f, -0.064f, 0.040f}, 0.0115f},
                              {{0.016f, -0.090f, 0.050f}, 0.0095f},
                              {{0.018f, -0.108f, 0.052f}, 0.0075f}});
    // The fingers are joined with each other first, with a smaller value of their own, and only
    // then with the palm and thumb.
    return Join(0.008f, {CreatePalm(), Join(0.003f, {index, middle, ring, little}), thumb});
}

/// Of a left hand, whose palm is towards -x.
Solid CreateFist() {
    // Goes out from the knuckle, down and then back up towards the palm. With y -0.094 the four
    // points are at y -0.094, -0.104, -0.077 and -0.070, while the thickness falls to three
    // quarters.
    const auto createFinger = [](float z, float y, float thickness) {
        return Limb({{{0.002f, y, z}, thickness},
                     {{-0.033f, y - 0.010f, z}, thickness * 0.95f},
                     {{-0.038f, y + 0.017f, z}, thickness * 0.85f},
                     {{-0.018f, y + 0.024f, z}, thickness * 0.75f}});
    };
    const Solid fingers =
        Join(0.002f, {createFinger(0.027f, -0.091f, 0.0098f), createFinger(0.008f, -0.094f, 0.0102f),
                      createFinger(-0.011f, -0.092f, 0.0097f), createFinger(-0.029f, -0.087f, 0.0088f)});
    // Lies across the outside of the fingers: it reaches x -0.051, while they turn back at -0.038.
    const Solid thumb = Limb({{{-0.004f, -0.032f, 0.016f}, 0.0140f},
                              {{-0.020f, -0.054f, 0.040f}, 0.0115f},
                              {{-0.044f, -0.070f, 0.034f}, 0.0100f},
                              {{-0.051f, -0.076f, 0.012f}, 0.0080f}});
    // The palm is modelled for the right hand, so its x is mirrored. Fingers and thumb are written
    // for the left hand already.
    return Join(0.005f, {Join(0.008f, {Stretch(CreatePalm(), 0, -1), fingers}), thumb});
}

// The right foot, where the height of the figure is 1. It turns about the ankle.

/// A ball, so that it fills the trouser leg at every angle.
Solid CreateAnkle() {
    return Ellipsoid({0.001f, -0.017f, 0}, {0.0260f, 0.0260f, 0.0260f});
}

// All rings have their centre at y -0.066 and reach as far down as up, the highest to -0.108. The
// box in Parts begins at -0.073 and leaves the lower halves out, so only the upper matters.
Solid CreatePlainShoe() {
    return Loft(Axis::Z, 0.004f,
                {{-0.0420f, {0, -0.066f}, {0.0150f, 0.014f}, 2.2f},
                 {-0.036f, {0, -0.066f}, {0.0210f, 0.025f}, 2.2f},
                 {-0.015f, {0, -0.066f}, {0.0230f, 0.042f}, 2.2f},
                 {0.010f, {0, -0.066f}, {0.0230f, 0.042f}, 2.2f},
                 {0.030f, {0, -0.066f}, {0.0237f, 0.035f}, 2.2f},
                 {0.050f, {0.0005f, -0.066f}, {0.0252f, 0.0260f}, 2.2f},
                 {0.070f, {0.001f, -0.066f}, {0.0256f, 0.0195f}, 2.3f},
                 {0.090f, {0.002f, -0.066f}, {0.0236f, 0.0160f}, 2.3f},
                 {0.104f, {0.003f, -0.066f}, {0.0180f, 0.0125f}, 2.3f},
                 {0.112f, {0.004f, -0.066f}, {0.0095f, 0.0075f}, 2.2f}});
}

/// It looks out from under the shoe on all sides. Behind it lies on the heel.
Solid CreatePlainSole() {
    // The rear is 0.0028 higher, which leaves room for the heel. In front the underside is at
    // -0.0728 - 0.0042 = -0.077, where the box in Parts begins as well.
    const auto getRing = [](float z, float x, float width) {
        return Ring{z, {x, z < -0.005f ? -0.0700f : -0.0728f}, {width, 0.0042f}, 4};
    };
    return Loft(Axis::Z, 0.0015f,
                {getRing(-0.0445f, 0, 0.0130f), getRing(-0.0405f, 0, 0.0195f), getRing(-0.030f, 0, 0.0240f),
                 getRing(-0.010f, 0, 0.0245f), getRing(0.015f, 0, 0.0240f), getRing(0.050f, 0.0005f, 0.0265f),
                 getRing(0.070f, 0.001f, 0.0272f), getRing(0.090f, 0.002f, 0.0252f),
                 getRing(0.104f, 0.003f, 0.0196f), getRing(0.1115f, 0.004f, 0.0125f),
                 getRing(0.1150f, 0.004f, 0.0060f)});
}

/// In line with the sole.
Solid CreatePlainHeel() {
    // Starts at y -0.090, but its box begins at -0.077, so it ends level with the front of the
    // sole. Its back, -0.0215 - 0.0230 = -0.0445, is where the sole begins.
    return Loft(Axis::Y, 0.0015f,
                {{-0.090f, {0, -0.0215f}, {0.0240f, 0.0228f}, 2.6f},
                 {-0.070f, {0, -0.0215f}, {0.0243f, 0.0230f}, 2.6f}});
}

Solid CreateBootShaft() {
    // Its upper end is about as wide as the ball of the ankle, which it joins, so the leg meets
    // the same shape as with the plain shoe.
    const Solid shaft = Loft(Axis::Y, 0.004f,
                             {{-0.058f, {0, -0.008f}, {0.0180f, 0.0260f}},
                              {-0.040f, {0, -0.005f}, {0.0235f, 0.0290f}},
                              {-0.014f, {0.001f, 0}, {0.0255f, 0.0260f}}});
    return Join(0.002f, {CreateAnkle(), shaft});
}

Solid CreateHighHeelShoe() {
    // The centres fall from y -0.053 near the ankle to -0.100 at the toe, which gives the slope of
    // the foot.
    const Solid upper = Loft(Axis::Z, 0.006f,
                             {{-0.0430f, {0, -0.059f}, {0.0120f, 0.012f}},
                              {-0.034f, {0, -0.057f}, {0.0180f, 0.018f}},
                              {-0.012f, {0, -0.053f}, {0.0215f, 0.024f}},
                              {0.010f, {0, -0.056f}, {0.0230f, 0.028f}},
                              {0.030f, {0, -0.067f}, {0.0230f, 0.025f}},
                              {0.050f, {0, -0.081f}, {0.0235f, 0.021f}},
                              {0.070f, {0.001f, -0.092f}, {0.0240f, 0.0165f}},
                              {0.090f, {0.002f, -0.097f}, {0.0195f, 0.0125f}},
                              {0.105f, {0.003f, -0.099f}, {0.0115f, 0.0085f}},
                              {0.114f, {0.0035f, -0.100f}, {0.0050f, 0.0050f}}});
    // Reaches below y -0.101, where the box in Parts begins. That cuts heel and toe at one height,
    // so both stand on the same ground.
    const Solid heel = Limb({{{0, -0.108f, -0.0325f}, 0.0065f},
                             {{0, -0.082f, -0.0310f}, 0.0085f},
                             {{0, -0.062f, -0.0260f}, 0.0150f}});
    return Join(0.010f, {upper, heel});
}

// Holds a function instead of a solid, so filling the table builds no geometry; that happens when
// the part is asked for.
struct Piece {
    Solid (*create)();
    Surface::Options options;
};

// Each piece becomes a surface by itself, with its own options, as with the shoe and its thinner
// sole.
struct Part {
    std::string_view name;
    std::vector<Piece> pieces;
};

// Has to enclose both hands: the open one reaches down to about y -0.181 and the thumb of the fist
// out to x -0.059. A pose that goes further needs a larger box.
const Surface::Options HandBox{{-0.06f, -0.19f, -0.06f}, {0.05f, 0.01f, 0.07f}, 0.0015f, 1000};
// The far corner for all parts of the foot. The longest, the plain sole, ends at z 0.115.
constexpr Vector FootEnd{0.04f, 0.02f, 0.12f};

// For the feet, the near corner differs only in y, which sets where each part is cut off below.
const Part Parts[] = {
    {"ActorHandOpenRight", {{CreateOpenHand, HandBox}}},
    {"ActorHandClosedLeft", {{CreateFist, HandBox}}},
    {"ActorShoePlainRight",
     {{CreatePlainShoe, {{-0.04f, -0.073f, -0.05f}, FootEnd, 0.0012f, 270}},
      {CreatePlainSole, {{-0.04f, -0.077f, -0.05f}, FootEnd, 0.0010f, 360}}}},
    {"ActorShoePlainRightFoot", {{CreateAnkle, {{-0.04f, -0.062f, -0.05f}, FootEnd, 0.0012f, 80}}}},
    {"ActorShoePlainRightHeel", {{CreatePlainHeel, {{-0.04f, -0.077f, -0.05f}, FootEnd, 0.0012f, 100}}}},
    {"ActorShoeHighHeelRight", {{CreateHighHeelShoe, {{-0.04f, -0.101f, -0.05f}, FootEnd, 0.0012f, 500}}}},
    {"ActorShoeHighHeelRightFoot", {{CreateBootShaft, {{-0.04f, -0.101f, -0.05f}, FootEnd, 0.0012f, 200}}}},
};

} // namespace

Surface CreateActorPart(std::string_view name) {
    constexpr std::pair<std::string_view, Surface (*)()> partsOfHead[] = {
        {"ActorHeadBase", CreateHead},         {"ActorHeadEyes", CreateEyes},
        {"ActorHeadLips", CreateLips},         {"ActorHeadHairShort", CreateShortHair},
        {"ActorHeadHairLong", CreateLongHair}, {"ActorHeadMoustache", CreateMoustache},
        {"ActorHeadBeard", CreateBeard},       {"ActorHeadFeatures", CreateFeatures}};
    for (const auto& [part, create] : partsOfHead)
        if (part == name)
            return create();
    Surface surface;
    const Part* const part = std::ranges::find_if(Parts, [&](const Part& one) { return one.name == name; });
    // An unknown name isn't an error here; the caller gets the empty surface.
    if (part == std::end(Parts))
        return surface;
    for (const auto& [create, options] : part->pieces)
        surface.Add(Surface(create(), options));
    return surface;
}
