#include "Models/Actor.h"

#include <algorithm>
#include <cmath>
#include <iterator>

// y is up and the figure faces +z, so its right side is at negative x. The program adds torso, neck, arms and
// legs, which are tapered cylinders; so each part here ends inside of one, where it touches it.

namespace {

// The head, in metres, for a figure of 1.75 m. The origin is 1.53 m above the floor.

constexpr Vector EyeCentre{-0.032f, 0.108f, 0.046f};

Solid CreateSkull() {
    return Ellipsoid({0, 0.138f, -0.026f}, {0.077f, 0.082f, 0.094f});
}

Solid CreateNose() {
    return Join(0.008f, {Limb({{{0, 0.122f, 0.0600f}, 0.0050f},
                               {{0, 0.100f, 0.0670f}, 0.0052f},
                               {{0, 0.080f, 0.0780f}, 0.0076f}}),
                         OnBothSides(Ellipsoid({-0.0105f, 0.0755f, 0.0700f}, {0.0068f, 0.0062f, 0.0095f}))});
}

Solid CreateEar() {
    const Vector centre{-0.077f, 0.094f, -0.020f};
    const Solid shell = Cut(0.006f, Ellipsoid(centre, {0.008f, 0.029f, 0.018f}),
                            Ellipsoid(centre + Vector{-0.010f, 0.004f, 0.002f}, {0.006f, 0.016f, 0.009f}));
    return Turn(Turn(shell, centre, {0, 1, 0}, -15), centre, {1, 0, 0}, -10);
}

Solid CreateMouth() {
    return Join(0.002f, {OnBothSides(Limb({{{-0.003f, 0.0478f, 0.0648f}, 0.0028f},
                                           {{-0.013f, 0.0466f, 0.0630f}, 0.0021f},
                                           {{-0.0225f, 0.0443f, 0.0597f}, 0.0008f}})),
                         OnBothSides(Limb({{{-0.001f, 0.0414f, 0.0640f}, 0.0032f},
                                           {{-0.012f, 0.0422f, 0.0624f}, 0.0025f},
                                           {{-0.0215f, 0.0440f, 0.0597f}, 0.0008f}}))});
}

Solid CreateFace() {
    const Solid face = Loft(Axis::Y, 0.012f,
                            {{-0.007f, {0, 0.040f}, {0.020f, 0.022f}},
                             {0.002f, {0, 0.032f}, {0.034f, 0.034f}},
                             {0.015f, {0, 0.018f}, {0.049f, 0.049f}},
                             {0.030f, {0, 0.011f}, {0.058f, 0.053f}},
                             {0.048f, {0, 0.009f}, {0.064f, 0.056f}},
                             {0.070f, {0, 0.004f}, {0.069f, 0.060f}},
                             {0.090f, {0, 0.000f}, {0.073f, 0.066f}},
                             {0.120f, {0, -0.008f}, {0.074f, 0.072f}},
                             {0.150f, {0, -0.020f}, {0.070f, 0.076f}}});
    const Solid brow = Limb({{{-0.010f, 0.1290f, 0.0600f}, 0.0060f},
                             {{-0.034f, 0.1310f, 0.0520f}, 0.0060f},
                             {{-0.050f, 0.1250f, 0.0380f}, 0.0050f}});
    const Solid cheekbone = Ellipsoid({-0.046f, 0.088f, 0.0330f}, {0.0200f, 0.0120f, 0.0210f});
    const Solid chin = Ellipsoid({0, 0.008f, 0.049f}, {0.020f, 0.014f, 0.016f});
    return Join(0.020f,
                {Join(0.020f, {CreateSkull(), face, chin}), OnBothSides(brow), OnBothSides(cheekbone)});
}

/// Between the lids. The upper one hangs a little into the iris, or everybody would stare.
Solid CreateEyeOpening(float height) {
    return Turn(Ellipsoid(EyeCentre + Vector{0, -0.0006f, 0.014f}, {0.0150f, height, 0.012f}), EyeCentre,
                {0, 0, 1}, 2);
}

/// A hole that leads downwards: all that can be seen of it is its ceiling, which no lamp reaches.
Solid CreateIris(float radius) {
    return Limb({{EyeCentre + Vector{0, 0.0006f, 0.0190f}, radius},
                 {EyeCentre + Vector{0, 0.0002f, 0.0125f}, radius},
                 {EyeCentre + Vector{0, -0.0110f, -0.0035f}, radius}});
}

/// The part of the head that has more details than the rest.
Solid CreateEyeRegion() {
    return Ellipsoid(EyeCentre + Vector{0, 0, 0.010f}, {0.0200f, 0.0125f, 0.0200f});
}

/// With closed eyes.
Solid CreateBlindHead() {
    // Just around the neck that the program adds.
    const Solid neck = Loft(Axis::Y, 0.004f,
                            {{-0.060f, {0, -0.020f}, {0.0779f, 0.0665f}},
                             {0.045f, {0, -0.020f}, {0.0632f, 0.0542f}},
                             {0.100f, {0, -0.020f}, {0.0520f, 0.0480f}}});
    const Solid sockets =
        OnBothSides(Ellipsoid(EyeCentre + Vector{0, 0.001f, 0.026f}, {0.024f, 0.013f, 0.015f}));
    const Solid nape = Join(0.030f, {CreateSkull(), neck});
    Solid head = Join(0.014f, {Cut(0.018f, CreateFace(), sockets), nape});
    head = Join(0.010f, {head, OnBothSides(Ellipsoid(EyeCentre, {0.0135f, 0.0135f, 0.0135f}))});
    head = Join(0.016f, {head, CreateNose()});
    head = Join(0.004f, {head, CreateMouth()});
    return Join(0.008f, {head, OnBothSides(CreateEar())});
}

/// With holes that the lids fill.
Solid CreateHead() {
    return Cut(0.001f, CreateBlindHead(), OnBothSides(Grow(CreateEyeRegion(), -0.0020f)));
}

Solid CreateLids() {
    const Solid head = CreateBlindHead();
    const Solid opening = Cut(0, OnBothSides(CreateEyeOpening(0.0049f)), Grow(head, -0.0008f));
    const Solid lids = Common(0.001f, Grow(head, 0.0005f), OnBothSides(CreateEyeRegion()));
    return Cut(0.0003f, Cut(0.0005f, lids, opening), OnBothSides(CreateIris(0.0058f)));
}

/// A thin layer over the head, where it lies inside of a shape.
Solid Paint(float thickness, Solid shape) {
    return Common(0.001f, Grow(CreateBlindHead(), thickness), std::move(shape));
}

Solid CreateEyes() {
    const Solid head = CreateBlindHead();
    const Solid layer = Cut(0, Grow(head, -0.0002f), Grow(head, -0.0020f));
    return Cut(0.0002f, Common(0, OnBothSides(CreateEyeOpening(0.0055f)), layer),
               OnBothSides(CreateIris(0.0055f)));
}

Solid CreateLips() {
    return Paint(0.0013f, Grow(CreateMouth(), 0.0008f));
}

Solid CreateBrows() {
    const Solid brow = Turn(Ellipsoid({-0.032f, 0.1265f, 0.055f}, {0.0185f, 0.0038f, 0.020f}),
                            {-0.032f, 0.1265f, 0.055f}, {0, 0, 1}, -3);
    return Paint(0.002f, OnBothSides(brow));
}

/// Where no hair grows: the face, with an uneven edge.
Solid CreateHairline(float back) {
    const Solid face =
        Loft(Axis::Z, 0.010f,
             {{back, {0, 0.070f}, {0.064f, 0.100f}, 2.6f}, {0.12f, {0, 0.070f}, {0.070f, 0.106f}, 2.6f}});
    return Furrow(face, 0.006f, [](const Vector& p) { return 3.2f * std::atan2(p.x, p.y - 0.06f); });
}

/// Combed back from a parting on the right, down to the nape.
Solid CreateShortHair() {
    const Solid scalp = Grow(Join(0.020f, {CreateSkull(), CreateFace()}), 0.009f);
    const Solid volume = Join(0.030f, {scalp, Ellipsoid({0.012f, 0.197f, 0.026f}, {0.054f, 0.029f, 0.050f})});
    const auto getLock = [](const Vector& p) {
        // Locks run around an axis from the forehead to the nape.
        const float forwards = 0.80f * p.z + 0.60f * (p.y - 0.11f);
        const float up = 0.80f * (p.y - 0.11f) - 0.60f * p.z;
        return 3.1f * std::atan2(p.x + 0.25f * forwards, up + 0.03f);
    };
    const Solid parting = Limb({{{-0.038f, 0.212f, 0.075f}, 0.005f}, {{-0.044f, 0.224f, -0.040f}, 0.002f}});
    const Solid edge =
        Furrow(Beyond({0, 0.092f, 0}, {0, 1, -0.8f}), 0.010f, [](const Vector& p) { return 45 * p.x; });
    const Solid above = Common(0.010f, Furrow(volume, 0.0055f, getLock), edge);
    const Solid ears = OnBothSides(Ellipsoid({-0.087f, 0.090f, -0.020f}, {0.024f, 0.035f, 0.024f}));
    return Cut(0.006f, Cut(0.006f, Cut(0.010f, above, parting), ears), CreateHairline(0.008f));
}

/// From a parting in the middle over the shoulders, narrower towards its ends.
Solid CreateLongHair() {
    const Solid cap = Common(0.010f, Grow(CreateSkull(), 0.0145f), Beyond({0, 0.10f, 0}, {0, 1, 0}));
    const Solid mane = Loft(Axis::Y, 0.014f,
                            {{-0.118f, {0, -0.122f}, {0.050f, 0.020f}},
                             {-0.085f, {0, -0.116f}, {0.074f, 0.034f}},
                             {-0.030f, {0, -0.090f}, {0.088f, 0.054f}},
                             {0.030f, {0, -0.062f}, {0.0900f, 0.072f}},
                             {0.090f, {0, -0.042f}, {0.0950f, 0.092f}},
                             {0.150f, {0, -0.030f}, {0.087f, 0.091f}}});
    const auto getLock = [](const Vector& p) {
        const float sway = 0.10f * std::sin(28 * p.y) + 0.06f * std::sin(61 * p.y + 1);
        return 3.5f * (std::atan2(p.x, -p.z - 0.01f) + sway);
    };
    const Solid parting =
        Limb({{{0, 0.208f, 0.070f}, 0.004f}, {{0, 0.239f, -0.010f}, 0.005f}, {{0, 0.235f, -0.070f}, 0.002f}});
    const Solid hair = Furrow(Join(0.020f, {cap, mane}), 0.0065f, getLock);
    return Cut(0.008f, Cut(0.014f, hair, parting), CreateHairline(-0.002f));
}

Solid CreateMoustache() {
    return Paint(0.004f, OnBothSides(Limb({{{-0.004f, 0.0590f, 0.068f}, 0.0058f},
                                           {{-0.017f, 0.0560f, 0.064f}, 0.0055f},
                                           {{-0.029f, 0.0460f, 0.054f}, 0.003f}})));
}

Solid CreateBeard() {
    const Solid mouth = Ellipsoid({0, 0.0480f, 0.070f}, {0.031f, 0.0150f, 0.030f});
    const Solid cheeks =
        Common(0.006f, Beyond({0, 0.102f, 0}, {0, -1, -0.90f}), Beyond({0, 0, 0.000f}, {0, -0.2f, 1}));
    // It runs up before the ears, to the hair.
    const Solid sideburns = OnBothSides(Ellipsoid({-0.075f, 0.088f, 0.008f}, {0.030f, 0.040f, 0.0095f}));
    const Solid shape = Furrow(Join(0.010f, {cheeks, sideburns}), 0.005f,
                               [](const Vector& p) { return 75 * p.x + 40 * p.z; });
    const Solid whiskers = Furrow(Grow(CreateFace(), 0.0095f), 0.0045f, [](const Vector& p) {
        return 5 * std::atan2(p.x, p.z + 0.02f) + 10 * p.y;
    });
    return Cut(0.004f, Common(0.006f, whiskers, shape), mouth);
}

// The right hand hangs along -y from the wrist, with its palm towards +x and the thumb in front; the left one
// is mirrored. In metres.

Solid CreatePalm() {
    return Loft(Axis::Y, 0.008f,
                {{-0.104f, {-0.001f, -0.002f}, {0.0095f, 0.036f}, 2.4f},
                 {-0.085f, {-0.001f, -0.002f}, {0.0130f, 0.0395f}, 2.4f},
                 {-0.060f, {0, -0.002f}, {0.0150f, 0.038f}, 2.4f},
                 {-0.035f, {0, -0.004f}, {0.0165f, 0.031f}, 2.2f},
                 {-0.015f, {0.001f, -0.007f}, {0.0185f, 0.0265f}},
                 {0.002f, {0.0015f, -0.008f}, {0.0190f, 0.0255f}}});
}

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
    return Join(0.008f, {CreatePalm(), Join(0.001f, {index, middle, ring, little}), thumb});
}

