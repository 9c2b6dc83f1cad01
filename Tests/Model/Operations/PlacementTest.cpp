/*
 * Moves, turns, aligns, spreads, mirrors and measures objects and checks the places they end up
 * at. The tests set boxes and groups at round positions along x, so that the expected numbers can
 * be worked out by hand. Places are in world terms, also for members of a group, and a selected
 * group acts as one object together with its members. The last part joins trusses end to end and
 * checks that they still meet after mirroring.
 */
#include "ExpectNear.h"
#include "Model/Base/Cameras/Camera.h"
#include "Model/Base/Scenery/FocusPlane.h"
#include "Model/Operations/Placement/AlignOperation.h"
#include "Model/Operations/Placement/FrameExtentOperation.h"
#include "Model/Operations/Placement/GetCenterOperation.h"
#include "Model/Operations/Placement/GetExtentOperation.h"
#include "Model/Operations/Placement/MirrorOperation.h"
#include "Model/Operations/Placement/ResetTransformationOperation.h"
#include "Model/Operations/Placement/SpreadEvenOperation.h"
#include "Model/Operations/Placement/TransformOperation.h"
#include "Model/Wizards/Box.h"
#include "OperationTest.h"

#include <cmath>
#include <numbers>

namespace Model::Operations {
namespace {

using namespace Base;
using Core::Types::Composite::Extent;
using Core::Types::Composite::Vector3f;

class PlacementTest : public OperationTest {
protected:
    // The depth is fixed, so a test gives only the sizes it looks at. The box lies around its
    // place: a width of 1 at x = 4 reaches from 3.5 to 4.5.
    Wizards::Box& AddBox(float width, float height, const Matrix4f& place, Group* group = nullptr) {
        auto& box = Add<Wizards::Box>(place, group);
        box.width.Set(width, false);
        box.height.Set(height, false);
        box.depth.Set(0.5f, false);
        return box;
    }
    static Vector3f GetSize(const Extent& extent) { return extent.maximum - extent.minimum; }
    static Vector3f GetPlace(const Object& object) { return object.GetTransformation().GetTranslation(); }
};

TEST_F(PlacementTest, FramesWhatIsThere) {
    Camera camera(project.get());
    camera.LookAt({3, 2, 30}, {3, 2, 0});
    const auto frame = [&](FilterMode mode) {
        FrameExtentOperation::Run(*project, camera, mode, {}, 0, 2, 1.8f);
    };
    const Matrix4f before = camera.GetTransformation();
    // With nothing to frame the camera must not move.
    frame(FilterMode::All);
    EXPECT_EQ(camera.GetTransformation(), before);

    Wizards::Box& box = AddBox(4, 2, At(10, 0, -5));
    const Extent bounds = box.GetBounds({});
    const Vector3f middle = (bounds.minimum + bounds.maximum) * 0.5f;
    // The box is there but not selected, so this mode still finds nothing.
    frame(FilterMode::Selected);
    EXPECT_EQ(camera.GetTransformation(), before);
    frame(FilterMode::All);
    // The camera has to end at the right distance from the middle of the bounds and look at that
    // point.
    EXPECT_NEAR((camera.GetTransformation().GetTranslation() - middle).GetLength(), 4.35f, 0.01f);
    ExpectNear(camera.GetFocusPoint(), middle, 0.001f);

    // Far too large to be framed, so the camera keeps its last place and does not jump away.
    AddBox(1e6f, 2, {});
    const Matrix4f framed = camera.GetTransformation();
    frame(FilterMode::All);
    EXPECT_EQ(camera.GetTransformation(), framed);
}

TEST_F(PlacementTest, MeasuresWhatIsSeen) {
    Group& group = Add<Group>();
    Wizards::Box& box = AddBox(1, 1, At(0), &group);
    Wizards::Box& other = AddBox(1, 1, At(4), &group);
    Wizards::Box& hidden = AddBox(1, 1, At(9));
    hidden.SetHidden(true, false);
    // So far away that it would widen the extent at once if it were measured.
    const auto& plane = Add<FocusPlane>(At(-30));
    EXPECT_FALSE(GetExtentOperation::GetObjectsExtent({}).valid);
    // From -0.5 to 4.5. The hidden box would stretch this to 9.5, so it is left out even when it
    // is passed in.
    EXPECT_NEAR(GetSize(GetExtentOperation::GetObjectsExtent({&box, &other, &hidden})).x, 5, 0.001f);

    Select({&group, &box, &other});
    const auto measure = [&] { return GetSize(GetExtentOperation::GetObjectExtent(group, {}, false)); };
    // Moves only the group's own origin; the members stay at 0 and 4, and so does the size.
    group.SetTransformation(At(2), false);
    ExpectNear(measure(), {5, 1, 0.5f}, 0.001f); // Without a cube in the middle.

    // With hidden objects the extent goes from -0.5 to 9.5.
    GetExtentOperation all({}, GetExtentOperation::IncludeHidden);
    all.VisitProject(*project);
    EXPECT_NEAR(GetSize(all.GetExtent()).x, 10, 0.001f); // Without the plane.
    EXPECT_EQ(plane.GetKind(), Object::Kind::FocusPlane);

    Select({&other});
    // Only the selected member counts: 4 - 0.5 = 3.5. The box at 0 would give -0.5.
    EXPECT_NEAR(GetExtentOperation::GetObjectExtent(group, {}, false).minimum.x, 3.5f, 0.001f);
    ExpectNear(GetCenterOperation::Run(hidden), {9, 0, 0}, 0.001f);
}

TEST_F(PlacementTest, GroupsTurnAsOne) {
    const TransformOperation::Move halfTurn{.matrix = Matrix4f::CreateRotationY(std::numbers::pi_v<float>),
                                            .mode = Object::TransformMode::AboutObject};
    Wizards::Box& left = AddBox(1, 1, At(2));
    Wizards::Box& right = AddBox(1, 1, At(4));
    Select({&left, &right});
    // Single objects turn about themselves: the places stay and only the axes are reversed.
    TransformOperation::Run(*project, halfTurn);
    ExpectNear(GetPlace(left), {2, 0, 0});
    ExpectNear(GetPlace(right), {4, 0, 0});
    ExpectNear(left.GetTransformation().GetAxis(0), {-1, 0, 0});

    Group& group = Add<Group>(At(3));
    Wizards::Box& first = AddBox(1, 1, At(2), &group);
    Wizards::Box& second = AddBox(1, 1, At(4), &group);
    Select({&group, &first, &second});
    // Members turn about their group at 3, so the boxes at 2 and 4 change places. Each must be
    // turned once, although both the group and its members are selected.
    TransformOperation::Run(*project, halfTurn);
    ExpectNear(GetPlace(first), {4, 0, 0});
    ExpectNear(GetPlace(second), {2, 0, 0});
    ExpectNear(first.GetTransformation().GetAxis(0), {-1, 0, 0});

    // Here the place goes around the origin, but nothing is turned. The first box stays 1 to the
    // right of its group: -3 + 1 = -2.
    TransformOperation::Run(*project, {.matrix = Matrix4f::CreateRotationY(std::numbers::pi_v<float>),
                                       .mode = Object::TransformMode::PositionOnly});
    ExpectNear(GetPlace(first), {-2, 0, 0}); // The middle has gone from 3 to -3.
    ExpectNear(first.GetTransformation().GetAxis(0), {-1, 0, 0});
}

TEST_F(PlacementTest, GroupsMayTurnInOneScene) {
    Group& group = Add<Group>(); // Not in the middle of its members.
    Wizards::Box& box = AddBox(1, 1, At(4), &group);
    for (int i = 0; i < 2; ++i)
        project->scenes.Append(std::make_unique<Base::Scene>(project.get()));
    project->currentScene.Set(project->scenes.At(0), false);
    // The group has a transformation for each scene from here on, and a change applies to the
    // current one.
    group.includeInScenes.Set(true, false);
    Select({&group, &box});
    const Matrix4f before = box.GetTransformation();
    // There and back again. The second scene is checked after each turn, and the box returns to 4
    // only if both turns go about the same point.
    for (const float angle : {1.0f, -1.0f}) {
        TransformOperation::Run(*project, {.matrix = Matrix4f::CreateRotationY(angle),
                                           .mode = Object::TransformMode::AboutObject});
        const Matrix4f& other = box.GetTransformation(project->scenes.At(1));
        ExpectNear(other.GetTranslation(), {4, 0, 0});
        ExpectNear(other.GetAxis(0), {1, 0, 0});
    }
    ExpectNear(GetPlace(box), before.GetTranslation());
}

TEST_F(PlacementTest, RidersGoWhereTheyAreSeenToGo) {
    auto& turntable = Add<TestObject>();
    // A quarter turn, which carries a box from x = 2 onto the z axis. So x is about 0 where it is
    // seen.
    turntable.motion = std::make_unique<Matrix4f>(Matrix4f::CreateRotationY(std::numbers::pi_v<float> / 2));
    Wizards::Box& box = AddBox(1, 1, At(2));
    box.motionFixture.Set(&turntable, false);
    const auto getSeen = [&box] {
        // The box's own transformation comes first and the motion of what carries it second.
        return (box.GetTransformation() * box.GetRelativeTransformation()).GetTranslation();
    };
    const Vector3f before = getSeen();
    EXPECT_NEAR(before.x, 0, 1e-5f);
    const TransformOperation::Move move{.matrix = At(1), .isMoved = true};
    Select({&box});
    // The move is meant as it is seen. As the turntable has turned, the box's own place has to
    // change along another axis to give 1 along x.
    TransformOperation::Run(*project, move);
    ExpectNear(getSeen(), before + Vector3f{1, 0, 0});

    const Vector3f onTable = GetPlace(box);
    // Now the turntable is selected too, and the move is applied to the box's own place without
    // being converted.
    Select({&turntable, &box});
    TransformOperation::Run(*project, move);
    ExpectNear(GetPlace(box), onTable + Vector3f{1, 0, 0});

    Wizards::Box& still = AddBox(1, 1, At(5));
    Select({&box, &still});
    // Noted before aligning along x, which must not change the depth.
    const float depth = getSeen().z;
    AlignOperation::Run(*project, {.mode = Base::BoundsMode::Moved}, false, Axis::X,
                        AlignOperation::Side::Middle, PlotSpace::World);
    // Bounds are taken where the box is seen, so it is the seen place that lines up with the other
    // box, not the stored one.
    ExpectNear(getSeen(), {GetPlace(still).x, 0, depth});
}

TEST_F(PlacementTest, PlansCanBeDrawnOtherwise) {
    Wizards::Box& box = AddBox(1, 1, At(2));
    Select({&box});
    // The drawings for top and front have their own transformations. Moving in them must leave the
    // place in the world at 2.
    TransformOperation::Run(*project, {.space = PlotSpace::Top, .matrix = At(1)});
    TransformOperation::Run(*project, {.space = PlotSpace::Front, .matrix = At(1)});
    ExpectNear(GetPlace(box), {2, 0, 0});
    // Resets only the named drawing; the top one keeps its move.
    ResetTransformationOperation::Run(*project, PlotSpace::Front);
    EXPECT_EQ(box.plotTopTransformation.Get(), At(1));
    EXPECT_EQ(box.plotFrontTransformation.Get(), Matrix4f());
}

TEST_F(PlacementTest, AlignsObjectsAndGroups) {
    using Side = AlignOperation::Side;
    Wizards::Box& narrow = AddBox(1, 1, At(0));
    Wizards::Box& wide = AddBox(3, 1, At(7));
    Group& group = Add<Group>(At(3));
    Wizards::Box& first = AddBox(1, 1, At(2), &group);
    Wizards::Box& second = AddBox(1, 1, At(4), &group);
    Wizards::Box& stranger = AddBox(1, 1, At(30));
    // The boxes reach from -0.5 to 0.5 and from 5.5 to 8.5, the group from 1.5 to 4.5. The box at
    // 30 is not selected and must neither move nor set the limit.
    Select({&narrow, &wide, &group, &first, &second});
    const auto align = [&](Side side) {
        AlignOperation::Run(*project, {}, false, Axis::X, side, PlotSpace::World);
    };
    // The right edges go to that of the wide box. The group moves by 8.5 - 4.5 = 4 as a whole, so
    // its members go from 2 and 4 to 6 and 8.
    align(Side::Maximum); // 8.5
    ExpectNear(GetPlace(narrow), {8, 0, 0});
    ExpectNear(GetPlace(wide), {7, 0, 0});
    ExpectNear(GetPlace(first), {6, 0, 0});
    ExpectNear(GetPlace(second), {8, 0, 0});
    // The narrow box goes back to 5.5 + 0.5 = 6. The group starts at 5.5 already and stays.
    align(Side::Minimum); // 5.5
    ExpectNear(GetPlace(narrow), {6, 0, 0});
    ExpectNear(GetPlace(first), {6, 0, 0});
    // The middle between 5.5 and 8.5 is 7.
    align(Side::Middle);
    ExpectNear(GetPlace(narrow), {7, 0, 0});
    ExpectNear(GetPlace(stranger), {30, 0, 0});
}

TEST_F(PlacementTest, SpreadsMiddlesEvenly) {
    std::vector<Object*> boxes;
    // The widths differ, from 1 to 2, so that even gaps would give other places than even middles.
    for (const float x : {5.0f, 0.0f, 9.0f, 1.0f})
        boxes.push_back(&AddBox(1 + x / 9, 1, At(x)));
    const auto spread = [&] { SpreadEvenOperation::Run(*project, {}, false, Axis::X, PlotSpace::World); };
    // Two boxes are both outermost, so there is nothing to spread between them.
    Select({boxes[0], boxes[1]});
    spread();
    ExpectNear(GetPlace(*boxes[0]), {5, 0, 0});
    // The outermost at 0 and 9 stay and the others are set in steps of 9 / 3 = 3. The order is
    // that of the places, not of the selection: the box at 1 goes to 3 and the one at 5 to 6.
    Select({boxes[0], boxes[1], boxes[2], boxes[3]});
    spread();
    for (const auto& [index, x] : {std::pair(0, 6.0f), {1, 0.0f}, {2, 9.0f}, {3, 3.0f}})
        ExpectNear(GetPlace(*boxes[static_cast<size_t>(index)]), {x, 0, 0});
}

TEST_F(PlacementTest, MirrorsWithoutMirrorImages) {
    constexpr float Angle = std::numbers::pi_v<float> / 6;
    const Matrix4f start = Matrix4f::CreateRotationY(Angle) * At(2);
    // Mirrored across x = 0, the place and the angle change their sign. It remains a pure
    // rotation, with no axis flipped on its own.
    const Matrix4f end = Matrix4f::CreateRotationY(-Angle) * At(-2);
    Wizards::Box& box = AddBox(1, 1, start);
    const Matrix4f offset = Matrix4f::CreateRotationY(0.2f) * At(0.5f, 0, 0.2f);
    box.plotTopTransformation.Set(offset, false);
    Group& group = Add<Group>(At(3));
    Wizards::Box& member = AddBox(1, 1, At(5), &group);
    Select({&box, &group, &member});
    const auto expectPlace = [](const Matrix4f& actual, const Matrix4f& expected) {
        for (int row = 0; row < 3; ++row)
            ExpectNear(actual.GetAxis(row), expected.GetAxis(row));
        ExpectNear(actual.GetTranslation(), expected.GetTranslation());
    };
    // The plane goes through the origin. The group moves from 3 to -3 and its member keeps its
    // distance of 2 to the right: -3 + 2 = -1.
    MirrorOperation::Run(*project, {}, {1, 0, 0});
    expectPlace(box.GetTransformation(), end);
    expectPlace(box.plotTopTransformation.Get(), Matrix4f::CreateRotationY(-0.2f) * At(-0.5f, 0, 0.2f));
    ExpectNear(GetPlace(group), {-3, 0, 0});
    ExpectNear(GetPlace(member), {-1, 0, 0}); // The group has moved as it is.
    // Mirroring twice has to give back the start, also for the drawing.
    MirrorOperation::Run(*project, {}, {1, 0, 0});
    expectPlace(box.GetTransformation(), start);
    expectPlace(box.plotTopTransformation.Get(), offset);
    // A plane that stands at a slant to the axes leaves the offset in the drawing as it is.
    MirrorOperation::Run(*project, {}, {0.6f, 0, 0.8f});
    expectPlace(box.plotTopTransformation.Get(), offset);
}

/// Pieces of trusses with a straight one at each of their ends.
class TrussMirrorTest : public PlacementTest {
protected:
    /// Where something can be joined, in the world, and in which direction.
    struct Joint {
        Vector3f point;
        Vector3f direction;
    };
    static std::vector<Joint> GetJoints(const Truss& truss) {
        std::vector<Joint> joints;
        // The start of a guide line is taken as a point, but its end as a direction. So the two
        // are transformed differently, and only the direction is normalized.
        for (const BodyModel::Segment& line : truss.body->model.Get()->GetModel().guideLines)
            joints.push_back({truss.GetTransformation().TransformPoint(line.start),
                              truss.GetTransformation().TransformDirection(line.end).GetNormalized()});
        return joints;
    }
    // Adds a straight truss and puts its first joint onto the given one, facing it. It turns about
    // y only, so the direction of the joint has to be level.
    void Join(const Joint& joint) {
        Truss& next = AddTruss({});
        const Joint own = GetJoints(next).front();
        const auto getAngle = [](const Vector3f& direction) { return std::atan2(direction.x, direction.z); };
        // Two joints meet when their directions are opposite, so the new one is turned towards the
        // reversed direction.
        const float angle = getAngle(joint.direction * -1) - getAngle(own.direction);
        next.SetTransformation(Matrix4f::CreateRotation({0, 1, 0}, -angle), false);
        // Moved only after it is turned, because turning changes where its joint lies. The joints
        // are read again for that reason.
        next.SetTransformation(next.GetTransformation() *
                                   Matrix4f::CreateTranslation(joint.point - GetJoints(next).front().point),
                               false);
    }
    // Counts pairs of joints at the same point with opposite directions. All objects in the
    // project have to be trusses, as they are cast without a check.
    int CountMeetings() const {
        std::vector<Joint> joints;
        for (const Object* const object : project->objects)
            std::ranges::copy(GetJoints(static_cast<const Truss&>(*object)), std::back_inserter(joints));
        int count = 0;
        for (const Joint& a : joints)
            for (const Joint& b : joints)
                count += (a.point - b.point).GetLength() < 0.001f && a.direction.Dot(b.direction) < -0.999f;
        // Each pair is found twice, as a and b and as b and a. A joint does not match itself,
        // since its direction is not opposite to itself.
        return count / 2;
    }
};

TEST_F(TrussMirrorTest, StillMeet) {
    std::vector<std::pair<uint32_t, float>> pieces{{100, 60}, {200, -45}, {300, 60},  {400, 60},
                                                   {512, 60}, {309, 60},  {408, 120}, {400, 0}};
    // Both ends of each range are included, and these types are tried with an angle of 0.
    for (const auto& [first, last] : {std::pair{301, 308}, {351, 353}, {401, 407}, {501, 511}}) {
        for (int type = first; type <= last; ++type)
            pieces.emplace_back(type, 0);
    }
    for (const auto& [type, angle] : pieces) {
        SCOPED_TRACE(type);
        // CountMeetings() looks at the whole project, so the trusses of the last type have to go
        // first.
        project->objects.Clear();
        // Turned and moved away from the origin, so that the result does not depend on a piece
        // lying along the axes.
        Truss& piece = AddTruss(Matrix4f::CreateRotationY(0.4f) * At(3, 1, 2));
        piece.circleAngle.Set(angle, false);
        for (auto* const arm : {&piece.arm1Length, &piece.arm2Length, &piece.arm3Length, &piece.arm4Length,
                                &piece.arm5Length, &piece.arm6Length})
            arm->Set(0.5f, false);
        piece.type.Set(static_cast<TrussShape::Type>(type), false);
        piece.sectionLength.Set(1, false);
        int ends = 0;
        // The list is a copy taken before anything is joined, so the trusses added in the loop do
        // not change it.
        for (const Joint& joint : GetJoints(piece)) {
            // Upright joints are left out, as Join() cannot turn a truss to face them.
            if (std::abs(joint.direction.y) > 0.5f)
                continue;
            Join(joint);
            ++ends;
        }
        // Makes sure that all joints meet before mirroring, and that there is at least one.
        // Otherwise the comparison afterwards would show nothing.
        EXPECT_EQ(CountMeetings(), ends);
        EXPECT_GE(ends, 1);
        for (Object* const object : project->objects)
            object->SetSelected(Base::DocumentWriteTransactionLock(project.get()), true, false);
        // Across an upright plane at a slant, away from the origin. Pieces without a mirror image
        // of their own must still be placed so that their neighbours fit.
        MirrorOperation::Run(*project, {1, 2, 3}, {0.6f, 0, 0.8f});
        EXPECT_EQ(CountMeetings(), ends);
        // A negative determinant would mean that the piece was turned inside out, not just moved
        // and rotated.
        EXPECT_GT(piece.GetTransformation().Determinant(), 0);
    }
}

} // namespace
} // namespace Model::Operations
