/*
 * Checks how lamps become beams and tube lights, and how little is drawn again when something
 * changes. The tests set parameters of lamps, call Update() and then look at the beam's record,
 * the colours of its cells or the groups of the light sources. Update() also returns how much it
 * drew, and that is compared with what the change should cost. What one Update() drew is kept for
 * the next, so the steps within a test build on those before them.
 */
#include "UI/Gx/Lighting/LightSources.h"

#include "Core/Types/Composite/Angles.h"
#include "UI/Gx/LightFixture.h"

#include <cmath>

using namespace UI::Gx;
using Core::Types::Composite::Degree;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Model::Base::At;
using Model::Base::LightBeam;

namespace {

class GxLights : public LightFixture {};

/// Shadow maps, profiles and pictures.
using Drawn = std::array<uint32_t, 3>;

} // namespace

TEST_F(GxLights, ShineFromTheirLens) {
    const Lamp& lamp = AddLamp(MakeLens(0.15f), At(1, 6, 2));
    Update();
    const BeamRecord record = GetBeam(lamp).GetLight().record;
    const float angle = GetBeam(lamp).GetCurrentAngle() * Degree;
    EXPECT_EQ(record.lensCentre, (Vector3f{1, 6, 2}));
    // The lens has a radius of 0.075 and the cone passes through its rim, so the tip lies 0.075 /
    // tan(angle / 2) above it.
    EXPECT_NEAR(record.apex.y, 6 + 0.075f / std::tan(angle / 2), 1e-4f);
    EXPECT_NEAR(record.direction.y, -1, 1e-5f);

    // The picture's corners are the corners of the cone around which light falls.
    const float reach = std::tan(angle / 2) * (record.apex.y - 1);
    // One reach to the side and one against up, on the plane y = 1, leads to a corner of the
    // square around the cone. It must land at (1, 0) of the picture.
    const Vector3f corner =
        record.toPicture.ProjectPoint(Vector3f{1, 1, 2} + (record.side - record.up) * reach);
    EXPECT_NEAR(corner.x, 1, 1e-4f);
    EXPECT_NEAR(corner.y, 0, 1e-4f);
}

TEST_F(GxLights, HaveColorsFor512Cells) {
    LightBeam::Definition bar{.kind = LightBeam::Kind::Light, .apertureType = 1};
    // Cell n takes colour n - 1, and numbers past the count take the last one: 257 reads entry 256
    // with 0.5, while 512 and 700 both read entry 511 with 0.25. Cell 0 is as bright as cell 1.
    for (const uint32_t cell : {0u, 1u, 257u, 512u, 700u})
        bar.apertures.Add({.cell = cell, .dimensionA = 0.1f, .dimensionB = 0.1f});
    Lamp& lamp = AddLamp(bar);
    lamp.Set([](Parameters& parameters) {
        parameters.cellColors.count = 512;
        parameters.cellColors[256] = {0.5f, 0.5f, 0.5f};
        parameters.cellColors[511] = {0.25f, 0.25f, 0.25f};
    });
    Update();
    std::vector<float> levels;
    for (const LightCellColor& cell : GetBeam(lamp).cells)
        levels.push_back(cell.color.y / GetBeam(lamp).cells[0].color.y);
    EXPECT_EQ(levels, (std::vector<float>{1, 1, 0.5f, 0.25f, 0.25f}));
}

