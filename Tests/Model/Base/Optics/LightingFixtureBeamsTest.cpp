/*
 * Hangs sample lamps in a demo project, feeds them levels, lets time pass and checks the beams
 * that come out. Levels go from the universe through the patch and the lamp's mechanics into the
 * real-time state of a beam, which GetBeam copies and moves into the world. New levels show after
 * manager.Run has given the mechanics time to arrive. The tests share one manager, builder and
 * universe, so those that hang a second lamp at the same channels clear the objects first.
 */
#include "Model/Base/Optics/LightingFixtureBeams.h"

#include "Core/IO/MemoryStreamReader.h"
#include "Core/IO/MemoryStreamWriter.h"
#include "DemoProject/Builder.h"
#include "DemoProject/SampleFixtures.h"
#include "Model/Base/Project/ProjectStream.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Universes/DmxUniverse.h"
#include "Model/RealTime/TestMechanics.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

namespace Model::Base {
namespace {

using AccessoryTypes = LightingFixture::AccessoryTypes;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using FixtureTypes = LightingFixture::FixtureTypes;

void ExpectNear(const Vector3f& found, const Vector3f& expected, float tolerance = 1e-3f) {
    EXPECT_LT((found - expected).GetLength(), tolerance) << found.x << ' ' << found.y << ' ' << found.z;
}

/// Lamps on the universe "Stage", with levels as from a console.
class LightingFixtureBeamsTest : public testing::Test {
protected:
    struct Beam {
        Vector3f origin;
        Vector3f direction;
        Vector3f color;
        LightBeam::RealTimeState state;
    };

    LightingFixtureBeamsTest() { builder.AddNamed(builder.project->gobos, U"Horizon"); } // For slots.
    // Runs before the members are destroyed, so the lamps go while the manager, the project and
    // the universe still exist.
    ~LightingFixtureBeamsTest() override { builder.project->objects.Clear(); }

    // Patches the lamp at 1, where the first value of SetLevels reaches it. The single step of the
    // manager lets tests call GetBeam at once. The project owns the lamp, so the reference ends
    // when the objects are cleared.
    LightingFixture& Hang(std::unique_ptr<LightingFixture> fixture) {
        SampleFixtures::Patch(*fixture, 1);
        auto& hung = static_cast<LightingFixture&>(*builder.project->objects.Append(std::move(fixture)));
        manager.Run(1);
        return hung;
    }
    // Channels after the last value keep their levels: SetLevels({0}) following {128, 0, 128, 0,
    // 128} changes the first byte of the pan alone.
    void SetLevels(std::initializer_list<uint8_t> levels) {
        uint32_t channel = 0;
        for (const uint8_t level : levels)
            universe.SetChannelLevel(channel++, level);
    }
    /// Into the world.
    static Beam GetBeam(const LightingFixture& fixture, size_t index = 0) {
        Beam beam;
        fixture.GetBeams().Get()[index]->CopyRealTimeState(beam.state);
        const Matrix4f& matrix = beam.state.parameters.matrix;
        beam.origin = matrix.TransformPoint(beam.state.origin);
        beam.direction = matrix.TransformDirection(beam.state.direction);
        beam.color = beam.state.parameters.cellColors[0];
        return beam;
    }

