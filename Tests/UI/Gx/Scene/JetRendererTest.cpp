/*
 * Measures the light of effect jets by adding up the pixels of a rendered stage. AddOpenJet puts a
 * jet into the project and lets it run for a while, and MeasureLight moves the camera to a fixed
 * place and draws. The tests then compare sums, before and after something is put in the way, lit,
 * hidden or removed. The sums have no unit of their own, so the checks use ratios, exact zeros and
 * rough lower bounds.
 */
#include "UI/Gx/Scene/JetRenderer.h"

#include "Model/Base/Fixtures/EffectFixture.h"
#include "Model/Base/Resources/Material.h"
#include "Model/Base/Resources/MaterialProperty.h"
#include "UI/Gx/StageFixture.h"

using namespace UI::Gx;
using Model::Base::EffectFixture;

namespace {

class GxJets : public StageFixture {
protected:
    EffectFixture& AddOpenJet(EffectFixture::EffectKind kind) {
        auto& jet = static_cast<EffectFixture&>(
            *builder.project->objects.Append(std::make_unique<EffectFixture>(builder.project.get(), kind)));
        // The manager runs once with the new jet before the feature is requested, and much longer
        // afterwards, so that the stream has time to build up before it is measured.
        manager.Run(16);
        jet.RequestFeature(EffectFixture::EffectOutputFeature, 0, 1, false, nullptr);
        manager.Run(1000, 16);
        return jet;
    }
    /// Of the whole picture, in red, green and blue.
    Vector3f MeasureLight() {
        // Without fill light and bloom, a picture in which nothing shines is exactly 0, which many
        // checks rely on.
        camera = {.eye = {0, 3, 15}, .target = {0, 3, 0}, .fieldOfView = 40, .fillStrength = 0, .bloom = 0};
        manager.Run(1); // The next frame.
        Vector3f sum;
        for (const auto& [red, green, blue, alpha] : Draw())
            sum = sum + Vector3f{red, green, blue};
        return sum;
    }
};

} // namespace

TEST_F(GxJets, ShineWhenTheyBurn) {
    AddOpenJet(EffectFixture::EffectKind::Water);
    EXPECT_EQ(MeasureLight().x, 0) << "water doesn't";
    EffectFixture& fire = AddOpenJet(EffectFixture::EffectKind::Fire);
    const Vector3f light = MeasureLight();
    // Fire is more red than green and more green than blue.
    EXPECT_GT(light.x, 1.5f * light.y);
    EXPECT_GT(light.y, 2 * light.z);
    EXPECT_GT(light.z, 1000);

    // The eye is at z = 15 and the jets are at 0, so a wall at 5 hides them.
    AddBox({0, 3, 5}, {20, 20, 1});
    EXPECT_EQ(MeasureLight().x, 0) << "a wall stands before it";
    // Objects stand in the order they were added: water is 0, fire 1 and the wall 2.
    builder.project->objects.RemoveAt(2);
    // Time has gone on and the flames have changed, so only half of the light is asked for.
    EXPECT_GT(MeasureLight().x, light.x / 2);
    fire.hidden.Set(true, false);
    EXPECT_EQ(MeasureLight().x, 0);
    // Shown again first, so that the darkness below comes from the removal and not from hiding.
    fire.hidden.Set(false, false);
    builder.project->objects.RemoveAt(1);
    EXPECT_EQ(MeasureLight().x, 0);
}

TEST_F(GxJets, AreDimmedByGlassBeforeThemOnly) {
    AddOpenJet(EffectFixture::EffectKind::Fire);
    const float plain = MeasureLight().x;
    // The pane stands behind the jet first, then between it and the eye.
    for (const float z : {-4.0f, 4.0f}) {
        Model::Base::Static& pane = AddBox({0, 3, z}, {20, 20, 0.01f});
        pane.material.material.Set(std::make_unique<Model::Base::Material>(builder.project.get()), false);
        pane.material.material->transparency.Set(0.1f, false);
        const float part = MeasureLight().x / plain;
        if (z < 0)
            EXPECT_NEAR(part, 1, 0.2f);
        else
            EXPECT_LT(part, 0.3f);
        // The jet is 0, the pane 1. It has to go before the next one is measured.
        builder.project->objects.RemoveAt(1);
    }
}

TEST_F(GxJets, OfWaterAndGasShowTheLightOfLamps) {
    using Kind = EffectFixture::EffectKind;
    for (const Kind kind : {Kind::Water, Kind::Gas}) {
        AddOpenJet(kind);
        EXPECT_EQ(MeasureLight().x, 0);
        Model::Base::LightBeam& lamp = AddLamp(Matrix4f::CreateTranslation(0, 10, 0), 30);
        const Vector3f white = MeasureLight();
        EXPECT_GT(white.x, 1000);
        lamp.UpdateState([](auto& state) { state.parameters.cellColors[0] = {1, 0, 0}; });
        const Vector3f red = MeasureLight();
        // White light loses its green and blue but keeps its red, so the red of the picture should
        // hardly change.
        EXPECT_NEAR(red.x / white.x, 1, 0.1f);
        EXPECT_LT(red.y, red.x / 10);

        // A roof keeps the light away.
        AddBox({0, 8, 0}, {4, 0.5f, 4}).affectsLight.Set(true, true);
        EXPECT_LT(MeasureLight().x, red.x / 20);
        // The next kind has to start in the dark, without this lamp and roof.
        builder.project->objects.Clear();
    }
    AddLamp(Matrix4f::CreateTranslation(0, 10, 0), 30);
    // Appended without AddOpenJet, so its output is never requested.
    builder.project->objects.Append(
        std::make_unique<EffectFixture>(builder.project.get(), EffectFixture::EffectKind::Water));
    EXPECT_EQ(MeasureLight().x, 0) << "it is closed";
}

/// Else it is black smoke before a bright sky.
TEST_F(GxJets, OfGasAreWhiteByDay) {
    AddSky();
    Model::Base::Static& wall = AddBox({0, 3, -5}, {40, 40, 1});
    wall.material.material.Set(std::make_unique<Model::Base::Material>(builder.project.get()), false);
    // Black, so that the wall behind the jet adds little to the light that is measured before.
    wall.material.material->baseColor.Set(Core::Types::Color(0xFF000000), false);
    const float before = MeasureLight().x;
    AddOpenJet(EffectFixture::EffectKind::Gas);
    EXPECT_GT(MeasureLight().x, 1.5f * before);
}
