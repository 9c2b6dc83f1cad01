/*
 * Checks that burning jets give off light of their own, by adding up the colours of whole pictures
 * with fill light and bloom off. One scene is changed step by step: a water jet, then a fire, then
 * a wall before both. Later checks lean on the order in which objects were added and on the light
 * measured before.
 */
#include "UI/Gx/Scene/FlameRenderer.h"

#include "Model/Base/Fixtures/EffectFixture.h"
#include "UI/Gx/StageFixture.h"

using namespace UI::Gx;
using Model::Base::EffectFixture;

namespace {

class GxFlames : public StageFixture {
protected:
    EffectFixture& AddBurningJet(EffectFixture::EffectKind kind) {
        auto& jet = static_cast<EffectFixture&>(
            *builder.project->objects.Append(std::make_unique<EffectFixture>(builder.project.get(), kind)));
        manager.Run(16);
        jet.RequestFeature(EffectFixture::EffectOutputFeature, 0, 1, false, nullptr);
        manager.Run(1000, 16);
        return jet;
    }
    /// Of the whole picture, in red, green and blue.
    Vector3f MeasureLight() {
        camera = {.eye = {0, 3, 15}, .target = {0, 3, 0}, .fieldOfView = 40, .fillStrength = 0, .bloom = 0};
        manager.Run(1); // The next frame.
        Vector3f sum;
        for (const auto& [red, green, blue, alpha] : Draw())
            sum = sum + Vector3f{red, green, blue};
        return sum;
    }
};

} // namespace

TEST_F(GxFlames, ShineByThemselves) {
    AddBurningJet(EffectFixture::EffectKind::Water);
    EXPECT_EQ(MeasureLight().x, 0) << "water doesn't";
    EffectFixture& fire = AddBurningJet(EffectFixture::EffectKind::Fire);
    const Vector3f light = MeasureLight();
    EXPECT_GT(light.x, 1.5f * light.y);
    EXPECT_GT(light.y, 2 * light.z);
    EXPECT_GT(light.z, 1000);

    AddBox({0, 3, 5}, {20, 20, 1});
    EXPECT_EQ(MeasureLight().x, 0) << "a wall stands before it";
    // The jets took places 0 and 1 and the wall place 2. Taking away the last one leaves the fire
    // at 1, where it is removed further down.
    builder.project->objects.RemoveAt(2);
    EXPECT_GT(MeasureLight().x, light.x / 2);
    fire.hidden.Set(true, false);
    EXPECT_EQ(MeasureLight().x, 0);
    fire.hidden.Set(false, false);
    builder.project->objects.RemoveAt(1);
    EXPECT_EQ(MeasureLight().x, 0);
}