TEST_F(GxLights, DrawOnlyWhatHasChanged) {
    TestProp& plinth = AddProp(MakeBox(1, 1, 1), At(0, 1));
    plinth.affectsLight.Set(true, false);
    std::vector<Lamp*> spots;
    for (int i = 0; i < 4; ++i)
        spots.push_back(&AddLamp(MakeLens(0.15f), At(static_cast<float>(i) * 10, 6)));
    EXPECT_EQ(Update(), (Drawn{4, 4, 1})) << "their gates look alike";
    EXPECT_EQ(Update(), (Drawn{0, 0, 0}));

    Set(*spots[2], [](Parameters& parameters) { parameters.matrix = At(21, 6); });
    EXPECT_EQ(Update(), (Drawn{1, 0, 0})) << "a head has moved";
    Set(*spots[3], [](Parameters& parameters) { parameters.zoom = 0.5f; });
    EXPECT_EQ(Update(), (Drawn{1, 1, 0})) << "nothing stands in its gate";
    plinth.transformation.Set(At(0.2f, 1), false);
    EXPECT_EQ(Update(), (Drawn{1, 0, 0})) << "only one lamp sees the plinth";
    // A lamp without colour drops out of the active ones, which leaves 3 of 4, and nothing is
    // drawn for it.
    Set(*spots[1], [](Parameters& parameters) { parameters.cellColors[0] = {}; });
    EXPECT_EQ(Update(), (Drawn{0, 0, 0}));
    EXPECT_FALSE(GetBeam(*spots[1]).HasVisibleOutput());
    EXPECT_EQ(lights->GetGroups()[0]->CountActive(), 3);
}

TEST_F(GxLights, AreReadyBeforeTheShow) {
    const auto setLevel = [this](float level) {
        for (const auto& lamp : lamps)
            Set(*lamp, [level](Parameters& parameters) { parameters.cellColors[0] = {level, level, level}; });
        return Update();
    };
    for (int i = 0; i < 3; ++i)
        AddLamp(MakeLens(0.15f), At(static_cast<float>(i), 6));
    EXPECT_EQ(setLevel(0), (Drawn{1, 1, 1})) << "so that all programs have run";
    EXPECT_EQ(setLevel(0), (Drawn{0, 0, 0}));
    // Three lamps with the same lens light up at once. At least two maps are due now, but the
    // picture is there from the dark start.
    const Drawn lit = setLevel(1);
    EXPECT_GE(lit[0], 2);
    EXPECT_EQ(lit[2], 0);
}

TEST_F(GxLights, ChangeTheirGroupAlone) {
    std::vector<Lamp*> washes;
    for (int i = 0; i < 50; ++i) {
        AddLamp(MakeLens(0.15f), At(static_cast<float>(i), 6));
        washes.push_back(&AddLamp(MakeLens(0.3f, 2), At(static_cast<float>(i), 6, 2), 80));
    }
    Update();
    const auto findSpots = [this] {
        // Looked up anew in each frame, so that comparing addresses shows whether the group was
        // replaced.
        return std::ranges::find(lights->GetGroups(), 512u,
                                 [](const auto& group) { return group->category.pictureSize; })
            ->get();
    };
    const LightSourceGroup& spots = *findSpots();
    ASSERT_EQ(spots.GetCount(), 50);
    const TextureHandle* const pictures = &*spots.pictures.GetTexture();
    for (int frame = 0; frame <= 8; ++frame) {
        // Zoom runs from 1 at frame 0 down to 0 at frame 4 and back to 1 at frame 8.
        const float zoom = std::abs(static_cast<float>(frame) / 4 - 1);
        for (Lamp* const wash : washes)
            Set(*wash, [zoom](Parameters& parameters) { parameters.zoom = zoom; });
        const Drawn drawn = Update();
        EXPECT_LE(drawn[0], 50);
        EXPECT_LE(drawn[2], 50);
        ASSERT_EQ(findSpots(), &spots);
        EXPECT_EQ(&*spots.pictures.GetTexture(), pictures);
    }
}

TEST_F(GxLights, ColorTubesWithTheirGel) {
    Lamp& tube = AddLamp(MakeLens(0.1f, 21));
    Set(tube, [](Parameters& parameters) {
        Parameters::Slot& gel = parameters.slotFrames[0];
        gel.kind = Parameters::Slot::Kind::Filter;
        gel.color = {1, 0.5f, 0};
    });
    Update();
    const Vector3f light = lights->GetInstances()[0]->spheres[0]->GetLight()->light;
    // Were the light black, the comparison below would hold for any gel.
    EXPECT_GT(light.x, 0);
    EXPECT_EQ(light, (Vector3f{light.x, light.x / 2, 0}));
}
