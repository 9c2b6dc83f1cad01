/*
 * Runs the equipping, assigning and numbering operations on small projects built in memory and
 * checks which objects they change. A test places its objects with the helpers of OperationTest,
 * runs an operation with a filter mode or on a selection, and reads the fields back. The steps
 * within a test build on one another, so later expectations count on what earlier runs have left
 * behind. Several tests add a second object that must stay as it is, to show that an operation
 * does not reach too far.
 */
#include "Model/Base/Fixtures/MotionFixture.h"
#include "Model/Base/Resources/PlotSymbol.h"
#include "Model/Operations/Fixtures/EquipOperation.h"
#include "Model/Operations/Selection/AssignOperation.h"
#include "Model/Operations/Selection/GetSelectionOperation.h"
#include "Model/Operations/Selection/NumberOperation.h"
#include "Model/Wizards/Box.h"
#include "Model/Wizards/Panel.h"
#include "OperationTest.h"

namespace Model::Operations {
namespace {

using namespace Base;
using Core::Types::String;
using FixtureTypes = LightingFixture::FixtureTypes;

class EquipmentTest : public OperationTest {};

TEST_F(EquipmentTest, SlotsTakeWhatTheyAreFor) {
    LightingFixture& lamp = AddLamp();
    LightingFixture& other = AddLamp();
    // Both lamps get a frame list below, but only this one has slots. So the other list can stay
    // empty only if the operation looks at the definition.
    lamp.definition.hasFilterSlot = lamp.definition.hasGoboSlot = true;
    for (LightingFixture* const each : {&lamp, &other})
        each->slotFrames.Set(std::make_unique<FrameList>(project.get()), false);
    // Bound once and read until the end, so the operations have to change this list in place and
    // not put another one in the lamp.
    const auto& frames = lamp.slotFrames->frames;
    const Filter filter(project.get());
    const Gobo gobo(project.get());
    const EquipOperation equip(*project, FilterMode::All);
    equip.AddFilter(filter);
    equip.AddGobo(gobo);
    // The same filter a second time is one more frame, not a duplicate to be dropped: filter,
    // gobo, filter make 3.
    equip.AddFilter(filter);
    EXPECT_EQ(frames.GetCount(), 3);
    EXPECT_TRUE(other.slotFrames->frames.IsEmpty());
    // Takes both filters, 3 - 2 = 1, and leaves the gobo at index 0.
    equip.RemoveFrames({.filters = true, .gobos = false});
    ASSERT_EQ(frames.GetCount(), 1);
    EXPECT_EQ(frames.At(0)->gobo->GetIdentity(), gobo.GetIdentity());
    // With the default options what is left goes too, here the gobo.
    equip.RemoveFrames({});
    EXPECT_TRUE(frames.IsEmpty());
    // A symbol needs no slot, so the lamp without any gets it as well.
    equip.SetPlotSymbol(PlotSymbol(project.get(), 7));
    EXPECT_EQ(other.plotSymbol->number, 7);
}

TEST_F(EquipmentTest, WheelsTakeANewRevisionOfTheirList) {
    LightingFixture& lamp = AddLamp();
    FrameList revision(project.get());
    revision.frames.Append(std::make_unique<FrameList::Frame>(project.get()));
    // The first wheel's list shares its original identity with the revision, the second keeps its
    // own. Both start empty.
    for (const bool isThisList : {true, false}) {
        auto list = std::make_unique<FrameList>(project.get());
        if (isThisList)
            list->originalIdentity = revision.originalIdentity;
        lamp.wheels.Append(std::make_unique<LightingFixtureWheel>(project.get()))
            ->frameList.Set(std::move(list), false);
    }
    // The revision has one frame, so a count of 1 shows that a list was brought up to date. Lists
    // are matched by original identity.
    EquipOperation(*project, FilterMode::All).ReplaceFrameList(revision);
    EXPECT_EQ(lamp.wheels.At(0)->frameList->frames.GetCount(), 1);
    EXPECT_TRUE(lamp.wheels.At(1)->frameList->frames.IsEmpty());
}

TEST_F(EquipmentTest, AccessoriesNeedAFreePlace) {
    LightingFixture& lamp = AddLamp();
    LightingFixture& other = AddLamp();
    lamp.definition.acceptsYoke = true;
    Layer& layer = AddLayer(U"Lamps");
    // A mounted accessory goes to the current drawing layer, which is checked below.
    project->currentDrawingLayer.Set(&layer, false);
    const auto yoke = LightingFixture::Create(project.get(), FixtureTypes::MovingYoke);
    Select({&lamp, &other});
    const EquipOperation equip(*project, FilterMode::Selected);
    // The callback only lends the yoke, which the test goes on owning. It is asked for a lamp and
    // may answer with the same one each time.
    equip.MountAccessories([&](const LightingFixture&) { return yoke.get(); }, false);
    const LightingFixture* const mounted = lamp.yoke.Get();
    ASSERT_TRUE(mounted);
    EXPECT_EQ(mounted->host.Get(), &lamp);
    EXPECT_EQ(mounted->layer.Get(), &layer);
    // The selection passes from the lamp to what was mounted on it. The other lamp accepts no
    // yoke, so it stays selected and empty.
    EXPECT_TRUE(mounted->selected.Get() && !lamp.selected.Get() && other.selected.Get() && !other.yoke.Get());
    // The lamp has to be selected again, as mounting has deselected it. Its place is taken now, so
    // the second run must keep the first yoke.
    Select({&lamp});
    equip.MountAccessories([&](const LightingFixture&) { return yoke.get(); }, false);
    EXPECT_EQ(lamp.yoke.Get(), mounted);
}

TEST_F(EquipmentTest, ObjectsAreAssignedWithAllThatIsInThem) {
    Group& group = Add<Group>();
    LightingFixture& member = AddLamp({}, &group);
    MotionFixture& hoist = Add<MotionFixture>();
    Layer& layer = AddLayer(U"Hung");
    // Only the group is passed, and its member has to follow.
    AssignOperation::SetLayer(group, &layer);
    EXPECT_EQ(member.layer.Get(), &layer);
    AssignOperation::SetMotionFixture(*project, FilterMode::All, &hoist);
    EXPECT_TRUE(group.motionFixture.Get() == &hoist && member.motionFixture.Get() == &hoist);
    // The hoist is among all objects too, but it must not be hung on itself.
    EXPECT_FALSE(hoist.motionFixture.Get());
    member.highlighted.Store(true);
    EXPECT_EQ(GetSelectionOperation::GetHighlighted(*project), std::vector<Object*>{&member});
}

TEST_F(EquipmentTest, NumbersFollowTheSelection) {
    LightingFixture& a = AddLamp();
    LightingFixture& b = AddLamp();
    LightingFixture& c = AddLamp();
    // The order of selection decides, not that of creation: b gets 5, a gets 6 and c gets 7. The
    // sequence is left at the next number, 8.
    Select({&b, &a, &c});
    NumberOperation::Sequence sequence{.number = 5};
    NumberOperation::NumberChannels(*project, sequence);
    EXPECT_EQ(a.channel.Get(), 6U);
    EXPECT_EQ(b.channel.Get(), 5U);
    EXPECT_EQ(c.channel.Get(), 7U);
    EXPECT_EQ(sequence.number, 8U);

    Group& group = Add<Group>();
    LightingFixture& member = AddLamp({}, &group);
    auto& panel = Add<Wizards::Panel>();
    auto& box = Add<Wizards::Box>();
    Select({&a, &b, &group, &member, &box, &panel});
    // Two neighbours share a number and the next pair starts 1 + 9 = 10 later: a and b get 1, the
    // group and the box 11, the panel 21. The member of the group gets none and uses up no place.
    sequence = {.number = 1, .overlap = 2, .gap = 9, .prefix = U"L", .suffix = U"x"};
    NumberOperation::NumberUnits(*project, sequence);
    EXPECT_EQ(a.unit.Get(), U"L1x");
    EXPECT_EQ(b.unit.Get(), U"L1x");
    EXPECT_EQ(group.unit.Get(), U"L11x");
    EXPECT_TRUE(member.unit.Get().IsNullOrEmpty());
    EXPECT_EQ(panel.unit.Get(), U"L21x");
    // The panel has filled only half of its pair, so the number has not moved on from 21.
    EXPECT_EQ(sequence.number, 21U);
    NumberOperation::NumberCircuits(*project, sequence); // The group and the box have none.
    // A new run starts a new pair, although the last one was half full. So a and b share 21 and
    // the panel, whose circuit is kept in its extra text, gets 31.
    EXPECT_EQ(b.circuit.Get(), U"L21x");
    EXPECT_EQ(panel.extraText.Get(), U"L31x");
    Select({});
    // Overlap, gap, prefix and suffix go back to their defaults here. Even with nothing selected
    // the number moves on by one.
    sequence = {.number = 3};
    NumberOperation::NumberUnits(*project, sequence);
    EXPECT_EQ(sequence.number, 4U);
}

} // namespace
} // namespace Model::Operations