/// Of a left hand, whose palm is towards -x.
Solid CreateFist() {
    const auto createFinger = [](float z, float y, float thickness) {
        return Limb({{{0.002f, y, z}, thickness},
                     {{-0.033f, y - 0.010f, z}, thickness * 0.95f},
                     {{-0.038f, y + 0.017f, z}, thickness * 0.85f},
                     {{-0.018f, y + 0.024f, z}, thickness * 0.75f}});
    };
    const Solid fingers =
        Join(0.001f, {createFinger(0.027f, -0.091f, 0.0098f), createFinger(0.008f, -0.094f, 0.0102f),
                      createFinger(-0.011f, -0.092f, 0.0097f), createFinger(-0.029f, -0.087f, 0.0088f)});
    const Solid thumb = Limb({{{-0.004f, -0.032f, 0.016f}, 0.0140f},
                              {{-0.020f, -0.054f, 0.040f}, 0.0115f},
                              {{-0.044f, -0.070f, 0.034f}, 0.0100f},
                              {{-0.051f, -0.076f, 0.012f}, 0.0080f}});
    return Join(0.005f, {Join(0.008f, {Stretch(CreatePalm(), 0, -1), fingers}), thumb});
}

// The right foot, where the height of the figure is 1. It turns about the ankle, which is a ball, so that it
// fits the leg at every angle.

