/*
 * Checks the meshes, records and labels that wizards make from their numbers. A test adds a wizard
 * to the fixture's project, sets numbers on it and then reads the mesh of a part, which has to be
 * up to date by then. Shapes are judged by signed volume, by area and by whether edges pair up.
 * Stored data is judged by record sizes, mesh hashes and reading back what was written, partly in
 * older versions. Senseless numbers have to end in a small or empty mesh.
 */
#include "Model/Wizards/Wizard.h"

#include "Core/Concurrency/WorkerPool.h"
#include "Core/IO/MemoryStreamReader.h"
#include "Core/IO/MemoryStreamWriter.h"
#include "Model/Base/Document/DocumentNodePropertiesTrigger.h"
#include "Model/Base/Project/ProjectStream.h"
#include "Model/Base/RecordTest.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/TestDocument.h"
#include "Model/Wizards/Arch.h"
#include "Model/Wizards/BlackBox.h"
#include "Model/Wizards/Box.h"
#include "Model/Wizards/Curtain.h"
#include "Model/Wizards/Cylinder.h"
#include "Model/Wizards/CylinderHull.h"
#include "Model/Wizards/FlatScreen.h"
#include "Model/Wizards/Panel.h"
#include "Model/Wizards/PanelMaskTextureCache.h"
#include "Model/Wizards/Polygon.h"
#include "Model/Wizards/Proscenium.h"
#include "Model/Wizards/Speaker.h"
#include "Model/Wizards/SphereHull.h"
#include "Model/Wizards/StageDeck.h"
#include "Model/Wizards/Staircase.h"
#include "Model/Wizards/Triangle.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <limits>
#include <map>

namespace Model::Wizards {
namespace {

using namespace Base;
using Core::Types::Composite::Vector3f;

// Keeps the measuring helpers static, since they need nothing but a mesh or a wizard; Add alone
// works on the project.
class WizardTest : public RecordTest {
protected:
    // The project owns the new object, so the reference is good for as long as the object stays in
    // the project. The cast is unchecked, but the object was made as a T in the same expression.
    template <typename T>
    T& Add() {
        return static_cast<T&>(*project->objects.Append(std::make_unique<T>(project.get())));
    }

