/*
 * Builds lighting fixtures with random ranges, trims, limits and places, aims them at points and
 * measures how far the resulting beam passes from the target. Hang assembles a fixture and hands
 * it to the project, AimAtPoint moves it, and GetBeam lets the manager run before it reads the
 * beam as a ray. Two smaller tests check the axis reported for consoles and the positions written
 * into a feedback buffer. The random numbers start from a fixed seed, so a failing pass can be
 * repeated.
 */
#include "Model/Base/Fixtures/LightingFixtureAim.h"

#include "Core/RandomGenerator.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/RecordTest.h"
#include "Model/Base/Universes/DmxUniverseFeedbackBuffer.h"
#include "Model/RealTime/TestMechanics.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

namespace Model::Base {
namespace {

using AxisKind = LightingFixturePart::AxisKind;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using FixtureTypes = LightingFixture::FixtureTypes;

// A half line in the space of the project. The direction has to have length 1, or GetDistance
// gives wrong results.
struct Ray {
    Vector3f origin;
    Vector3f direction;

    // Goes along the ray only forwards, so a beam that points away from the target doesn't count
    // as a hit. From the origin along +z, the point (3, 0, -4) is 5 away, not 3.
    float GetDistance(const Vector3f& point) const {
        const Vector3f way = point - origin;
        return (way - direction * std::max(way.Dot(direction), 0.0f)).GetLength();
    }
};

/// Makes fixtures of any kind, mounted and set up in any way.
class LightingFixtureAimTest : public RecordTest {
protected:
    // The objects go while the manager, a member of this class, still exists.
    ~LightingFixtureAimTest() override { project->objects.Clear(); }

