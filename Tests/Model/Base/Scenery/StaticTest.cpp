/*
 * Checks static scenery: how its mesh is shared, scaled, animated and labelled, and what becomes
 * of it in records of several versions. Most tests build an item around a mesh of coloured boxes,
 * write it and read it back, then compare the result with the original. Reading does more than
 * restore fields: scale moves from the matrix into the drawing unit, a mesh with several blocks
 * turns into a group of parts, and old blocks yield materials. The oldest projects come as block
 * trees, which the last reading test builds by hand.
 */
#include "Model/Base/Scenery/Static.h"

#include "ExpectNear.h"
#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/RecordTest.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Scenery/SceneState.h"
#include "Model/Base/TestObject.h"

#include <cmath>

namespace Model::Base {
namespace {

using Core::Types::Color;
using Core::Types::Composite::Extent;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

constexpr Color Red = 0xFFFF0000;
constexpr Color Green = 0xFF00FF00;
constexpr Color Blue = 0xFF0000FF;

// Items from Make stand outside the project's object list but share its mesh store. Tests that
// need undo or scenes append them first.
class StaticTest : public RecordTest {
protected:
    /// Boxes in a row along x, each in its own colour.
    static StoredBodyModel::Mesh MakeMesh(std::initializer_list<Color> colors = {Red}) {
        BodyModelBuilder builder;
        // Without this the builder would not apply pointMatrix, which puts box i at x = 3 * i.
        builder.transform = true;
        for (size_t i = 0; i < colors.size(); ++i) {
            builder.pointMatrix = At(3 * static_cast<float>(i));
            // Centred on its place, so one box reaches from -1 to 1 in height. Many expected
            // bounds below rest on that 1.
            builder.AddBox({1, 2, 1});
        }
        // The builder's own blocks give way to one per box. Each covers the 12 triangles of its
        // box, in the order the boxes were added, so the counts must keep adding up to the whole
        // mesh.
        auto& blocks = builder.GetModel().polygonBlocks;
        blocks.Clear();
        for (const Color color : colors)
            blocks.Add({.faceCount = 12, .color = color});
        return builder.Finish(true);
    }
    std::unique_ptr<Static> Make(const StoredBodyModel::Mesh& mesh = MakeMesh()) {
        auto item = std::make_unique<Static>(project.get());
        // Going through the store lets equal meshes end up as one, which EqualOnesHoldOneMesh
        // counts on.
        item->body->model.Store(StoredBodyModel::Share(mesh, project->bodyModelStore.Get()));
        return item;
    }
    /// As readers of this version get it.
    template <typename T = Static>
    std::unique_ptr<T> Reread(const Static& item, uint32_t version = Newest) {
        // The version goes to both sides, since a record can only be read by the layout it was
        // written in.
        return Read<T>(Write(item, version), version);
    }
    static std::unique_ptr<Material> MakeMaterial(const Core::Types::String& name) {
        auto material = std::make_unique<Material>(nullptr);
        material->name.Store(name);
        return material;
    }
};

// All 200 records go through one context and one writer, so the mesh need not be repeated. The
// store ends up with a single mesh for them.
TEST_F(StaticTest, EqualOnesHoldOneMesh) {
    Core::Types::Collections::ValBuffer<uint8_t> bytes;
    Core::IO::MemoryStreamWriter writer(bytes);
    ProjectSerializationContext writing(Newest);
    std::vector<uint32_t> ends;
    for (int i = 0; i < 200; ++i) {
        project->objects.Append(Make())->Serialize(writing, writer);
        ends.push_back(bytes.GetCount());
    }
    EXPECT_EQ(project->bodyModelStore->GetCount(), 1);
    // Starts at 1 because the first record is not held to the length of its followers, 552 bytes.
    for (size_t i = 1; i < ends.size(); ++i)
        ASSERT_EQ(ends[i] - ends[i - 1], 552);
}

TEST_F(StaticTest, ScaleBecomesTheDrawingUnit) {
    const auto item = Make();
    const Matrix4f turn = Matrix4f::CreateRotationY(1);
    item->drawingUnit.Store(0.5f);
    // Points are multiplied from the left, so the scale of 2 acts first, then the turn, then the
    // move. On reading, the 2 goes into the unit of 0.5 and gives 1, and the matrix is left
    // without scale.
    item->transformation.Store(Matrix4f{{2, 0, 0, 0, 0, 2, 0, 0, 0, 0, 2, 0, 0, 0, 0, 1}} * turn *
                               At(1, 2, 3));
    const auto copy = Reread(*item);
    EXPECT_FLOAT_EQ(copy->drawingUnit.Get(), 1);
    EXPECT_FALSE(copy->transformation.Get().HasScale());
    ExpectNear(copy->transformation.Get().GetTranslation(), {1, 2, 3});
    // Gives the original's body the same 0.5 as its unit, so that with the matrix scale its boxes
    // are as large as the copy's: 0.5 * 2 = 1.
    item->body->scale.Store(0.5f);
    ExpectNear(copy->GetBounds({}).minimum, item->GetBounds({}).minimum);
    ExpectNear(copy->GetBounds({}).maximum, item->GetBounds({}).maximum);

    item->transformation.Store({});
    // Units that would flatten or blow up the mesh are read as 1, which leaves the top of the box
    // at 1.
    for (const float useless : {0.0f, NAN, INFINITY}) {
        item->drawingUnit.Store(useless);
        EXPECT_EQ(Reread(*item)->GetBounds({}).maximum.y, 1) << useless;
    }
    Static& attached = static_cast<Static&>(*project->objects.Append(Make()));
    attached.drawingUnit.Set(3, true);
    EXPECT_EQ(attached.GetBounds({}).maximum.y, 3);
    project->GetUndo().Undo();
    EXPECT_EQ(attached.GetBounds({}).maximum.y, 1);
}

/// What stays in old files is the look of each block, how it stands in scenes, and what carries it.
TEST_F(StaticTest, BlocksBecomeAGroup) {
    // Two scenes, with a state for the second alone, so that a state landing in the wrong scene is
    // noticed.
    for (int i = 0; i < 2; ++i)
        project->scenes.Append(std::make_unique<Scene>(project.get()));
    const auto item = Make(MakeMesh({Red, Green, Blue}));
    item->transformation.Store(Matrix4f::CreateRotationY(1) * At(1, 2, 3));
    item->drawingName.Store(U"hall.dwg");
    item->unit.Store(U"7");
    item->layer.Set(project->layers.Append(std::make_unique<Layer>(project.get())), false);
    item->includeInScenes.Store(true);
    auto state = std::make_unique<SceneState>(project.get(), project->scenes.At(1)->GetIdentity());
    state->hidden.Store(true);
    // In the second scene the item stands 10 higher than elsewhere.
    state->transformation.Store(item->transformation.Get() * At(0, 10));
    item->sceneStates.AppendWithoutUndo(std::move(state));

    // The record is that of a Static, yet three blocks make it come back as a Group. Appending it
    // brings its materials into the project, where they are counted below.
    const auto* const group = static_cast<const Group*>(project->objects.Append(Reread<Group>(*item)));
    ASSERT_EQ(group->GetKind(), Object::Kind::Group);
    EXPECT_EQ(group->layer.Get(), item->layer.Get());
    EXPECT_EQ(group->unit.Get(), U"7");
    EXPECT_EQ(group->drawingName.Get(), U"hall.dwg");
    ASSERT_EQ(group->members.GetCount(), 3);
    const Extent expected = item->GetBounds({});
    ExpectNear(group->GetMembersBounds().minimum, expected.minimum);
    ExpectNear(group->GetMembersBounds().maximum, expected.maximum);
    // The group's origin is the middle of its members' bounds, not the origin of the old item.
    ExpectNear(group->GetTransformation().GetTranslation(), (expected.minimum + expected.maximum) * 0.5f);
    const Color colors[] = {Red, Green, Blue};
    for (uint32_t i = 0; i < 3; ++i) {
        const auto& part = static_cast<const Static&>(*group->members.At(i));
        EXPECT_EQ(part.body->model.Get()->GetModel().GetFaceCount(), 12);
        // The colour of each block lives on as the base colour of its part's material.
        EXPECT_EQ(part.material.material->baseColor.Get().ToRgb8(), colors[i]);
        EXPECT_EQ(part.drawingName.Get(), U"hall.dwg");
    }
    EXPECT_EQ(project->materials.GetCount(), 3);
    const Scene* const second = project->scenes.At(1);
    const Object& member = *group->members.At(1);
    EXPECT_TRUE(member.GetHidden(second));
    // Parts keep the origin of the old item, (1, 2, 3), and take over its scene state: 2 + 10 = 12
    // in height. The group itself moves up by the same 10.
    ExpectNear(member.GetTransformation(second).GetTranslation(), {1, 12, 3});
    ExpectNear(group->GetTransformation(second).GetTranslation(),
               group->GetTransformation().GetTranslation() + Vector3f{0, 10, 0});

    // A material on the item wins over the block colours, so every part becomes Oak.
    item->material.material.Set(MakeMaterial(U"Oak"), false);
    const auto wooden = Reread<Group>(*item);
    for (const Object* const part : wooden->members)
        EXPECT_EQ(static_cast<const Static*>(part)->material.material->name.Get(), U"Oak");
}

// With a single block the item stays a Static. Its colour becomes a material only when the record
// is of the old version, 2024000023, and only if the item has none of its own.
TEST_F(StaticTest, OldMeshesTellTheirMaterial) {
    const auto item = Make();
    EXPECT_FALSE(Reread(*item)->material.material.Get());
    EXPECT_EQ(Reread(*item, 2024000023)->material.material->baseColor.Get().ToRgb8(), Red);
    item->material.material.Set(MakeMaterial(U"Oak"), false);
    EXPECT_EQ(Reread(*item, 2024000023)->material.material->name.Get(), U"Oak");
}

TEST_F(StaticTest, OldProjectsHaveBlocks) {
    BlockTreeWriter tree("Static");
    tree.Add<float>("DrawingUnit", 2);
    tree.AddText("DrawingBlock", U"Chair");
    // Without a polygon there is no mesh, so reading gives no object and leaves a message in the
    // context.
    EXPECT_FALSE(ReadBlock<Static>(tree));
    EXPECT_EQ(context->GetMessage(), U"Body model missing.");

    const Vector3f corners[] = {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}};
    BlockTreeWriter& polygon = tree.Add("Polygon");
    polygon.Add("V", corners, sizeof(corners));
    // One bit for each edge: the first and third are marked, the middle one is not.
    polygon.Add<uint8_t>("E", 0b101);
    auto object = ReadBlock<Static>(tree);
    ASSERT_TRUE(object);
    const auto* item = static_cast<const Static*>(object.get());
    EXPECT_EQ(item->drawingBlockName.Get(), U"Chair");
    // The corners reach 1, and the drawing unit of 2 doubles that.
    EXPECT_EQ(item->GetBounds({}).maximum, (Vector3f{2, 2, 0}));
    const BodyModel& mesh = item->body->model.Get()->GetModel();
    // The tree holds no normals; this one follows from the order of the corners.
    EXPECT_EQ(mesh.normals[0], (Vector3f{0, 0, 1}));
    EXPECT_EQ(std::vector(mesh.edgeFlags.begin(), mesh.edgeFlags.end()), (std::vector<uint8_t>{1, 0, 1}));

