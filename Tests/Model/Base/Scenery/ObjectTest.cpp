/*
 * Checks the state that scene objects share: their place and visibility in each scene, what they
 * take from groups and motion fixtures, selection, copying, and reading and writing. The fixture's
 * project has two scenes and owns the objects; tests change them with or without an undo step and
 * compare places, mostly as the x of a translation, and the notices a TestObject collects in
 * changes. A long random run compares undo and redo with recorded states. The record tests
 * register TestObject as a readable kind first, then pass objects through binary records of
 * several versions and through old block trees.
 */
#include "MakeBlock.h"
#include "Model/Base/Document/DocumentNodePropertiesTrigger.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/TypeValue.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Scenery/Lengths.h"
#include "Model/Base/Scenery/SceneState.h"
#include "Model/Base/Selection/CopyToHighlightVisitor.h"
#include "Model/Base/Selection/ExistsVisitor.h"
#include "Model/Base/Selection/SetVisitor.h"
#include "Model/Base/TestDocument.h"
#include "Model/Base/TestObject.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <limits>
#include <random>

namespace Model::Base {
namespace {

using Core::Types::String;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

/// A project with two scenes; the first one is current.
class ObjectTest : public testing::Test {
protected:
    // The loop fills both members through their addresses. Tests rely on the first scene being
    // current, as moves and hiding act on the current one.
    ObjectTest() {
        for (const auto scene : {&first, &second})
            *scene = project->scenes.Append(std::make_unique<Scene>(project.get()));
        project->currentScene.Set(first, false);
    }

    // Writes the transformation field itself, without an undo step and without touching scene
    // states, unlike SetTransformation. The reference stays valid as long as the project keeps the
    // object.
    TestObject& Add(const Matrix4f& place = {}) {
        auto& object =
            static_cast<TestObject&>(*project->objects.Append(std::make_unique<TestObject>(project.get())));
        object.transformation.Set(place, false);
        return object;
    }
    Group& AddGroup() {
        return static_cast<Group&>(*project->objects.Append(std::make_unique<Group>(project.get())));
    }
    // The object has to stand at the top level of the project, since its index is looked up there.
    // To nest groups, move each one in before it is needed elsewhere.
    void MoveInto(Object& object, Group& group) {
        project->objects.MoveTo(project->objects.IndexOf(&object), group.members);
    }
    // Element 12 is the x of the translation. A null scene asks for the place in the current
    // scene.
    float GetX(const Object& object, const Scene* scene) { return object.GetTransformation(scene).m[12]; }
    DocumentUndo& Undo() { return project->GetUndo(); }

