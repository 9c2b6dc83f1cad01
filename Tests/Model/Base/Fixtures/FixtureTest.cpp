/*
 * Puts fixtures into a project with two universes and checks how levels, requests, patches, modes,
 * copies and stored records act on them. Tests start from Add, which gives a fixture a controller
 * for each universe passed, and then read values back through GetFeatureValue or the properties.
 * Levels travel from a universe through the patch and the active mode to a feature; requests
 * travel the other way into a feedback buffer. The last tests take levels from a live provider,
 * where nothing reaches a fixture before TakeReceivedLevels. The table of readers is shared by the
 * whole program, so the test class swaps one entry and puts it back.
 */
#include "Model/Base/Fixtures/Fixture.h"

#include "Core/Phrases.h"
#include "LiveSources.h"
#include "Model/Base/Fixtures/EffectFixture.h"
#include "Model/Base/RecordTest.h"
#include "Model/Base/TestFixture.h"
#include "Model/Base/Universes/DmxUniverseFeedbackBuffer.h"
#include "Model/RealTime/TestMechanics.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>

namespace Model::Base {
namespace {

using Core::Types::String;
using Core::Types::Uuid;
using RealTime::ControlRequest;
using Mode = FixtureControllerMode;

// Gives the mode a new identity on each call, so two modes made from the same name and types still
// differ by identity. CopiesFrom tests depend on this: they can match by name only because the
// identities are unequal.
Mode MakeMode(const String& name, std::initializer_list<uint32_t> types) {
    Mode mode;
    mode.identity = Uuid::Create();
    mode.name = name;
    for (const uint32_t type : types)
        mode.parameters.push_back(MakeParameter(type, type == ControlRequest::Pan ? 40 : 0));
    return mode;
}

// Holds the project from RecordTest, a manager for the movement and two universes. The base class
// makes the project first, which the member initializers below need.
class FixtureTest : public RecordTest {
protected:
    FixtureTest() {
        Object::GetReaders(); // Made before the line of the test.
        // Records of the Effect kind now come back as TestFixture, so the tests may cast what they
        // read or clone to that type.
        Fixture::GetReaders()[Fixture::FixtureKind::Effect] = TestFixture::Read;
    }
    ~FixtureTest() override {
        project->objects.Clear(); // Fixtures leave their manager before it goes.
        // The table outlives the test, so without this line later tests would read Effect records
        // as TestFixture.
        Fixture::GetReaders()[Fixture::FixtureKind::Effect] = EffectFixture::Deserialize;
    }

    // The number goes into patchBase, by which a live source or another project finds the universe
    // again. The project owns the universe, so the reference holds as long as it stays in there.
    static DmxUniverse& AddUniverse(Project& project, const String& name, uint32_t number) {
        auto universe = std::make_unique<DmxUniverse>(&project);
        universe->name.Store(name);
        universe->patchBase.Store(number);
        return *project.universes.Append(std::move(universe));
    }
    /// With a controller for each universe; null leaves it unpatched.
    TestFixture& Add(std::initializer_list<DmxUniverse*> universes, uint16_t channel = 0) {
        auto fixture = std::make_unique<TestFixture>(project.get());
        for (DmxUniverse* const universe : universes) {
            auto controller = std::make_unique<FixtureController>(*fixture);
            controller->patch.universe.Set(universe, false);
            controller->patch.channel.Store(channel);
            // Iris comes first in both modes, so a change of mode leaves it on the same channel.
            // Pan takes the next one: patched at channel 4, the mode Full has Iris on 4 and Pan on
            // 5.
            controller->modes = {MakeMode(U"Simple", {ControlRequest::Iris}),
                                 MakeMode(U"Full", {ControlRequest::Iris, ControlRequest::Pan})};
            controller->activeMode.Store(0);
            fixture->controllers.AppendWithoutUndo(std::move(controller));
        }
        // The list takes ownership. The cast is right because the object was made as a TestFixture
        // above.
        return static_cast<TestFixture&>(*project->objects.Append(std::move(fixture)));
    }
    // Stays an optional, so a fixture without the feature compares unequal to every number in the
    // tests, even to 0.
    static std::optional<float> GetIris(const Fixture& fixture) {
        return fixture.GetFeatureValue(Fixture::IrisFeature, 0);
    }