    // Still older ones keep the transparency beside the material.
    BlockTreeWriter& material = tree.Add("Material").Add("Material");
    material.AddText("Name", U"Gauze");
    // Red is in the lowest byte here, so 0x302010 reads as red 10, green 20, blue 30.
    material.Add<uint32_t>("BaseColor", 0x00302010);
    tree.Add<float>("Transparency", 0.5f);
    // Replaces the object read before, so item must not be used from here on.
    object = ReadBlock<Static>(tree); // The version is 0.
    const Material& gauze = *static_cast<const Static&>(*object).material.material.Get();
    EXPECT_EQ(gauze.transparency.Get(), 0.5f);
    EXPECT_EQ(gauze.baseColor.Get().ToRgb8(), Color(0xFF102030));
}

TEST_F(StaticTest, PlaysAnAnimationThatItsMeshHas) {
    auto item = Make();
    item->animation.Store(9);
    EXPECT_FALSE(item->GetPlayedAnimation());
    // The mesh is changed on a clone, because meshes from the store are shared. Finish has to
    // follow the change.
    const auto mesh = MakeMesh()->Clone(nullptr);
    mesh->animations.resize(2);
    mesh->Finish();
    item = Make(mesh);
    EXPECT_EQ(item->GetPlayedAnimation(), 0);
    item->animation.Store(2);
    // An index past the end falls back to the last animation: 2 of two becomes 1. With no
    // animations at all, as above, there is nothing to play.
    EXPECT_EQ(item->GetPlayedAnimation(), 1);
    // 2024000012 is the oldest version this item can be written in; one lower refuses it.
    EXPECT_TRUE(item->CanSerialize(ProjectSerializationContext(2024000012)));
    EXPECT_FALSE(item->CanSerialize(ProjectSerializationContext(2024000011)));
}

TEST_F(StaticTest, LabelsLieOverTheMesh) {
    const auto item = Make(MakeMesh({Red, Green})); // From x = -0.5 to 3.5.
    item->body->scale.Store(2);
    item->transformation.Store(Matrix4f::CreateRotationY(std::numbers::pi_v<float> / 2) * At(5, 6, 7));
    const Matrix4f& place = item->transformation.Get();
    // The mesh is centred at x = (-0.5 + 3.5) / 2 = 1.5, and the body scale of 2 makes that 3. The
    // label's offset turns with the item but leaves out its position, hence the subtraction.
    const Vector3f middle = place.TransformPoint({3, 0, 0}) - place.GetTranslation();
    for (const PlotView view : {PlotView::Top, PlotView::Front})
        ExpectNear(item->annotation->GetPlotPlacement(view).GetTranslation(), middle, 1e-4f);
}

} // namespace
} // namespace Model::Base
