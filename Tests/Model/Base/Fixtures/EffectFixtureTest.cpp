/*
 * Effect fixtures are opened, shut and turned through feature requests, control requests or DMX
 * levels, and judged by how far their particles have come a moment later. Time passes only when a
 * test runs the manager, so each change needs a run before its effect can be seen, and a long one
 * before old particles stop counting. The last test writes and reads the fixture in older formats
 * instead.
 */
#include "Model/Base/Fixtures/EffectFixture.h"

#include "Model/Base/RecordTest.h"
#include "Model/Base/TestFixture.h"
#include "Model/RealTime/TestMechanics.h"

#include <algorithm>
#include <cmath>

namespace Model::Base {
namespace {

using Core::Types::Composite::Vector3f;
using Kind = EffectFixture::EffectKind;
using RealTime::ControlRequest;

class EffectFixtureTest : public RecordTest {
protected:
    // Members of this class are destroyed before those of its base, so fixtures left in the
    // project would outlive the manager.
    ~EffectFixtureTest() override { // The manager goes before the project.
        project->GetUndo().Clear();
        project->objects.Clear();
    }

    EffectFixture& Add(Kind kind) {
        auto& jet = static_cast<EffectFixture&>(
            *project->objects.Append(std::make_unique<EffectFixture>(project.get(), kind)));
        manager.Run(16);
        return jet;
    }
    static void Open(Fixture& jet, float flow) {
        jet.RequestFeature(Fixture::EffectOutputFeature, 0, flow, false, nullptr);
    }
    /// Of what has come out in a moment.
    Vector3f GetFront(const EffectFixture& jet) {
        manager.Run(16);
        manager.Run(100);
        // Stays zero if there are no particles, which is how the tests recognise a jet that is
        // shut.
        Vector3f front;
        for (const auto& particle : jet.GetParticles()->GetParticles()) {
            if (particle.centre.GetLength() > front.GetLength())
                front = particle.centre;
        }
        return front;
    }

    RealTime::TestManager manager;
};

TEST_F(EffectFixtureTest, ValveAndPumpLetItRun) {
    EffectFixture& water = Add(Kind::Water);
    EXPECT_EQ(GetFront(water), Vector3f());
    Open(water, 1);
    // At 9.9 a second, 0.1 seconds give 0.99. The fall in that time is about 0.05, which the
    // tolerance covers.
    EXPECT_NEAR(GetFront(water).y, 0.1f * 9.9f, 0.1f); // Less what it falls.
    Open(water, 0);
    // Particles from the stronger jet must be gone first, or GetFront would find them farther out
    // than the new ones.
    manager.Run(3000);
    Open(water, 0.5f);
    EXPECT_NEAR(GetFront(water).y, 0.05f * 9.9f, 0.1f);
    // The valve stays at 0.5, so it is this request alone that ends the jet.
    water.ApplyControlNow({.type = ControlRequest::ExtraChannel, .first = 2, .last = 2}, 1);
    manager.Run(3000);
    EXPECT_EQ(GetFront(water), Vector3f()) << "the pump stops it";

    EffectFixture& fire = Add(Kind::Fire);
    // Fire doesn't scale down as water does: 0.5 gives nothing at all, while 0.6 gives a full
    // flame.
    Open(fire, 0.5f);
    EXPECT_EQ(GetFront(fire), Vector3f());
    Open(fire, 0.6f);
    EXPECT_GT(GetFront(fire).y, 0.8f);
    fire.verticalHeight.Set(-5, false);
    manager.Run(3000);
    EXPECT_EQ(GetFront(fire), Vector3f());
}

TEST_F(EffectFixtureTest, AnotherModeShutsIt) {
    DmxUniverse& universe = *project->universes.Append(std::make_unique<DmxUniverse>(project.get()));
    EffectFixture& water = Add(Kind::Water);
    auto controller = std::make_unique<FixtureController>(water);
    for (const uint16_t channel : {1, 3}) { // In the second mode, nothing opens the valve.
        FixtureControllerMode mode;
        mode.parameters.push_back(MakeParameter(ControlRequest::ExtraChannel));
        // The extra channel's number decides what the level acts on. Number 1 is the valve; number
        // 3 leaves it alone.
        mode.parameters[0].commands[0].first = mode.parameters[0].commands[0].last = channel;
        controller->modes.push_back(mode);
    }
    controller->patch.universe.Set(&universe, false);
    controller->activeMode.Store(0);
    water.controllers.Append(std::move(controller));
    universe.SetChannelLevel(0, 255);
    EXPECT_GT(GetFront(water).y, 0.5f);
    // No level is sent after this, so the change of mode itself has to shut the valve that the
    // first mode opened.
    water.controllers.At(0)->activeMode.Set(1, false);
    manager.Run(3000);
    EXPECT_EQ(GetFront(water), Vector3f());
}

TEST_F(EffectFixtureTest, TheNozzleTurnsAndTilts) {
    EffectFixture& water = Add(Kind::Water);
    // With a range of 180 degrees, a tilt of 1 is 90 degrees from the middle, so the jet lies flat
    // along z instead of rising.
    water.tiltRange.Set(180, false);
    water.floorOffset.Set(10, false);
    water.RequestFeature(Fixture::TiltFeature, 0, 1, false, nullptr);
    EXPECT_EQ(water.GetFeatureValue(Fixture::TiltFeature, 0), 1);
    EXPECT_EQ(water.GetFeatureValue(Fixture::PanFeature, 0), 0.5f);
    EXPECT_FALSE(water.GetFeatureValue(Fixture::IrisFeature, 0));
    // The nozzle needs time to get there. If the valve opened at once, particles would leave in
    // directions on the way.
    manager.Run(1000);
    Open(water, 1);
    EXPECT_GT(GetFront(water).z, 0.8f);
    Open(water, 0);
    manager.Run(3000);
    water.RequestFeature(Fixture::PanFeature, 0, 0.5f, false, nullptr);
    manager.Run(1000);
    Open(water, 1);
    EXPECT_LT(GetFront(water).x, -0.8f);
}

TEST_F(EffectFixtureTest, OldProjectsKnowWaterOnly) {
    EffectFixture water(project.get(), Kind::Water);
    water.floorOffset.Store(2);
    const EffectFixture gas(project.get(), Kind::Gas);
    // The older format has no way to express gas, so nothing is written, rather than a fixture
    // that would come back as water.
    EXPECT_TRUE(Write<Object>(gas, 2021000019).empty());
    EXPECT_EQ(Read<EffectFixture>(Write<Object>(gas))->effectKind, Kind::Gas);
    const auto old = Read<EffectFixture>(Write<Object>(water, 230000017), 230000017);
    EXPECT_EQ(old->effectKind, Kind::Water);
    // The offset of 2 is lost, as this format doesn't carry it, and reading falls back to 0.
    EXPECT_EQ(old->floorOffset.Get(), 0);

    // The block name of old files still has to lead to this class.
    BlockTreeWriter tree("WaterJetFixture");
    tree.Add<float>("VerticalHeight", 7);
    EXPECT_EQ(ReadBlock<EffectFixture>(tree)->verticalHeight.Get(), 7);
}

} // namespace
} // namespace Model::Base
