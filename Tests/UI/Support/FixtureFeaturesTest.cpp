/*
 * Checks how the commands in a fixture's active modes are boiled down to lists of cells, axes,
 * value ranges and flags, and when a cache may hand out the same result twice. The helpers build
 * commands, put them into a controller with a single active mode, and attach that to a lamp whose
 * cells the test chooses. The tests then construct the features from the fixture and compare them
 * with what those commands should allow. The last test goes through the cache and compares
 * addresses rather than contents.
 */
#include "UI/Support/Console/FixtureFeatures.h"

#include "Model/Base/Fixtures/EffectFixture.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/MotionFixture.h"
#include "Model/Base/Project/Project.h"

#include <gtest/gtest.h>

using namespace Model::Base;
using Core::Types::Uuid;
using UI::Support::FixtureFeatures;
using UI::Support::FixtureFeaturesCache;
using Cells = FixtureFeatures::Cells;
using Command = FixtureControllerParameter::Command;
using Control = FixtureFeatures::LightControl;
using Request = Model::RealTime::ControlRequest;

namespace {

// Without further arguments the command covers number 1 alone, in group 0, and is not held. Both
// first and last belong to the range.
Command Make(uint32_t type, uint32_t identifier, uint16_t first = 1, uint16_t last = 1, uint8_t group = 0,
             bool hold = false) {
    Command command;
    command.type = type;
    command.identifier = identifier;
    command.first = first;
    command.last = last;
    command.group = group;
    command.hold = hold;
    return command;
}

// Covers number 1 in group 0. The values are stored as given, so a range may run downwards, as
// 6000 to 3000 does below.
Command MakeRange(uint32_t type, uint32_t identifier, float fromValue, float toValue) {
    Command command = Make(type, identifier);
    command.fromValue = fromValue;
    command.toValue = toValue;
    return command;
}

class FixtureFeaturesTest : public testing::Test {
protected:
    static FixtureController& AddMode(Fixture& fixture, const std::vector<Command>& commands) {
        auto controller = std::make_unique<FixtureController>(fixture);
        FixtureControllerMode& mode = controller->modes.emplace_back();
        // A new identity for each call keeps the modes of two controllers apart, even with equal
        // commands.
        mode.identity = Uuid::Create();
        mode.parameters.emplace_back().commands = commands;
        // Index 0 is the mode just added, the only one this controller has.
        controller->activeMode.Store(0);
        // The fixture owns the controller from here, so the reference is good only while the
        // fixture keeps it.
        return *fixture.controllers.AppendWithoutUndo(std::move(controller));
    }

    /// With one light source of these cells.
    std::unique_ptr<LightingFixture> MakeLamp(const Cells& cells, const std::vector<Command>& commands) {
        auto lamp = LightingFixture::Create(project.get(), LightingFixture::FixtureTypes::Generic);
        auto source = std::make_unique<LightingFixtureLightSource>(project.get());
        source->kind = LightingFixtureLightSource::Kind::Light;
        // Cells go in as given, unsorted and with repeats, so {7, 1, 2, 1} makes four apertures.
        for (const uint16_t cell : cells)
            source->apertures.Add({.cell = cell});
        lamp->lightSources.AppendWithoutUndo(std::move(source));
        AddMode(*lamp, commands);
        return lamp;
    }

