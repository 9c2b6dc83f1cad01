/*
 * Checks how operations change the scenery they find in a project: which material objects and
 * their parts take, how pictures lie on them, where new measure handles go and how lines in a mesh
 * become pipes. The tests build a small project with the helpers of OperationTest, mark objects as
 * selected or highlighted, run an operation and read the result from the objects. The operations
 * are handed the project and not a list of objects, so the marking has to come before the call.
 */
#include "ExpectNear.h"
#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/Resources/MappingRegion.h"
#include "Model/Base/Resources/Material.h"
#include "Model/Base/Scenery/Measure.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Operations/Geometry/ReworkMeshOperation.h"
#include "Model/Operations/Geometry/SplitOperation.h"
#include "Model/Operations/Materials/MaterialMappingOperation.h"
#include "Model/Operations/Materials/SetMaterialOperation.h"
#include "Model/Wizards/BlackBox.h"
#include "Model/Wizards/Panel.h"
#include "OperationTest.h"

namespace Model::Operations {
namespace {

using namespace Base;
using Core::Types::Composite::Vector3f;
using Wizards::BlackBox;

class SceneryTest : public OperationTest {};

TEST_F(SceneryTest, MaterialsAreChosenForPartsOrForAll) {
    Static& wall = Add<Static>();
    Truss& truss = AddTruss({});
    BlackBox& room = Add<BlackBox>();
    for (Object* const object : std::initializer_list<Object*>{&wall, &truss, &room})
        object->highlighted.Store(true);
    // Only the black box contributes part numbers. The static and the truss are highlighted as
    // well, but add nothing to the list.
    EXPECT_EQ(SetMaterialOperation::GetParts(*project, FilterMode::Highlighted),
              (std::vector<uint32_t>{BlackBox::FloorId, BlackBox::WallsId}));
    Material material(project.get());
    // Yields a default Uuid for an object without a material, so that the comparisons below never
    // dereference null.
    const auto getIdentity = [](const MaterialProperty& property) {
        return property.material.Get() ? property.material->GetIdentity() : Core::Types::Uuid();
    };
    // With a part number, the box takes the material on that part alone, whereas the objects
    // without parts take it regardless of the number.
    SetMaterialOperation::Run(*project, FilterMode::Highlighted, &material, BlackBox::WallsId);
    EXPECT_EQ(getIdentity(room.walls->material), material.GetIdentity());
    EXPECT_NE(getIdentity(room.floor->material), material.GetIdentity());
    EXPECT_EQ(getIdentity(wall.material), material.GetIdentity());
    EXPECT_EQ(getIdentity(truss.material), material.GetIdentity());
    // Without a part number the floor is covered, too. The same material is given a second time
    // here, yet the project lists it once.
    SetMaterialOperation::Run(*project, FilterMode::Highlighted, &material);
    EXPECT_EQ(getIdentity(room.floor->material), material.GetIdentity());
    EXPECT_EQ(project->materials.GetCount(), 1);
    // Null takes the material off the objects, but leaves it in the project's list.
    SetMaterialOperation::Run(*project, FilterMode::Highlighted, nullptr);
    EXPECT_FALSE(wall.material.material.Get() || truss.material.material.Get() ||
                 room.floor->material.material.Get());
    EXPECT_EQ(project->materials.GetCount(), 1);
}

TEST_F(SceneryTest, PicturesMoveOnTheSelectedObjects) {
    Static& wall = Add<Static>();
    Static& other = Add<Static>();
    for (Static* const each : {&wall, &other})
        each->material.material.Set(std::make_unique<Material>(project.get()), false);
    Select({&wall});
    // One operation object serves the whole test. It follows the selection of the moment, which is
    // why it works on the panel further down and then on the wall again.
    const MaterialMappingOperation mapping(*project);
    // Cleared so that a step found afterwards can only come from SetStyle, which must record none
    // when the style stays the same.
    project->GetUndo().Clear();
    mapping.SetStyle(wall.material.mappingStyle.Get());
    EXPECT_FALSE(project->GetUndo().CanUndo());
    mapping.SetStyle(MaterialProperty::MappingStyle::Transformed);
    mapping.SetTransformation(At(1), false);
    // Transform adds to the mapping instead of replacing it: 1 along x and then 2 along y give (1,
    // 2), which is also where the extent begins.
    mapping.Transform(At(0, 2));
    EXPECT_EQ(wall.material.mappingTransformation.Get(), At(1, 2));
    ExpectNear(mapping.GetExtent(nullptr).minimum, {1, 2, 0});
    EXPECT_EQ(other.material.mappingTransformation.Get(), Matrix4f());
    auto& panel = Add<Wizards::Panel>();
    Select({&panel});
    mapping.SetStyle(MaterialProperty::MappingStyle::Transformed);
    // Of a panel, only the screen takes part in the mapping. The frame keeps its style.
    EXPECT_EQ(panel.screenPart->material.mappingStyle.Get(), MaterialProperty::MappingStyle::Transformed);
    EXPECT_NE(panel.framePart->material.mappingStyle.Get(), MaterialProperty::MappingStyle::Transformed);
    Select({&wall});
    mapping.Reset();
    EXPECT_EQ(wall.material.mappingTransformation.Get(), Matrix4f());
    Select({});
    EXPECT_FALSE(mapping.GetExtent(nullptr).valid);
}

TEST_F(SceneryTest, PicturesAreLaidOnABoxAsItIsSeen) {
    Static& wall = Add<Static>();
    wall.material.material.Set(std::make_unique<Material>(project.get()), false);
    // The picture is four times as wide as it is high. The places expected below fill the face all
    // the same, so fitting doesn't keep these proportions.
    wall.material.material->width.Set(2, false);
    wall.material.material->height.Set(0.5f, false);
    wall.SetTransformation(At(7, 8), false);
    auto& turntable = Add<TestObject>();
    // The wall is both displaced and turned by its motion fixture. The expected corners ignore
    // this, with and without isMoved, so the operation has to allow for the wall's own place.
    turntable.motion = std::make_unique<Matrix4f>(Matrix4f::CreateRotationY(1));
    wall.motionFixture.Set(&turntable, false);
    Select({&wall});
    MappingRegion quarter(project.get()); // The upper left one.
    quarter.width.Store(960);
    quarter.height.Store(540);
    // Corners as seen when looking along forwards, whose largest component picks the face: {0.1,
    // -1, 0.2} looks mostly down, hence the top at y = 5. Looking along +z shows the back, where
    // the left edge is at x = 5. In the last case the quarter covers the face of 4 by 3, so the
    // whole picture measures 8 by 6 and reaches from (1, -1) to (9, 5).
    const struct {
        Vector3f forwards;
        const MappingRegion* region;
        Vector3f lowerLeft, upperRight;
    } cases[] = {
        {{0.1f, -1, 0.2f}, nullptr, {1, 5, 4}, {5, 5, 3}}, {{0, 1, 0}, nullptr, {1, 2, 3}, {5, 2, 4}},
        {{0, 0, -1}, nullptr, {1, 2, 4}, {5, 5, 4}},       {{0, 0, 1}, nullptr, {5, 2, 3}, {1, 5, 3}},
        {{-1, 0, 0}, nullptr, {5, 2, 4}, {5, 5, 3}},       {{1, 0, 0}, nullptr, {1, 2, 3}, {1, 5, 4}},
        {{0, 0, -1}, &quarter, {1, -1, 4}, {9, 5, 4}},
    };
    for (const bool isMoved : {false, true}) {
        const MaterialMappingOperation mapping(*project, isMoved);
        for (const auto& [forwards, region, lowerLeft, upperRight] : cases) {
            // Fitting starts afresh: the shift by 1 that follows must not add up from case to
            // case.
            mapping.FitTo({{1, 2, 3}, {5, 5, 4}, true}, forwards, region);
            mapping.Transform(At(0, 1));
            // The place maps the unit square onto the picture, with (0, 0) at its lower left and
            // (1, 1) at its upper right.
            const Matrix4f place = mapping.GetPicturePlaces(nullptr).at(0);
            ExpectNear(place.TransformPoint({0, 0, 0}), lowerLeft + Vector3f{0, 1, 0}, 1e-4f);
            ExpectNear(place.TransformPoint({1, 1, 0}), upperRight + Vector3f{0, 1, 0}, 1e-4f);
        }
    }
}

TEST_F(SceneryTest, MeasuresAreSplitAfterTheSelectedHandle) {
    auto& measure = static_cast<Measure&>(
        *project->objects.Append(std::make_unique<Measure>(project.get(), Measure::MeasureType::Distance)));
    const auto getPlaces = [&measure] {
        std::vector<float> places;
        for (const MeasureHandle* const handle : measure.handles)
            places.push_back(handle->GetTransformation().GetTranslation().x);
        return places;
    };
    measure.handles.At(1)->SetTransformation(At(2), false);
    // Without a selected handle nothing is split.
    SplitOperation::Run(*project);
    EXPECT_EQ(getPlaces(), (std::vector{0.0f, 2.0f}));
    Select({measure.handles.At(0)});
    // The new handle lies 0.3 behind the selected one, not in the middle at 1.0, and takes over
    // the selection. Three handles have two stretches between them, hence two labels.
    SplitOperation::Run(*project);
    EXPECT_EQ(getPlaces(), (std::vector{0.0f, 0.3f, 2.0f}));
    EXPECT_TRUE(measure.handles.At(1)->selected.Get() && !measure.handles.At(0)->selected.Get());
    EXPECT_EQ(measure.labels.GetCount(), 2);
    // The last way now leads from 0.3 to 0.7. Splitting at the end lengthens the line by half of
    // these 0.4, to 0.9.
    measure.handles.At(2)->SetTransformation(At(0.7f), false);
    Select({measure.handles.At(2)});
    SplitOperation::Run(*project);
    ASSERT_EQ(measure.handles.GetCount(), 4);
    EXPECT_NEAR(getPlaces()[3], 0.9f, 1e-5f); // Half as far as the last way.
    // Two selected handles don't tell where to split, so the count stays at 4.
    Select({measure.handles.At(0), measure.handles.At(1)});
    SplitOperation::Run(*project);
    EXPECT_EQ(measure.handles.GetCount(), 4);
}

TEST_F(SceneryTest, LinesBecomePipes) {
    BodyModelBuilder builder;
    builder.AddBox({1, 1, 1});
    builder.GetModel().lines.Add({{0, 0, 0}, {0, 3, 0}});
    Static& drawing = Add<Static>();
    drawing.body->model.Set(StoredBodyModel::Share(builder.Finish(), project->bodyModelStore.Get()), false);
    // Fetches the mesh anew on each call, because converting and undoing change what the body
    // shows.
    const auto getMesh = [&drawing]() -> const BodyModel& { return drawing.body->model.Get()->GetModel(); };
    const uint32_t faces = getMesh().GetFaceCount();
    // A unit of 0 must not shrink the drawing to nothing: the bounds below are the same as with a
    // unit of 1.
    drawing.drawingUnit.Set(0, false);
    Select({&drawing});
    ReworkMeshOperation::ConvertLinesToPipes(*project);
    EXPECT_GT(getMesh().GetFaceCount(), faces);
    EXPECT_TRUE(getMesh().lines.IsEmpty());
    const auto bounds = drawing.GetBounds({});
    // The pipe ends where the line did, and it is thin enough to stay within the box, which
    // reaches to 0.5.
    EXPECT_NEAR(bounds.maximum.y, 3, 1e-5f);
    EXPECT_NEAR(bounds.maximum.x, 0.5f, 1e-5f);
    ReworkMeshOperation::RefineEdges(*project);
    // One step back for the refined edges and one for the pipes, so each operation has to be a
    // single undo step.
    project->GetUndo().Undo();
    project->GetUndo().Undo();
    EXPECT_EQ(getMesh().GetFaceCount(), faces);
}

} // namespace
} // namespace Model::Operations