    const std::unique_ptr<Project> project = Project::Create();
    Scene* first = nullptr;
    Scene* second = nullptr;
};

TEST_F(ObjectTest, StandsElsewhereInEachSceneItTakesPartIn) {
    TestObject& object = Add(At(1));
    object.SetTransformation(At(2), true);
    EXPECT_EQ(GetX(object, second), 2); // It doesn't take part yet.

    // Both scenes get a state of their own that starts from the common place, 2. The move to 3 and
    // the hiding then reach only the first.
    object.includeInScenes.Set(true, true);
    EXPECT_EQ(object.sceneStates.GetCount(), 2);
    object.SetTransformation(At(3), true);
    object.SetHidden(true, true);
    project->currentScene.Set(second, true);
    EXPECT_EQ(GetX(object, nullptr), 2);
    EXPECT_FALSE(object.GetHidden());
    object.SetTransformation(At(4), true);
    EXPECT_EQ(GetX(object, first), 3);
    EXPECT_EQ(GetX(object, second), 4);

    object.includeInScenes.Set(false, true); // It stays where it is seen.
    EXPECT_EQ(GetX(object, nullptr), 4);
    // Takes back the leaving and the move to 4, so the second scene shows its starting place
    // again.
    Undo().Undo();
    Undo().Undo();
    EXPECT_EQ(GetX(object, nullptr), 2);
    // The four steps are the change of scene, the hiding, the move to 3 and the taking part. The
    // very first move, to 2, came before them and remains.
    for (int i = 0; i < 4; ++i)
        Undo().Undo();
    EXPECT_TRUE(object.sceneStates.IsEmpty());
    EXPECT_EQ(GetX(object, nullptr), 2);

    // Taking part again after an undo is like the first time.
    object.includeInScenes.Set(true, true);
    EXPECT_EQ(object.sceneStates.GetCount(), 2);
}

TEST_F(ObjectTest, AGroupMovedInOneSceneKeepsItsMembersInOrderInBoth) {
    Group& group = AddGroup();
    TestObject& member = Add(At(1));
    TestObject& other = Add(At(2));
    group.includeInScenes.Set(true, true);
    MoveInto(member, group);
    MoveInto(other, group);
    EXPECT_TRUE(member.GetIncludeInScenes());
    EXPECT_EQ(GetX(member, second), 1);

    // One transaction joins the three moves into one step, so a single undo below takes them all
    // back. The group goes to 10 and its member from 1 to 11: its offset within the group is 1
    // again, and the second scene ends as it was.
    const auto moveAll = [&](const Matrix4f& matrix) {
        const DocumentWriteTransactionLock transaction(project.get());
        for (Object* const object : std::initializer_list<Object*>{&group, &member, &other})
            object->Transform(PlotSpace::World, matrix, Object::TransformMode::AboutOrigin, true);
    };
    moveAll(At(10));
    const auto expectPlaces = [&](const Scene* scene, std::vector<float> places) {
        EXPECT_EQ(places, std::vector<float>({GetX(group, scene), GetX(member, scene), GetX(other, scene)}));
    };
    expectPlaces(first, {10, 11, 12});
    expectPlaces(second, {0, 1, 2});

    // A member moved within its group moves there in every scene.
    member.SetTransformation(At(11, 5), true);
    // In the first scene the member stands at 11 - 10 = 1 and 5 within its group. The group is
    // still at 0 in the second, which gives (1, 5) there.
    EXPECT_EQ(member.GetTransformation(second), At(1, 5));

    Undo().Undo();
    // Drops the notices of the first undo, so that the count below is for the undo of the group's
    // move alone: one notice, though places in two scenes are involved.
    member.changes.clear();
    Undo().Undo();
    expectPlaces(first, {0, 1, 2});
    expectPlaces(second, {0, 1, 2});
    EXPECT_EQ(std::ranges::count(member.changes, Object::TransformationId), 1);
    Undo().Redo();
    expectPlaces(first, {10, 11, 12});
    expectPlaces(second, {0, 1, 2});
    EXPECT_EQ(member.sceneStates.GetCount(), 2);

    // Whoever leaves the group stays where he is seen, and undo puts him back in both.
    group.members.MoveTo(0, project->objects);
    // It took part only through its group. Outside, a single place holds for both scenes, the one
    // seen in the current scene: 11.
    EXPECT_FALSE(member.GetIncludeInScenes());
    EXPECT_EQ(GetX(member, second), 11);
    Undo().Undo();
    expectPlaces(first, {10, 11, 12});
    expectPlaces(second, {0, 1, 2});

    // A flat group has no places to keep.
    group.SetTransformation({{1, 0, 0, 0, 1, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}}, true);
    // The group's matrix scales y to nothing and so has no inverse. The member's offset can't be
    // worked out from it, and the second scene is left alone.
    member.SetTransformation(At(7), true);
    expectPlaces(second, {0, 1, 2});
}

/// Views and the renderer work for each notice.
TEST_F(ObjectTest, UndoTellsOnceWhatHasChanged) {
    // With 52 scenes the object gets as many states, and undo removes them all. A notice for each
    // state would show up here as a count far above one.
    for (int i = 0; i < 50; ++i)
        project->scenes.Append(std::make_unique<Scene>(project.get()));
    TestObject& object = Add(At(1));
    // Without this the object would have no reason to send LightModelChanged.
    object.affectsLight.Set(true, false);
    object.includeInScenes.Set(true, true);
    object.changes.clear();
    Undo().Undo();
    for (const uint32_t id : {Object::TransformationId, Object::HiddenId, Object::LightModelChanged})
        EXPECT_EQ(std::ranges::count(object.changes, id), 1) << std::hex << id;
}

/// Whatever is done to objects, groups and scenes: each object stands where it stood in every scene.
TEST_F(ObjectTest, UndoRestoresTheirPlacesInEveryScene) {
    // It counts on through repetitions within one process, so each run tries another sequence. The
    // trace prints the seed with a failure, which is what is needed to run that sequence again.
    static uint32_t seed = 0; // Repeat the test for others.
    SCOPED_TRACE(++seed);
    std::mt19937 random(seed);
    // The count must not be zero, as it is the divisor.
    const auto pick = [&random](size_t count) { return random() % count; };
    // The three groups come first: the move between groups below picks one of the first three and
    // casts it to Group.
    std::vector<Object*> objects;
    for (int i = 0; i < 3; ++i)
        objects.push_back(&AddGroup());
    for (int i = 0; i < 5; ++i)
        objects.push_back(&Add(At(static_cast<float>(i))));
    // Building the objects is not to be undone: the first recorded state must be the bottom of the
    // history.
    Undo().Clear();

    // Thirteen numbers for each object: x, y, z and hidden for the current scene and for each of
    // the two, then whether it takes part. The current one is asked for as well, so that switching
    // scenes shows. All moves are by whole numbers, which floats hold exactly here, so states can
    // be compared without a tolerance.
    const auto getState = [&] {
        std::vector<float> state;
        for (const Object* const object : objects) {
            for (const Scene* const scene : std::initializer_list<const Scene*>{nullptr, first, second}) {
                const Vector3f place = object->GetTransformation(scene).GetTranslation();
                state.insert(state.end(), {place.x, place.y, place.z, float(object->IsHidden(scene))});
            }
            state.push_back(object->GetIncludeInScenes());
        }
        return state;
    };
    // Makes one random change, which may turn out to change nothing, such as hiding what is
    // hidden. Moves fall into the default and come up for two of the six picks.
    const auto change = [&] {
        Object& object = *objects[pick(objects.size())];
        const Matrix4f move = At(static_cast<float>(pick(9)), static_cast<float>(pick(9)));
        switch (pick(6)) {
        case 0:
            object.includeInScenes.Set(pick(2), true);
            break;
        case 1:
            object.SetHidden(pick(2), true);
            break;
        case 2:
            project->currentScene.Set(pick(2) ? first : second, true);
            break;
        case 3: {
            auto& group = static_cast<Group&>(*objects[pick(3)]);
            // The owner is either the project or a group, and the list to take the object from
            // depends on which.
            auto* const owner = object.GetOwner();
            auto& from = owner == project.get() ? project->objects : static_cast<Group*>(owner)->members;
            // An object can't go into itself or into a group somewhere below it, as that would
            // make a loop of owners. Such a pick goes to the top level instead, and so does one in
            // three of the others.
            const bool isAbove = &group == &object || group.IsDescendantOf(&object);
            from.MoveTo(from.IndexOf(&object), isAbove || pick(3) == 0 ? project->objects : group.members);
            break;
        }
        default:
            object.Transform(PlotSpace::World, move, Object::TransformMode::AboutOrigin, true);
        }
    };

    constexpr uint32_t Ids[] = {Document::UndoHistoryChanged};
    // Collects a value for each notice that the undo history has changed. It is declared before
    // the trigger that holds its address, so it outlives it.
    TestHandler history;
    const auto trigger = Core::Types::MakeRef<DocumentNodePropertiesTrigger>(&history, Ids);
    trigger->Attach(*project);
    // One state for each undo step, with the starting state at the bottom: the last is always the
    // present one, and dropping it goes with one undo.
    std::vector<std::vector<float>> states{getState()};
    for (int i = 0; i < 3000; ++i) {
        // A quarter of the rounds undo, as long as there is a step left. A change after that
        // replaces what could be redone, just as its state takes the place of the dropped one.
        if (pick(4) == 0 && states.size() > 1) {
            Undo().Undo();
            states.pop_back();
            ASSERT_EQ(getState(), states.back()) << i;
            continue;
        }
        // Taken anew before each change, as notices from undos may have come in between.
        const size_t commits = history.values.size();
        {
            // The braces end the transaction, and with it the step, before the history is looked
            // at.
            const DocumentWriteTransactionLock transaction(project.get());
            change();
        }
        // Only a recorded step gets a state. If a change left no step, the comparison below is
        // with the state before it, so a change that escaped the history is found at once.
        if (history.values.size() > commits)
            states.push_back(getState());
        ASSERT_EQ(getState(), states.back()) << "without a step: " << i;
    }
    // Goes back through all steps to the start. State i - 1 is the one before step i.
    for (size_t i = states.size() - 1; i > 0; --i) {
        Undo().Undo();
        ASSERT_EQ(getState(), states[i - 1]) << "undo to " << i - 1;
    }
    // The history is now undone as a whole, so every step can be redone in its order.
    for (size_t i = 1; i < states.size(); ++i) {
        Undo().Redo();
        ASSERT_EQ(getState(), states[i]) << "redo to " << i;
    }
}

TEST_F(ObjectTest, UndoOfTheFirstChangeInASceneIsSeen) {
    TestObject& object = Add(At(1));
    object.includeInScenes.Set(true, false);
    // Takes part but has no state yet, as after reading a record from before version 2024000004.
    // The move then has to create the state of the current scene, and undo removes it again. The
    // view must be told although the transformation field itself never changed.
    object.sceneStates.Clear();
    object.SetTransformation(At(2), true);
    EXPECT_EQ(object.sceneStates.GetCount(), 1);
    object.changes.clear();
    Undo().Undo();
    EXPECT_EQ(GetX(object, nullptr), 1);
    EXPECT_NE(std::ranges::find(object.changes, Object::DrawingChanged), object.changes.end());
}

TEST_F(ObjectTest, TakesVisibilityLocationAndMotionFromItsGroups) {
    Group& outer = AddGroup();
    Group& inner = AddGroup();
    TestObject& member = Add();
    MoveInto(inner, outer);
    MoveInto(member, inner);
    EXPECT_EQ(member.GetLocation(), String(U""));
    // The member stands two levels below, so the search has to go past the inner group.
    outer.location.Set(U"Bridge", false);
    EXPECT_EQ(member.GetLocation(), String(U"Bridge"));

    member.affectsLight.Set(true, false);
    member.changes.clear();
    // IsHidden takes the groups into account, GetHidden only the object's own flag. The notices
    // reach the member through both groups, each once and in this order; the one for light depends
    // on affectsLight.
    outer.SetHidden(true, true);
    EXPECT_TRUE(member.IsHidden());
    EXPECT_FALSE(member.GetHidden());
    EXPECT_EQ(member.changes, std::vector<uint32_t>({Object::DrawingChanged, Object::LightModelChanged,
                                                     Object::VisibilityChanged}));

    // An ordinary TestObject, made with the type of a motion fixture so that others can ride on
    // it.
    auto& lift = static_cast<TestObject&>(
        *project->objects.Append(std::make_unique<TestObject>(project.get(), TypeValue::MotionFixture)));
    lift.motion = std::make_unique<Matrix4f>(At(0, 3));
    outer.motionFixture.Set(&lift, true);
    EXPECT_EQ(member.FindMotionFixture(), &lift);
    EXPECT_EQ(member.GetRelativeTransformation(), At(0, 3));
    *lift.motion = At(0, 4);
    // The motion was written through its pointer, which tells nobody, so the notice has to be sent
    // by hand. It is not a step for undo either.
    lift.PropertyChanged(Object::MotionChanged, {});
    EXPECT_EQ(member.GetRelativeTransformation(), At(0, 4));
    inner.members.MoveTo(0, project->objects);
    EXPECT_EQ(member.GetRelativeTransformation(), Matrix4f());
    // Back in the group, the member rides again and at once has the newer motion of 4. The next
    // undo takes the lift off the outer group.
    Undo().Undo();
    EXPECT_EQ(member.GetRelativeTransformation(), At(0, 4));
    Undo().Undo();
    EXPECT_EQ(member.GetRelativeTransformation(), Matrix4f());
}

TEST_F(ObjectTest, RidersOnALoopOfMotionFixturesStandStill) {
    std::vector<TestObject*> lifts;
    for (int i = 0; i < 3; ++i) {
        lifts.push_back(static_cast<TestObject*>(
            project->objects.Append(std::make_unique<TestObject>(project.get(), TypeValue::MotionFixture))));
        lifts[i]->motion = std::make_unique<Matrix4f>(At(1));
    }
    TestObject& rider = Add();
    rider.motionFixture.Set(lifts[0], false);
    lifts[0]->motionFixture.Set(lifts[1], false);
    lifts[1]->motionFixture.Set(lifts[2], false);
    // Motions add up along the chain: 1 from each of the three lifts.
    EXPECT_EQ(rider.GetRelativeTransformation(), At(3));
    lifts[2]->motionFixture.Set(lifts[0], false);
    // The rider is not on the loop itself but its chain leads into it, and that counts as well.
    // All four then stand still, as no end of the chain can be found to add up from.
    EXPECT_TRUE(rider.IsInMotionFixtureCycle());
    for (const TestObject* const object : {&rider, lifts[0], lifts[1], lifts[2]})
        EXPECT_EQ(object->GetRelativeTransformation(), Matrix4f());
    // Opens the loop behind the second lift, so the rider's chain is two lifts long again: 1 + 1 =
    // 2.
    lifts[1]->motionFixture.Set(nullptr, false);
    EXPECT_EQ(rider.GetRelativeTransformation(), At(2));
}

TEST_F(ObjectTest, TransformsInTheWorldAndInPlots) {
    const Matrix4f turn = Matrix4f::CreateRotationY(1.5707964f);
    // The left matrix applies first: the object is turned and then set at (1, 2, 3), so the turn
    // doesn't shift its position.
    TestObject& object = Add(turn * At(1, 2, 3));
    using Mode = Object::TransformMode;
    // Compares the position and the direction of the x axis together, as the sum of two distances.
    // A quarter turn in floats is not exact, hence the tolerance.
    const auto expect = [&object](const Vector3f& position, const Vector3f& xAxis) {
        const Matrix4f& place = object.GetTransformation();
        const Vector3f differences[] = {place.GetTranslation() - position,
                                        place.TransformDirection({1, 0, 0}) - xAxis};
        EXPECT_NEAR(differences[0].GetLength() + differences[1].GetLength(), 0, 1e-5);
    };
    const Vector3f xAxis = turn.TransformDirection({1, 0, 0});
    // The three modes differ in what the turn acts on: the axes alone, the position alone, or
    // both. The undo after each brings back the same start for the next.
    object.Transform(PlotSpace::World, turn, Mode::AboutObject, true);
    expect({1, 2, 3}, turn.TransformDirection(xAxis));
    Undo().Undo();
    object.Transform(PlotSpace::World, turn, Mode::PositionOnly, true);
    expect(turn.TransformPoint({1, 2, 3}), xAxis);
    Undo().Undo();
    object.Transform(PlotSpace::World, turn, Mode::AboutOrigin, true);
    expect(turn.TransformPoint({1, 2, 3}), turn.TransformDirection(xAxis));
    Undo().Undo();

    // An offset in the top view shows there, and nowhere else.
    object.Transform(PlotSpace::Top, At(5), Mode::AboutOrigin, true);
    expect({1, 2, 3}, xAxis);
    // The offset counts only when view, mode and flag all agree: 1 + 5 = 6 in the top plot. The
    // front view, the world mode and a call without offsets each stay at 1.
    const auto getX = [&](PlotView view, BoundsMode mode, bool useOffsets) {
        return object.GetPlotTransformation(view, mode, useOffsets).m[12];
    };
    EXPECT_FLOAT_EQ(getX(PlotView::Top, BoundsMode::Plot, true), 6);
    EXPECT_FLOAT_EQ(getX(PlotView::Front, BoundsMode::Plot, true), 1);
    EXPECT_FLOAT_EQ(getX(PlotView::Top, BoundsMode::Plot, false), 1);
    EXPECT_FLOAT_EQ(getX(PlotView::Top, BoundsMode::World, true), 1);
    object.ResetPlotTransformations(true);
    EXPECT_EQ(object.plotTopTransformation.Get(), Matrix4f());
}

TEST_F(ObjectTest, CopiesTakeStateWithinAProjectAndIntoAnother) {
    Layer* const layer = project->layers.Append(std::make_unique<Layer>(project.get()));
    TestObject& source = Add(At(1));
    source.layer.Set(layer, false);
    source.unit.Set(U"12", false);
    source.note.Set(U"Heavy", false);
    TestObject& copy = Add();
    // A copy within the project keeps its own identity and remembers the source as its origin. The
    // unit is left empty, while note, layer and place come along.
    copy.CopyFrom(source, Object::CopyContent | Object::CopyState);
    EXPECT_TRUE(copy.unit.Get().IsNull());
    EXPECT_EQ(copy.note.Get(), String(U"Heavy"));
    EXPECT_EQ(copy.layer.Get(), layer);
    EXPECT_EQ(copy.GetTransformation(), At(1));
    EXPECT_EQ(copy.GetOrigin(), source.GetIdentity());
    EXPECT_NE(copy.GetIdentity(), source.GetIdentity());
    // Taking over the identity makes it stand for the same object, so now the unit comes along
    // too.
    copy.CopyFrom(source, Object::CopyIdentity | Object::CopyState);
    EXPECT_EQ(copy.unit.Get(), String(U"12"));
    EXPECT_EQ(copy.GetIdentity(), source.GetIdentity());

    const std::unique_ptr<Project> elsewhere = Project::Create();
    Layer* const current = elsewhere->layers.Append(std::make_unique<Layer>(elsewhere.get()));
    // The source's layer belongs to the other project and can't be referred to from here, so the
    // copy goes to the current drawing layer. It has to be set before copying.
    elsewhere->currentDrawingLayer.Set(current, false);
    auto& there =
        static_cast<TestObject&>(*elsewhere->objects.Append(std::make_unique<TestObject>(elsewhere.get())));
    there.CopyFrom(source, Object::CopyState);
    EXPECT_EQ(there.layer.Get(), current);
    EXPECT_EQ(there.unit.Get(), String(U"12"));
}

TEST_F(ObjectTest, SelectionKeepsItsOrderAndTellsOnlyChanges) {
    TestObject& a = Add();
    TestObject& b = Add();
    const DocumentWriteTransactionLock transaction(project.get());
    a.SetSelected(transaction, true, false);
    b.SetSelected(transaction, true, false);
    EXPECT_LT(a.selectionStamp, b.selectionStamp);
    a.changes.clear();
    // Selecting again makes it the latest, with a newer stamp, but since it was selected already
    // no notice is sent.
    a.SetSelected(transaction, true, false);
    EXPECT_GT(a.selectionStamp, b.selectionStamp);
    EXPECT_TRUE(a.changes.empty());
    // Leaving the project also ends the selection. The project has to keep the removed object
    // alive for the next line to read it.
    project->objects.RemoveAt(0);
    EXPECT_FALSE(a.selected.Get());

    Group& group = AddGroup();
    group.members.Append(std::make_unique<TestObject>(project.get()));
    // Just enough of a class to put an object of a special kind into the project.
    struct Smoke : Object {
        explicit Smoke(Project* project) : Object(Kind::Smoke, OnPlots::Fixed, project, TypeValue::Smoke) {}
    };
    project->objects.Append(std::make_unique<Smoke>(project.get()));
    Selection::SetVisitor(transaction, true, false).VisitProject(*project);
    Selection::ExistsVisitor counts;
    counts.VisitProject(*project);
    EXPECT_EQ(counts.selected, 4);
    // Three objects stand at the top, but with false as the last argument the smoke is left out.
    // The pass below with true takes it in, which its highlight shows.
    EXPECT_EQ(counts.selectedAtTop, 2);
    Selection::SetVisitor(transaction, true, true).VisitProject(*project);
    Selection::CopyToHighlightVisitor().VisitProject(*project);
    EXPECT_TRUE(project->objects.GetLast()->highlighted.Get());
}

/// Where a class lacks one, old projects open without its objects, and nobody is told.
TEST(Object, EveryClassOfOldProjectsHasItsBlockReader) {
    using Kind = Object::Kind;
    const Kind old[] = {Kind::Fixture, Kind::Measure, Kind::Static, Kind::Symbol, Kind::Truss, Kind::Wizard};
    // Only kinds with a registered record reader are expected to have a block reader, so the two
    // numbers grow together. The comparison is by number and doesn't say which one is absent.
    EXPECT_EQ(Object::GetBlockReaders().size(),
              std::ranges::count_if(old, [](Kind kind) { return Object::GetReaders().contains(kind); }));
}

TEST(Object, ShowsLengthsAsPeopleWriteThem) {
    using Unit = MeasurementUnits;
    using Precision = MeasurementPrecisions;
    // Each row gives a length in metres and the text expected for it. Trailing zeros are dropped,
    // and the unit follows without a space. Half a metre is 0.5 / 0.3048 = 1.6404 feet and shows
    // as 1.64.
    constexpr struct {
        float metres;
        Precision precision;
        Unit unit;
        const char* text;
    } Cases[] = {
        {2, Precision::Full, Unit::Metres, "2m"},
        {2.5f, Precision::Full, Unit::Metres, "2.5m"},
        {1.234f, Precision::Full, Unit::Metres, "1.234m"},
        {1.234f, Precision::CentimetreOrInch, Unit::Metres, "1.23m"},
        {-1.27f, Precision::DecimetreOrFoot, Unit::Metres, "-1.3m"},
        {1.2f, Precision::Full, Unit::Millimetres, "1200mm"},
        {0.3048f, Precision::Full, Unit::Feet, "1'"},
        {0.5f, Precision::Full, Unit::Feet, "1.64'"},
        {0.0254f, Precision::Full, Unit::Inches, "1\""},
        {2, Precision::Full, Unit::Automatic, "2m"},
    };
    for (const auto& test : Cases)
        EXPECT_EQ(FormatLength(test.metres, test.precision, test.unit), String::FromLatin1(test.text))
            << test.text;
    // 0.125 is exact in binary and so lies truly halfway between 0.12 and 0.13. Halves go away
    // from zero on both sides, and full precision returns the value untouched.
    EXPECT_FLOAT_EQ(RoundLength(0.125f, Precision::CentimetreOrInch, Unit::Metres), 0.13f);
    EXPECT_FLOAT_EQ(RoundLength(-0.125f, Precision::CentimetreOrInch, Unit::Metres), -0.13f);
    EXPECT_EQ(RoundLength(0.125f, Precision::Full, Unit::Metres), 0.125f);
}

TEST(Object, RepairsMatricesThatPlaceNothing) {
    const float nan = std::numeric_limits<float>::quiet_NaN();
    // Not a number, infinite, too far away, and an x axis of no length. Each is replaced as a
    // whole by the identity, not mended in part.
    const Matrix4f broken[] = {At(nan),
                               At(std::numeric_limits<float>::infinity()),
                               At(2e5f),
                               {{0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}}};
    for (Matrix4f matrix : broken) {
        EXPECT_TRUE(Object::RepairTransformation(matrix));
        EXPECT_EQ(matrix, Matrix4f());
    }
    Matrix4f sound = At(1, 2, 3);
    EXPECT_FALSE(Object::RepairTransformation(sound));
    EXPECT_EQ(sound, At(1, 2, 3));
}

/// Reads objects of the class above while it lives.
class ObjectRecordTest : public ObjectTest {
protected:
    // The table of readers is shared by the whole process, so the destructor takes the entry out
    // again. Erasing also works when a test has removed it already.
    ObjectRecordTest() { Object::GetReaders()[TestObject::TestKind] = &TestObject::Read; }
    ~ObjectRecordTest() override { Object::GetReaders().erase(TestObject::TestKind); }

