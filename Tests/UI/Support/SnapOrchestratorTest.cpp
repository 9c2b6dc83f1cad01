/*
 * Checks where a point or a set of chosen objects ends when it snaps to the rest of a project. A
 * test fills the project with boxes, trusses, lamps or snappers, then asks SnapPoint or
 * SnapObjects with the shared view. The answer holds a correction matrix, the guide lines and, for
 * objects, whether a joint was found. The objects themselves stay where they are: the tests apply
 * the correction and compare the place that results. The view takes part in the outcome, as it
 * bounds what can catch a point and from which side depth is ignored.
 */
#include "UI/Support/View/SnapOrchestrator.h"

#include "Core/Types/Composite/Angles.h"
#include "DemoProject/Builder.h"
#include "DemoProject/SampleFixtures.h"
#include "ExpectNear.h"
#include "Model/Base/Cameras/Camera.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Scenery/Snapper.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Base/Trusses/Truss.h"

#include <gtest/gtest.h>

using namespace Model::Base;
using Core::Types::Composite::Extent;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;
using UI::Support::SnapOrchestrator;

namespace {

/// Seen from the front, from 10 m away and with a field of view of 45 degrees.
class SnapOrchestratorTest : public testing::Test {
protected:
    // Takes two opposite corners in x and y: {-1, -0.5} and {1, 0.5} give a box of 2 by 1 m around
    // 0, 0. It stands at z = -3 while the tested points lie at z = 0, so a hit also shows that the
    // distance in depth does not count. The caller has to add the box to the project or to a
    // group.
    std::unique_ptr<Static> MakeBox(Vector2f minimum, Vector2f maximum) {
        const Vector2f size = maximum - minimum;
        return Builder::MakeBox(
            *project, {size.x, size.y, 1},
            Matrix4f::CreateTranslation(minimum.x + size.x / 2, minimum.y + size.y / 2, -3));
    }
    void AddBox(Vector2f minimum, Vector2f maximum) { project->objects.Append(MakeBox(minimum, maximum)); }

    /// Where the point ends, and on how many lines.
    std::string Snap(Vector2f point, std::vector<Vector3f> others = {}) const {
        const Vector3f start{point.x, point.y, 0};
        const auto snap = SnapOrchestrator::SnapPoint(*project, view, start, others);
        const Vector3f end = snap.correction.TransformPoint(start);
        // The correction may shift the point across the view but not towards or away from it.
        EXPECT_EQ(end.z, 0);
        char text[80];
        // Rounded to two decimals, so that a case can be compared as text, such as "1.00 0.50, 2".
        // A tiny negative number would print as -0.00 and not match an expected 0.00.
        std::snprintf(text, sizeof text, "%.2f %.2f, %zu", end.x, end.y, snap.guideLines.size());
        return text;
    }

    // Sets shape and length itself, so that the tests know where the ends are without relying on
    // defaults: 3 m long, with ends at -1.5 and 1.5 on its own x axis. The project owns the truss.
    Truss& AddTruss(const Matrix4f& place) {
        auto& truss = static_cast<Truss&>(*project->objects.Append(std::make_unique<Truss>(project.get())));
        truss.type.Set(TrussShape::Type::FourChords, false);
        truss.sectionLength.Set(3, false);
        truss.SetTransformation(place, false);
        return truss;
    }
    Snapper& AddSnapper(Snapper::SnapperType type, const Matrix4f& place) {
        auto snapper = std::make_unique<Snapper>(project.get());
        snapper->snapperType = type;
        snapper->SetTransformation(place, false);
        return static_cast<Snapper&>(*project->objects.Append(std::move(snapper)));
    }
    /// Where the selected object comes to stand.
    Matrix4f GetJoined(Object& object) const {
        // The object stays selected afterwards. A test that goes on with another object must
        // deselect this one first, or both would be asked for together.
        object.selected.Set(true, false);
        const auto snap = SnapOrchestrator::SnapObjects(*project, view, FilterMode::Selected);
        EXPECT_TRUE(snap.joint);
        // The correction stands on the right, so it acts in the space of the project, after the
        // object's own placement.
        return object.GetTransformation() * snap.correction;
    }