const Solid Ankle = Ellipsoid({0.001f, -0.017f, 0}, {0.0326f, 0.0326f, 0.0326f});

/// Wider than the leg, with folds: the cloth rests on the shoe.
Solid CreateTrouserEnd() {
    const Solid hem = Loft(Axis::Y, 0.002f,
                           {{-0.068f, {0, -0.002f}, {0.0305f, 0.0470f}, 2.5f},
                            {-0.045f, {0.0005f, -0.002f}, {0.0320f, 0.0425f}, 2.3f},
                            {-0.022f, {0.001f, 0}, {0.0340f, 0.0355f}},
                            {-0.012f, {0.001f, 0}, {0.0338f, 0.0340f}}});
    const Solid end = Join(0.004f, {Grow(Ankle, 0.0014f), hem});
    return Furrow(end, 0.0022f, [](const Vector& p) { return 55 * p.y + 12 * p.z + 9 * p.x; });
}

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

/// It looks out from under the shoe on all sides.
Solid CreatePlainSole() {
    const auto getRing = [](float z, float x, float width) {
        return Ring{z, {x, -0.0700f}, {width, 0.0042f}, 4};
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
    return Loft(Axis::Y, 0.0015f,
                {{-0.090f, {0, -0.0215f}, {0.0240f, 0.0228f}, 2.6f},
                 {-0.070f, {0, -0.0215f}, {0.0243f, 0.0230f}, 2.6f}});
}

Solid CreateBootShaft() {
    const Solid shaft = Loft(Axis::Y, 0.004f,
                             {{-0.058f, {0, -0.008f}, {0.0180f, 0.0260f}},
                              {-0.040f, {0, -0.005f}, {0.0240f, 0.0320f}},
                              {-0.014f, {0.001f, 0}, {0.0324f, 0.0325f}}});
    return Join(0.002f, {Ankle, shaft});
}

Solid CreateHighHeelShoe() {
    const Solid upper = Loft(Axis::Z, 0.006f,
                             {{-0.0440f, {0, -0.054f}, {0.0140f, 0.014f}},
                              {-0.034f, {0, -0.051f}, {0.0205f, 0.022f}},
                              {-0.012f, {0, -0.050f}, {0.0230f, 0.027f}},
                              {0.010f, {0, -0.056f}, {0.0230f, 0.028f}},
                              {0.030f, {0, -0.067f}, {0.0230f, 0.025f}},
                              {0.050f, {0, -0.081f}, {0.0235f, 0.021f}},
                              {0.070f, {0.001f, -0.092f}, {0.0240f, 0.0165f}},
                              {0.090f, {0.002f, -0.097f}, {0.0195f, 0.0125f}},
                              {0.105f, {0.003f, -0.099f}, {0.0115f, 0.0085f}},
                              {0.114f, {0.0035f, -0.100f}, {0.0050f, 0.0050f}}});
    const Solid heel = Limb({{{0, -0.108f, -0.0325f}, 0.0065f},
                             {{0, -0.082f, -0.0310f}, 0.0085f},
                             {{0, -0.062f, -0.0260f}, 0.0150f}});
    return Join(0.010f, {upper, heel});
}

struct Piece {
    Solid (*create)();
    Surface::Options options;
};

struct Part {
    std::string_view name;
    std::vector<Piece> pieces;
    std::vector<float Vector::*> drawnAlong = {&Vector::x, &Vector::z};
};

const Surface::Options HeadBox{{0, -0.045f, -0.13f}, {0.1f, 0.23f, 0.1f}, 0.002f, 1440, true};
const Surface::Options EyeBox{{0, 0.09f, 0.03f}, {0.06f, 0.14f, 0.08f}, 0.0006f, 500, true};
const Surface::Options BrowBox{EyeBox.minimum, EyeBox.maximum, EyeBox.cellSize, 240, true};
const Surface::Options MouthBox{{0, -0.03f, -0.03f}, {0.09f, 0.14f, 0.09f}, 0.0015f, 500, true};
const Surface::Options HandBox{{-0.06f, -0.19f, -0.06f}, {0.05f, 0.01f, 0.07f}, 0.0015f, 1900};
constexpr Vector FootEnd{0.04f, 0.02f, 0.12f};

const Part Parts[] = {
    {"ActorHeadBase", {{CreateHead, HeadBox}, {CreateLids, EyeBox}}},
    {"ActorHeadEyes", {{CreateEyes, EyeBox}}},
    {"ActorHeadLips", {{CreateLips, {{0, 0.03f, 0.04f}, {0.03f, 0.06f, 0.08f}, 0.0008f, 400, true}}}},
    {"ActorHeadHairShort",
     {{CreateShortHair, {{-0.1f, 0.0f, -0.14f}, {0.1f, 0.25f, 0.1f}, 0.002f, 1640}}, {CreateBrows, BrowBox}}},
    {"ActorHeadHairLong",
     {{CreateLongHair, {{0, -0.13f, -0.18f}, {0.11f, 0.25f, 0.1f}, 0.002f, 1640, true}},
      {CreateBrows, BrowBox}}},
    {"ActorHeadMoustache", {{CreateMoustache, MouthBox}}},
    {"ActorHeadBeard", {{CreateBeard, MouthBox}}},
    {"ActorHandOpenRight", {{CreateOpenHand, HandBox}}, {&Vector::x}},
    {"ActorHandClosedLeft", {{CreateFist, HandBox}}, {&Vector::x}},
    {"ActorShoePlainRight",
     {{CreatePlainShoe, {{-0.04f, -0.077f, -0.05f}, FootEnd, 0.0012f, 800}},
      {CreatePlainSole, {{-0.04f, -0.077f, -0.05f}, FootEnd, 0.0010f, 700}}},
     {&Vector::x, &Vector::y}},
    {"ActorShoePlainRightFoot", {{CreateTrouserEnd, {{-0.04f, -0.062f, -0.05f}, FootEnd, 0.0012f, 900}}}},
    {"ActorShoePlainRightHeel",
     {{CreatePlainHeel, {{-0.04f, -0.077f, -0.05f}, FootEnd, 0.0012f, 300}}},
     {&Vector::y}},
    {"ActorShoeHighHeelRight",
     {{CreateHighHeelShoe, {{-0.04f, -0.101f, -0.05f}, FootEnd, 0.0012f, 1200}}},
     {&Vector::x, &Vector::y}},
    {"ActorShoeHighHeelRightFoot", {{CreateBootShaft, {{-0.04f, -0.101f, -0.05f}, FootEnd, 0.0012f, 500}}}},
};

} // namespace

Surface CreateActorPart(std::string_view name) {
    Surface surface;
    const Part* const part =
        std::find_if(std::begin(Parts), std::end(Parts), [&](const Part& one) { return one.name == name; });
    if (part == std::end(Parts))
        return surface;
    for (const auto& [create, options] : part->pieces)
        surface.Add(Surface(create(), options));
    surface.drawnAlong = part->drawnAlong;
    return surface;
}