    // Needs a part that has a mesh, as the handle is dereferenced without a check. Fetch the mesh
    // again after a number changes: the part may hold a different one by then.
    static const BodyModel& GetMesh(const WizardPart& part) { return part.body->model.Get()->GetModel(); }
    // Gives the mesh hashes in the order of GetParts, so two lists are equal only if the parts
    // correspond. A part without a mesh counts as 0 and keeps its place in the list.
    static std::vector<uint32_t> GetKeys(const Wizard& wizard) {
        std::vector<uint32_t> keys;
        for (const WizardPart* const part : wizard.GetParts()) {
            const StoredBodyModel::Handle& mesh = part->body->model.Get();
            keys.push_back(mesh ? mesh->GetHash() : 0);
        }
        return keys;
    }
    /// That the triangles enclose, in cubic metres.
    static double GetVolume(const BodyModel& mesh) {
        // Sums the signed volumes of the tetrahedra between the origin and each triangle.
        // Triangles facing away from the origin add and those facing it subtract, so what lies
        // outside the mesh cancels out. That holds for closed meshes; one that is wound inside out
        // gives a negative result.
        double volume = 0;
        for (uint32_t i = 0; i < mesh.positions.GetCount(); i += 3)
            volume += mesh.positions[i].Dot(mesh.positions[i + 1].Cross(mesh.positions[i + 2])) / 6.0;
        return volume;
    }
    // Half the length of the cross product of two sides is the area of a triangle. Unlike the
    // volume this has no sign, so it also suits open meshes such as floors, but it doesn't notice
    // wrong winding.
    static double GetArea(const BodyModel& mesh) {
        double area = 0;
        for (uint32_t i = 0; i < mesh.positions.GetCount(); i += 3)
            area += (mesh.positions[i + 1] - mesh.positions[i])
                        .Cross(mesh.positions[i + 2] - mesh.positions[i])
                        .GetLength() /
                    2;
        return area;
    }
    /// Each edge belongs to two triangles, one in each direction.
    static bool IsClosed(const Wizard& wizard) {
        using Point = std::array<int, 3>;
        // Corners that should coincide may differ by rounding, so they are compared in steps of a
        // tenth of a millimetre: 1.00001 and 1 both become 10000.
        const auto round = [](const Vector3f& point) {
            const auto toSteps = [](float length) { return static_cast<int>(std::lround(length * 10000)); };
            return Point{toSteps(point.x), toSteps(point.y), toSteps(point.z)};
        };
        // Counts how often an edge runs one way minus how often it runs the other way. The map
        // spans the parts of the wizard, so a part may be open as long as another one closes it.
        std::map<std::pair<Point, Point>, int> edges;
        for (const WizardPart* const part : wizard.GetParts()) {
            const auto& positions = GetMesh(*part).positions;
            for (uint32_t i = 0; i < positions.GetCount(); ++i) {
                const Point from = round(positions[i]);
                // Positions come in threes without an index, so the third corner of a triangle
                // leads back to its first: from 5 to 3, while 3 leads to 4.
                const Point to = round(positions[i % 3 == 2 ? i - 2 : i + 1]);
                ++edges[{from, to}];
                --edges[{to, from}];
            }
        }
        // A hole leaves +1 one way and -1 the other, and so do neighbours wound in opposite
        // directions, with 2 and -2.
        return std::ranges::all_of(edges, [](const auto& edge) { return edge.second == 0; });
    }
};

} // namespace

/// Other programs know records and meshes by these numbers.
TEST_F(WizardTest, HaveTheirRecordsAndMeshes) {
    // Takes the concrete type as a template parameter, so that Write gets the wizard as what it
    // is. The trace adds the type's number to a failure, which would otherwise point at the same
    // two lines for each wizard.
    const auto check = []<typename T>(T& wizard, size_t size, const std::vector<uint32_t>& keys) {
        SCOPED_TRACE(static_cast<int>(wizard.GetType()));
        EXPECT_EQ(Write(wizard).size(), size);
        EXPECT_EQ(GetKeys(wizard), keys);
    };
    check(Add<Box>(), 543, {0x52EC66BA});
    check(Add<Cylinder>(), 555, {0xDF99A407});
    check(Add<Speaker>(), 548, {0x9CE531EB, 0xE579645C});
    check(Add<Triangle>(), 547, {0x128B5464});
    check(Add<StageDeck>(), 556, {0x7204DE12, 0x93B23736});
    check(Add<Curtain>(), 543, {0x05CE7C04});
    check(Add<BlackBox>(), 544, {0xB577DE36, 0x7C3B1E51});
    check(Add<Arch>(), 555, {0x07657451});
    check(Add<CylinderHull>(), 559, {0xBC194B66});
    check(Add<SphereHull>(), 567, {0x7A10C218});
    check(Add<Staircase>(), 560, {0x45316BF0});
    check(Add<Proscenium>(), 564, {0x98357E33, 0xB82E3CF1});
    check(Add<Panel>(), 640, {0x5CA1BE19, 0x28106BD2});
    // Only the size of the record is pinned here, not the hashes of the meshes.
    EXPECT_EQ(Write(Add<FlatScreen>()).size(), 555u);
}

// The expected values are for the default numbers, except where one is set first.
TEST_F(WizardTest, EncloseWhatTheirNumbersSay) {
    // Closedness is checked first, because the volume means little for a mesh with holes. EXPECT
    // is needed here: ASSERT can't be used in a function that returns a value.
    const auto getVolume = [](const Wizard& wizard) {
        EXPECT_TRUE(IsClosed(wizard)) << static_cast<int>(wizard.GetType());
        double volume = 0;
        for (const WizardPart* const part : wizard.GetParts())
            volume += GetVolume(GetMesh(*part));
        return volume;
    };
    EXPECT_NEAR(getVolume(Add<Box>()), 8, 1e-4);
    auto& cylinder = Add<Cylinder>();
    EXPECT_NEAR(getVolume(cylinder), 1.4695, 1e-4);
    cylinder.cutAway.Set(0.25f, false);
    EXPECT_NEAR(getVolume(cylinder), 1.1350, 1e-4);
    EXPECT_NEAR(getVolume(Add<Speaker>()), 0.3043, 1e-4);
    EXPECT_NEAR(getVolume(Add<Triangle>()), 1.7321, 1e-4);
    // Only the housing is measured, so the other parts of the screen don't enter into it.
    EXPECT_NEAR(GetVolume(GetMesh(*Add<FlatScreen>().housing.Get())), 0.00568, 1e-5);

    const auto& room = Add<BlackBox>();
    // The areas fit a room of 15 by 15 metres with walls 7 metres high: 15 * 15 = 225 and 4 * 15 *
    // 7 = 420.
    EXPECT_NEAR(GetArea(GetMesh(*room.floor.Get())), 225, 1e-2);
    EXPECT_NEAR(GetArea(GetMesh(*room.walls.Get())), 420, 1e-2);
    for (const WizardPart* const part : room.GetParts()) {
        const BodyModel& mesh = GetMesh(*part);
        // The room is seen from within, so normals have to point towards its middle, at half the
        // height of 7. A positive dot product says that they do.
        for (uint32_t i = 0; i < mesh.positions.GetCount(); ++i)
            EXPECT_GT(mesh.normals[i].Dot(Vector3f{0, 3.5f, 0} - mesh.positions[i]), 0);
    }
}

/// Whichever way it turns, the outside is outside.
TEST_F(WizardTest, CurvedSceneryEnclosesWhatItsNumbersSay) {
    const auto getVolume = [](const auto& wizard) {
        EXPECT_TRUE(IsClosed(wizard)) << static_cast<int>(wizard.GetType());
        return GetVolume(GetMesh(*wizard.part.Get()));
    };
    auto& arch = Add<Arch>();
    EXPECT_NEAR(getVolume(arch), 12.421, 1e-3);
    arch.archAngle.Set(4, false); // A straight lintel.
    // The outer rectangle less the opening: 38.5 - 30 = 8.5.
    EXPECT_NEAR(getVolume(arch), 7 * 5.5 - 6 * 5, 1e-3);
    arch.archAngle.Set(45, false); // Its points would lie below the floor.
    EXPECT_GT(getVolume(arch), 7 * 5.5 - 6 * 5);

    auto& wall = Add<CylinderHull>();
    auto& dome = Add<SphereHull>();
    dome.thickness.Set(0.2f, false);
    // Turning the other way reverses the order of the points along the curve. If the triangles
    // weren't turned round as well, the volume would come out negative for one of the two signs.
    for (const float turn : {90.0f, -90.0f}) {
        wall.rotation.Set(turn, false);
        EXPECT_NEAR(getVolume(wall), 3.1287, 1e-4) << turn;
        dome.rotation.Set(turn, false);
        EXPECT_NEAR(getVolume(dome), 0.141, 1e-3) << turn;
    }
    dome.heightRotationOffset.Set(30, false);
    dome.heightRotation.Set(180, false); // From the rim at the top to the lower pole.
    EXPECT_GT(getVolume(dome), 0.141);

    // The side walls of stairs meet in the middle of edges.
    auto& stairs = Add<Staircase>();
    // Measured without IsClosed: an edge that another triangle touches only in its middle has no
    // exact partner, although the volume is still right.
    EXPECT_NEAR(GetVolume(GetMesh(*stairs.part.Get())), 16, 1e-3);
    for (const float turn : {90.0f, -90.0f}) {
        stairs.rotation.Set(turn, false);
        EXPECT_NEAR(GetVolume(GetMesh(*stairs.part.Get())), 7.526, 1e-3) << turn;
    }
    stairs.sides.Set(false, false);
    EXPECT_EQ(GetMesh(*stairs.part.Get()).GetFaceCount(), 30u);
    // The flag has to survive writing and reading in both of these neighbouring versions.
    for (const uint32_t version : {220000008u, 220000009u}) {
        const auto copy = Read<Staircase>(Write(stairs, version), version);
        ASSERT_TRUE(copy);
        EXPECT_FALSE(copy->sides.Get());
    }
}

TEST_F(WizardTest, OutlinesAreFilled) {
    auto& slab = Add<Polygon>();
    slab.extrusion.Set(0.5f, false);
    // The same rectangle, once anticlockwise and once clockwise. Either has to give an outward
    // facing slab of 2 * 1 * 0.5 = 1 cubic metre; wrong winding would give -1.
    for (const Polygon::Outline& outline : {Polygon::Outline{{0, 0}, {2, 0}, {2, 1}, {0, 1}},
                                            Polygon::Outline{{0, 1}, {2, 1}, {2, 0}, {0, 0}}}) {
        slab.outline.Set(outline, false);
        EXPECT_TRUE(IsClosed(slab));
        double volume = 0;
        for (const WizardPart* const part : slab.GetParts())
            volume += GetVolume(GetMesh(*part));
        EXPECT_NEAR(volume, 1, 1e-5);
    }
    EXPECT_EQ(Write(slab).size(), 573u);
    const auto copy = Read<Polygon>(Write(slab));
    ASSERT_TRUE(copy);
    // Equal hashes show that the outline and the extrusion came back unchanged, as the meshes are
    // built from them.
    EXPECT_EQ(GetKeys(*copy), GetKeys(slab));

    // An L with six corners. Filling a simple outline takes two triangles fewer than it has
    // corners, so 4, and the area is 2 * 1 + 1 * 1 = 3. A fill that ignored the inward corner
    // would cover more.
    slab.outline.Set({{0, 0}, {2, 0}, {2, 1}, {1, 1}, {1, 2}, {0, 2}}, false);
    const BodyModel& top = GetMesh(*slab.top.Get());
    EXPECT_EQ(top.GetFaceCount(), 4u);
    EXPECT_NEAR(GetArea(top), 3, 1e-5);
    for (const Vector3f& normal : top.normals)
        EXPECT_EQ(normal.y, 1);
    // Without thickness only the top is left. The other parts then have no mesh at all, so GetMesh
    // must not be used on them.
    slab.extrusion.Set(0, false);
    EXPECT_FALSE(slab.bottom->body->model.Get());
    EXPECT_FALSE(slab.side->body->model.Get());

    const BodyModel& floor = GetMesh(*Add<Proscenium>().floor.Get());
    EXPECT_EQ(floor.GetFaceCount(), 8u);
    EXPECT_NEAR(GetArea(floor), 488, 1e-2);
}

TEST_F(WizardTest, SenselessOutlinesAreHarmless) {
    const float nan = std::numeric_limits<float>::quiet_NaN();
    // A spiral that winds about 159 times (20,000 steps of 0.05 are 1000 radians). It stands for
    // outlines that would cost much time to fill.
    Polygon::Outline spiral;
    for (int i = 0; i < 20'000; ++i) {
        const float angle = static_cast<float>(i) * 0.05f;
        spiral.Add({angle * std::cos(angle), angle * std::sin(angle)});
    }
    auto& slab = Add<Polygon>();
    // In turn: sides that cross, repeated points, too few points, a point that is not a number,
    // and the spiral. The top keeps a mesh in each case, but of at most three triangles, which is
    // what five corners could give. The spiral is therefore not filled; that would take thousands.
    for (const Polygon::Outline& outline :
         {Polygon::Outline{{0, 0}, {2, 2}, {2, 0}, {0, 2}},
          Polygon::Outline{{0, 0}, {0, 0}, {1, 0}, {1, 0}, {1, 1}}, Polygon::Outline{{0, 0}, {1, 1}},
          Polygon::Outline{{0, 0}, {nan, 1}, {1, 0}}, spiral}) {
        slab.outline.Set(outline, false);
        EXPECT_LE(GetMesh(*slab.top.Get()).GetFaceCount(), 3u);
    }
    auto& dome = Add<SphereHull>();
    // A huge count along one direction must not be acted upon when the other one is negative: the
    // result is an empty mesh, not a missing one.
    dome.rotationSections.Set(std::numeric_limits<int32_t>::max(), false);
    dome.heightRotationSections.Set(-1, false);
    EXPECT_EQ(GetMesh(*dome.part.Get()).GetFaceCount(), 0u);
}

TEST_F(WizardTest, PanelsHavePixels) {
    auto& panel = Add<Panel>();
    EXPECT_EQ(panel.GetColumnCount(), 36u);
    EXPECT_EQ(panel.GetRowCount(), 36u);
    EXPECT_NEAR(panel.GetPixelFillFactor(), 0.10125f, 1e-6f);
    // Compares the handles: panels with equal numbers share one mask.
    EXPECT_EQ(panel.GetPixelMask(), Add<Panel>().GetPixelMask());
    EXPECT_FALSE(panel.GetStripGapMask());

    using Kind = PanelMaskTextureCache::Kind;
    // Counts the fully white texels of a mask; partly lit ones don't count.
    const auto countLit = [&](Kind kind, const Core::Types::Composite::Vector2f& size) {
        const auto pixels = project->panelMaskTextureCache->Get(kind, size)->GetPixels();
        return std::ranges::count(pixels, 0xFFFFFFFFu);
    };
    // The counts fit a mask of 128 by 128 texels in which the lit area is two texels larger each
    // way than its share: 2 * 2 = 4 for nothing, and (64 + 2) * (32 + 2) = 2244 for a half by a
    // quarter. Shares above 1 fill the mask and no more.
    EXPECT_EQ(countLit(Kind::Pixel, {0, 0}), 4);
    EXPECT_EQ(countLit(Kind::Pixel, {0.5f, 0.25f}), 2244);
    EXPECT_EQ(countLit(Kind::Pixel, {1, 7}), 128 * 128);
    // A gap of 0.1 takes 13 of 128 texels. With a gap in one direction 13 * 128 are unlit, which
    // leaves 14720; with gaps in both only the 13 * 13 where they cross are, which leaves 16215.
    EXPECT_EQ(countLit(Kind::StripGap, {0.1f, 0}), 14720);
    EXPECT_EQ(countLit(Kind::StripGap, {0.1f, 0.1f}), 16215);
    // The id has to be the same in each run for the same kind and size.
    EXPECT_EQ(project->panelMaskTextureCache->Get(Kind::Pixel, {0.5f, 0.25f})->GetId(),
              Core::Types::Uuid("485793b5-7613-5440-a141-a7ec5107fcb1"));

    panel.pixelPitchWidth.Set(0.02f, false);
    panel.extraText.Set(U"Left", false);
    panel.libraryItem.revision = 7;
    panel.frameWidth.Set(0.02f, false);
    panel.ribWidth.Set(0.01f, false);
    panel.ribHeight.Set(0.01f, false);
    // Five boxes of twelve triangles each.
    EXPECT_EQ(GetMesh(*panel.framePart.Get()).GetFaceCount(), 5 * 12u);
    // Versions on both sides of a change to the record. What an older version doesn't hold comes
    // back as a substitute: no frame before 220000002, no extra text before 2024000016, and before
    // 2023000006 the width of the pitch serves as its height too, so 0.02 instead of 0.0111.
    for (const uint32_t version : {220000001u, 220000002u, 2023000005u, 2024000016u}) {
        const auto copy = Read<Panel>(Write(panel, version), version);
        ASSERT_TRUE(copy) << version;
        EXPECT_EQ(copy->libraryItem.revision, 7u);
        EXPECT_EQ(copy->frameWidth.Get(), version < 220000002 ? 0 : 0.02f);
        EXPECT_EQ(copy->pixelPitchHeight.Get(), version < 2023000006 ? 0.02f : 0.0111f);
        EXPECT_EQ(copy->extraText.Get(),
                  version < 2024000016 ? Core::Types::String(U"") : Core::Types::String(U"Left"));
    }
    panel.pixelPitchWidth.Set(0, false); // From a file it may be anything.
    panel.pixelWidth.Set(std::numeric_limits<float>::quiet_NaN(), false);
    EXPECT_EQ(panel.GetColumnCount(), 0u);
    EXPECT_TRUE(panel.GetPixelMask());
}

TEST_F(WizardTest, LabelsOfPanelsSayMore) {
    auto& panel = Add<Panel>();
    // One reference serves for the whole test, so the label has to follow later changes to the
    // panel.
    const UnitAnnotation& label = *panel.annotation.Get();
    EXPECT_TRUE(label.GetText().IsNullOrEmpty());
    panel.unit.Set(U"12", false);
    EXPECT_EQ(label.GetText(), U"12");

    TestHandler handler;
    constexpr uint32_t Appearance[] = {Object::PlotAppearanceChanged};
    // Attached after the unit is set and detached before it is cleared, so that the one value the
    // handler gets stems from the extra text alone.
    const auto trigger = Core::Types::MakeRef<DocumentNodePropertiesTrigger>(&handler, Appearance);
    trigger->Attach(panel);
    panel.extraText.Set(U"Left", false);
    EXPECT_EQ(handler.values.size(), 1u);
    trigger->Detach(panel);
    EXPECT_EQ(label.GetText(), U"12, Left");
    // The comma may only stand between two texts, so it has to vanish along with the unit.
    panel.unit.Set(U"", false);
    EXPECT_EQ(label.GetText(), U"Left");
}

/// Sides that can't meet are shortened; rounding must not make holes then.
TEST_F(WizardTest, EveryTriangleHasAShape) {
    auto& triangle = Add<Triangle>();
    // Sets the three sides and returns the radius of the mesh's bounding sphere, which reveals
    // both the size and numbers that are not finite.
    const auto set = [&](float left, float right, float bottom) {
        triangle.leftSide.Set(left, false);
        triangle.rightSide.Set(right, false);
        triangle.bottomSide.Set(bottom, false);
        return GetMesh(*triangle.part.Get()).boundingSphere.radius;
    };
    // Sides of 1 and 1 can't span 5, so the bottom shrinks to 2. Half of it is 1 and half the
    // height is 0.5, hence the root of 1 + 0.25.
    EXPECT_NEAR(set(1, 1, 5), std::sqrt(1 + 0.25f), 1e-3f); // 2 long, 1 high
    // Here the left side is too long and shrinks to 1 + 2 = 3, of which half is 1.5.
    EXPECT_NEAR(set(5, 1, 2), std::sqrt(1.5f * 1.5f + 0.25f), 0.6f);
    // Runs through many lengths that can't meet, and some that can, as rounding errors only show
    // for certain numbers. One example is a root of something slightly below zero, which would
    // give a radius that is not a number.
    for (float side = 0.1f; side < 20; side += 0.37f)
        EXPECT_TRUE(std::isfinite(set(side, 4.24f, 20)) && std::isfinite(set(20, side, 0.72f))) << side;
}

TEST_F(WizardTest, EqualNumbersShareAMesh) {
    auto& first = Add<Box>();
    auto& second = Add<Box>();
    // Compares addresses, not contents: equal boxes have to use the very same mesh.
    const auto getMesh = [](const Box& box) { return &GetMesh(*box.part.Get()); };
    EXPECT_EQ(getMesh(first), getMesh(second));
    // Forgets the adding of the boxes, so that the Undo below can only take back the width. That
    // change is made with true, so that it can be undone.
    project->GetUndo().Clear();
    second.width.Set(3, true);
    EXPECT_NE(getMesh(first), getMesh(second));
    // The box is centred, so a width of 3 reaches 1.5 to each side.
    EXPECT_EQ(second.GetBounds({}).maximum.x, 1.5f);
    project->GetUndo().Undo();
    EXPECT_EQ(getMesh(first), getMesh(second));

    const std::unique_ptr<Object> clone = second.Clone(*project);
    EXPECT_EQ(getMesh(static_cast<const Box&>(*clone)), getMesh(first));
}

TEST_F(WizardTest, ProjectsBuildTheirMeshesSideBySide) {
    // The workers have to run before the project is read, or its meshes wouldn't be built at the
    // same time.
    Core::Concurrency::StartWorkers(4);
    auto& group = static_cast<Group&>(*project->objects.Append(std::make_unique<Group>(project.get())));
    const auto add = [this]<typename... T>(DocumentNodeList<Object>& list) {
        (list.Append(std::make_unique<T>(project.get())), ...);
    };
    // Fills both lists with three of each of the eleven kinds, so 33 per list. The repeats make
    // workers want the same mesh at once, which is where the store could end up with duplicates.
    for (DocumentNodeList<Object>* const list : {&project->objects, &group.members}) {
        for (int i = 0; i < 3; ++i)
            add.operator()<Arch, BlackBox, Curtain, FlatScreen, Panel, Polygon, Proscenium, Speaker,
                           SphereHull, StageDeck, Staircase>(*list);
    }
    ProjectSerializationContext writing(ProjectStream::NewestVersion);
    Core::Types::Collections::ValBuffer<uint8_t> bytes;
    Core::IO::MemoryStreamWriter writer(bytes);
    ProjectStream::Serialize(*project, writing, writer);
    Core::IO::MemoryStreamReader reader(bytes.GetData(), bytes.GetCount());
    ProjectDeserializationContext reading;
    ProjectError error;
    const std::unique_ptr<Project> copy = ProjectStream::Deserialize(reading, reader, error);
    // Stopped before the first ASSERT, which leaves the test on failure and would let the workers
    // run on into later tests.
    Core::Concurrency::StopWorkers();
    ASSERT_TRUE(copy);
    // Equal counts show that equal meshes were still shared, although they were built side by
    // side.
    EXPECT_EQ(copy->bodyModelStore->GetCount(), project->bodyModelStore->GetCount());
    const auto compare = [](const auto& objects, const auto& copies, uint32_t first) {
        // A failure here leaves only this lambda, which is enough to keep the loop from going past
        // the end of a shorter list.
        ASSERT_EQ(copies.GetCount(), objects.GetCount());
        for (uint32_t i = first; i < objects.GetCount(); ++i)
            EXPECT_EQ(GetKeys(static_cast<const Wizard&>(*copies.At(i))),
                      GetKeys(static_cast<const Wizard&>(*objects.At(i))));
    };
    // Starts at 1, since the group stands first in the project and the cast in compare only suits
    // wizards. The members of the group are compared from 0.
    compare(project->objects, copy->objects, 1);
    compare(group.members, static_cast<const Group&>(*copy->objects.At(0)).members, 0);
}

TEST_F(WizardTest, OldColoursBecomeMaterials) {
    for (const char* const name : {"Speaker", "BlackBox"}) {
        // Cleared in each round, so that the count below covers just what this wizard brings. One
        // material for two parts means that they share it.
        project->materials.Clear();
        const auto wizard = ReadBlock<Wizard>(BlockTreeWriter(name));
        ASSERT_TRUE(wizard) << name;
        EXPECT_EQ(project->materials.GetCount(), 1u);
        for (const WizardPart* const part : static_cast<const Wizard&>(*wizard).GetParts())
            EXPECT_EQ(part->material.material->baseColor.Get().ToRgb8().value & 0xFFFFFF, 0xC8C8C8u);
    }
    // Colours come with the stream until 240000017, too.
    auto& speaker = Add<Speaker>();
    const auto material = Material(project.get());
    // Gives the front a material of its own before the colour is stored, so that the colour
    // belongs to the front alone. The cabinet is expected to stay grey after reading.
    speaker.front->material.material.Set(material.Clone(project.get()), false);
    speaker.front->material.material->baseColor.Store(Core::Types::Color::FromBytes(10, 20, 30));
    const auto read = Read<Speaker>(Write(speaker, 240000016), 240000016);
    ASSERT_TRUE(read);
    EXPECT_EQ(read->front->material.material->baseColor.Get().ToRgb8(),
              Core::Types::Color::FromBytes(10, 20, 30));
    EXPECT_EQ(read->cabinet->material.material->baseColor.Get().ToRgb8().value & 0xFFFFFF, 0xC8C8C8u);
}

TEST_F(WizardTest, CurtainsShowEachFoldOnPlans) {
    auto& curtain = Add<Curtain>();
    curtain.width.Set(4, false);
    curtain.waveLength.Set(0.3f, false);
    const BodyModel& mesh = GetMesh(*curtain.part.Get());
    uint32_t uprightLines = 0;
    // Edge indices come in pairs, one pair to a line. A line whose ends differ in height counts as
    // upright; level lines along the top and bottom don't.
    for (uint32_t i = 0; i < mesh.edgeIndices.GetCount(); i += 2)
        uprightLines += mesh.positions[mesh.edgeIndices[i]].y != mesh.positions[mesh.edgeIndices[i + 1]].y;
    EXPECT_EQ(uprightLines, 7u + 2u); // folds and sides
}

/// Whatever a file says, the venue keeps its size, and nobody waits.
TEST_F(WizardTest, SenselessNumbersGiveNoMesh) {
    auto& cylinder = Add<Cylinder>();
    // The count is limited before anything is built, and below zero it gives an empty mesh.
    cylinder.sections.Set(std::numeric_limits<int32_t>::max(), false);
    EXPECT_LT(GetMesh(*cylinder.part.Get()).GetFaceCount(), 5000u);
    cylinder.sections.Set(-1, false);
    EXPECT_EQ(GetMesh(*cylinder.part.Get()).GetFaceCount(), 0u);
    auto& curtain = Add<Curtain>();
    curtain.waveLength.Set(0, false);
    // Without a wave length the curtain is a flat rectangle of two triangles. With a tiny one the
    // number of folds is capped, at 20,000 strips of two triangles each.
    EXPECT_EQ(GetMesh(*curtain.part.Get()).GetFaceCount(), 2u);
    curtain.waveLength.Set(1e-9f, false);
    EXPECT_EQ(GetMesh(*curtain.part.Get()).GetFaceCount(), 40000u);
    // Neither a width that is not a number nor an enormous one may reach the bounds, where it
    // could spoil the extent of everything around it.
    for (const float width : {std::numeric_limits<float>::quiet_NaN(), 1e30f}) {
        auto& box = Add<Box>();
        box.width.Set(width, false);
        EXPECT_FALSE(box.GetBounds({}).valid);
    }
    // Bytes that describe no known wizard give an empty result.
    EXPECT_FALSE(Read<Wizard>({7, 0, 0, 0, 99, 0, 0, 0}));
}

} // namespace Model::Wizards
