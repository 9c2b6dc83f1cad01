/*
 * Builds trusses and checks the meshes, braces, records and labels that follow from their numbers.
 * The tests for gaps read tubes back out of the triangles: `GetEnds` collects the rings of 12
 * points at both ends of a tube, which `AreSame` and `IsMitred` then judge. This relies on the
 * order of the mesh, with the chords first and a known number of triangles for each tube. The
 * tests of records read old versions and look at what became of lengths and diameters.
 */
#include "Model/Base/Trusses/Truss.h"

#include "ExpectNear.h"
#include "Model/Base/RecordTest.h"
#include "Model/Base/TestObject.h"
#include "Model/Base/Trusses/TrussBracing.h"

#include <algorithm>
#include <cmath>

namespace Model::Base {
namespace {

using Core::Types::String;
using Core::Types::Composite::Vector3f;
using Type = TrussShape::Type;

class TrussTest : public RecordTest {
protected:
    // The type is stored before the project gets the truss, so it is there from the beginning.
    Truss& Add(Type type = Type::FourChords) {
        auto truss = std::make_unique<Truss>(project.get());
        truss->type.Store(type);
        return static_cast<Truss&>(*project->objects.Append(std::move(truss)));
    }
    // A truss can have another mesh after one of its numbers has changed, so this has to be called
    // again then.
    static const BodyModel& GetMesh(const Truss& truss) { return truss.body->model.Get()->GetModel(); }
};

// Rings of tubes, as the mesh has them

using Ring = std::vector<Vector3f>;

struct TubeEnds {
    Ring start;
    Ring end;
};

/// Of a chord whose triangles begin at this face. Caps add a triangle to each of its 12 segments.
TubeEnds GetEnds(const BodyModel& mesh, uint32_t face, uint32_t capCount) {
    TubeEnds ends;
    // Each triangle has three positions of its own, so face n begins at 3 * n. In the first
    // triangle of a segment, the second corner lies at the end of the tube and the third at its
    // start. With one cap, a tube takes 12 * 3 = 36 triangles.
    for (uint32_t segment = 0; segment < 12; ++segment, face += 2 + capCount) {
        ends.end.push_back(mesh.positions[3 * face + 1]);
        ends.start.push_back(mesh.positions[3 * face + 2]);
    }
    return ends;
}

Vector3f GetCentre(const Ring& ring) {
    Vector3f sum;
    for (const Vector3f& point : ring)
        sum += point;
    // The ring must not be empty, as its size is the divisor.
    return sum / static_cast<float>(ring.size());
}

/// Within 0.01 mm, whichever point is the first.
bool AreSame(const Ring& a, const Ring& b) {
    // Looks only from the first ring to the second. That is enough for rings of equally many
    // points that lie further apart than the tolerance.
    return std::ranges::all_of(a, [&b](const Vector3f& point) {
        return std::ranges::any_of(
            b, [&point](const Vector3f& other) { return (point - other).GetLength() < 0.00001f; });
    });
}

/// Not cut at right angles to the axis.
bool IsMitred(const Ring& ring, const Vector3f& axis) {
    const Vector3f centre = GetCentre(ring);
    // In a straight cut, each point is level with the centre along the axis, and the product is 0.
    // The axis must have the length 1, or the limit of 0.1 mm would scale with it.
    return std::ranges::any_of(
        ring, [&](const Vector3f& point) { return std::abs((point - centre).Dot(axis)) > 0.0001f; });
}

TEST_F(TrussTest, HasTheMeshThatItsNumbersSay) {
    const struct {
        Type type;
        float length;
        float angle;
        uint32_t faces;
    } cases[] = {{Type::FourChords, 2, 0, 704},   {Type::FourChords, 3, 0, 960},
                 {Type::ThreeChords, 2, 0, 528},  {Type::ClosePair, 2, 0, 544},
                 {Type::FourChords, 2, 90, 3072}, {static_cast<Type>(999), 2, 0, 0}};
    // Each case has a truss of its own, so none inherits an angle from the one before. An unknown
    // type, here 999, still has a model, but one without faces.
    for (const auto& [type, length, angle, faces] : cases) {
        Truss& truss = Add(type);
        truss.circleAngle.Set(angle, false);
        truss.sectionLength.Set(length, false);
        EXPECT_EQ(GetMesh(truss).GetFaceCount(), faces) << static_cast<uint32_t>(type) << " " << angle;
    }
    // A hash can also notice changes that leave the number of faces as it is.
    EXPECT_EQ(Add().body->model.Get()->GetHash(), 0x69D947AD);
    EXPECT_EQ(Add({}).body->model.Get()->GetHash(), 0xEE9C8EC9);
}

TEST_F(TrussTest, ArcsHaveNoGaps) {
    for (const Type type : {Type::Tube, Type::TwoChords, Type::ThreeChords, Type::FourChords,
                            Type::SingleChordInside, Type::SingleChordOutside}) {
        Truss& truss = Add(type);
        truss.circleAngle.Set(90, false);
        const BodyModel& mesh = GetMesh(truss);
        // An arc of 90 degrees has 19 pieces in each chord. They are stored across the chords:
        // with four chords there are 76, and piece i continues piece i - 4.
        constexpr uint32_t Segments = 19;
        const uint32_t chords = mesh.chordSegments.GetCount() / Segments;
        ASSERT_EQ(mesh.chordSegments.GetCount(), chords * Segments);
        std::vector<TubeEnds> tubes;
        uint32_t face = 0;
        for (uint32_t i = 0; i < mesh.chordSegments.GetCount(); ++i) {
            // Only the first and the last piece of a chord have a cap, at the open ends of the
            // arc. The condition counts as 1 or 0, so these take 36 triangles and those between
            // them 24.
            const uint32_t caps = i < chords || i >= chords * (Segments - 1);
            tubes.push_back(GetEnds(mesh, face, caps));
            face += 12 * (2 + caps);
        }
        for (size_t i = chords; i < tubes.size(); ++i)
            ASSERT_TRUE(AreSame(tubes[i - chords].end, tubes[i].start))
                << static_cast<uint32_t>(type) << " " << i;
    }
}

/// Where a tube is cut at an angle, exactly one other is cut in the same way.
TEST_F(TrussTest, JunctionsHaveNoGaps) {
    const auto check = [this](uint32_t type, float width, float height) {
        SCOPED_TRACE(type);
        Truss& truss = Add(static_cast<Type>(type));
        // Every arm gets a length, whether the type uses it or not, so that no junction depends on
        // defaults.
        for (const auto arm : {&Truss::arm1Length, &Truss::arm2Length, &Truss::arm3Length, &Truss::arm4Length,
                               &Truss::arm5Length, &Truss::arm6Length})
            (truss.*arm).Set(0.5f, false);
        truss.circleAngle.Set(90, false);
        truss.sectionWidth.Set(width, false);
        truss.sectionHeight.Set(height, false);
        const BodyModel& mesh = GetMesh(truss);
        // Tubes of these two types have one cap each, and those of the other junctions two. A
        // wrong number here would shift all the faces that are read afterwards.
        const bool isCorner = type == 309 || type == 408;
        const uint32_t caps = isCorner ? 1 : 2;
        std::vector<Ring> mitres;
        ASSERT_GT(mesh.GetFaceCount(), 0);
        uint32_t face = 0;
        for (const auto& [start, end] : mesh.chordSegments) {
            const TubeEnds ends = GetEnds(mesh, face, caps);
            face += 12 * (2 + caps);
            // The distance to the first point is the radius, or more where the cut is slanted. The
            // chords come first, so the first tube outside this range ends the search.
            const float radius = (ends.start[0] - start).GetLength();
            if (radius < 0.024f || radius > 0.05f)
                break; // Braces and end pieces follow.
            const Vector3f axis = end - start;
            // A piece without length has no direction against which its cuts could be measured.
            EXPECT_GT(axis.GetLength(), 0.01f);
            for (const Ring& ring : {ends.start, ends.end}) {
                if (IsMitred(ring, axis.GetNormalized()))
                    mitres.push_back(ring);
            }
        }
        for (const Ring& ring : mitres) {
            // A count of 1 means a cut that nothing meets, and 3 or more means that too many tubes
            // end in the same place.
            EXPECT_EQ(
                std::ranges::count_if(mitres, [&ring](const Ring& other) { return AreSame(ring, other); }),
                2); // Itself, and its partner.
        }
    };
    // These are 31 types. Each is checked with a square section and with an oblong one, in which
    // width and height can't be mixed up unnoticed.
    for (const auto& [first, last] : {std::pair{301, 309}, {351, 353}, {401, 408}, {501, 511}}) {
        for (int type = first; type <= last; ++type) {
            check(static_cast<uint32_t>(type), 0.34f, 0.34f);
            check(static_cast<uint32_t>(type), 0.4f, 0.3f);
        }
    }
}

TEST_F(TrussTest, NeighboursConnect) {
    const BodyModel& mesh = GetMesh(Add());
    ASSERT_EQ(mesh.guideLines.GetCount(), 2);
    const auto& [start, startDirection] = mesh.guideLines[0];
    const auto& [end, endDirection] = mesh.guideLines[1];
    ExpectNear(start + Vector3f{2, 0, 0}, end); // Where the next one begins.
    // The two ends face opposite ways, so the end of one truss meets the beginning of the next
    // head on.
    ExpectNear(startDirection.GetNormalized(), endDirection.GetNormalized() * -1);
}

TEST_F(TrussTest, EqualOnesShareTheirMesh) {
    Truss& first = Add();
    for (int i = 1; i < 2000; ++i)
        ASSERT_EQ(&GetMesh(Add()), &GetMesh(first));
    EXPECT_EQ(project->bodyModelStore->GetCount(), 1);
    // The other 1999 trusses keep this mesh in use while the first has a different one, so the
    // pointer is still good after the undo.
    const BodyModel* const shared = &GetMesh(first);
    first.sectionLength.Set(3, true);
    EXPECT_EQ(project->bodyModelStore->GetCount(), 2);
    project->GetUndo().Undo();
    EXPECT_EQ(&GetMesh(first), shared);
    // The longer mesh has lost its only user, and must leave the store.
    EXPECT_EQ(project->bodyModelStore->GetCount(), 1);
}

TEST_F(TrussTest, BracesFillTheirFace) {
    const TrussShape shape = Add().GetShape();
    using Bracings = TrussShape::Bracings;
    // With a count of 0 or less the layout finds its own number, such as 6 diagonals on 1.86. A
    // ladder has as many braces as it is asked for, and the mixed patterns here have one less. The
    // number ends at 10,000, whether the count or the span is too large.
    const struct {
        Bracings pattern;
        float span;
        int32_t count;
        size_t expected;
    } cases[] = {{Bracings::Diagonal, 1.86f, 0, 6},
                 {Bracings::Diagonal, 0.2f, 0, 0},
                 {Bracings::ZigZagLadder, 1.86f, 4, 3},
                 {Bracings::DiagonalLadder, 1.86f, 5, 4},
                 {Bracings::DiagonalLadder, 0.2f, 0, 0},
                 {Bracings::ZigZagLadder, 0.2f, 0, 0},
                 {Bracings::Ladder, 1.86f, 3, 3},
                 {Bracings::None, 1.86f, 3, 0},
                 {static_cast<Bracings>(5), 1.86f, 3, 0},
                 {Bracings::Diagonal, 1.86f, -3, 6},
                 {Bracings::Ladder, 1.86f, 2'000'000'000, 10'000},
                 {Bracings::DiagonalLadder, 1e30f, 0, 10'000}};
    for (const auto& [pattern, span, count, expected] : cases) {
        const auto braces = TrussBracing::LayOut(shape, pattern, span, count);
        EXPECT_EQ(braces.size(), expected) << static_cast<uint32_t>(pattern) << " " << span << " " << count;
        // Lists that were cut off at the limit are left out, since they need not fill the face
        // evenly.
        if (!braces.empty() && braces.size() < 10) {
            // Both ends have the same distance from the face's.
            const float first = std::min(braces.front().first, braces.front().second);
            const float last = std::max(braces.back().first, braces.back().second);
            EXPECT_GT(first, 0);
            EXPECT_NEAR(first, span - last, 0.00001f);
        }
    }
}

TEST_F(TrussTest, UselessNumbersHaveNoMesh) {
    // Bounds that aren't valid are the sign that a truss has nothing to show.
    const auto expectNothing = [](const Truss& truss) { EXPECT_FALSE(truss.GetBounds({}).valid); };
    Add().sectionLength.Set(1e30f, false);
    expectNothing(static_cast<const Truss&>(*project->objects.GetLast()));
    Add().sectionWidth.Set(NAN, false);
    expectNothing(static_cast<const Truss&>(*project->objects.GetLast()));
    for (const uint32_t corner : {309, 408}) {
        Truss& truss = Add(static_cast<Type>(corner));
        for (const float angle : {0.0f, 0.5f, 360.0f, 5.0f}) { // The last leaves no straight piece.
            truss.circleAngle.Set(angle, false);
            expectNothing(truss);
        }
        // The same truss has a mesh again as soon as its angle is usable, so a useless number does
        // no lasting harm.
        truss.circleAngle.Set(90, false);
        EXPECT_TRUE(truss.GetBounds({}).valid);
    }
    Truss& arc = Add();
    arc.circleAngle.Set(9000, false);
    // An arc of 90 degrees has 19 pieces in each chord, which fits 90 / 5 + 1. By the same rule 73
    // belongs to 360 degrees, so 9000 is held to a full circle.
    EXPECT_EQ(GetMesh(arc).chordSegments.GetCount(), 4 * 73);
}

// Records

TEST_F(TrussTest, OldJunctionsHadOneLength) {
    // The size pins the layout of a new record: an added or a dropped field changes it.
    EXPECT_EQ(Write(Truss(project.get())).size(), 679);

    Truss tee(project.get());
    tee.type.Store(static_cast<Type>(302));
    tee.arm1Length.Store(1.17f);
    tee.arm2Length.Store(1);
    tee.arm4Length.Store(1);
    // Written and read in the same old version, the arms must come back as they were.
    const auto old = Read<Truss>(Write(tee, 2019000009), 2019000009);
    EXPECT_FLOAT_EQ(old->arm1Length.Get(), 1.17f);
    EXPECT_EQ(old->arm2Length.Get(), 1);
    EXPECT_EQ(old->arm4Length.Get(), 1);
    EXPECT_EQ(old->sectionLength.Get(), 0);

    BlockTreeWriter tree("Truss");
    // The block has no lengths of arms, so the reader has to fill them in: 1, 1.17, 1, 0 and 1.17
    // for the first five.
    tree.Add<uint32_t>("Type", 308);
    tree.Add<float>("SectionLength", 2);
    tree.Add<uint32_t>("Asymmetric", 1);
    tree.AddText("Make", U"Generic");
    const auto object = ReadBlock<Truss>(tree);
    ASSERT_TRUE(object);
    const auto& node = static_cast<const Truss&>(*object);
    EXPECT_TRUE(node.editable);
    EXPECT_EQ(node.arm1Length.Get(), 1);
    EXPECT_FLOAT_EQ(node.arm2Length.Get(), 1.17f);
    EXPECT_EQ(node.arm3Length.Get(), 1);
    EXPECT_EQ(node.arm4Length.Get(), 0);
    EXPECT_FLOAT_EQ(node.arm5Length.Get(), 1.17f);
}

TEST_F(TrussTest, OldArcsHadTheDiameterOfTheirMiddle) {
    Truss arc(project.get());
    arc.type.Store(Type::ThreeChords);
    arc.circleAngle.Store(45);
    EXPECT_FLOAT_EQ(Read<Truss>(Write(arc, 220000019), 220000019)->circleDiameter.Get(), 6);
    BlockTreeWriter tree("Truss");
    tree.Add<uint32_t>("Type", 300);
    tree.Add<float>("CircleDiameter", 6);
    for (const float angle : {0.0f, 45.0f}) {
        tree.Add<float>("CircleAngle", angle);
        ProjectDeserializationContext reading;
        // In a block of this version, the diameter of an arc grows from 6 to 6.34 when it is read,
        // while a straight truss keeps its 6.
        reading.version = 219999999;
        const auto object = Truss::DeserializeBlockTree(reading, *MakeBlock(tree), *project);
        EXPECT_FLOAT_EQ(static_cast<const Truss&>(*object).circleDiameter.Get(), angle == 0 ? 6 : 6.34f);
        // The next pass needs a fresh block, or it would carry both angles.
        tree = BlockTreeWriter("Truss");
        tree.Add<uint32_t>("Type", 300);
        tree.Add<float>("CircleDiameter", 6);
    }
}

TEST_F(TrussTest, LabelsSayWhatTheTrussWants) {
    Truss& truss = Add();
    const auto getText = [&truss] { return truss.annotation->GetText(); };
    EXPECT_TRUE(getText().IsNull());
    // The label says 4.83, which is 0.17 less than the height of 5 that is set here.
    truss.SetTransformation(At(0, 5), false);
    truss.showHeight.Set(true, false);
    truss.measurementUnit.Set(MeasurementUnits::Metres, false);
    EXPECT_EQ(getText(), U"@4.83m");
    truss.unit.Set(U"12", false);
    // A location that equals the unit is named only once. The name of the part is still empty, and
    // adds nothing although it is to be shown.
    truss.location.Set(U"12", false);
    truss.showPartName.Set(true, false);
    EXPECT_EQ(getText(), U"12 @4.83m");
    truss.location.Set(U"Front", false);
    truss.labelText.Set(U"spare", false);
    truss.part.Set(U"300", false);
    // Without the height, the entries are separated by commas. The short name that follows joins
    // the part with a mere space, as the two make one entry.
    truss.showHeight.Set(false, false);
    EXPECT_EQ(getText(), U"12, Front, spare, 300");
    truss.shortName.Set(U"HD34", false);
    EXPECT_EQ(getText(), U"12, Front, spare, HD34 300");
    truss.showDimensions.Set(true, false);
    EXPECT_EQ(getText(), String(U"12, Front, spare, HD34 300, ") + truss.GetDimensionText());
}

} // namespace
} // namespace Model::Base