    // Both ends can come up, as the remainder runs from 0 to 10000. With -20, 20 and a remainder
    // of 2500 the result is -10.
    float Pick(float least, float greatest) {
        return least + (greatest - least) * static_cast<float>(random.Next() % 10'001) / 10'000;
    }
    bool Toss() { return random.Next() % 2; }
    Matrix4f PickPlace() {
        return Matrix4f::CreateFromEulerAngles({Pick(-3, 3), Pick(-3, 3), Pick(-3, 3)}) *
               Matrix4f::CreateTranslation(Pick(-5, 5), Pick(0, 8), Pick(-5, 5));
    }

    // Trims, inversions and limits are set only for what can move. Each limit takes at most a
    // quarter of the range, so at least half of it remains: a range of 400 keeps 200 or more.
    std::unique_ptr<LightingFixture> Create(FixtureTypes type, float panRange, float tiltRange) {
        std::unique_ptr<LightingFixture> fixture = LightingFixture::Create(project.get(), type);
        LightingFixtureDefinition& definition = fixture->definition;
        definition.panRange = panRange;
        definition.tiltRange = tiltRange;
        if (panRange + tiltRange > 0) {
            definition.panTrim = Pick(-20, 20);
            definition.tiltTrim = Pick(-20, 20);
            definition.panInverse = Toss();
            definition.tiltInverse = Toss();
            fixture->invertPan.Store(Toss());
            fixture->invertTilt.Store(Toss());
            fixture->limitPanStart.Store(Pick(0, panRange / 4));
            fixture->limitPanEnd.Store(Pick(0, panRange / 4));
            fixture->limitTiltStart.Store(Pick(0, tiltRange / 4));
            fixture->limitTiltEnd.Store(Pick(0, tiltRange / 4));
        }
        return fixture;
    }
    // Parts are referred to by their index in the list, so a parent has to be added before its
    // children. The body is placed at the origin of the joint it turns about.
    void AddPart(LightingFixture& fixture, const LightingFixturePart::Joint& joint = {}) {
        fixture.parts.AppendWithoutUndo(std::make_unique<LightingFixturePart>(
            project.get(), joint, LightingFixtureBody::Create(project.get(), {.position = joint.origin})));
    }
    void AddLightSource(LightingFixture& fixture) {
        auto source = std::make_unique<LightingFixtureLightSource>(project.get());
        source->kind = LightingFixtureLightSource::Kind::Light;
        // The light sits on the last part, so this must be called after all parts are there. A
        // moving head with base, yoke and head gets index 2, one that only tilts gets 1.
        source->partIndex = static_cast<int32_t>(fixture.parts.GetCount()) - 1;
        fixture.lightSources.AppendWithoutUndo(std::move(source));
    }

    /// A fixture of the type, in its project, and what turns its beam: itself or an accessory.
    LightingFixture& Hang(FixtureTypes type, bool onlyTilts = false) {
        // These two kinds don't shine themselves; they are mounted on a conventional fixture,
        // which carries the light.
        const bool isAccessory = type == FixtureTypes::FrontMountMirror || type == FixtureTypes::MovingYoke;
        const bool isMirror = type == FixtureTypes::MovingMirror || type == FixtureTypes::FrontMountMirror;
        // Mirrors get smaller ranges than heads and yokes. A range of 0 means that the axis is
        // missing.
        const float panRange = type == FixtureTypes::Conventional || onlyTilts ? 0
                               : isMirror                                      ? Pick(60, 180)
                                                                               : Pick(360, 540);
        const float tiltRange = type == FixtureTypes::Conventional ? 0
                                : isMirror                         ? Pick(30, 90)
                                                                   : Pick(180, 270);
        std::unique_ptr<LightingFixture> fixture = Create(type, panRange, tiltRange);
        AddPart(*fixture);
        // Mirrors have no part that pans, only the ranges in their definition.
        if (panRange != 0 && !isMirror)
            AddPart(*fixture, {.parentIndex = 0,
                               .axis = AxisKind::Pan,
                               .axisIndex = 1,
                               .origin = {0, -0.1f, 0},
                               .direction = {0, Toss() ? -1.0f : 1.0f, 0},
                               .range = panRange});
        if (type == FixtureTypes::MovingHead) {
            // Without pan the tilt axis lies along x, in one direction or the other. With pan it
            // may have any angle around the vertical.
            const float angle = onlyTilts ? Toss() * std::numbers::pi_v<float> : Pick(-3, 3);
            AddPart(*fixture, {.parentIndex = onlyTilts ? 0 : 1,
                               .axis = AxisKind::Tilt,
                               .axisIndex = 1,
                               .origin = {0, -0.4f, 0},
                               .direction = {std::cos(angle), 0, std::sin(angle)},
                               .range = tiltRange});
        }
        LightingFixture* accessory = nullptr;
        if (isAccessory) {
            // Taken before the fixture is moved into its host, after which the local pointer holds
            // the host instead.
            accessory = fixture.get();
            std::unique_ptr<LightingFixture> host = Create(FixtureTypes::Conventional, 0, 0);
            AddPart(*host);
            accessory->host.Store(host.get());
            (type == FixtureTypes::MovingYoke ? host->yoke : host->frontMount).Store(std::move(fixture));
            fixture = std::move(host);
        }
        // For an accessory this is already the host, which has a single part, so the light gets
        // index 0.
        AddLightSource(*fixture);
        fixture->SetTransformation(PickPlace(), false);
        // Comes after the parts, the light and the place have been set, and before the project
        // gets the fixture.
        fixture->CompleteParts();
        auto& hung = static_cast<LightingFixture&>(*project->objects.Append(std::move(fixture)));
        // Callers get what moves. For an accessory the fixture with the light is reached through
        // its host.
        return accessory ? *accessory : hung;
    }
    /// When it has got there.
    Ray GetBeam(const LightingFixture& lamp) {
        // Long enough for any movement to end; otherwise the ray would show the fixture on its
        // way.
        manager.Run(60'000, 60'000);
        LightBeam::RealTimeState state;
        lamp.GetBeams().Get().at(0)->CopyRealTimeState(state);
        // Origin and direction are given relative to the beam, and the matrix brings both into the
        // space of the project.
        const Matrix4f& matrix = state.parameters.matrix;
        return {matrix.TransformPoint(state.origin), matrix.TransformDirection(state.direction)};
    }

    RealTime::TestManager manager;
    Core::RandomGenerator random{11};
};

TEST_F(LightingFixtureAimTest, BeamsPassThroughThePoint) {
    constexpr FixtureTypes Types[] = {FixtureTypes::Conventional, FixtureTypes::MovingMirror,
                                      FixtureTypes::MovingHead, FixtureTypes::FrontMountMirror,
                                      FixtureTypes::MovingYoke};
    // Each type gets 200 passes. Every fourth i makes a moving head without pan, as with 12 and
    // 32.
    for (int i = 0; i < 1000; ++i) {
        const FixtureTypes type = Types[i % std::size(Types)];
        LightingFixture& mover = Hang(type, type == FixtureTypes::MovingHead && i % 4 == 0);
        LightingFixture& lamp = mover.host.Get() ? *mover.host.Get() : mover;
        // A conventional fixture has no axes to move, so it gets a new place instead.
        const auto moveAnywhere = [&] {
            mover.RequestFeature(Fixture::PanFeature, 0, Pick(-1, 1), true, nullptr);
            mover.RequestFeature(Fixture::TiltFeature, 0, Pick(-1, 1), true, nullptr);
            if (type == FixtureTypes::Conventional)
                mover.SetTransformation(PickPlace(), false);
        };
        moveAnywhere();
        const Ray beam = GetBeam(lamp);
        // Lies on a beam the fixture has really had, since limits and ranges may put an arbitrary
        // point out of reach.
        const Vector3f target = beam.origin + beam.direction * 10; // So it is within reach.
        // Turns it away again, so that the aiming has something to do.
        moveAnywhere();
        // Called on the fixture with the light even where an accessory does the turning, so the
        // aiming has to find it.
        lamp.AimAtPoint(target, true, nullptr);
        ASSERT_LT(GetBeam(lamp).GetDistance(target), 0.01f) << i << " type " << static_cast<int>(type);
        // Ends the references to mover and lamp; the next pass hangs a new fixture.
        project->objects.Clear();
    }
}

TEST_F(LightingFixtureAimTest, ConsolesKnowTheTiltAxis) {
    for (int i = 0; i < 50; ++i) {
        LightingFixture& head = Hang(FixtureTypes::MovingHead);
        // Unequal limits would shift the middle of the pan range. CompleteParts has to run again
        // to take the new limit into account.
        head.limitPanEnd.Store(head.limitPanStart.Get()); // The middle stays where it is.
        head.CompleteParts();
        const LightingFixturePart& yoke = *head.parts.At(1);
        // The joint gives the axis relative to the yoke. The yoke at rest and then the place of
        // the fixture carry it into the project.
        const Vector3f axis = (yoke.restTransformation.Get() * head.GetTransformation())
                                  .TransformDirection(head.parts.At(2)->joint.direction);
        // The first axis of the place is the tilt axis, direction included, so an axis with the
        // opposite sign wouldn't pass.
        EXPECT_LT((LightingFixtureAim::GetBeamAxisPlace(head).GetAxis(0) - axis).GetLength(), 1e-4f);
        EXPECT_EQ(LightingFixtureAim::GetBeamAxis(head).origin, head.parts.At(2)->joint.origin);
    }
}

TEST_F(LightingFixtureAimTest, ConsolesHearOfPositions) {
    LightingFixture& head = Hang(FixtureTypes::MovingHead);
    DmxUniverseFeedbackBuffer sink;
    head.AimAtPoint({}, false, &sink);
    EXPECT_TRUE(sink.GetPositions().empty()) << "it has no channel";
    head.channel.Set(7, false);
    head.AimAtPoint({1, 0, 2}, false, &sink);
    // A second aim at the same channel doesn't add a second position.
    head.AimAtPoint({}, false, &sink);
    ASSERT_EQ(sink.GetPositions().size(), 1);
    const DmxUniverseFeedbackBuffer::Position& position = sink.GetPositions()[0];
    EXPECT_EQ(position.channel, 7);
    EXPECT_TRUE(position.isFine);
}

} // namespace
} // namespace Model::Base