    RealTime::TestManager manager;
    // The numbers 1 and 2 matter: the live tests connect a source with number 1 to this universe,
    // and a copy in another project names its universe after number 2.
    DmxUniverse& stage = AddUniverse(*project, U"Stage", 1);
    DmxUniverse& house = AddUniverse(*project, U"House", 2);
};

TEST_F(FixtureTest, FollowsItsUniverse) {
    // Channels count from 0, so 511 is the last of 512. A level is divided by 255: 51 gives 0.2,
    // 102 gives 0.4 and 153 gives 0.6.
    stage.SetChannelLevel(511, 51);
    TestFixture& fixture = Add({&stage}, 511);
    FixtureController& controller = *fixture.controllers.At(0);
    EXPECT_EQ(GetIris(fixture), 0.2f);
    stage.SetChannelLevel(511, 102);
    EXPECT_EQ(GetIris(fixture), 0.4f);

    house.SetChannelLevel(511, 153);
    // The second argument asks for an undo step, which the Undo below takes back. The fixture then
    // reads the present level of the old universe, 102, and not a remembered one.
    controller.patch.universe.Set(&house, true);
    EXPECT_EQ(GetIris(fixture), 0.6f);
    project->GetUndo().Undo();
    EXPECT_EQ(GetIris(fixture), 0.4f);

    // Moves Pan to its end first, so that the 0.5 expected after the change of mode can't be a
    // leftover of the old state.
    fixture.ApplyControlNow(
        {.type = ControlRequest::Pan, .identifier = ControlRequest::Position, .first = 1, .last = 1}, 1);
    controller.activeMode.Set(1, true); // Its second channel lies behind the universe.
    EXPECT_EQ(GetIris(fixture), 0.4f);
    EXPECT_EQ(fixture.GetFeatureValue(Fixture::PanFeature, 0), 0.5f) << "another mode begins afresh";

    // Now even the first channel lies outside the universe. The fixture keeps its last value, 0.4,
    // and the 255 written to channel 511 must not reach it.
    controller.patch.channel.Set(512, true);
    stage.SetChannelLevel(511, 255);
    EXPECT_EQ(GetIris(fixture), 0.4f);
}

TEST_F(FixtureTest, ItsLayerMayStopIt) {
    TestFixture& fixture = Add({&stage});
    Layer& layer = *project->layers.Append(std::make_unique<Layer>(project.get()));
    manager.Run(1000);
    // Applies an Iris value, lets time pass and tells whether exactly this value has come out at
    // the cell. Each call below uses another value, so an output left from an earlier call can't
    // pass for a new one.
    const auto moves = [&](float value) {
        fixture.ApplyControlNow({.type = ControlRequest::Iris}, value);
        manager.Run(1000);
        RealTime::MechanicalState outputs;
        fixture.ComputeCellOutputs(false, outputs);
        return outputs.iris == value;
    };
    EXPECT_TRUE(moves(0.5f));
    // The layer takes effect only from here on, since the fixture was added without one.
    fixture.layer.Set(&layer, false);
    layer.fixtureSimulation.Set(false, false);
    EXPECT_FALSE(moves(0.7f));
    // Starting the simulation again drops the 0.7 that was asked for meanwhile. Channel 0 of the
    // universe was never set, so Iris begins at 0.
    layer.fixtureSimulation.Set(true, false);
    EXPECT_EQ(GetIris(fixture), 0) << "it begins with the levels";
    EXPECT_TRUE(moves(0.9f));
    // Outside the project the fixture isn't moved any more, just as with a layer that stops it.
    project->objects.RemoveAt(0);
    EXPECT_FALSE(moves(0.1f));
}

// Shows when a request goes to the console as a level and when the fixture carries it out itself.
// What decides is whether any controller is patched, not whether the one that has the feature is.
TEST_F(FixtureTest, RequestsBecomeLevels) {
    TestFixture& fixture = Add({&stage, &house}, 4);
    // Only the second controller gets the mode with Pan, so the level has to go to the house
    // universe. Both are patched at channel 4 and Pan is the second parameter, which makes it
    // channel 5.
    fixture.controllers.At(1)->activeMode.Set(1, false);
    fixture.request = {
        .type = ControlRequest::Pan, .identifier = ControlRequest::Position, .first = 1, .last = 1};
    DmxUniverseFeedbackBuffer buffer;
    EXPECT_TRUE(fixture.RequestFeature(0, 0, 1, false, &buffer));
    ASSERT_EQ(buffer.GetUniverses().size(), 1);
    EXPECT_EQ(buffer.GetUniverses()[0]->universe, &house);
    EXPECT_EQ(buffer.GetUniverses()[0]->levels[5], 255);
    // One changed channel means that the neighbouring Iris on channel 4 isn't sent along.
    EXPECT_EQ(buffer.GetUniverses()[0]->changed.count(), 1);
    // The request ends in the buffer. Neither the fixture nor the output of the universe changes
    // until the console itself sends the level, and keptValue stays at -1.
    EXPECT_EQ(fixture.GetFeatureValue(Fixture::PanFeature, 0), 0);
    EXPECT_EQ(fixture.keptValue, -1);
    EXPECT_EQ(house.GetOutput()[5], 0);

    // The controller that knows the feature isn't patched, and another one is: the console has the fixture.
    fixture.controllers.At(1)->patch.universe.Set(nullptr, false);
    fixture.RequestFeature(0, 0, 1, false, &buffer);
    EXPECT_EQ(fixture.keptValue, -1);

    // With both controllers unpatched no console can answer, so the fixture keeps the value itself
    // and reads it back at once. The buffer still has only the universe from the first request.
    fixture.controllers.At(0)->patch.universe.Set(nullptr, false);
    fixture.RequestFeature(0, 0, 0.75f, false, &buffer);
    EXPECT_EQ(fixture.keptValue, 0.75f);
    EXPECT_EQ(fixture.GetFeatureValue(Fixture::PanFeature, 0), 0.75f);
    EXPECT_EQ(buffer.GetUniverses().size(), 1);

    // Back on its console, which still says what it has said before.
    fixture.controllers.At(1)->patch.universe.Set(&house, false);
    // Channel 5 of the house is still 0, and this level wins over the 0.75 that was kept while
    // unpatched.
    EXPECT_EQ(fixture.GetFeatureValue(Fixture::PanFeature, 0), 0);
}

TEST_F(FixtureTest, SaysWhereItIsPatched) {
    // Returns the key as the text, which makes the word for an unpatched controller independent of
    // the language. The source is global, so it is taken out again below.
    Core::SetPhraseSource([](const String&, const String& key) { return key; });
    TestFixture& fixture = Add({&stage, nullptr}, 6);
    fixture.unit.Set(U"7a", false);
    // Channels are shown counting from 1, so the stored 6 becomes 7. The full text names the
    // controller without a universe, while the annotation leaves it out.
    EXPECT_EQ(fixture.FormatPatches(true), U"Stage.7, Unpatched");
    EXPECT_EQ(fixture.GetAnnotationData().patch, U"Stage.7");
    // Channel 0 stands for no channel and gives a null text; the unit that is set doesn't take its
    // place.
    EXPECT_TRUE(fixture.GetAnnotationData().channel.IsNull());
    fixture.channel.Set(12, false);
    EXPECT_EQ(fixture.GetAnnotationData().channel, U"12");
    Core::SetPhraseSource(nullptr);

    // Makes a test that compares by address, so a universe with equal contents wouldn't match.
    const auto is = [](const DmxUniverse& wanted) {
        return [&wanted](const DmxUniverse& universe) { return &universe == &wanted; };
    };
    EXPECT_TRUE(fixture.TestPatchedUniverses(is(stage)));
    EXPECT_FALSE(fixture.TestPatchedUniverses(is(house)));
    // A fixture that is patched nowhere passes for any universe, whereas one patched elsewhere
    // doesn't.
    EXPECT_TRUE(Add({nullptr}).TestPatchedUniverses(is(house)));
}

TEST_F(FixtureTest, FindsWhatDrivesACell) {
    // The results are bit masks. Emitter1 and Emitter8 set bits 1 and 8, which gives 0b100000010.
    // Saturation sets bits 1 to 3 and ColorTemperature bit 0, together 0b1111.
    const struct {
        std::initializer_list<uint32_t> types;
        int inActive, inAll;
    } cases[] = {
        {{ControlRequest::Emitter1, ControlRequest::Emitter8}, 0, 0b100000010},
        {{ControlRequest::Dimmer, ControlRequest::Red}, 0, 1},
        {{ControlRequest::Hue}, 0, 0b1110},
        {{ControlRequest::Saturation, ControlRequest::ColorTemperature}, 0, 0b1111},
        {{ControlRequest::ColorTemperature}, 0, 1},
        {{ControlRequest::Zoom}, 0, 0},
    };
    for (const auto& [types, inActive, inAll] : cases) {
        TestFixture& fixture = Add({&stage});
        // Replaces the mode that isn't active. That is why the active mode, with nothing but Iris,
        // gives 0 in each case and the types show up only when all modes are asked.
        fixture.controllers.At(0)->modes[1] = MakeMode(U"", types);
        EXPECT_EQ(fixture.GetCellColorControls(1, false), inActive);
        EXPECT_EQ(fixture.GetCellColorControls(1, true), inAll);
        // The parameters belong to cell 1, so cell 2 has no controls whatever the types are.
        EXPECT_EQ(fixture.GetCellColorControls(2, true), 0);
    }
}

// A copy within the project gives up what must be unique there, its channel and its patch, but
// keeps type and mode. A copy into another project keeps them all.
TEST_F(FixtureTest, CopiesKnowTheirTypeAndPatch) {
    TestFixture& fixture = Add({&house}, 9);
    fixture.controllers.At(0)->activeMode.Set(1, false);
    fixture.make.Set(U"Maker", false);
    fixture.channel.Set(3, false);
    fixture.consoleIdentifier.Set(33, false);
    fixture.plotSymbol.Set(std::make_unique<PlotSymbol>(project.get()), false);
    const auto here = fixture.Clone(*project);
    const auto& sibling = static_cast<const TestFixture&>(*here);
    EXPECT_EQ(sibling.libraryIdentifier, fixture.libraryIdentifier);
    EXPECT_EQ(sibling.make.Get(), U"Maker");
    EXPECT_EQ(sibling.channel.Get(), 0) << "a number of the show";
    EXPECT_EQ(sibling.controllers.At(0)->activeMode.Get(), 1);
    EXPECT_FALSE(sibling.controllers.At(0)->patch.universe.Get());

    // The second pass checks that the universe made by the first copy is found again: the count
    // stays at 1. It is made from the number of the house and gets "2" as its name, not "House".
    const std::unique_ptr<Project> other = Project::Create();
    for (int i = 0; i < 2; ++i) {
        const auto there = fixture.Clone(*other);
        const auto& copy = static_cast<const TestFixture&>(*there);
        EXPECT_EQ(copy.channel.Get(), 3);
        EXPECT_EQ(copy.consoleIdentifier.Get(), 33);
        EXPECT_TRUE(copy.plotSymbol.Get());
        const UniversePatchProperty& patch = copy.controllers.At(0)->patch;
        ASSERT_EQ(other->universes.GetCount(), 1);
        EXPECT_EQ(patch.universe.Get(), other->universes.At(0));
        EXPECT_EQ(patch.universe.Get()->name.Get(), U"2");
        EXPECT_EQ(patch.channel.Get(), 9);
    }
}

// The mode is looked up by identity first, then by name, then by its number of channels. Each step
// below removes or adds one of these clues to show the order.
TEST_F(FixtureTest, AnotherFixtureOfTheTypeGetsTheSameMode) {
    TestFixture& fixture = Add({&stage});
    FixtureController& source = *fixture.controllers.At(0);
    source.activeMode.Set(1, false);
    FixtureController& target = *Add({nullptr}).controllers.At(0);
    // Copies the settings and gives the index of the mode the target has afterwards. The target
    // keeps its mode from call to call, so the expected values alternate between 1 and 0 where
    // they can.
    const auto copy = [&](bool isSameType) {
        target.CopyFrom(source, isSameType, false);
        return target.activeMode.Get();
    };
    EXPECT_EQ(copy(true), 1) << "by its name";
    EXPECT_EQ(copy(false), 0);
    // Now the identity points to mode 0 and the name "Full" to mode 1. The identity wins.
    target.modes[0].identity = source.modes[1].identity;
    EXPECT_EQ(copy(true), 0);
    // Neither identity nor name fits any more. The source mode has two channels, and so has only
    // mode 1 of the target.
    target.modes[0].identity = {};
    target.modes[1].name = U"Renamed";
    EXPECT_EQ(copy(true), 1) << "by its size";
    // The mode Simple has one channel, so index 0 is chosen. No mode has three, and then the call
    // returns false.
    EXPECT_TRUE(target.SelectModeByChannelCount(1, false));
    EXPECT_EQ(target.activeMode.Get(), 0);
    EXPECT_FALSE(target.SelectModeByChannelCount(3, false));
}

// Writes the same fixture in many versions and reads each record back. A field that a version
// doesn't have must come back with its default and must not shift the fields after it.
TEST_F(FixtureTest, RecordsKeepWhatTheirVersionHas) {
    TestFixture& fixture = Add({&stage}, 300);
    const auto set = [](auto& property, const auto& value) { property.Set(value, false); };
    set(fixture.make, U"Maker");
    set(fixture.rating, 575.0f);
    set(fixture.circuit, U"C1");
    set(fixture.auxiliaryText, U"spare");
    set(fixture.identityText, U"id");
    set(fixture.plotScale, 2.0f);
    set(fixture.consoleIdentifier, 77);
    fixture.plotSymbol.Set(std::make_unique<PlotSymbol>(project.get()), false);
    FixtureController& controller = *fixture.controllers.At(0);
    set(controller.activeMode, 1u);
    controller.name = U"Main";
    controller.modes[1].attributes = {{U"Pixels", Mode::Attribute::Kind::Text, U"12"}};
    FixtureControllerParameter::Command& command = controller.modes[1].parameters[1].commands[0];
    command.first = 2;
    // Too large for one byte: versions before 230000004 give back 255, later ones 300.
    command.last = 300;
    command.group = 1;
    command.hold = true;

    // Mostly pairs: the last version without a field and the first one with it. For example,
    // 240000008 loses the plot scale and 240000009 keeps it. A new field needs its own two
    // versions here.
    for (const uint32_t version :
         {230000003u, 230000004u, 240000008u, 240000009u, 2019000001u, 2019000002u, 2019000004u, 2019000005u,
          2019000006u, 2021000026u, 2021000027u, 2022000018u, 2022000019u, Newest}) {
        SCOPED_TRACE(version);
        const Bytes record = Write<Object>(fixture, version);
        const std::unique_ptr<TestFixture> read = Read<TestFixture>(record, version);
        ASSERT_TRUE(read);
        // The reader enters the fixture under the identity it had when written, so other records
        // can refer to it.
        EXPECT_EQ(context->fixtures.at(fixture.GetIdentity()), read.get());
        // Gives the value from that version on and before it the default of the value's type, 0 or
        // an empty text. Texts are therefore passed as String, as a bare literal would turn into a
        // pointer.
        const auto since = [version](uint32_t first, auto value) {
            return version >= first ? value : decltype(value)();
        };
        EXPECT_EQ(read->libraryIdentifier, fixture.libraryIdentifier);
        EXPECT_EQ(read->make.Get(), U"Maker");
        EXPECT_EQ(read->rating.Get(), since(2022000019, 575.0f));
        EXPECT_EQ(read->circuit.Get(), since(2019000002, String(U"C1")));
        EXPECT_EQ(read->auxiliaryText.Get(), since(2019000006, String(U"spare")));
        EXPECT_EQ(read->identityText.Get(), since(2019000005, String(U"id")));
        // The default scale is 1 and not 0, so since can't be used here.
        EXPECT_EQ(read->plotScale.Get(), version >= 240000009 ? 2 : 1);
        EXPECT_EQ(read->consoleIdentifier.Get(), 77);
        EXPECT_TRUE(read->plotSymbol.Get());
        const FixtureController& readController = *read->controllers.At(0);
        EXPECT_EQ(readController.name, since(2021000027, String(U"Main")));
        EXPECT_EQ(readController.patch.universe.Get(), &stage);
        EXPECT_EQ(readController.patch.channel.Get(), 300);
        EXPECT_EQ(readController.activeMode.Get(), 1);
        const Mode& mode = *readController.GetActiveMode();
        EXPECT_EQ(mode.identity, controller.modes[1].identity);
        EXPECT_EQ(mode.name, U"Full");
        // The comparison counts as 0 or 1, the number of attributes expected.
        EXPECT_EQ(mode.attributes.size(), version >= 2021000027);
        const FixtureControllerParameter::Command& readCommand = mode.parameters[1].commands[0];
        EXPECT_EQ(readCommand.type, ControlRequest::Pan);
        EXPECT_EQ(readCommand.identifier, ControlRequest::Position);
        EXPECT_EQ(readCommand.first, 2);
        EXPECT_EQ(readCommand.last, version >= 230000004 ? 300 : 255);
        EXPECT_EQ(readCommand.group, 1);
        EXPECT_TRUE(readCommand.hold);
        EXPECT_EQ(readCommand.to, 255);
        EXPECT_EQ(readCommand.toValue, 1);
    }
    ExpectOnlyWholeRecords<TestFixture>(fixture);
}

TEST_F(FixtureTest, AStoredIdentityIsTakenOnce) {
    const Bytes record = Write<Object>(Add({}), 2023000015);
    // Both reads share this context, which remembers the identities already taken. With a context
    // for each read neither would be refused.
    ProjectDeserializationContext reading;
    reading.version = 2023000015;
    std::vector<std::unique_ptr<Object>> fixtures;
    for (int i = 0; i < 2; ++i) {
        // A new reader for each pass, since the first one has reached the end of the record.
        Core::IO::MemoryStreamReader reader(record);
        fixtures.push_back(Object::Deserialize(reading, reader, *project));
        ASSERT_TRUE(fixtures.back());
    }
    EXPECT_NE(fixtures[0]->GetIdentity(), fixtures[1]->GetIdentity());
    EXPECT_EQ(reading.refusedIdentities, 1);
}

// Reads the older form, a tree of named blocks, with only a few entries present. The rest has to
// come out as usable defaults.
TEST_F(FixtureTest, ReadsOldBlocks) {
    BlockTreeWriter tree("TestFixture");
    tree.AddText("Name", U"Spot");
    tree.Add<uint32_t>("Channel", 5);
    BlockTreeWriter& controller = tree.Add("FixtureDMXController");
    controller.Add<uint16_t>("DMXPatchChannel", 17);
    // The universe is given by the 16 bytes of its identity, and stage is found by them in the
    // project.
    controller.Add("DMXPatchUniverse", stage.GetIdentity().bytes.data(), 16);
    BlockTreeWriter& mode = controller.Add("Mode");
    mode.AddText("Name", U"Basic");
    BlockTreeWriter& parameter = mode.Add("Parameter");
    parameter.AddText("Name", U"Pan");
    parameter.Add<uint32_t>("Type", 1);
    const auto fixture = TestFixture::ReadBlock(
        *(context = std::make_unique<ProjectDeserializationContext>()), *MakeBlock(tree), *project);
    ASSERT_TRUE(fixture);
    const auto& read = static_cast<const TestFixture&>(*fixture);
    EXPECT_EQ(read.name.Get(), U"Spot");
    EXPECT_EQ(read.channel.Get(), 5);
    EXPECT_EQ(read.consoleIdentifier.Get(), -1);
    ASSERT_EQ(read.controllers.GetCount(), 1);
    EXPECT_EQ(read.controllers.At(0)->patch.universe.Get(), &stage);
    EXPECT_EQ(read.controllers.At(0)->patch.channel.Get(), 17);
    const Mode* const active = read.controllers.At(0)->GetActiveMode();
    ASSERT_TRUE(active) << "the first one, where none is chosen";
    EXPECT_EQ(active->name, U"Basic");
    // The block has no entry for resolution or fine channel, so the parameter is taken as one with
    // a single channel, and -1 means no second one.
    EXPECT_EQ(active->parameters[0].resolution, FixtureControllerParameter::Resolution::Coarse);
    EXPECT_EQ(active->parameters[0].fineChannel, -1);
}

TEST_F(FixtureTest, DoesInTheNextFrameWhatItsConsoleSays) {
    const LiveManager::Manager::CreateProvider providers[] = {&TestProvider::Create};
    const LiveManager links(providers);
    // Has the number of the stage universe, which ReconnectUniverses needs to bring the two
    // together.
    TestUniverse source(*links->GetProviders()[0], 1);
    TestFixture& fixture = Add({&stage}, 509);
    FixtureController& controller = *fixture.controllers.At(0);
    controller.modes = {MakeMode(U"", {ControlRequest::Pan, ControlRequest::Zoom, ControlRequest::Iris,
                                       ControlRequest::Focus, ControlRequest::Frost})};
    // Joins Pan with the channel after it as its fine part. Zoom lies on that channel as well, but
    // the test doesn't ask for it.
    controller.modes[0].parameters[0] = MakeCoarse(controller.modes[0].parameters[0], 1);
    project->ReconnectUniverses();
    project->TakeReceivedLevels();

    // Pan is 0x1234, which is 18 * 256 + 52 = 4660 of 65535. The third level falls on channel 511,
    // where Iris is, and gives 51 / 255 = 0.2. Focus would be on 512.
    const uint8_t levels[] = {0x12, 0x34, 51};
    source->SetChannels(509, levels, false);
    // Received levels wait until the project takes them, so a frame sees one state from beginning
    // to end.
    EXPECT_EQ(fixture.GetFeatureValue(Fixture::PanFeature, 0), 0);
    project->TakeReceivedLevels();
    EXPECT_FLOAT_EQ(*fixture.GetFeatureValue(Fixture::PanFeature, 0), 4660 / 65535.0f);
    EXPECT_EQ(GetIris(fixture), 0.2f);
    EXPECT_EQ(fixture.GetFeatureValue(Fixture::FocusFeature, 0), 1) << "its channel is behind the universe";
}

/// Levels keep coming from another thread, while the main thread deletes, patches and changes modes.
TEST_F(FixtureTest, SurvivesABusyConsole) {
    const LiveManager::Manager::CreateProvider providers[] = {&TestProvider::Create};
    const LiveManager links(providers);
    TestUniverse source(*links->GetProviders()[0], 1);
    project->ReconnectUniverses();
    for (int i = 0; i < 8; ++i)
        Add({&stage});
    // Atomic because the main thread clears it while the other one reads it.
    std::atomic<bool> isRunning = true;
    std::thread console([&] {
        // The level wraps from 255 to 0, so only the flag ends the loop.
        for (uint8_t level = 0; isRunning; ++level) {
            const uint8_t levels[] = {level, static_cast<uint8_t>(level * 3)};
            // The start is at most 15 and two channels are sent, which keeps to the range in which
            // the fixtures are patched below.
            source->SetChannels(level % 16, levels, false);
            std::this_thread::yield();
        }
    });
    // 8 and 5 have no common divisor, so within 40 frames each position in the list meets each
    // kind of change.
    for (uint32_t frame = 0; frame < 500; ++frame) {
        project->TakeReceivedLevels();
        manager.Run(16);
        auto& fixture = static_cast<TestFixture&>(*project->objects.At(frame % 8));
        FixtureController& controller = *fixture.controllers.At(0);
        switch (frame % 5) {
        case 0:
            // The references taken above belong to the removed fixture and aren't used again in
            // this case. The new fixture goes to the end of the list.
            project->objects.RemoveAt(frame % 8);
            Add({&stage}, frame % 16);
            break;
        case 1:
            controller.patch.universe.Set(frame % 2 ? &house : &stage, true);
            break;
        case 2:
            controller.patch.channel.Set(frame % 16, true);
            break;
        case 3:
            // There are two modes, so index 2, as in frame 8, names none of them while levels
            // still arrive.
            controller.activeMode.Set(frame % 3, true);
            break;
        default:
            project->GetUndo().Undo();
        }
    }
    isRunning = false;
    // A thread must be joined before its object is destroyed, and this one uses the source and the
    // flag, which are locals here.
    console.join();
}

TEST_F(FixtureTest, ItsSymbolTurnsWithItOnPlots) {
    TestFixture& fixture = Add({});
    auto symbol = std::make_unique<PlotSymbol>(project.get());
    PlotSymbol::Shape shape; // Where it shines, one metre from the middle.
    // The outline is a single point, so the bounds shrink to it and tell exactly where it has
    // gone.
    shape.outline.Add({0, 1});
    symbol->SetShapes({shape});
    fixture.plotSymbol.Set(std::move(symbol), false);
    fixture.plotScale.Set(2, false);
    fixture.SetTransformation(
        Core::Types::Composite::Matrix4f::CreateRotationY(std::numbers::pi_v<float> / 2) *
            Core::Types::Composite::Matrix4f::CreateTranslation(5, 6, 7),
        false);
    const auto bounds = fixture.GetBounds({.view = PlotView::Top, .mode = BoundsMode::Plot});
    // The point is 1 from the middle and the scale 2, so it lies 2 in front. Forward is -z for the
    // fixture but +y in the symbol.
    const auto front = fixture.GetTransformation().TransformPoint({0, 0, -2});
    EXPECT_NEAR(bounds.minimum.x, front.x, 1e-5f);
    EXPECT_NEAR(bounds.minimum.z, front.z, 1e-5f);
    // Without the plot mode the symbol doesn't count, and the fixture has nothing else that takes
    // up room.
    EXPECT_FALSE(fixture.GetBounds({.view = PlotView::Top}).valid);
}

} // namespace
} // namespace Model::Base