    RealTime::TestManager manager;
    Builder builder;
    // Initialized from the builder, so it has to be declared after it.
    DmxUniverse& universe = builder.AddNamed(builder.project->universes, U"Stage");
};

TEST_F(LightingFixtureBeamsTest, HeadsFollowTheirLevels) {
    // Each axis has two channels, high byte first: 128 and 0 make 0x8000, the middle of the range,
    // where the head points straight down.
    SetLevels({128, 0, 128, 0});
    LightingFixture& head = Hang(SampleFixtures::CreateMovingHead(builder));
    ExpectNear(GetBeam(head).origin, {0, -0.58f, 0});
    ExpectNear(GetBeam(head).direction, {0, -1, 0});

    // 0xAAAA is 2/3 of 65535, and 2/3 of the 540 degrees of pan is 360, which is 90 past the
    // middle at 270. 0xD554 is 5/6, a third of the tilt range past its middle, and that third
    // makes the 90 degrees up.
    SetLevels({0xAA, 0xAA, 0xD5, 0x54}); // A quarter of a turn, and up to the horizon.
    manager.Run(5000);
    // The lens sits 0.18 from the tilt axis at a height of -0.4: first below it, at -0.58, and now
    // beside it.
    ExpectNear(GetBeam(head).origin, {0.18f, -0.4f, 0});
    ExpectNear(GetBeam(head).direction, {1, 0, 0});

    // All the way round, in small steps.
    SetLevels({0, 0});
    // The tilt channels keep the horizon. Pointing straight down, the beam would have no heading
    // to measure.
    manager.Run(5000);
    SetLevels({255, 255});
    float turn = 0;
    // The last direction can't tell one and a half turns from half a turn, so the loop adds up the
    // change of each step.
    for (Vector3f before = GetBeam(head).direction; manager.time < 120'000;) {
        manager.Run(20);
        const Vector3f direction = GetBeam(head).direction;
        // Cross and dot product of the headings in the x-z plane give the signed angle between
        // them. It is unambiguous while a step stays below half a turn.
        turn += std::atan2(before.x * direction.z - before.z * direction.x,
                           before.x * direction.x + before.z * direction.z);
        before = direction;
    }
    EXPECT_NEAR(std::abs(turn) * 180 / std::numbers::pi, 540, 0.5);
}

TEST_F(LightingFixtureBeamsTest, EightBitsMissTheMiddle) {
    std::unique_ptr<LightingFixture> head = SampleFixtures::CreateMovingHead(builder);
    FixtureControllerParameter& pan = head->controllers.At(0)->modes[0].parameters[0];
    pan.resolution = FixtureControllerParameter::Resolution::Single;
    pan.commands[0].to = 255;
    const LightingFixture& fixture = Hang(std::move(head));
    SetLevels({128, 0, 0xD5, 0x54});
    manager.Run(5000);
    const Vector3f direction = GetBeam(fixture).direction;
    // 128 / 255 * 540 is 271.06, so the head stands 1.06 degrees past the middle at 270. The
    // absolute values measure from the z axis, whichever way the head faces.
    EXPECT_NEAR(std::atan2(std::abs(direction.x), std::abs(direction.z)) * 180 / std::numbers::pi, 1.06,
                0.01);
}

TEST_F(LightingFixtureBeamsTest, ColorsComeFromFlagsAndEmitters) {
    LightingFixture& head = Hang(SampleFixtures::CreateMovingHead(builder));
    EXPECT_EQ(GetBeam(head).color, Vector3f());
    SetLevels({128, 0, 128, 0, 255});
    manager.Run(1000);
    const Vector3f white = GetBeam(head).color;
    EXPECT_GT(white.y, 0.8f);
    SetLevels({128, 0, 128, 0, 255, 0, 255});
    manager.Run(1000);
    const Vector3f cyan = GetBeam(head).color;
    // Dividing by the open beam takes out the color of the lamp and leaves what the flag lets
    // through.
    ExpectNear({cyan.x / white.x, cyan.y / white.y, cyan.z / white.z}, {0.076f, 0.952f, 0.957f}, 2e-3f);
    ExpectNear(LightingFixtureDefinition().flagColors[0].GetColorForWhite(), {0.389f, 0.935f, 0.945f}, 2e-3f);

    head.invertColorMix.Set(true, false); // Now the other two are in the beam.
    manager.Run(1);
    // Blue is gone although no level has changed: the flag at 255 counts as out, those at 0 as
    // fully in.
    EXPECT_LT(GetBeam(head).color.z, 0.1f);

    builder.project->objects.Clear();
    LightingFixture& wash = Hang(SampleFixtures::CreateWashLight(builder));
    SetLevels({255, 0, 0, 255});
    manager.Run(1000);
    const Vector3f blue = GetBeam(wash).color;
    EXPECT_GT(blue.z, 10 * blue.x);
    EXPECT_EQ(GetBeam(wash).state.parameters.cellColors.count, 1);
}

/// What nothing drives rests at 0, and stays out of the light.
TEST_F(LightingFixtureBeamsTest, OnlyWhatIsDrivenIsInverted) {
    LightingFixture& head = Hang(SampleFixtures::CreateMovingHead(builder));
    head.invertColorMix.Set(true, false);
    head.invertIris.Set(true, false);
    SetLevels({128, 0, 128, 0, 255, 0, 255, 255, 255}); // No flag is in the beam.
    manager.Run(1000);
    EXPECT_GT(GetBeam(head).color.y, 0.8f);
    // The iris is set to be inverted too, but the head has none yet, so the 0 at rest doesn't
    // become a closed iris.
    EXPECT_EQ(GetBeam(head).state.parameters.iris, 0);

    // Now there is an iris, and its resting 0 is inverted to 1, which is closed.
    head.internalAccessory.Set(AccessoryTypes::Iris, false);
    manager.Run(1);
    EXPECT_EQ(GetBeam(head).color, Vector3f());
    // The request is in terms of the light: the feature keeps 1 - 0.25 = 0.75, while the beam and
    // GetFeatureValue report 0.25.
    head.RequestFeature(Fixture::IrisFeature, 0, 0.25f, false, nullptr);
    manager.Run(1000);
    EXPECT_GT(GetBeam(head).color.y, 0.8f);
    EXPECT_EQ(GetBeam(head).state.parameters.iris, 0.25f);
    EXPECT_EQ(head.GetFeatureValue(Fixture::IrisFeature, 0), 0.25f);
    EXPECT_EQ(head.features.iris, 0.75f);

    builder.project->objects.Clear();
    LightingFixture& wash = Hang(SampleFixtures::CreateWashLight(builder));
    wash.invertColorMix.Set(true, false);
    // Inverted, the first emitter at 255 counts as 0 and those at 0 count as full, so blue
    // outweighs red.
    SetLevels({255, 255, 0, 0});
    manager.Run(1000);
    EXPECT_GT(GetBeam(wash).color.z, 2 * GetBeam(wash).color.x);
    EXPECT_EQ(wash.GetFeatureValue(Fixture::Emitter1Feature, 0), 0);
    // Nothing drives the wash after this. If inversion reached the emitters at rest, they would
    // count as full.
    wash.controllers.At(0)->patch.universe.Set(nullptr, false);
    wash.ResetMechanics();
    manager.Run(1);
    EXPECT_EQ(GetBeam(wash).color, Vector3f());
}

TEST_F(LightingFixtureBeamsTest, WheelsAndZoomAreTaken) {
    LightingFixture& head = Hang(SampleFixtures::CreateMovingHead(builder));
    EXPECT_EQ(GetBeam(head).state.parameters.wheels[0].current.kind,
              LightBeamRealTimeParameters::Slot::Kind::Empty);
    // The tenth channel is the zoom, 51 / 255 = 0.2. The eleventh turns the wheel, and 85 brings
    // up frame 1, with frame 2 as the next.
    SetLevels({128, 0, 128, 0, 255, 0, 0, 0, 0, 51, 85});
    manager.Run(1000);
    const LightBeamRealTimeParameters shown = GetBeam(head).state.parameters;
    EXPECT_EQ(shown.zoom, 0.2f);
    EXPECT_EQ(shown.wheels[0].blend, 0);
    const FrameList& gobos = *head.wheels.At(0)->frameList.Get();
    EXPECT_EQ(shown.wheels[0].current.image, gobos.frames.At(1)->gobo->image.Get());
    EXPECT_EQ(shown.wheels[0].next.image, gobos.frames.At(2)->gobo->image.Get());

    // Swaps the picture within the gobo, without touching frame or level. The beam has to follow
    // at the next step.
    gobos.frames.At(1)->gobo->image.Set(gobos.frames.At(3)->gobo->image.Get(), false);
    manager.Run(1);
    EXPECT_EQ(GetBeam(head).state.parameters.wheels[0].current.image, gobos.frames.At(3)->gobo->image.Get());
}

/// Only what stands in a gate has an edge.
TEST_F(LightingFixtureBeamsTest, SoftLampsMixColorsThatMove) {
    using Kind = LightBeamRealTimeParameters::Slot::Kind;
    constexpr uint32_t WheelType = 0;
    // Puts a red filter into frame 1 of a new head, turns the wheel part of the way there and
    // returns a copy of what the beam shows, as the head itself is cleared away.
    const auto turnWheel = [&](uint32_t apertureType, uint32_t type) {
        std::unique_ptr<LightingFixture> made = SampleFixtures::CreateMovingHead(builder);
        made->GetMainLightSource()->apertureType = apertureType;
        made->wheels.At(0)->type = type;
        DocumentNodeList<FrameList::Frame>& frames = made->wheels.At(0)->frameList->frames;
        auto red = std::make_unique<Filter>(builder.project.get());
        red->color.Store(FilterColor::FromSrgb(0xFFFF0000));
        red->horizontalFrost.Store(0.8f);
        frames.At(1)->gobo.Store(nullptr);
        frames.At(1)->filter.Store(std::move(red));
        made->CompleteParts();
        LightingFixture& head = Hang(std::move(made));
        const RealTime::ControlRequest request{.type = RealTime::ControlRequest::WheelPosition,
                                               .identifier = RealTime::ControlRequest::Position,
                                               .first = 1,
                                               .last = 1};
        // Positions count from 1, so 1.25 is a quarter of the way from frame 0, which is open, to
        // frame 1 with the filter.
        head.ApplyControlNow(request, 1.25f);
        manager.Run(1000);
        const LightBeamRealTimeParameters::Wheel wheel = GetBeam(head).state.parameters.wheels[0];
        builder.project->objects.Clear();
        return wheel;
    };
    const auto spot = turnWheel(0, WheelType);
    EXPECT_EQ(spot.current.kind, Kind::Empty);
    EXPECT_EQ(spot.next.kind, Kind::Filter);
    EXPECT_FLOAT_EQ(spot.blend, 0.25f);
    // Aperture type 2 or a scroller is enough on its own to replace the two slots and their blend
    // with a single mixed slot.
    for (const auto& wheel : {turnWheel(2, WheelType), turnWheel(0, LightingFixtureWheel::ScrollerType)}) {
        EXPECT_EQ(wheel.blend, 0);
        EXPECT_EQ(wheel.next.kind, Kind::Empty);
        // White for the open three quarters, plus a quarter of the filter. Frost is mixed the same
        // way: 0.8 * 0.25 = 0.2.
        ExpectNear(wheel.current.color, Vector3f{1, 1, 1} * 0.75f + spot.next.color * 0.25f);
        EXPECT_FLOAT_EQ(wheel.current.horizontalFrost, 0.2f);
    }
}

TEST_F(LightingFixtureBeamsTest, BeamsBeginAtTheirLens) {
    std::unique_ptr<LightingFixture> made = SampleFixtures::CreateWashLight(builder);
    made->GetMainLightSource()->apertures[0].centre = {0.3f, 0.1f};
    made->GetMainLightSource()->apertures.Add({.cell = 1}); // Without a size, it doesn't count.
    made->CompleteParts();
    const LightingFixture& bar = Hang(std::move(made));
    ExpectNear(GetBeam(bar).origin, {0.3f, -0.16f, 0.1f});
    EXPECT_EQ(bar.GetBeams().Get()[0]->GetExtent(), 0.2f);
}

/// Their mechanics wait for the first frame, or for whoever asks before.
TEST_F(LightingFixtureBeamsTest, OpenedLampsDoWhatTheirUniverseSays) {
    Hang(SampleFixtures::CreateMovingHead(builder));
    ProjectSerializationContext writing(ProjectStream::NewestVersion);
    Core::Types::Collections::ValBuffer<uint8_t> bytes;
    Core::IO::MemoryStreamWriter writer(bytes);
    ProjectStream::Serialize(*builder.project, writing, writer);
    for (const bool isAskedBefore : {false, true}) {
        SCOPED_TRACE(isAskedBefore);
        ProjectDeserializationContext reading;
        ProjectError error;
        Core::IO::MemoryStreamReader reader(bytes.GetData(), bytes.GetCount());
        const std::unique_ptr<Project> project = ProjectStream::Deserialize(reading, reader, error);
        ASSERT_TRUE(project);
        auto& head = static_cast<LightingFixture&>(*project->objects.At(0));
        // What the lamp answers here, before its levels are set, mustn't stick: the levels that
        // follow have to win.
        if (isAskedBefore) {
            EXPECT_EQ(head.GetFeatureValue(Fixture::ZoomFeature, 0), 0);
            EXPECT_EQ(head.GetFeatureValue(Fixture::PanFeature, 0), 0);
        }
        // The opened project has a universe of its own, which SetLevels wouldn't reach. Dimmer and
        // zoom both get 51, a fifth.
        for (const uint32_t channel : {4, 9})
            project->universes.At(0)->SetChannelLevel(channel, 51);
        const auto expectLight = [&] {
            manager.Run(2000);
            EXPECT_GT(GetBeam(head).color.y, 0.01f);
            EXPECT_EQ(GetBeam(head).state.parameters.zoom, 0.2f);
            EXPECT_EQ(GetBeam(head).state.parameters.wheels.size(), 1);
        };
        expectLight();
        // Undo has to bring back the same object, as the reference to the head is used again
        // afterwards.
        project->objects.RemoveAt(0);
        project->GetUndo().Undo();
        expectLight();
    }
}

/// Renderers hold on to the beams while the user switches this and that. For the address sanitizer.
TEST_F(LightingFixtureBeamsTest, BeamsOutliveSettings) {
    std::unique_ptr<LightingFixture> made = SampleFixtures::CreateSimple(builder, FixtureTypes::Conventional);
    LightingFixtureLightSource& source = *made->GetMainLightSource();
    source.optics.AppendWithoutUndo(source.optics.At(0)->Clone(builder.project.get()));
    LightingFixture& fixture = Hang(std::move(made));
    const LightBeam* const beam = fixture.GetBeams().Get()[0].get();
    constexpr AccessoryTypes Accessories[] = {AccessoryTypes::None, AccessoryTypes::BarnDoors,
                                              AccessoryTypes::TopHat};
    LightBeam::RealTimeState state;
    // Cycles of 2, 3 and 5 make the pattern repeat after 30 passes. Undo comes before the step, so
    // the manager meets a setting and its withdrawal at once.
    for (int i = 0; i < 1000; ++i) {
        fixture.throwsLight.Set(i % 2 != 0, true);
        fixture.externalAccessory.Set(Accessories[i % 3], true);
        source.activeOptics.Set(i % 2, true);
        if (i % 5 == 0)
            builder.project->GetUndo().Undo();
        manager.Run(1);
        beam->CopyRealTimeState(state);
    }
    EXPECT_EQ(fixture.GetBeams().Get()[0].get(), beam);
    // The last pass isn't undone, as 999 % 5 is 4, so the state copied in it has to match the
    // fixture.
    EXPECT_EQ(state.throwsLight, fixture.throwsLight.Get());
}

/// Whoever draws the lights of a fixture lets go of its beams before they are gone.
TEST_F(LightingFixtureBeamsTest, OtherLightSourcesReleaseTheirRenderer) {
    struct Renderer : DocumentNodeExtension {
        explicit Renderer(Kind kind) : DocumentNodeExtension(kind) {}
        void OnNodeReleased(DocumentNode&) override { isReleased = true; }
        void OnNodeChanged(DocumentNode&, uint32_t, bool) override {}
        void OnChildChanged(DocumentNode&, uint32_t, bool) override {}
        void OnReferencedNodeChanged(DocumentNode&, uint32_t, ChangeFlags) override {}

        bool isReleased = false;
    };
    Renderer lights(DocumentNodeExtension::Kind::LightSources);
    Renderer body(DocumentNodeExtension::Kind::Body);
    LightingFixture& fixture = Hang(SampleFixtures::CreateWashLight(builder));
    fixture.AddExtension(&lights);
    fixture.AddExtension(&body);
    // Another wash has matching light sources, so the renderer can stay. The head that follows
    // brings different ones, which releases the extension for the light sources but not the one
    // for the body.
    fixture.CopyFrom(*SampleFixtures::CreateWashLight(builder), Object::CopyContent);
    EXPECT_FALSE(lights.isReleased);
    fixture.CopyFrom(*SampleFixtures::CreateMovingHead(builder), Object::CopyContent);
    EXPECT_TRUE(lights.isReleased);
    EXPECT_FALSE(fixture.FindExtension(lights.GetKind()));
    EXPECT_FALSE(body.isReleased);
    // The extensions live on the stack, while the fixture stays in the project until the test
    // class is destroyed, so it must not keep pointers to them.
    fixture.ReleaseExtensions();
}

TEST_F(LightingFixtureBeamsTest, StillAxesMoveNothing) {
    struct Listener : DocumentNodeExtension {
        Listener() : DocumentNodeExtension(Kind::Body) {}
        void OnNodeReleased(DocumentNode&) override {}
        void OnNodeChanged(DocumentNode&, uint32_t propertyId, bool) override {
            count += propertyId == Object::LightModelChanged;
        }
        void OnChildChanged(DocumentNode&, uint32_t, bool) override {}
        void OnReferencedNodeChanged(DocumentNode&, uint32_t, ChangeFlags) override {}

        int count = 0;
    } listener;
    LightingFixture& head = Hang(SampleFixtures::CreateMovingHead(builder));
    head.affectsLight.Set(true, false);
    head.AddExtension(&listener);
    // Starting again from 0 drops what the preceding change itself announced, and leaves what
    // happens while time passes.
    const auto expectAnnounced = [&](bool isAnnounced) {
        listener.count = 0;
        manager.Run(100, 20);
        EXPECT_EQ(listener.count > 0, isAnnounced);
    };
    SetLevels({128, 0, 128, 0, 255}); // The dimmer.
    // The head has to reach its place first, or its movement would be counted below.
    manager.Run(3000);
    SetLevels({128, 0, 128, 0, 128});
    expectAnnounced(false);
    SetLevels({0});
    expectAnnounced(true);
    head.hidden.Set(true, false);
    expectAnnounced(false);
    head.ReleaseExtensions();
}

/// In front of a lens, and around the whole fixture.
TEST_F(LightingFixtureBeamsTest, AccessoriesTurnTheBeam) {
    LightingFixture& host = Hang(SampleFixtures::CreateHost(builder));
    LightingFixture& mirror = *host.frontMount.Get();
    const auto turn = [&](LightingFixture& accessory, float pan, float tilt) {
        accessory.RequestFeature(Fixture::PanFeature, 0, pan, true, nullptr);
        accessory.RequestFeature(Fixture::TiltFeature, 0, tilt, true, nullptr);
        manager.Run(5000);
    };
    ExpectNear(GetBeam(host).direction, {0, 0, 1});
    turn(mirror, 1, 0); // A quarter of a turn.
    EXPECT_NEAR(std::abs(GetBeam(host).direction.x), 1, 1e-3f);
    turn(mirror, 0, 0);

    host.frontMount.Set(nullptr, false);
    LightingFixture& yoke = *host.yoke.Get();
    // Read without a step of the manager: taking the mirror off shows in the beam at once.
    ExpectNear(GetBeam(host).direction, {0, -1, 0});
    turn(yoke, 0, 1);
    EXPECT_NEAR(std::abs(GetBeam(host).direction.z), 1, 1e-3f);
    // Tilt alone brought the beam onto the z axis. A pan of 0.5 adds a quarter of a turn, onto the
    // x axis.
    turn(yoke, 0.5f, 1);
    EXPECT_NEAR(std::abs(GetBeam(host).direction.x), 1, 1e-3f);
    EXPECT_EQ(host.yokeTransformation.Get(), host.parts.At(0)->movingTransformation.Get());
    host.yoke.Set(nullptr, false);
    manager.Run(1);
    ExpectNear(GetBeam(host).direction, {0, -1, 0});
}

} // namespace
} // namespace Model::Base