    // Lamps are built with this project and are locals of the tests, so they are gone before it is
    // destroyed.
    const std::unique_ptr<Project> project = Project::Create();
};

TEST_F(FixtureFeaturesTest, SortCellsByWhatTheirCommandsDo) {
    constexpr uint32_t Levels = Request::EmitterLevels;
    // Each case names the cell list to compare through a member pointer; a case without a group
    // means group 0. In the second case the dimmer range 1 to 9 reaches cells 1, 2 and 7, the
    // emitter takes away 2 and the intensity takes away 7, which leaves {1}. In the last one the
    // intensity covers 1 and 2 but the colour temperature only 1, so the list is {1}.
    const struct {
        const char* name;
        std::vector<Command> commands;
        Control control;
        Cells FixtureFeatures::CellSet::*list;
        Cells cells;
        uint8_t group = 0;
    } cases[] = {
        {"the range of a file is no list",
         {Make(Request::Dimmer, Levels, 1, 65535)},
         Control::Dimmer,
         &FixtureFeatures::CellSet::dimmerCells,
         {1, 2, 7}},
        {"a cell with a colour is no dimmer",
         {Make(Request::Dimmer, Levels, 1, 9), Make(Request::Emitter1 + 4, Levels, 2, 2),
          Make(Request::Intensity, 0, 7, 7)},
         Control::Dimmer,
         &FixtureFeatures::CellSet::dimmerCells,
         {1}},
        {"a held command counts as a colour, and sets none",
         {Make(Request::Dimmer, Levels, 1, 2), Make(Request::Emitter1, Levels, 1, 2, 0, true)},
         Control::Emitters,
         &FixtureFeatures::CellSet::emitterCells,
         {1, 2}},
        {"the other group",
         {Make(Request::Emitter1, Levels, 1, 2, 1)},
         Control::RgbEmitters,
         &FixtureFeatures::CellSet::rgbEmitterCells,
         {1, 2},
         1},
        {"red, green and blue are more than white",
         {Make(Request::Emitter1 + 2, Levels, 2, 2), Make(Request::Emitter8, Levels, 7, 7)},
         Control::RgbEmitters,
         &FixtureFeatures::CellSet::rgbEmitterCells,
         {2}},
        {"RGB",
         {Make(Request::Green, Request::RgbColor2, 1, 2)},
         Control::RgbColor,
         &FixtureFeatures::CellSet::rgbColorCells,
         {1, 2}},
        {"HSI",
         {Make(Request::Hue, Request::HsiColor, 7, 7)},
         Control::HueColor,
         &FixtureFeatures::CellSet::hueCells,
         {7}},
        {"xy",
         {Make(Request::XFraction, Request::XyColor, 7, 7)},
         Control::XyColor,
         &FixtureFeatures::CellSet::xyCells,
         {7}},
        {"a colour temperature without an intensity",
         {MakeRange(Request::ColorTemperature, Request::TemperatureColor, 2700, 6500)},
         Control::None,
         &FixtureFeatures::CellSet::ctiCells,
         {}},
        {"a colour temperature",
         {MakeRange(Request::ColorTemperature, Request::TemperatureColor, 2700, 6500),
          Make(Request::Intensity, 0, 1, 2)},
         Control::Cti,
         &FixtureFeatures::CellSet::ctiCells,
         {1}},
    };
    for (const auto& [name, commands, control, list, cells, group] : cases) {
        SCOPED_TRACE(name);
        // The lamp is a temporary that dies at the end of this statement, so the features must
        // hold all that is read below by themselves. The repeated, unsorted cells show that the
        // lists come out sorted and without duplicates.
        const FixtureFeatures features(*MakeLamp({7, 1, 2, 1}, commands));
        // Stops the case here, since the lines below index the first light source.
        ASSERT_EQ(features.lightSources.size(), 1u);
        EXPECT_EQ(features.lightSources[0].GetLightControl(), control);
        EXPECT_EQ(features.lightSources[0].GetLightGroup(), group);
        EXPECT_EQ(features.lightSources[0].groups[group].*list, cells);
    }
}

/// A control that only the other group has doesn't dim these cells.
TEST_F(FixtureFeaturesTest, KnowWhatDimsTheCellsOfEachGroup) {
    // The emitters are in group 1, with an intensity over both of their cells. The cell level is
    // in group 0 and reaches cell 1 alone, and both colour temperatures are in group 0.
    const FixtureFeatures features(
        *MakeLamp({1, 2}, {Make(Request::Emitter1, Request::EmitterLevels, 1, 2, 1),
                           Make(Request::Intensity, 0, 1, 2, 1), Make(Request::CellLevel, 0, 1, 1),
                           MakeRange(Request::ColorTemperature, Request::TemperatureColor, 6000, 3000),
                           MakeRange(Request::ColorTemperature, Request::TemperatureColor, 4000, 7000)}));
    const auto& [first, second] = features.lightSources[0].groups;
    EXPECT_TRUE(second.emittersHaveIntensity);
    EXPECT_FALSE(second.emittersHaveCellLevel) << "cell 2 has none";
    // Group 0 has no emitters or intensity of its own, and those of group 1 must not leak into it.
    EXPECT_FALSE(first.emittersHaveIntensity || first.emittersHaveCellLevel || first.rgbColorsHaveCellLevel);
    // The two ranges merge into one whatever their direction: 6000 to 3000 gives the lower end and
    // 4000 to 7000 the upper.
    EXPECT_EQ(first.ctiMin, 3000);
    EXPECT_EQ(first.ctiMax, 7000);
}

TEST_F(FixtureFeaturesTest, ListAxesFramesAndShutters) {
    const FixtureFeatures features(*MakeLamp(
        {3, 1},
        {Make(Request::Pan, 0, 60, 65535), Make(Request::Pan, 0, 2, 2), Make(Request::Tilt, 0, 5, 5, 1),
         Make(Request::Frost, 0, 2, 3), MakeRange(Request::FramingRotation, 0, 10, 80),
         MakeRange(Request::FramingRotation, 0, -30, 20), Make(Request::BladeEndA, 0),
         Make(Request::Shutter, Request::OpenShutter, 1, 9), Make(Request::StrobeFrequency, 0, 3, 3),
         Make(Request::StrobeClosed, 0, 3, 3, 0, true)}));
    // Axes are sorted and end at 64, so a range of 60 to 65535 adds five of them, not thousands.
    EXPECT_EQ(features.panAxes, (Cells{2, 60, 61, 62, 63, 64}));
    // The one tilt command is in group 1, and it adds no axis.
    EXPECT_TRUE(features.tiltAxes.empty());
    ASSERT_EQ(features.frostFlags.size(), 2u);
    // Flags count from zero while commands count from one, so frost 2 to 3 starts at index 1.
    EXPECT_EQ(features.frostFlags[0].index, 1u);
    EXPECT_TRUE(features.hasFramingShutters && features.hasFramingShutterAngles);
    // The limits span both rotations: -30 to 20 and 10 to 80 give -30 to 80.
    EXPECT_EQ(features.framingShutterRotationMin, -30);
    EXPECT_EQ(features.framingShutterRotationMax, 80);
    const auto& shutters = features.lightSources[0].groups[0].shutterCells;
    // The shutter range 1 to 9 is cut down to the lamp's own cells, 1 and 3, in that order.
    ASSERT_EQ(shutters.size(), 2u);
    EXPECT_EQ(shutters[0].capabilities, FixtureFeatures::ShutterCell::Open);
    EXPECT_EQ(shutters[1].cell, 3);
    // Capabilities are combined as bits. The held StrobeClosed command on cell 3 adds none.
    EXPECT_EQ(shutters[1].capabilities,
              FixtureFeatures::ShutterCell::Open | FixtureFeatures::ShutterCell::StrobeFrequency);
}

TEST_F(FixtureFeaturesTest, ListWhatMovesAndSprays) {
    MotionFixture hoist(project.get());
    // ExtraChannel number 2 stands for the second of three motion axes, hence the true in the
    // middle. Pan on a motion fixture counts as rotation and leaves the pan axes empty.
    AddMode(hoist, {Make(Request::ExtraChannel, 0, 2, 2), Make(Request::Pan, 0)});
    const FixtureFeatures features(hoist);
    EXPECT_EQ(features.hasMotionAxis, (std::array{false, true, false}));
    EXPECT_TRUE(features.hasRotation && features.panAxes.empty());
    // No mode is added to these two, so the pump and the valve follow from the kind of effect.
    EXPECT_TRUE(FixtureFeatures(EffectFixture(project.get(), EffectFixture::EffectKind::Water)).hasPump);
    EXPECT_TRUE(FixtureFeatures(EffectFixture(project.get(), EffectFixture::EffectKind::Fire)).hasValve);
}

TEST_F(FixtureFeaturesTest, FixturesOfOneTypeInTheSameModesShareThem) {
    // The blinder and the iris sit in separate controllers, so finding both shows that the
    // features join all active modes while none is patched.
    const auto lamp = MakeLamp({1}, {Make(Request::Blinder, 0)});
    FixtureController& second = AddMode(*lamp, {Make(Request::Iris, 0)});
    const auto copy = lamp->Clone(*project);
    FixtureFeaturesCache cache;
    // Kept to compare addresses with later lookups, which means something only while the cache
    // keeps this entry alive.
    const FixtureFeatures* const both = &cache.Find(*lamp);
    EXPECT_TRUE(both->hasBlinder && both->hasIris);
    // The clone is another object with the same type and modes, and has to lead to the very same
    // entry.
    EXPECT_EQ(&cache.Find(static_cast<const Fixture&>(*copy)), both);

    // Once a universe drives one of the modes, the others say nothing.
    second.patch.universe.Set(
        project->universes.AppendWithoutUndo(std::make_unique<DmxUniverse>(project.get())), false);
    // Nobody tells the cache about the patch; the lookup itself must notice it. The iris belongs
    // to the patched controller and stays, the blinder to the unpatched one and goes.
    const FixtureFeatures& patched = cache.Find(*lamp);
    EXPECT_NE(&patched, both);
    EXPECT_TRUE(patched.hasIris && !patched.hasBlinder);
    // The controllers stay as they are, so a different entry here shows that the accessory counts
    // in the lookup too.
    lamp->internalAccessory.Set(LightingFixture::AccessoryTypes::Iris, false);
    EXPECT_NE(&cache.Find(*lamp), &patched);
}

} // namespace