    Core::Types::Collections::ValBuffer<uint8_t> Write(const Object& object, uint32_t version) {
        Core::Types::Collections::ValBuffer<uint8_t> bytes;
        Core::IO::MemoryStreamWriter writer(bytes);
        ProjectSerializationContext context(version);
        object.Serialize(context, writer);
        return bytes;
    }
};

TEST_F(ObjectRecordTest, KeepsWhatEachVersionHas) {
    // Pins the size of a plain object's record, so that a field added to this version without a
    // new version number is noticed.
    EXPECT_EQ(Write(Add(), 2024000024).GetCount(), 4 + 325);

    // Sets fields away from their defaults, so that one lost on the way shows. The move to 2 goes
    // into the state of the first scene, and the transformation field stays at 1.
    TestObject& object = Add(At(1));
    object.layer.Set(project->layers.Append(std::make_unique<Layer>(project.get())), false);
    object.includeInScenes.Set(true, false);
    object.SetTransformation(At(2), false);
    object.unit.Set(U"7", false);
    object.location.Set(U"Truss 1", false);
    object.GetCustomProperties().Add(
        first->GetIdentity(), std::make_unique<Core::Types::Collections::DestructableValBuffer<uint8_t>>());
    // Most versions come in pairs, the last before a change of the record and the first after it.
    for (const uint32_t version : {220000000u, 2022000001u, 2022000002u, 2022000019u, 2022000020u,
                                   2024000003u, 2024000004u, 2024000024u}) {
        SCOPED_TRACE(version);
        const auto bytes = Write(object, version);
        Core::IO::MemoryStreamReader reader(bytes.GetData(), bytes.GetCount());
        ProjectDeserializationContext context;
        context.version = version;
        const std::unique_ptr<Object> read = Object::Deserialize(context, reader, *project);
        ASSERT_TRUE(read);
        // Nothing may be left over: a field written but not read would shift whatever follows in a
        // project.
        EXPECT_EQ(reader.GetRemaining(), 0);
        EXPECT_EQ(read->GetIdentity(), object.GetIdentity());
        EXPECT_EQ(read->layer.Get(), object.layer.Get());
        EXPECT_EQ(read->unit.Get(), String(U"7"));
        EXPECT_TRUE(read->includeInScenes.Get());
        EXPECT_EQ(read->GetCustomProperties().GetCount(), 1);
        // Older records have no scene states, so the place seen on writing, 2, goes into the
        // transformation field instead. Either way the object stands at 2 in the current scene.
        const bool hasStates = version >= 2024000004;
        EXPECT_EQ(read->sceneStates.GetCount(), hasStates ? 2 : 0);
        EXPECT_EQ(read->transformation.Get(), hasStates ? At(1) : At(2));
        EXPECT_EQ(read->GetTransformation(), At(2));
        EXPECT_EQ(read->location.Get().IsNull(), version < 2022000020);
    }
}

TEST_F(ObjectRecordTest, ReadsTheBlocksOfOldProjects) {
    const Layer* const layer = project->layers.Append(std::make_unique<Layer>(project.get()));
    const Core::Types::Uuid identity("00112233-4455-6677-8899-aabbccddeeff");
    ProjectDeserializationContext context;
    // Old projects kept places by scene and then by object. The table has to be filled before the
    // object is read, since its states are taken from here.
    context.scenes[second->GetIdentity()][identity] = {At(5), true};

    BlockTreeWriter tree("Selectable");
    // The object's fields lie in a child named after its class, below the common root.
    BlockTreeWriter& fields = tree.Add("TestObject");
    fields.Add("Identifier", identity.bytes.data(), 16);
    fields.Add<Matrix4f>("Transformation", At(1e6));
    fields.Add<Matrix4f>("PlotTopTransformation", At(3));
    fields.Add("Layer", layer->GetIdentity().bytes.data(), 16);
    // The reader leaves this reference as an identity in pendingMotionFixture and does not look
    // for an object.
    fields.Add("MotionFixture", identity.bytes.data(), 16);
    fields.Add<uint32_t>("IncludeInScenes", 1);
    fields.AddText("Unit", U"7");
    const auto block = MakeBlock(tree);
    ASSERT_TRUE(block);

    // Leaves TestObject's reader as the only one for now. The old list is put back before the
    // first ASSERT, which would leave the test at once on failure and hand the changed list to
    // later tests.
    const auto readers = std::exchange(Object::GetBlockReaders(), {&TestObject::ReadBlock});
    const std::unique_ptr<Object> object = Object::DeserializeBlockTree(context, *block, *project);
    // The child alone lacks the expected root. It gives no object, but doesn't count as a failure
    // of the context either.
    EXPECT_FALSE(Object::DeserializeBlockTree(context, *block->GetChildren().GetFirst(), *project));
    Object::GetBlockReaders() = readers;
    ASSERT_TRUE(object);
    EXPECT_FALSE(context.IsFailed());
    EXPECT_EQ(object->GetIdentity(), identity);
    EXPECT_EQ(object->transformation.Get(), Matrix4f()); // Out of any venue, so it was broken.
    EXPECT_EQ(object->plotTopTransformation.Get(), At(3));
    EXPECT_EQ(object->layer.Get(), layer);
    EXPECT_EQ(object->pendingMotionFixture, identity);
    EXPECT_EQ(object->unit.Get(), String(U"7"));
    // Only the second scene had an entry in the table, so place 5 and the hiding apply there and
    // not in the first.
    EXPECT_EQ(GetX(*object, second), 5);
    EXPECT_TRUE(object->GetHidden(second));
    EXPECT_FALSE(object->GetHidden(first));
}

TEST_F(ObjectRecordTest, RefusesUnknownKindsDeepNestingAndCutRecords) {
    const auto bytes = Write(Add(), 2024000024);
    const auto read = [&](uint32_t size, ProjectDeserializationContext& context) {
        Core::IO::MemoryStreamReader reader(bytes.GetData(), size);
        context.version = 2024000024;
        return Object::Deserialize(context, reader, *project);
    };
    // Cuts the record at every length short of the whole. Each try needs a fresh context, as it
    // keeps the failure it has recorded.
    for (uint32_t size = 0; size < bytes.GetCount(); ++size) {
        ProjectDeserializationContext context;
        EXPECT_FALSE(read(size, context)) << size;
        EXPECT_TRUE(context.IsFailed());
    }
    {
        Object::GetReaders().erase(TestObject::TestKind);
        ProjectDeserializationContext context;
        EXPECT_FALSE(read(bytes.GetCount(), context));
        EXPECT_EQ(context.GetMessage(), String(U"Unknown object kind 99."));
    }
    // One inside the other, as often as the stream says.
    Object::GetReaders()[TestObject::TestKind] = [](ProjectDeserializationContext& context,
                                                    Core::IO::StreamReader& reader, Project& into) {
        // Goes back to the start, so that reading the object begins the same record again, without
        // end. Only a limit on the depth can stop this before the stack runs out.
        reader.Seek(0, true);
        return Object::Deserialize(context, reader, into);
    };
    ProjectDeserializationContext context;
    EXPECT_FALSE(read(bytes.GetCount(), context));
    EXPECT_EQ(context.GetMessage(), String(U"Nested too deeply."));
}

} // namespace
} // namespace Model::Base
