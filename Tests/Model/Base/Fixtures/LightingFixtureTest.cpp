/*
 * Tests the lighting fixture as a whole: its records and what is repaired or refused in them, how
 * it maps its axes, how it carries accessories, and how it looks on plans. Make builds a complete
 * lamp that the test owns, and Hang hands it to the project, which the tests of undo, listeners
 * and labels need. The record tests send a lamp through Write and Read and look at the copy. The
 * last group builds block trees of old projects and checks which parts, accessories and light
 * sources come of them.
 */
#include "Model/Base/Fixtures/LightingFixture.h"

#include "Core/RandomGenerator.h"
#include "DemoProject/Builder.h"
#include "DemoProject/SampleFixtures.h"
#include "Model/Base/Bodies/BodyModelStore.h"
#include "Model/Base/Fixtures/LightingFixtureMechanics.h"
#include "Model/Base/Project/ProjectVisitor.h"
#include "Model/Base/RecordTest.h"
#include "Model/Base/Scenery/TextMetrics.h"
#include "Model/Base/TestObject.h"
#include "Model/Plots/PlotStyle.h"

#include <gtest/gtest.h>

#include <cmath>
#include <set>

namespace Model::Base {
namespace {

using AccessoryTypes = LightingFixture::AccessoryTypes;
using AxisKind = LightingFixturePart::AxisKind;
using Core::Types::String;
using Core::Types::Composite::Extent;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using FixtureTypes = LightingFixture::FixtureTypes;

class LightingFixtureTest : public RecordTest {
protected:
    // A lamp with one part of the usual shape and one light source, ready to take a mirror at its
    // front. The type decides what else it can hold.
    std::unique_ptr<LightingFixture> Make(FixtureTypes type = FixtureTypes::Conventional) {
        std::unique_ptr<LightingFixture> fixture = LightingFixture::Create(project.get(), type);
        fixture->parts.AppendWithoutUndo(std::make_unique<LightingFixturePart>(
            project.get(), LightingFixturePart::Joint(), LightingFixtureBody::Create(project.get(), {})));
        auto source = std::make_unique<LightingFixtureLightSource>(project.get());
        source->kind = LightingFixtureLightSource::Kind::Light;
        source->apertureType = 1;
        fixture->lightSources.AppendWithoutUndo(std::move(source));
        fixture->definition.acceptsFrontMount = true;
        // Comes last, when the parts, the light source and the definition are in place. A second
        // call finds nothing to change, as a test below checks.
        fixture->CompleteParts();
        return fixture;
    }
    // The project owns the lamp from here on. The reference is good for as long as the lamp hangs
    // there.
    LightingFixture& Hang(std::unique_ptr<LightingFixture> fixture) {
        return static_cast<LightingFixture&>(*project->objects.Append(std::move(fixture)));
    }
    // Hides the Read template of the base class, so the call inside has to name RecordTest.
    std::unique_ptr<LightingFixture> Read(const Bytes& bytes, uint32_t version = Newest) {
        return RecordTest::Read<LightingFixture>(bytes, version);
    }
};

TEST_F(LightingFixtureTest, NewOnesHaveTheirRecord) {
    // A fixed size, so that a changed record is noticed even if it still reads back.
    EXPECT_EQ(Write(*LightingFixture::Create(project.get(), FixtureTypes::Conventional)).size(), 1400);
    EXPECT_FALSE(LightingFixture::Create(project.get(), FixtureTypes::MovingHead)->affectsLight.Get());
    EXPECT_TRUE(LightingFixture::Create(project.get(), FixtureTypes::Generic)->affectsLight.Get());
    const auto fixture = Read(Write(*LightingFixture::Create(project.get(), FixtureTypes::Generic)));
    ASSERT_TRUE(fixture->slotFrames.Get());
    EXPECT_EQ(fixture->slotFrames->name.Get(), U"Slot frames");
}

TEST_F(LightingFixtureTest, DamagedRecordsAreRefused) {
    const auto expectRefused = [this](const LightingFixture& fixture) {
        const Bytes bytes = Write(fixture);
        EXPECT_FALSE(Read(bytes));
    };
    const auto manyCells = Make();
    // 65535 cells are the most that a record may have, so one more is refused and the limit itself
    // still passes.
    manyCells->definition.cellCount = 65536;
    expectRefused(*manyCells);
    manyCells->definition.cellCount = 65535;
    EXPECT_TRUE(Read(Write(*manyCells)));

    const auto manyParts = Make();
    // 1001 parts are one too many. Taking one away leaves 1000, which is accepted.
    while (manyParts->parts.GetCount() < 1001)
        manyParts->parts.AppendWithoutUndo(manyParts->parts.At(0)->Clone(project.get()));
    expectRefused(*manyParts);
    manyParts->parts.RemoveAtWithoutUndo(0);
    EXPECT_TRUE(Read(Write(*manyParts)));

    // A record of another object in place of the accessory, which is the last but one.
    const Bytes whole = Write(*Make());
    // The record ends with a byte of 0 for each of two objects that aren't there. Both are cut
    // off. Then come a 1, the foreign object in the first place, and a 0 for the second.
    Bytes bytes(whole.begin(), whole.end() - 2);
    bytes.push_back(1);
    TestObject other(project.get());
    const Bytes object = Write(other);
    bytes.insert(bytes.end(), object.begin(), object.end());
    bytes.push_back(0);
    // With a reader for its kind the foreign object itself can be read, so the refusal comes from
    // its being no lighting fixture. The table of readers is shared, so the entry has to go again
    // for the sake of other tests.
    Object::GetReaders()[TestObject::TestKind] = TestObject::Read;
    EXPECT_FALSE(Read(bytes));
    Object::GetReaders().erase(TestObject::TestKind);

    // Strobes of 0 Hz.
    const auto slow = Make();
    // Zeros here don't make the record fail. They are replaced on reading, with 1 Hz and 0.06.
    slow->definition.minimumStrobeFrequency = slow->definition.maximumStrobeDuration = 0;
    const auto repaired = Read(Write(*slow));
    EXPECT_EQ(repaired->definition.minimumStrobeFrequency, 1);
    EXPECT_EQ(repaired->definition.maximumStrobeDuration, 0.06f);
}

TEST_F(LightingFixtureTest, OnlySomeHaveAnIris) {
    using Kind = LightingFixtureLightSource::Kind;
    // Stores an iris at 0.5 in a lamp of the given type and kind, and returns what is left of it
    // after reading.
    const auto readIris = [this](FixtureTypes type, Kind kind) {
        const auto fixture = Make(type);
        fixture->GetMainLightSource()->apertureType = 0;
        fixture->GetMainLightSource()->kind = kind;
        fixture->internalAccessory.Store(AccessoryTypes::Iris);
        fixture->features.iris = 0.5f;
        const auto copy = Read(Write(*fixture));
        // The accessory and its value stay together: where one is dropped, the other goes as well.
        EXPECT_EQ(copy->features.iris > 0, copy->internalAccessory.Get() == AccessoryTypes::Iris);
        return copy->features.iris;
    };
    // Of the three, the conventional lamp with plain light keeps its iris. A video source or a
    // moving head loses it.
    EXPECT_EQ(readIris(FixtureTypes::Conventional, Kind::Light), 0.5f);
    EXPECT_EQ(readIris(FixtureTypes::Conventional, Kind::Video), 0);
    EXPECT_EQ(readIris(FixtureTypes::MovingHead, Kind::Light), 0);
}

/// Projects store what was usual for the warm and the cold flag, which let hardly any light pass.
TEST_F(LightingFixtureTest, FlagsGetTheirNewColours) {
    // The colours that a new definition has now. The warm flag is at index 3 and the cold one at
    // index 4.
    const std::array<FilterColor, 5> usual = LightingFixtureDefinition().flagColors;
    const FilterColor formerWarm{{0.5362f, 0.4125f, 0.0819f}, 6500};
    const FilterColor formerCold{{0.1793f, 0.1657f, 0.1075f}, 6500};
    // Differs from the former cold flag in its luminance alone, 0.12 in place of 0.1075. That is
    // enough to make it a colour of the user's own, which has to stay.
    const FilterColor own{{0.1793f, 0.1657f, 0.12f}, 6500};
    // In the second case the two former colours are swapped. The new colour follows the place of
    // the flag, so the warm place still gets the warm one.
    const struct {
        FilterColor warm;
        FilterColor cold;
        FilterColor expectedWarm;
        FilterColor expectedCold;
    } cases[] = {{formerWarm, formerCold, usual[3], usual[4]},
                 {formerCold, formerWarm, usual[3], usual[4]},
                 {own, formerCold, own, usual[4]},
                 {usual[3], own, usual[3], own}};
    for (const auto& [warm, cold, expectedWarm, expectedCold] : cases) {
        const auto fixture = Make();
        auto& flags = fixture->definition.flagColors;
        // The first three places hold former colours too, and they have to come through as they
        // are, since they aren't the warm and the cold flag.
        flags = {formerWarm, usual[1], formerCold, warm, cold};
        // Goes through the record twice, as the new colours must not be taken for former ones and
        // changed again.
        const auto read = Read(Write(*Read(Write(*fixture))));
        const FilterColor expected[] = {formerWarm, usual[1], formerCold, expectedWarm, expectedCold};
        for (size_t i = 0; i < flags.size(); ++i) {
            EXPECT_EQ(read->definition.flagColors[i].x, expected[i].x) << i;
            EXPECT_EQ(read->definition.flagColors[i].luminance, expected[i].luminance) << i;
        }
    }
}

TEST_F(LightingFixtureTest, MapsItsAxes) {
    const auto fixture = Make(FixtureTypes::MovingHead);
    // The control runs from -1 to 1 over the whole range, so an end is half of it: 540 / 2 = 270.
    // Pan turns against the sign of its control, tilt with it.
    EXPECT_EQ(fixture->MapPanControl(-1, 540), 270);
    EXPECT_EQ(fixture->MapTiltControl(-1, 270), -135);
    // Takes 10 degrees off at the start alone: 270 becomes 260, while the other end stays at -270.
    fixture->limitPanStart.Store(10);
    EXPECT_NEAR(fixture->MapPanControl(-1, 540), 260, 1e-3f);
    EXPECT_NEAR(fixture->MapPanControl(1, 540), -270, 1e-3f);
    // A range of 0 leaves nothing but the trim, which is subtracted.
    fixture->definition.panTrim = 5;
    EXPECT_EQ(fixture->MapPanControl(0.7f, 0), -5);
    // The inversion comes after the trim and turns its sign as well, from -5 to 5.
    fixture->definition.panInverse = true;
    EXPECT_EQ(fixture->MapPanControl(0.7f, 0), 5);
    fixture->invertTilt.Store(true);
    EXPECT_EQ(fixture->MapTiltControl(-1, 270), 135);
}

TEST_F(LightingFixtureTest, OnlyWarmWhiteGetsRedderAsItDims) {
    const auto fixture = Make();
    // Refers to the colour inside the lamp, so the loop changes the lamp itself before it is
    // described again.
    Core::Types::XyyColor& white = fixture->lightSources.At(0)->white;
    // The white decides: at 3200 K the emitter counts as thermal, at 6500 K it doesn't.
    for (const auto& [kelvin, isThermal] : {std::pair{3200.0f, true}, {6500.0f, false}}) {
        white = Core::Types::XyColor::FromColorTemperature(kelvin);
        EXPECT_EQ(LightingFixtureMechanics::Describe(*fixture).emitters[0].isThermal, isThermal) << kelvin;
    }
}

TEST_F(LightingFixtureTest, AccessoriesFollowTheirHost) {
    LightingFixture& host = Hang(Make());
    std::unique_ptr<LightingFixture> mirror = Make(FixtureTypes::FrontMountMirror);
    // The mirror has to know its host, and the host has to hold the mirror. Both links are set
    // here by hand.
    mirror->host.Set(&host, false);
    host.frontMount.Set(std::move(mirror), true);
    const LightingFixturePart& part = *host.frontMount->parts.At(0);
    EXPECT_EQ(part.mountingTransformation.Get(), At(0, -0.25f, 0)); // The aperture of the host.

    // A selection of both moves once.
    const auto move = [&](LightingFixture& fixture) {
        // Moves by one unit. The host takes its mirror along, so the mirror's own move has to add
        // nothing, or it would end at 2.
        fixture.Transform(PlotSpace::World, At(1), Object::TransformMode::AboutOrigin, true);
    };
    move(host);
    move(*host.frontMount.Get());
    EXPECT_EQ(host.GetTransformation(), At(1));
    EXPECT_EQ(host.frontMount->GetTransformation(), At(1));

    const auto copy = host.Clone(*project);
    const auto& other = static_cast<const LightingFixture&>(*copy);
    ASSERT_TRUE(other.frontMount.Get());
    // The mirror of the copy has to point at the copy. A link to the first host would outlive it.
    EXPECT_EQ(other.frontMount->host.Get(), &other);
    const auto read = Read(Write(host));
    ASSERT_TRUE(read && read->frontMount.Get());
    // The same goes for reading, where the host has to be linked once more.
    EXPECT_EQ(read->frontMount->host.Get(), read.get());
    EXPECT_EQ(read->frontMount->parts.At(0)->mountingTransformation.Get(), At(0, -0.25f, 0));
}

TEST_F(LightingFixtureTest, NewShapesAreAnnounced) {
    // Notes the numbers of the properties that change and leaves the other calls alone.
    struct Listener : DocumentNodeExtension {
        Listener() : DocumentNodeExtension(Kind::Body) {}
        void OnNodeReleased(DocumentNode&) override {}
        void OnNodeChanged(DocumentNode&, uint32_t propertyId, bool) override { heard.insert(propertyId); }
        void OnChildChanged(DocumentNode&, uint32_t, bool) override {}
        void OnReferencedNodeChanged(DocumentNode&, uint32_t, ChangeFlags) override {}

        std::set<uint32_t> heard;
    } listener;
    LightingFixture& fixture = Hang(Make());
    fixture.AddExtension(&listener);
    // Expects both the drawing and the light model to be announced, or neither. Clears the list,
    // so that each step is judged by itself.
    const auto expectNewShape = [&](bool isNew) {
        EXPECT_EQ(listener.heard.contains(Object::DrawingChanged), isNew);
        EXPECT_EQ(listener.heard.contains(Object::LightModelChanged), isNew);
        listener.heard.clear();
    };
    fixture.CompleteParts();
    expectNewShape(false); // All is as it was.
    fixture.externalAccessory.Set(AccessoryTypes::TopHat, false);
    expectNewShape(true);
    // The other lamp has no top hat, so its content changes the shape once more.
    fixture.CopyFrom(*Make(), Object::CopyContent);
    expectNewShape(true);
    // The listener is a local variable and goes before the lamp, which the project owns. It has to
    // be taken off first.
    fixture.ReleaseExtensions();
}

/// For the address sanitizer, too.
TEST_F(LightingFixtureTest, HostsSurviveAnyOrderOfEdits) {
    // A fixed seed, so a failure comes back at the same step.
    Core::RandomGenerator random(7);
    DocumentUndo& undo = project->GetUndo();
    // Runs an edit in a transaction of its own. Undo and redo below are called outside of one.
    const auto edit = [&](auto function) {
        const DocumentWriteTransactionLock transaction(project.get());
        function();
    };
    // Needs at least one object in the project, as it divides by their count.
    const auto pick = [&]() -> LightingFixture& {
        return static_cast<LightingFixture&>(
            *project->objects.At(random.Next() % project->objects.GetCount()));
    };
    Hang(Make());
    for (int i = 0; i < 1000; ++i) {
        // An undo or a removal can leave the project empty. Then a new lamp is hung, since the
        // other edits need one to pick.
        const uint32_t choice = project->objects.IsEmpty() ? 0 : random.Next() % 9;
        switch (choice) {
        case 0:
            edit([&] { Hang(Make()); });
            break;
        case 1:
            edit([&] { project->objects.Append(pick().Clone(*project)); });
            break;
        case 2:
            edit([&] {
                LightingFixture& host = pick();
                std::unique_ptr<LightingFixture> mirror = Make(FixtureTypes::FrontMountMirror);
                // May replace a mirror that is already there, with undo, so that older ones live
                // on in the history.
                mirror->host.Set(&host, false);
                host.frontMount.Set(std::move(mirror), true);
            });
            break;
        case 3:
            edit([&] { pick().frontMount.Set(nullptr, true); });
            break;
        case 4:
            edit([&] { project->objects.RemoveAt(random.Next() % project->objects.GetCount()); });
            break;
        case 5:
            edit([&] { pick().externalAccessory.Set(AccessoryTypes::BarnDoors, true); });
            break;
        // Two of the nine numbers undo and one redoes, so the run keeps stepping back into older
        // states.
        case 6:
        case 7:
            undo.Undo();
            break;
        default:
            undo.Redo();
        }
        // After each step no object of the project may have a host, as accessories belong to their
        // lamp and not to the list. A front mount has to point at the lamp that holds it.
        for (const Object* const object : project->objects) {
            const auto& fixture = static_cast<const LightingFixture&>(*object);
            ASSERT_FALSE(fixture.host.Get());
            if (fixture.frontMount.Get()) {
                ASSERT_EQ(fixture.frontMount->host.Get(), &fixture) << i;
            }
        }
    }
    // The history still holds removed lamps and their meshes. The store can't be empty before both
    // the history and the objects are gone.
    undo.Clear();
    project->objects.Clear();
    EXPECT_EQ(project->bodyModelStore->GetCount(), 0);
}

TEST_F(LightingFixtureTest, CopiesTakeWhatTheyCanHold) {
    const auto source = Make();
    source->internalAccessory.Store(AccessoryTypes::Iris);
    source->externalAccessory.Store(AccessoryTypes::BarnDoors);
    source->plotSymbolFocus.Store(U"Table");
    // Copies the state onto a new lamp with the given type and number of framing shutters. The
    // focus has to arrive in each case, and the accessories are returned.
    const auto copy = [&](FixtureTypes type, uint32_t shutters) {
        const auto target = Make(type);
        target->definition.framingShutters = shutters;
        target->CopyFrom(*source, Object::CopyState);
        EXPECT_EQ(target->plotSymbolFocus.Get(), U"Table");
        return std::pair(target->internalAccessory.Get(), target->externalAccessory.Get());
    };
    // Without framing shutters the lamp takes both accessories. With four of them the barn doors
    // are left out, and a moving mirror takes neither.
    EXPECT_EQ(copy(FixtureTypes::Conventional, 0),
              std::pair(AccessoryTypes::Iris, AccessoryTypes::BarnDoors));
    EXPECT_EQ(copy(FixtureTypes::Conventional, 4), std::pair(AccessoryTypes::Iris, AccessoryTypes::None));
    EXPECT_EQ(copy(FixtureTypes::MovingMirror, 0), std::pair(AccessoryTypes::None, AccessoryTypes::None));

    // Optics of old projects have no identity.
    LightingFixtureLightSource& lamp = *source->GetMainLightSource();
    for (int i = 0; i < 2; ++i)
        lamp.optics.AppendWithoutUndo(std::make_unique<LightingFixtureOptics>(project.get()));
    // The two optics are equal, so the copy has to find the one in use by its place in the list.
    lamp.activeOptics.Store(1);
    const auto twin = source->Clone(*project);
    EXPECT_EQ(static_cast<LightingFixture&>(*twin).GetMainLightSource()->activeOptics.Get(), 1);
}

TEST_F(LightingFixtureTest, BarnDoorsFollowTheShutters) {
    const auto fixture = Make();
    // How far the accessory reaches below the origin of the lamp. Down is negative, hence the
    // sign.
    const auto getDepth = [&] { return -fixture->accessoryBody->GetBounds({}).minimum.y; };
    EXPECT_FALSE(fixture->accessoryBody->GetBounds({}).valid);
    fixture->externalAccessory.Set(AccessoryTypes::BarnDoors, false);
    const float open = getDepth(); // At 35 degrees.
    // The doors start at the aperture, 0.25 down, and are 0.8 * 0.25 = 0.2 long. At 35 degrees
    // they add 0.2 * 0.819 = 0.164, which makes 0.414.
    EXPECT_NEAR(open, 0.25f + 0.8f * 0.25f * std::cos(35 * 0.0174533f), 1e-4f);
    EXPECT_EQ(fixture->accessoryBody->GetShape().offset.y, -0.25f);
    // A colour extender has no body here, so the shape of the barn doors has to go.
    fixture->externalAccessory.Set(AccessoryTypes::ColorExtender, false);
    EXPECT_FALSE(fixture->accessoryBody->GetBounds({}).valid);
}

// Plans

/// Each character is half as wide as it is high.
class HalfMetrics : public TextMetrics {
public:
    // Widths follow from the number of characters alone, so the heights expected below don't
    // depend on a font.
    float MeasureText(const String& text) const override {
        return 0.5f * static_cast<float>(text.GetLength());
    }
};

TEST_F(LightingFixtureTest, LabelsStackItsAddresses) {
    auto made = Make();
    made->circuit.Store(U"12");
    made->channel.Store(7);
    LightingFixture& fixture = Hang(std::move(made));
    const auto metrics = Core::Types::MakeRef<HalfMetrics>();
    Plots::PlotStyle style(project.get());
    // Measures the label as it is on a plan from the front, with the style and the metrics above.
    const auto getHeight = [&] {
        const Extent bounds = fixture.annotations[2]->GetBounds(
            {.view = PlotView::Front, .mode = BoundsMode::Plot, .style = &style, .metrics = metrics.Get()});
        return bounds.maximum.y - bounds.minimum.y;
    };
    EXPECT_NEAR(getHeight(), 0.269f, 5e-4f);

    auto controller = std::make_unique<FixtureController>(fixture);
    auto universe = std::make_unique<DmxUniverse>(project.get());
    universe->name.Store(U"1");
    // Channels are kept from 0 and shown from 1, so 24 in the universe named 1 reads as 1.25.
    controller->patch.channel.Store(24);
    controller->patch.universe.Store(project->universes.Append(std::move(universe)));
    fixture.controllers.Append(std::move(controller));
    EXPECT_EQ(fixture.GetAnnotationData().patch, U"1.25");
    EXPECT_NEAR(getHeight(), 0.413f, 5e-4f);
    // Takes the address off the plan, though the lamp still has it, and the label shrinks back to
    // its former height.
    style.lightingFixturePatch.Store(false);
    EXPECT_NEAR(getHeight(), 0.269f, 5e-4f);
}

TEST_F(LightingFixtureTest, SymbolsTurnInSteps) {
    const auto fixture = Make();
    // Turns the lamp about the vertical axis and returns the angle of its symbol in degrees,
    // without the sign.
    const auto getAngle = [&](float angle, LightingFixture::PlotSymbolSnaps snap) {
        fixture->plotSymbolSnap.Store(snap);
        fixture->transformation.Store(Matrix4f::CreateRotationY(angle * 0.0174533f));
        const Matrix4f turn = fixture->GetPlotViewRotation(PlotView::Top, nullptr);
        return std::abs(std::atan2(turn.m[2], turn.m[0]) / 0.0174533f);
    };
    using Snaps = LightingFixture::PlotSymbolSnaps;
    // Takes the nearest step: 50 / 45 is about 1.1 and gives 1 * 45, while 50 / 30 is about 1.7
    // and gives 2 * 30.
    EXPECT_NEAR(getAngle(50, Snaps::By45), 45, 0.01f);
    EXPECT_NEAR(getAngle(50, Snaps::By30), 60, 0.01f);
    EXPECT_NEAR(getAngle(50, Snaps::By90), 90, 0.01f);
    // The shifted steps are at 45, 135 and so on, so 80 goes down to 45 and not up to 90.
    EXPECT_NEAR(getAngle(80, Snaps::By90Shifted), 45, 0.01f);
    EXPECT_NEAR(getAngle(50, Snaps::None), 50, 0.1f);
}

TEST_F(LightingFixtureTest, EqualOnesShareTheirMeshes) {
    Builder builder;
    // The builder may have put meshes into the store already, so the difference is what counts.
    const uint32_t before = builder.project->bodyModelStore->GetCount();
    for (int i = 0; i < 1000; ++i)
        builder.project->objects.AppendWithoutUndo(SampleFixtures::CreateMovingHead(builder));
    EXPECT_EQ(builder.project->bodyModelStore->GetCount() - before, 3); // Base, yoke and head.
}

// Old projects

BlockTreeWriter& AddBody(BlockTreeWriter& tree, const char* name, float length, float height = 0.2f) {
    // The body is returned, so that a test can add more entries to it.
    BlockTreeWriter& body = tree.Add(name);
    body.Add<float>("BodyLength", length);
    body.Add<float>("BodyHeight", height);
    return body;
}

TEST_F(LightingFixtureTest, OldBodiesBecomeParts) {
    // The old number of a type, the axes of the parts it has to give, from the first one on, and
    // the place where the lamp ends up.
    const struct {
        uint32_t type;
        std::vector<AxisKind> axes;
        Vector3f position;
    } cases[] = {
        {0, {AxisKind::None}, {}},
        {11, {AxisKind::None}, {}},
        {20, {AxisKind::None}, {0, 0.1f, 0.25f}},
        {30, {AxisKind::None, AxisKind::Pan, AxisKind::Tilt}, {0, 0.35f, 0}},
        {40, {AxisKind::None}, {}},
        {50, {AxisKind::None, AxisKind::Pan}, {}},
    };
    for (const auto& [type, axes, position] : cases) {
        SCOPED_TRACE(type);
        BlockTreeWriter tree("LightingFixture");
        tree.Add<uint32_t>("Type", type);
        tree.Add<float>("PanRange", 540);
        tree.Add<float>("PlotSymbolSnap", 45);
        // All three bodies are there for each type. The type decides which become parts: one for a
        // plain lamp, but base, yoke and head for type 30.
        AddBody(tree, "Body", 0.5f);
        AddBody(tree, "YokeBaseBody", 0.1f);
        AddBody(tree, "YokeBody", 0.3f, 0.1f);
        const auto read = ReadBlock<LightingFixture>(tree);
        ASSERT_TRUE(read);
        const LightingFixture& fixture = *read;
        // Type 11 is read as a conventional lamp. The others keep their number.
        EXPECT_EQ(fixture.GetType(),
                  type == 11 ? FixtureTypes::Conventional : static_cast<FixtureTypes>(type));
        ASSERT_EQ(fixture.parts.GetCount(), axes.size());
        for (uint32_t i = 0; i < axes.size(); ++i) {
            EXPECT_EQ(fixture.parts.At(i)->joint.axis, axes[i]);
            // The parts form a chain: the first has -1 and hangs on nothing, and each further one
            // hangs on the one before.
            EXPECT_EQ(fixture.parts.At(i)->joint.parentIndex, static_cast<int32_t>(i) - 1);
        }
        const Vector3f place = fixture.GetTransformation().GetTranslation();
        EXPECT_LT((place - position).GetLength(), 1e-5f) << place.x << ' ' << place.y << ' ' << place.z;
        // The block has the step as a number of degrees, 45, which becomes one of the snaps.
        EXPECT_EQ(fixture.plotSymbolSnap.Get(), LightingFixture::PlotSymbolSnaps::By45);
    }
}

/// Once they followed their host.
TEST_F(LightingFixtureTest, OldAccessoriesFindTheirHost) {
    // A lamp of type 10 with two more lamps nested inside it, of types 50 and 40.
    BlockTreeWriter tree("Selectable");
    tree.Add("LightingFixture").Add<uint32_t>("Type", 10);
    tree.Add("Selectable").Add("LightingFixture").Add<uint32_t>("Type", 50);
    tree.Add("Selectable").Add("LightingFixture").Add<uint32_t>("Type", 40);
    for (const uint32_t version : {20009001u, 20009002u}) {
        // The version belongs to the context, so each round gets a new one.
        context = std::make_unique<ProjectDeserializationContext>();
        context->version = version;
        const auto object = Object::DeserializeBlockTree(*context, *MakeBlock(tree), *project);
        ASSERT_TRUE(object);
        const auto& fixture = static_cast<const LightingFixture&>(*object);
        // Before version 20009002 the nested lamps become the front mount and the yoke of the
        // outer one. From that version on, nesting makes no accessories.
        EXPECT_EQ(fixture.frontMount.Get() != nullptr, version < 20009002);
        EXPECT_EQ(fixture.yoke.Get() != nullptr, version < 20009002);
    }
}

TEST_F(LightingFixtureTest, OldOpticsGetALightSource) {
    BlockTreeWriter tree("LightingFixture");
    tree.Add<uint32_t>("Type", 10);
    tree.Add<uint32_t>("ApertureType", 1);
    // Four columns and two rows make eight cells, as the block has no count of its own yet.
    tree.Add<uint32_t>("CellColumns", 4);
    tree.Add<uint32_t>("CellRows", 2);
    tree.Add<uint32_t>("ProjectsVideo", 0);
    tree.Add<float>("ColorTemperature", 5600);
    BlockTreeWriter& body = AddBody(tree, "Body", 0.5f, 0.2f);
    body.Add<float>("BodyWidth", 0.4f);
    body.Add<float>("BodyApertureWidth", 0.4f);
    // These optics belong to the lamp itself, as there is no light source in the block. Reading
    // has to make one and put them into it as the optics in use.
    tree.Add("Optics").AddText("Name", U"Wide");
    const auto fixture = ReadBlock<LightingFixture>(tree);
    ASSERT_TRUE(fixture);
    EXPECT_EQ(fixture->definition.cellCount, 8);
    const LightingFixtureLightSource* const source = fixture->GetMainLightSource();
    ASSERT_TRUE(source && source->GetActiveOptics());
    ASSERT_EQ(source->apertures.GetCount(), 8);
    // 0.4 wide and 0.2 high, in eight squares.
    EXPECT_NEAR(source->apertures[7].centre.x, 0.15f, 1e-5f);
    // The last square is in the fourth column and the second row, 0.1 wide each: 3.5 * 0.1 - 0.2 =
    // 0.15 across and 1.5 * 0.1 - 0.1 = 0.05 in height.
    EXPECT_NEAR(source->apertures[7].centre.y, 0.05f, 1e-5f);
    EXPECT_NEAR(source->apertures[7].dimensionB, 0.1f, 1e-5f);
    // The block names no auxiliary colour, yet the new light source has one.
    ASSERT_EQ(source->auxiliaryColors.GetCount(), 1);
    EXPECT_NEAR(source->auxiliaryColors[0].x, 0.38f, 0.02f); // A warm white.

    // A count of its own wins over columns and rows: 3 and not 8.
    tree.Add<uint32_t>("CellCount", 3);
    EXPECT_EQ(ReadBlock<LightingFixture>(tree)->definition.cellCount, 3);
    BlockTreeWriter huge("LightingFixture");
    // 65536 * 65536 is 2 to the power of 32, which wraps to 0 in 32 bits and would then look like
    // a small count. The block has to be refused, and the context has to say so.
    huge.Add<uint32_t>("CellColumns", 65536);
    huge.Add<uint32_t>("CellRows", 65536);
    EXPECT_FALSE(ReadBlock<LightingFixture>(huge));
    EXPECT_TRUE(context->IsFailed());
}

} // namespace
} // namespace Model::Base