    Builder builder;
    // A reference into the builder, which therefore has to be declared before it.
    const std::unique_ptr<Project>& project = builder.project;
    // The height is 2 * 10 * tan(22.5 degrees) = 8.284271, what an angle of 45 degrees shows at 10
    // m. Hence the view reaches from -8 to 8 in x and from about -4.14 to 4.14 in y.
    SnapOrchestrator::View view{
        .bounds = {.matrix = Matrix4f::CreateTranslation(0, 0, -10)},
        .size = {16, 8.284271f},
    };
};

// The rank of a target goes before its distance. At 1.05, 0.63 the corner 1, 0.5 is 0.14 m away
// and wins over the crossing of x = 1 with y = 0.62, only 0.05 m away. At 3.62, 0.45 the crossing
// 3.5, 0.5 wins over the nearer line y = 0.5. The reach is 0.2 m here: from the edge at y = -0.5,
// a point at -0.7 is caught and one at -0.71 is not.
TEST_F(SnapOrchestratorTest, PointsSnapToCornersThenCrossingsThenLines) {
    AddBox({-1, -0.5f}, {1, 0.5f});
    AddBox({3.5f, 1}, {4.5f, 3});
    AddBox({-6, 0.62f}, {-4, 1.5f});
    // A point at y = -2.15 lies 0.15 m from both upper edges, -2 and -2.3; one at -3.05 lies as
    // far from both lower edges, -2.9 and -3.2. The box added first wins both times, once upwards
    // and once upwards again from below.
    AddBox({-6, -2.9f}, {-5, -2}); // Their edges and those of the next one are 0.3 m apart.
    AddBox({-4, -3.2f}, {-3, -2.3f});
    const struct {
        const char* what;
        Vector2f point;
        const char* expected;
    } cases[] = {
        {"a corner, though a crossing is nearer", {1.05f, 0.63f}, "1.00 0.50, 2"},
        {"a centre", {4.1f, 1.9f}, "4.00 2.00, 2"},
        {"a crossing beyond both boxes, though a line is nearer", {3.62f, 0.45f}, "3.50 0.50, 2"},
        {"a line through a centre", {2.2f, 0.1f}, "2.20 0.00, 1"},
        {"within reach", {2.2f, -0.7f}, "2.20 -0.50, 1"},
        {"out of reach", {2.2f, -0.71f}, "2.20 -0.71, 0"},
        {"the first of two that are as near, from above", {2.2f, -2.15f}, "2.20 -2.00, 1"},
        {"and from below", {2.2f, -3.05f}, "2.20 -2.90, 1"},
    };
    for (const auto& [what, point, expected] : cases)
        EXPECT_EQ(Snap(point), expected) << what;
    // Other points catch as well. This one is 0.1 m aside but far off in y, so only x is corrected
    // and one line results; its depth of 7 plays no part.
    EXPECT_EQ(Snap({2.2f, -0.71f}, {{2.1f, 3.5f, 7}}), "2.10 -0.71, 1") << "below another point";
}

TEST_F(SnapOrchestratorTest, OnlyWhatIsShownCatchesPoints) {
    auto& group = static_cast<Group&>(*project->objects.Append(std::make_unique<Group>(project.get())));
    group.SetTransformation(Matrix4f::CreateTranslation(5, 3, 0), false);
    // The group stands at 5, 3, yet the corner of its member is expected at 2, 2: the place of the
    // group is not added to that of the member.
    Object& box = *group.members.Append(MakeBox({1, 1}, {2, 2}));
    auto& layer = *project->layers.Append(std::make_unique<Layer>(project.get()));
    box.layer.Set(&layer, false);
    project->objects.Append(Camera::CreateDefault(project.get()))
        ->SetTransformation(Matrix4f::CreateTranslation(-4, -3, 0), false);
    // Its lower corner at y = 4.2 is just above the upper border of the view at about 4.14. The
    // point tested against it is 0.1 m away in x and y, near enough to snap if the corner counted.
    AddBox({7, 4.2f}, {7.5f, 6});

    EXPECT_EQ(Snap({5.1f, 3.1f}), "5.00 3.00, 2") << "the centre of a group";
    EXPECT_EQ(Snap({5.55f, 3.55f}), "5.55 3.55, 0") << "no edge of a group";
    EXPECT_EQ(Snap({-4.1f, -3.1f}), "-4.10 -3.10, 0") << "a camera";
    EXPECT_EQ(Snap({7.1f, 4.1f}), "7.10 4.10, 0") << "a corner outside of the view";

    EXPECT_EQ(Snap({2.1f, 2.1f}), "2.00 2.00, 2");
    // From here on the steps build on each other, with the same point each time. Hiding the group
    // hides its member, and showing hidden objects brings it back.
    group.SetHidden(true, false);
    EXPECT_EQ(Snap({2.1f, 2.1f}), "2.10 2.10, 0");
    view.hiddenObjects = true;
    EXPECT_EQ(Snap({2.1f, 2.1f}), "2.00 2.00, 2");
    // An empty set lets no layer through. The view holds a pointer to the set, so the layer added
    // below counts at once.
    FilterSet layers(project.get());
    view.filterSet = &layers;
    EXPECT_EQ(Snap({2.1f, 2.1f}), "2.10 2.10, 0");
    layers.AddLayer(layer, false);
    EXPECT_EQ(Snap({2.1f, 2.1f}), "2.00 2.00, 2");
}

TEST_F(SnapOrchestratorTest, TrussesAreJoinedFaceToFace) {
    // Normalises the axis, as one like {1, 2, 3} does not have length 1.
    const auto turn = [](const Vector3f& axis, float degrees) {
        return Matrix4f::CreateRotation(axis.GetNormalized(), degrees * Core::Types::Composite::Degree);
    };
    AddTruss({}); // Its ends lie at 1.5 m on both sides,
    Truss& truss = AddTruss({});
    truss.sectionLength.Set(2, false); // and those of this one at 1 m.
    const struct {
        const char* what;
        Matrix4f turn;
        Vector3f from; ///< where one end of it is
        float end;
        Vector3f to;
        Vector3f direction; ///< of the truss in the end
    } cases[] = {
        {"in line", {}, {1.6f, 0.1f, 0.05f}, -1, {1.5f, 0, 0}, {1, 0, 0}},
        {"nearly in line", turn({1, 2, 3}, 10), {1.5f, 0.1f, 0}, -1, {1.5f, 0, 0}, {1, 0, 0}},
        {"from the side", turn({0, 1, 0}, 90), {1.5f, 0, 0.1f}, -1, {1.5f, 0, 0}, {1, 0, 0}},
        {"by the same end", {}, {1.6f, 0, 0}, 1, {1.5f, 0, 0}, {-1, 0, 0}},
        {"nearly by the same end", turn({0, 0, 1}, 0.3f), {1.6f, 0, 0}, 1, {1.5f, 0, 0}, {-1, 0, 0}},
        {"at the other end", {}, {-1.6f, 0, 0}, 1, {-1.5f, 0, 0}, {1, 0, 0}},
    };
    for (const auto& [what, turned, from, end, to, direction] : cases) {
        SCOPED_TRACE(what);
        // Turns the truss about its centre first, then shifts it so that the chosen end lies at
        // "from". In the first case the end at x = -1 has to come to 1.6, so the centre goes to
        // 2.6.
        truss.SetTransformation(
            turned * Matrix4f::CreateTranslation(from - turned.TransformPoint({end, 0, 0})), false);
        const Matrix4f joined = GetJoined(truss);
        ExpectNear(joined.TransformPoint({end, 0, 0}), to, 1e-4f);
        // Where the same ends meet, the truss has to turn round and points to -x. The case of 0.3
        // degrees is hard, because the two directions are almost exactly opposite and their cross
        // product is close to zero.
        ExpectNear(joined.GetAxis(0), direction, 1e-4f);
        EXPECT_GT(joined.GetAxis(1).y, 0.9f) << "upside down";
        // A reflection in x could meet the place, the direction and the upright axis checked
        // above; its determinant of -1 gives it away.
        EXPECT_NEAR(joined.Determinant(), 1, 1e-4f) << "mirrored";
    }
}

TEST_F(SnapOrchestratorTest, LampsHangOnChords) {
    Truss& truss = AddTruss(Matrix4f::CreateTranslation(0, 3, 0));
    Object& lamp = *project->objects.Append(SampleFixtures::CreateMovingHead(builder));
    const Extent body = static_cast<LightingFixture&>(lamp).GetBodyBounds({});
    // A point 5 cm above the top of the body, on the lamp's own y axis, which is to end on a
    // chord.
    const Vector3f hook{0, body.maximum.y + 0.05f, 0};
    for (const float turn : {0.0f, 0.5f}) {
        // The turn comes before the placement, so the truss turns about its own centre and stays
        // at a height of 3 m. The angle is in radians, about 29 degrees in the second round.
        truss.SetTransformation(Matrix4f::CreateRotationY(turn) * truss.GetTransformation(), false);
        const Vector3f along = truss.GetTransformation().GetAxis(0);
        for (const float degrees : {0.0f, 30.0f, 60.0f, 170.0f}) {
            SCOPED_TRACE(degrees);
            // The hook lies on the axis of this turn and is not moved by it, so at any angle it
            // starts at 0.3, 2.8, 0.1.
            lamp.SetTransformation(Matrix4f::CreateRotationY(degrees * Core::Types::Composite::Degree) *
                                       Matrix4f::CreateTranslation(Vector3f{0.3f, 2.8f, 0.1f} - hook),
                                   false);
            const Matrix4f joined = GetJoined(lamp);
            float distance = 1;
            // Looks for the chord nearest to the hook, with start and end brought from the space
            // of the truss into that of the project.
            for (const auto& [start, end] : truss.body->model.Get()->GetModel().chordSegments) {
                const Vector3f place = joined.TransformPoint(hook);
                const Vector3f nearest =
                    place.ClosestPointOnSegment(truss.GetTransformation().TransformPoint(start),
                                                truss.GetTransformation().TransformPoint(end));
                distance = std::min(distance, (place - nearest).GetLength());
            }
            EXPECT_LT(distance, 1e-4f);
            EXPECT_NEAR(joined.GetAxis(1).Dot(along), 0, 1e-4f);
            // The lamp may stand along the chord or across it. The remainder is taken to the
            // nearest multiple of a quarter turn, so 0, 90 and 180 degrees come out near 0.
            EXPECT_NEAR(std::abs(std::remainder(joined.GetAxis(2).AngleTo(along), 1.5707963f)), 0, 2e-3f);
            // The nearest quarter turn is at most 45 degrees away, which is 0.785 in radians.
            EXPECT_LT(joined.GetAxis(2).AngleTo(lamp.GetTransformation().GetAxis(2)), 0.8f)
                << "turned too far";
        }
    }
}

TEST_F(SnapOrchestratorTest, SnappersFitThoseOfTheSameName) {
    using Type = Snapper::SnapperType;
    Snapper& ring = AddSnapper(Type::Ring, Matrix4f::CreateTranslation(3, 0, 0));
    ring.sections.Set(4, false);
    Snapper& point = AddSnapper(Type::Point, Matrix4f::CreateTranslation(2.4f, 0, 0.5f));
    // Four sections make a square with corners 1 m from the centre. Seen from there the point is
    // at -0.6, 0.5 and the side runs where -x + z = 1. Its sum is 1.1, so it moves 0.05 on both
    // axes to -0.55, 0.45. A circle would have taken it to about 2.23, 0.64.
    ExpectNear(GetJoined(point).GetTranslation(), {2.45f, 0, 0.45f}, 1e-4f); // on the chord of a square
    ring.match.Set(U"Other", false);
    EXPECT_FALSE(SnapOrchestrator::SnapObjects(*project, view, FilterMode::Selected).joint);
    // The name is put back first, so that the missing sections alone are the reason for finding no
    // joint next.
    ring.match.Set({}, false);
    ring.sections.Set(0, false);
    EXPECT_FALSE(SnapOrchestrator::SnapObjects(*project, view, FilterMode::Selected).joint);

    Snapper& socket = AddSnapper(Type::Direction, Matrix4f::CreateRotationY(0.4f));
    Snapper& plug = AddSnapper(Type::Direction, Matrix4f::CreateTranslation(0.1f, 0.1f, 5));
    // Still selected from the first part; without this it would be asked for along with the plug.
    point.selected.Set(false, false);
    const Matrix4f joined = GetJoined(plug);
    ExpectNear(joined.GetTranslation(), {});
    // The two face each other: their x axes are opposite while y stays up. The plug came from 5 m
    // behind, so depth does not hinder this joint either.
    ExpectNear(joined.GetAxis(0), socket.GetTransformation().GetAxis(0) * -1);
    ExpectNear(joined.GetAxis(1), socket.GetTransformation().GetAxis(1));
}

TEST_F(SnapOrchestratorTest, ObjectsSnapWithTheirCornersAndTheirCentre) {
    AddBox({-1, -0.5f}, {1, 0.5f});
    Object& box = *project->objects.Append(MakeBox({2, 2}, {2.6f, 2.4f}));
    box.marked.Set(true, false);
    const struct {
        Vector2f place; ///< of its centre, from where it stands
        Vector2f expected;
        size_t lines;
    } cases[] = {
        {{1.35f, 0.75f}, {1.3f, 0.7f}, 2}, // corner to corner
        {{2.5f, 0.15f}, {2.5f, 0.2f}, 1},  // its lower edge
        {{3, 3}, {3, 3}, 0},
    };
    const Matrix4f start = box.GetTransformation();
    // The moved box measures 0.6 by 0.4 m. With its centre at 1.35, 0.75 its lower left corner is
    // at 1.05, 0.55 and goes to 1, 0.5. With its centre at y = 0.15 its lower edge is at -0.05 and
    // goes to 0, the centre line of the other box. Far from that box nothing catches it, not even
    // its own edges.
    for (const auto& [place, expected, lines] : cases) {
        box.SetTransformation(Matrix4f::CreateTranslation(place.x, place.y, start.GetTranslation().z), false);
        const auto snap = SnapOrchestrator::SnapObjects(*project, view, FilterMode::Marked);
        const Vector3f end = (box.GetTransformation() * snap.correction).GetTranslation();
        ExpectNear(end, {expected.x, expected.y, start.GetTranslation().z}, 1e-5f);
        EXPECT_EQ(snap.guideLines.size(), lines);
    }
}

} // namespace
