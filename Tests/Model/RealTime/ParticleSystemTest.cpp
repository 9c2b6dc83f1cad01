/*
 * Runs gas, fire and water particle systems on a clock that the tests move by hand, and checks how
 * many particles there are, how high they get and what bounds hold them. A system is made after
 * its TestManager and gets a jet through SetJet; then the manager runs frames and the tests read
 * the particles. The expected numbers come from plain physics: speed, particle size and time in
 * flight.
 */
#include "Model/RealTime/ParticleSystem.h"

#include "TestMechanics.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

namespace Model::RealTime {
namespace {

using Kind = ParticleSystem::Kind;

float GetGreatestHeight(const ParticleSystem& system) {
    float height = 0;
    for (const ParticleSystem::Particle& particle : system.GetParticles())
        height = std::max(height, particle.centre.y);
    return height;
}

// With gravity at 9.81, a speed of 9.9045 carries water to 9.9045² / 19.62 = 5. One particle per
// particle size of travel makes 9.9045 / 0.02 = 495 a second, and the way up and then down to -1
// takes about 2.1 s.
TEST(ParticleSystemTest, WaterRisesAsItsSpeedAllows) {
    TestManager manager;
    ParticleSystem water(Kind::Water);
    manager.Run(16);
    water.SetJet({.velocity = {0, 9.9045f, 0}, .particleSize = 0.02f, .limit = -1});
    float height = 0;
    for (int i = 0; i < 100; ++i) {
        manager.Run(20);
        height = std::max(height, GetGreatestHeight(water));
    }
    EXPECT_NEAR(height, 5, 0.01f);
    EXPECT_NEAR(static_cast<double>(water.GetParticles().size()), 2.1 * 495, 100);
    const Core::Types::Composite::Sphere& bounds = water.GetBounds();
    for (const ParticleSystem::Particle& particle : water.GetParticles()) {
        EXPECT_GT(particle.centre.y, -1);
        EXPECT_LE((particle.centre - bounds.centre).GetLength() + particle.size / 2, bounds.radius + 0.01f);
    }

    water.SetJet({.limit = -1}); // Shut: what flies comes down.
    manager.Run(3000, 20);
    EXPECT_TRUE(water.GetParticles().empty());
    EXPECT_EQ(water.GetBounds().radius, 0);
}

TEST(ParticleSystemTest, AsManyComeOutAtAnyRate) {
    for (const uint32_t ticksPerSecond : {20u, 60u, 144u}) {
        TestManager manager;
        ParticleSystem fire(Kind::Fire);
        manager.Run(5000);
        fire.SetJet({.velocity = {0, 1, 0}, .particleSize = 0.1f, .limit = 10});
        // The ticks are 50, 16 and 6 ms. The last two do not divide 1000, but Run shortens its
        // last tick, so all rates cover exactly one second.
        manager.Run(1000, 1000 / ticksPerSecond);
        EXPECT_NEAR(static_cast<double>(fire.GetParticles().size()), 200, 1) << ticksPerSecond;
    }
}

TEST(ParticleSystemTest, FlamesGoOutAtTheirLimit) {
    TestManager manager;
    ParticleSystem fire(Kind::Fire);
    manager.Run(16);
    fire.SetJet({.velocity = {0, 10, 0}, .particleSize = 0.1f, .limit = 5});
    manager.Run(2000, 16);
    // At speed 10 a flame reaches the limit of 5 after half a second, and the 200 a second of the
    // test above then leave 100 alight.
    EXPECT_NEAR(static_cast<double>(fire.GetParticles().size()), 100, 6);
    EXPECT_LT(GetGreatestHeight(fire), 5.3f);
    EXPECT_GT(GetGreatestHeight(fire), 4.3f);
}

/// Numbers from damaged files, and a program that stood still for a day.
TEST(ParticleSystemTest, NothingHangsTheFrame) {
    const ParticleSystem::Jet jets[] = {
        {.velocity = {0, 28, 0}, .particleSize = 0.02f, .limit = 0},
        {.velocity = {0, 10, 0}, .limit = 0},
        {.velocity = {1e6f, 0, 0}, .particleSize = 0.005f, .limit = -1e9f},
        {.velocity = {NAN, 0, 0}, .particleSize = NAN, .limit = NAN},
        {.velocity = {0, INFINITY, 0}, .particleSize = -1, .limit = INFINITY}};
    for (const Kind kind : {Kind::Gas, Kind::Fire, Kind::Water}) {
        for (const ParticleSystem::Jet& jet : jets) {
            TestManager manager;
            ParticleSystem system(kind);
            manager.Run(16);
            system.SetJet(jet);
            manager.Run(1000, 16);
            // A single tick of 24 hours, as the tick is as long as the run.
            manager.Run(86'400'000, 86'400'000);
            EXPECT_LE(system.GetParticles().size(), 14'000u);
        }
    }
}

} // namespace
} // namespace Model::RealTime
