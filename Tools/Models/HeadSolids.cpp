/*
 * Describes the head as solids that are joined and cut out of each other. Skull, face, neck and
 * nape make the scalp; the blind head starts from it and adds nose, closed lids, lips and ears.
 * Paired parts are placed at negative x and doubled by OnBothSides. Each of the two results is
 * built at the first call of its getter and then kept, so callers share one solid.
 */
#include "Models/HeadSolids.h"

namespace {

Solid CreateSkull() {
    return Join(30, {Ellipsoid({0, 135, -24}, {73.5f, 83, 93}), Ellipsoid({0, 150, -30}, {74, 66, 85})});
}

Solid CreateFace() {
    const auto getRing = [](float y, float front, float back, float width) {
        // Front and back become a middle and half a depth: 57 and 30 give 43.5 and 13.5. The width
        // is already a half. The top ring, at y 170, lies wholly inside the skull, so the end of
        // the loft does not show.
        return Ring{y, {0, (front + back) / 2}, {width, (front - back) / 2}, 2.2f};
    };
    return Loft(Axis::Y, 18,
                {getRing(-6, 57, 30, 15), getRing(2, 63, 18, 28), getRing(14, 65.5f, -2, 42.5f),
                 getRing(28, 62, -20, 53), getRing(45, 62.5f, -35, 59.5f), getRing(65, 63, -45, 63.5f),
                 getRing(85, 61.5f, -50, 66.5f), getRing(108, 59, -55, 69), getRing(128, 62, -60, 69),
                 getRing(150, 56, -60, 62), getRing(170, 30, -50, 40)});
}

Solid CreateNose() {
    const Solid wing = Ellipsoid({-10.8f, 75.5f, 67.8f}, {5.6f, 6, 8.5f});
    return Join(
        9, {Limb({{{0, 120, 56}, 5.5f}, {{0, 100, 64}, 5.8f}, {{0, 80, 75.5f}, 8.5f}}), OnBothSides(wing)});
}

Solid CreateLips() {
    const Solid upper = Limb({{{0, 50, 65}, 4},
                              {{-6, 51, 64.5f}, 4.2f},
                              {{-14, 49, 61.5f}, 3.4f},
                              {{-24.5f, 48.6f, 53.5f}, 1.6f}});
    const Solid lower = Limb({{{0, 41.5f, 63.5f}, 5},
                              {{-8, 41.7f, 62.5f}, 4.8f},
                              {{-16, 43.5f, 59}, 3.4f},
                              {{-24, 48.1f, 53.5f}, 1.4f}});
    return OnBothSides(Join(2, {upper, lower}));
}

Solid CreateEar() {
    const Vector centre{-76.5f, 95, -18};
    const auto at = [&](float outwards, float y, float z) { return centre + Vector{-outwards, y, z}; };
    const Solid plate =
        Join(4, {Ellipsoid(centre, {4.5f, 27, 15.5f}), Ellipsoid(at(0, -23, 3), {3.8f, 7.5f, 6.5f})});
    // Reaches from 12.5 outwards to 0.5 behind the middle of the plate, which is 4.5 thick to each
    // side, so about 4 mm are left as the back of the ear. Rim and flap are joined after this cut,
    // or it could eat into them.
    const Solid bowl = Ellipsoid(at(6, -1, 2), {6.5f, 11, 7.5f});
    const Solid rim = Limb({{at(0, 4, 10), 2.6f},
                            {at(1, 16, 12.5f), 3},
                            {at(3, 26.5f, 6), 3.4f},
                            {at(4, 28, -5), 3.4f},
                            {at(4, 20, -14), 3.3f},
                            {at(3, 6, -16), 3},
                            {at(3, -8, -12), 2.7f},
                            {at(0, -20, -3), 3}});
    // In front the lobe grows out of the cheek.
    const Solid flap = Limb({{at(-1, 0, 11), 4.5f},
                             {at(-3, -18, 10), 5.5f},
                             {at(-8, -30, 11), 5.5f},
                             {at(-27, -55, 11), 8}});
    const Solid ear = Join(3, {Cut(4, plate, bowl), rim, flap});
    return Turn(Turn(ear, centre, {0, 1, 0}, 12), centre, {1, 0, 0}, -10);
}

Solid CreateScalp() {
    const Solid cheek = Ellipsoid({-40, 82, 33}, {22, 17, 20});
    const Solid ridge = Limb({{{-8, 130, 54}, 6}, {{-30, 132, 50}, 6}, {{-50, 126.5f, 36}, 5.8f}});
    const Solid face =
        Join(26, {Join(22, {CreateSkull(), CreateFace()}), Ellipsoid({0, 10, 51}, {19, 13, 16}),
                  Ellipsoid({0, 50, 40}, {30, 26, 27}), OnBothSides(cheek), OnBothSides(ridge)});
    const Solid socket = Ellipsoid({-34, 111, 74}, {20, 11, 14});
    const Solid neck =
        Limb({{{0, -85, -40}, 62}, {{0, -50, -34}, 58}, {{0, 0, -26}, 54.5f}, {{0, 60, -22}, 53}});
    const Solid nape = Limb({{{0, 15, -39}, 40}, {{0, 85, -54}, 42}});
    // The sockets are cut from the face alone, before neck and nape are joined.
    return Join(22, {Cut(18, face, OnBothSides(socket)), Stretch(neck, 0, 0.89f), nape});
}

Solid CreateBlindHead() {
    const Solid furrow =
        Limb({{{0, 46.2f, 70}, 1}, {{-10, 45.8f, 68}, 1}, {{-18, 46.1f, 63}, 1}, {{-26.2f, 49.5f, 56}, 1}});
    // The eyeball's radius is 16, so the closed lids are 1.6 thick over it.
    const Solid lids = Ellipsoid(EyeCentre, {17.6f, 17.6f, 17.6f});
    Solid head = Join(9, {GetScalp(), CreateNose()});
    head = Join(7, {head, OnBothSides(lids)});
    // The furrow is cut after the lips are joined, as they would fill it otherwise.
    head = Cut(1.6f, Join(5, {head, CreateLips()}), OnBothSides(furrow));
    return Join(10, {head, OnBothSides(CreateEar())});
}

} // namespace

const Solid& GetScalp() {
    static const Solid scalp = CreateScalp();
    return scalp;
}

const Solid& GetBlindHead() {
    static const Solid head = CreateBlindHead();
    return head;
}
