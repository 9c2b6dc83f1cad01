/*
 * Checks byte for byte how the parts of a project are stored, at the newest version and at older
 * ones. The Make functions build one filled item of each type; Write turns it into bytes, which
 * are compared with a Layout put together by hand or read back and written again. Reading also has
 * to fill in what old versions lack, repair impossible values and refuse broken records without
 * trouble. Later tests write whole projects, follow settings that belong to one machine, and read
 * the trees of blocks that old projects consist of.
 */
#include "Core/Imaging/Image.h"
#include "Model/Base/Cameras/Camera.h"
#include "Model/Base/Cameras/CameraPositionCatalog.h"
#include "Model/Base/Cameras/RenderingSettings.h"
#include "Model/Base/Cameras/SimulatorView.h"
#include "Model/Base/Document/DocumentNodePropertiesTrigger.h"
#include "Model/Base/Fixtures/FixtureGroup.h"
#include "Model/Base/Project/ProjectStream.h"
#include "Model/Base/RecordTest.h"
#include "Model/Base/Resources/MappingRegion.h"
#include "Model/Base/Scenery/EnvironmentImage.h"
#include "Model/Base/Scenery/FocusPlane.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Scenery/SceneState.h"
#include "Model/Base/TestDocument.h"
#include "Model/Base/TestObject.h"
#include "Model/Plots/PlotStyle.h"

#include <cstring>
#include <limits>
#include <random>

namespace Model::Base {
namespace {

using Core::Types::Color;
using Core::Types::String;
using Core::Types::Uuid;
using Core::Types::Composite::Matrix4f;
using Plots::PlotStyle;
using Bytes = std::vector<uint8_t>;

// Fixed identities make the expected bytes predictable. The two differ only in their first digit.
constexpr Uuid First("00112233-4455-6677-8899-aabbccddeeff");
constexpr Uuid Second("10112233-4455-6677-8899-aabbccddeeff");

/// Bytes put together by hand.
class Layout {
public:
    // Copies the memory of each value as it is, without gaps, so the type of an argument decides
    // how many bytes it gets: 1 takes four, 1.0f takes four as a float, and Yes or uint8_t{1}
    // takes one. A literal of the wrong type shifts whatever follows.
    template <typename... T>
    Layout& Add(const T&... values) {
        (Append(&values, sizeof(values)), ...);
        return *this;
    }
    /// Up to 254 bytes of ASCII.
    Layout& Text(const char* text) {
        // The number in front is one more than the length, and no zero follows the text. "Truss"
        // becomes 6, 0, 0, 0 and its five letters.
        const auto length = static_cast<uint32_t>(std::strlen(text));
        Add(length + 1);
        Append(text, length);
        return *this;
    }
    // The part that records of objects have in common, 325 bytes: 16 for the identity, 2, four
    // matrices of 64, 4, two more identities, three single bytes and three numbers of 4. Only the
    // identity and the first matrix vary in these tests.
    Layout& Object(const Uuid& identity, const Matrix4f& place) {
        return Add(identity, uint16_t{0}, place, Matrix4f(), Matrix4f(), Matrix4f(), uint32_t{0}, Uuid(),
                   Uuid(), uint8_t{0}, uint8_t{0}, uint8_t{0}, uint32_t{0}, uint32_t{0}, uint32_t{0});
    }

    Bytes bytes;

private:
    void Append(const void* data, size_t size) {
        const auto* const begin = static_cast<const uint8_t*>(data);
        bytes.insert(bytes.end(), begin, begin + size);
    }
};

// Flags take a single byte in a record. As bool or int literals they would be harder to tell apart
// from numbers of four bytes.
constexpr uint8_t No = 0;
constexpr uint8_t Yes = 1;

class ProjectRecordTest : public RecordTest {
protected:
    // The project owns these three, and the pointers are there for comparison. Views refer to the
    // filter set and the plot style, which must be in the project so that reading can find them
    // again by their identity.
    ProjectRecordTest() {
        layer = project->layers.Append(std::make_unique<Layer>(project.get()));
        filterSet = project->filterSets.Append(std::make_unique<FilterSet>(project.get()));
        plotStyle = project->plotStyles.Append(std::make_unique<PlotStyle>(project.get()));
    }

    /// With an identity, and without one of the defaults.
    template <typename T>
    std::unique_ptr<T> Make() {
        auto item = std::make_unique<T>(project.get());
        item->SetIdentity(First);
        return item;
    }

    // The four colours differ in each of their bytes, so that swapped colours, or swapped parts of
    // one, would show in the record.
    std::unique_ptr<Layer> MakeLayer() {
        auto item = Make<Layer>();
        item->name.Store(U"Truss");
        item->screenColor.Store(0x40102030);
        item->paperWeight.Store(0.5f);
        item->paperColor.Store(0x41112131);
        item->paperSolidColor.Store(0x42122232);
        item->paperSecondColor.Store(0x43132333);
        item->paperPriority.Store(static_cast<Layer::Priority>(7));
        item->locked.Store(true);
        item->includeInReports.Store(false);
        item->fixtureSimulation.Store(false);
        return item;
    }
    std::unique_ptr<FilterSet> MakeFilterSet() {
        auto item = Make<FilterSet>();
        item->name.Store(U"All");
        item->dmxControlSlot.Store(3);
        item->addNewLayers.Store(false);
        // Second comes before First on purpose: the order of the members has to survive, and not
        // be sorted.
        item->records.AppendWithoutUndo(std::make_unique<FilterSet::ItemRecord>(project.get(), Second));
        item->records.AppendWithoutUndo(std::make_unique<FilterSet::ItemRecord>(project.get(), First));
        return item;
    }
    std::unique_ptr<PlotStyle> MakePlotStyle() {
        auto item = Make<PlotStyle>();
        item->name.Store(U"A1");
        item->objectTextSize.Store(1);
        item->symbolTextSize.Store(2);
        item->trussTextSize.Store(3);
        item->regularTextSize.Store(4);
        item->smallTextSize.Store(5);
        item->scaleFactor.Store(6);
        item->objectAnnotationsAlternate.Store(false);
        item->trussAnnotations.Store(false);
        item->lightingFixtureSlotFrames.Store(false);
        item->lightingFixtureUnit.Store(false);
        item->lightingFixtureCircuit.Store(false);
        return item;
    }
    std::unique_ptr<Scene> MakeScene() {
        auto item = Make<Scene>();
        item->name.Store(U"Act 2");
        item->dmxControlSlot.Store(9);
        return item;
    }
    std::unique_ptr<CameraPosition> MakePosition() {
        auto item = Make<CameraPosition>();
        item->name.Store(U"Balcony");
        item->number.Store(4);
        item->transformation.Store(At(5));
        item->focalDistance.Store(6);
        item->verticalFieldOfView.Store(7);
        return item;
    }
    std::unique_ptr<CameraPositionCatalog> MakeCatalog() {
        auto item = Make<CameraPositionCatalog>();
        item->name.Store(U"Press");
        item->number.Store(2);
        // The position inside is the one that MakePosition gives, so the expected catalog can be
        // built from the bytes of that record.
        item->positions.AppendWithoutUndo(MakePosition());
        return item;
    }
    std::unique_ptr<MappingRegion> MakeRegion() {
        auto item = Make<MappingRegion>();
        item->name.Store(U"Left");
        item->resolutionWidth.Store(800);
        item->resolutionHeight.Store(600);
        item->xOffset.Store(200);
        item->yOffset.Store(150);
        item->width.Store(600);
        item->height.Store(300);
        return item;
    }
    std::unique_ptr<FocusPlane> MakePlane(float size = 1) {
        auto item = Make<FocusPlane>();
        item->transformation.Store(At(9));
        item->width.Store(size);
        item->height.Store(2 * size);
        item->gridWidth.Store(3);
        item->gridHeight.Store(4);
        return item;
    }
    std::unique_ptr<EnvironmentImage> MakeEnvironment() {
        auto item = Make<EnvironmentImage>();
        item->rotation.Store(90);
        item->intensity.Store(2);
        item->lightingIntensity.Store(3);
        item->blur.Store(4);
        return item;
    }
    std::unique_ptr<Group> MakeGroup() {
        auto item = Make<Group>();
        item->transformation.Store(At(8));
        item->members.AppendWithoutUndo(MakePlane());
        item->annotation->shown.Store(false);
        item->drawingName.Store(U"plan.dwg");
        item->drawingBlockName.Store(U"Seats");
        return item;
    }
    // Used for a camera alone and for the one in a view, so that both have the same content.
    // Nearly each number occurs once, which makes an exchanged pair of fields visible.
    void FillCamera(Camera& item) {
        item.SetIdentity(First);
        item.focalDistance = 11;
        item.verticalFieldOfView.Store(12);
        item.aspectRatio.Store(Camera::AspectRatios::Ratio21To9);
        item.aspectFill.Store(Camera::AspectFills::Black);
        item.colorTemperature.Store(3200);
        item.effectLevel.Store(13);
        item.bloomAmount.Store(14);
        item.laserFlickerEffect.Store(false);
        item.automaticExposure.Store(false);
        item.exposure.Store(15);
        item.ambientLighting.Store(16);
        item.ambientColor.Store(0x40102030);
        item.effectStrength.Store(17);
        item.patchMode.Store(Camera::PatchMode::Extended);
        item.patchRange.Store(18);
        item.patchRotationRange.Store(19);
        item.patchFieldOfViewMinimum.Store(20);
        item.patchFieldOfViewMaximum.Store(21);
    }
    std::unique_ptr<Camera> MakeCamera() {
        auto item = Camera::CreateDefault(project.get());
        FillCamera(*item);
        return item;
    }
    std::unique_ptr<SimulatorView> MakeView() {
        auto item = SimulatorView::Create(project.get(), 2, {1, 2, 3}, {4, 5, 6});
        // Create has already placed the camera; this changes its other properties and its identity
        // but not where it stands.
        FillCamera(*item->camera.Get());
        item->type.Store(SimulatorView::Types::Custom);
        item->customPerspective.Store(0);
        item->customSolid.Store(2);
        item->customSpace.Store(1);
        item->layerSet.Set(filterSet, false);
        item->plotStyle.Set(plotStyle, false);
        item->widgets.Store(false);
        item->hiddenObjects.Store(true);
        item->viewNavigator.Store(false);
        item->gridWidth.Store(5);
        item->gridHeight.Store(6);
        return item;
    }

    Layer* layer = nullptr;
    FilterSet* filterSet = nullptr;
    PlotStyle* plotStyle = nullptr;
};

// Every record, at the newest version, as other programs expect it.

TEST_F(ProjectRecordTest, NewestRecordsHaveTheirLayout) {
    // Colours are stored as red, green, blue, alpha. 0x40102030 becomes the bytes 10 20 30 40,
    // which is 0x40302010 when written as one number with the lowest byte first.
    EXPECT_EQ(Write(*MakeLayer()), Layout()
                                       .Add(First)
                                       .Text("Truss")
                                       .Add(0x40302010, 0.5f, 0x41312111, 0x42322212, 0x43332313, 7)
                                       .Add(Yes, No, No, Yes, No)
                                       .bytes);
    EXPECT_EQ(Write(*MakeFilterSet()), Layout().Add(First).Text("All").Add(3, No, 2, Second, First).bytes);
    EXPECT_EQ(Write(*MakePlotStyle()), Layout()
                                           .Add(First)
                                           .Text("A1")
                                           .Add(1.0f, 2.0f, 3.0f, 4.0f, 5.0f, 6.0f)
                                           .Add(Yes, No, Yes, No, Yes, No, Yes)
                                           .Add(Yes, No, Yes, Yes, Yes, Yes, No)
                                           .bytes);
    EXPECT_EQ(Write(*MakeScene()), Layout().Add(First).Text("Act 2").Add(9).bytes);
    // The bytes are kept, because the catalog below has to contain the same record unchanged after
    // its own fields and the count 1.
    const Bytes position = Layout().Add(First, uint16_t{0}).Text("Balcony").Add(4, At(5), 6.0f, 7.0f).bytes;
    EXPECT_EQ(Write(*MakePosition()), position);
    Bytes catalog = Layout().Add(First, uint16_t{0}).Text("Press").Add(2, 1).bytes;
    catalog.insert(catalog.end(), position.begin(), position.end());
    EXPECT_EQ(Write(*MakeCatalog()), catalog);

    EXPECT_EQ(Write(*MakeRegion()),
              Layout().Add(First, uint16_t{0}).Text("Left").Add(800, 600, 200, 150, 600, 300).bytes);

    // Records of objects begin with a number that differs by type, here 10, 16 and 13. The common
    // part and the fields of the type follow.
    const Bytes plane = Layout().Add(10).Object(First, At(9)).Add(1.0f, 2.0f, 3.0f, 4.0f).bytes;
    EXPECT_EQ(Write(*MakePlane()), plane);
    EXPECT_EQ(Write(*MakeEnvironment()),
              Layout().Add(16).Object(First, {}).Add(No, 90.0f, 2.0f, 3.0f, 4.0f).bytes);
    // The members stand in the middle: their count, then each as a whole record with its own
    // number, and after them the rest of the group.
    Layout group = Layout().Add(13).Object(First, At(8)).Add(1);
    group.bytes.insert(group.bytes.end(), plane.begin(), plane.end());
    group.Add(No, 0, Matrix4f(), Matrix4f(), Matrix4f()).Text("plan.dwg").Text("Seats");
    EXPECT_EQ(Write(*MakeGroup()), group.bytes);

    // The camera's matrix is taken from the view, as it results from the vectors given to Create.
    // So this checks where the matrix stands in the record and not its value. The order isn't that
    // of FillCamera: the effect strength, 17, comes before the ambient light, 16.
    const auto view = MakeView();
    Layout expected;
    expected.Add(2, 3, 0, 2, 1, filterSet->GetIdentity(), plotStyle->GetIdentity())
        .Add(No, Yes, Yes, No, Yes, No, Yes, 5.0f, 6.0f)
        .Add(0)
        .Object(First, view->camera->transformation.Get())
        .Add(11.0f, 12.0f, 5, 1, No, 3200.0f, 13.0f, 14.0f, No, Yes, 17.0f, 16.0f, 0x40302010, No, 15.0f)
        .Add(uint16_t{0}, Uuid(), 5, 18.0f, 19.0f, 20.0f, 21.0f);
    EXPECT_EQ(Write(*view), expected.bytes);
}

/// By how many bytes records grow with a version.
struct Change {
    // The first version that has the change; the one before it is still written in the old way.
    uint32_t version;
    // Negative if the version dropped something.
    int growth;
};

TEST_F(ProjectRecordTest, RecordsOfAllVersionsChangeWhereTheyShouldAndReadBackEqual) {
    // Writes the item just before and just after each change and compares the sizes. Then it reads
    // both back and writes them again. The bytes are compared and not the fields, as an old record
    // can't return what it never held.
    const auto check = [this]<typename T>(const std::unique_ptr<T>& item,
                                          const std::vector<Change>& changes) {
        for (const auto& [version, growth] : changes) {
            SCOPED_TRACE(version);
            const Bytes older = Write(*item, version - 1), newer = Write(*item, version);
            EXPECT_EQ(static_cast<int>(newer.size()) - static_cast<int>(older.size()), growth);
            for (const uint32_t stored : {version - 1, version}) {
                const auto copy = Read<T>(Write(*item, stored), stored);
                ASSERT_TRUE(copy);
                EXPECT_EQ(Write(*copy, stored), Write(*item, stored));
            }
        }
        // Once for each item, records that are cut short are tried as well, by the base class.
        ExpectOnlyWholeRecords(*item);
    };
    check(MakeLayer(), {{2019000013, 4}, {2020000011, 1}});
    check(MakeFilterSet(), {{2024000022, 1}});
    check(MakePlotStyle(),
          {{230000012, 8}, {240000009, 4}, {2019000014, 4}, {2019000015, 1}, {2021000026, 1}});
    // Scenes lose the count of their object states. This scene has no states, so the count is all
    // that goes.
    check(MakeScene(), {{2024000004, -4}});
    // The position gains its name, 4 + 7 bytes for "Balcony", its number and its angle. The
    // catalog grows by the same amount, through the position inside it.
    check(MakePosition(), {{2022000017, 4 + 7 + 4 + 4}});
    check(MakeRegion(), {});
    check(MakeCatalog(), {{2022000017, 4 + 7 + 4 + 4}});
    // The group further below follows from this. At 2022000002 it gets the common part of objects,
    // which was 8 bytes shorter than today's 325 because the two later growths of 4 were still to
    // come: 317. The plane inside loses 4 at the same version.
    check(MakePlane(), {{2022000002, -4}, {2022000020, 4}, {2024000004, 4}});
    check(MakeEnvironment(), {{2024000004, 4}, {2024000018, 4}});
    // The planes inside change, too.
    check(MakeGroup(), {{2022000002, 317 - 4}, {2022000013, 1 + 4 + 3 * 64}, {2024000007, 4 + 8 + 4 + 5}});

    // Nobody has used the level between these two versions.
    const auto camera = MakeCamera();
    const auto view = MakeView();
    // A level of 13 comes back as 0.25 from versions before 2022000000, as the next test shows,
    // and the second writing would differ from the first. 0.25 itself survives.
    camera->effectLevel.Store(0.25f);
    view->camera->effectLevel.Store(0.25f);
    // Where the growth is 0 the size stays, but the versions on both sides are still written and
    // read back.
    check(camera, {{230000019, 5},
                   {230000020, 4},
                   {230000023, 1},
                   {240000008, -1},
                   {240000016, 4},
                   {2019000009, 4},
                   {2020000019, 0},
                   {2021000009, 0},
                   {2021000015, 12},
                   {2022000016, 0},
                   {2024000021, 4}});
    check(view, {{220000004, 8}, {2020000008, 0}, {2021000021, 1}});
}

TEST_F(ProjectRecordTest, WhatOlderVersionsLackIsMadeUp) {
    // The second colour arrived with 2019000013. Before that it is taken from the paper colour,
    // 0x41112131, and not from the solid one.
    const auto oldLayer = Read<Layer>(Write(*MakeLayer(), 2019000012), 2019000012);
    EXPECT_EQ(oldLayer->paperSecondColor.Get(), Color(0x41112131));
    // False was stored in the item, but this version has no room for it, so the flag becomes true.
    EXPECT_TRUE(Read<FilterSet>(Write(*MakeFilterSet(), 2024000021), 2024000021)->addNewLayers.Get());

    // The truss size is missing here and takes over the size of symbols, 2.
    auto style = Read<PlotStyle>(Write(*MakePlotStyle(), 2019000013), 2019000013);
    EXPECT_EQ(style->trussTextSize.Get(), 2);
    EXPECT_TRUE(style->objectAnnotationsAlternate.Get());
    EXPECT_TRUE(style->lightingFixtureSlotFrames.Get()); // Either of the two was set.
    // Still older styles know fewer sizes. Those of objects and trusses both become the regular
    // size, 4, and the scale becomes 1.
    style = Read<PlotStyle>(Write(*MakePlotStyle(), 230000011), 230000011);
    EXPECT_EQ(style->objectTextSize.Get(), 4);
    EXPECT_EQ(style->trussTextSize.Get(), 4);
    EXPECT_EQ(style->scaleFactor.Get(), 1);

    const auto position = Read<CameraPosition>(Write(*MakePosition(), 2022000016), 2022000016);
    // A missing name is null and not just empty.
    EXPECT_TRUE(position->name.Get().IsNull());
    EXPECT_EQ(position->verticalFieldOfView.Get(), 0);
    EXPECT_EQ(position->focalDistance.Get(), 6);
    const auto environment = Read<EnvironmentImage>(Write(*MakeEnvironment(), 2024000017), 2024000017);
    // Without an intensity of its own, the lighting follows that of the image, 2.
    EXPECT_EQ(environment->lightingIntensity.Get(), 2);

    // This version already has the effect strength but not yet the ambient colour, which becomes
    // white. The aspect ratio and the patch mode also get values that differ from the stored ones.
    auto camera = Read<Camera>(Write(*MakeCamera(), 230000019), 230000019);
    EXPECT_EQ(camera->effectStrength.Get(), 17);
    EXPECT_EQ(camera->ambientColor.Get(), Color(0xFFFFFFFF));
    EXPECT_EQ(camera->aspectRatio.Get(), Camera::AspectRatios::Free);
    EXPECT_EQ(camera->patchMode.Get(), Camera::PatchMode::Legacy8BitExtended);
    EXPECT_EQ(camera->patchRange.Get(), 655.35f);
    // One version earlier the strength is missing, and becomes 0. That differs from a new camera,
    // which has 1.
    EXPECT_EQ(Read<Camera>(Write(*MakeCamera(), 230000018), 230000018)->effectStrength.Get(), 0);
    // The level changes its meaning between these two versions: up to the first, the stored 13
    // isn't used.
    EXPECT_EQ(Read<Camera>(Write(*MakeCamera(), 2021999999), 2021999999)->effectLevel.Get(), 0.25f);
    EXPECT_EQ(Read<Camera>(Write(*MakeCamera(), 2022000000), 2022000000)->effectLevel.Get(), 13);
    camera = Read<Camera>(Write(*MakeCamera(), 2022000015), 2022000015);
    EXPECT_EQ(camera->patchMode.Get(), Camera::PatchMode::Legacy16BitExtended);

    const auto view = MakeView();
    EXPECT_TRUE(Read<SimulatorView>(Write(*view, 2020000007), 2020000007)->selectionNavigator.Get());
    // Views this old lose their type, but the plot style is still found in the project and the
    // camera keeps its distance.
    const auto oldView = Read<SimulatorView>(Write(*view, 220000003), 220000003);
    EXPECT_EQ(oldView->type.Get(), SimulatorView::Types::Wireframe);
    EXPECT_EQ(oldView->plotStyle.Get(), plotStyle);
    EXPECT_EQ(oldView->camera->focalDistance, 11);
}

TEST_F(ProjectRecordTest, MappingRegionsLieWithinTheirPicture) {
    const auto region = MakeRegion();
    // In x this is 200 / 800 = 0.25 to (200 + 600) / 800 = 1, in y 150 / 600 = 0.25 to (150 + 300)
    // / 600 = 0.75. Touching the right edge is allowed.
    const auto rectangle = region->GetNormalizedRectangle();
    ASSERT_TRUE(rectangle);
    EXPECT_EQ(rectangle->minimum, (Core::Types::Composite::Vector2f{0.25f, 0.25f}));
    EXPECT_EQ(rectangle->maximum, (Core::Types::Composite::Vector2f{1, 0.75f}));
    constexpr int32_t Largest = std::numeric_limits<int32_t>::max();
    // The cases are: left of the picture, beginning at its end, one pixel too wide, a sum that
    // doesn't fit into 32 bits, a negative width, no width, no picture, and a negative picture. A
    // check that adds offset and width as int32_t would fail at the fourth.
    const struct {
        int32_t resolution, offset, size;
    } outside[] = {{800, -1, 10},  {800, 800, 1}, {800, 0, 801}, {800, Largest, Largest},
                   {800, 100, -5}, {800, 100, 0}, {0, 0, 0},     {-800, -900, 10}};
    // Only x is changed. The region stays valid in y, so a refusal can come only from these three
    // numbers.
    for (const auto& [resolution, offset, size] : outside) {
        region->resolutionWidth.Store(resolution);
        region->xOffset.Store(offset);
        region->width.Store(size);
        EXPECT_FALSE(region->GetNormalizedRectangle()) << resolution << " " << offset << " " << size;
    }
}

TEST_F(ProjectRecordTest, CamerasAlwaysSeeSomething) {
    // Distances end at 2000, and angles lie between 0.1 and 179 degrees. A distance of 0 or one
    // that isn't finite becomes 20 and not the nearest limit; an angle that is no number becomes
    // 45. A small but positive distance such as 0.1 is kept.
    const struct {
        float distance, angle, expectedDistance, expectedAngle;
    } cases[] = {{0, 0, 20, 0.1f},
                 {5000, 180, 2000, 179},
                 {std::numeric_limits<float>::quiet_NaN(), std::numeric_limits<float>::quiet_NaN(), 20, 45},
                 {std::numeric_limits<float>::infinity(), -5, 20, 0.1f},
                 {0.1f, 30, 0.1f, 30}};
    const auto camera = MakeCamera();
    for (const auto& [distance, angle, expectedDistance, expectedAngle] : cases) {
        // The camera itself takes such values and writes them as they are. They are put right when
        // the record is read.
        camera->focalDistance = distance;
        camera->verticalFieldOfView.Store(angle);
        const auto copy = Read<Camera>(Write(*camera));
        EXPECT_EQ(copy->focalDistance, expectedDistance) << distance;
        EXPECT_EQ(copy->verticalFieldOfView.Get(), expectedAngle) << angle;
    }
    // 30 is a good distance by itself, so the 20 below can only come from the matrix of zeros.
    camera->focalDistance = 30;
    camera->transformation.Store(Matrix4f{{}});
    EXPECT_EQ(Read<Camera>(Write(*camera))->focalDistance, 20); // The place was broken.
}

TEST_F(ProjectRecordTest, ViewsNeedACamera) {
    const auto view = MakeView();
    const Bytes camera = Write(*view->camera.Get());
    Bytes bytes = Write(*view);
    // The camera is the last part of a view. Its record is cut off and replaced by that of a
    // plane, which is whole and readable but no camera.
    bytes.resize(bytes.size() - camera.size());
    const Bytes plane = Write(*MakePlane());
    bytes.insert(bytes.end(), plane.begin(), plane.end());
    EXPECT_FALSE(Read<SimulatorView>(bytes));
    EXPECT_EQ(context->GetMessage(), String(U"A view without a camera."));
}

/// Run it for longer with --gtest_shuffle --gtest_repeat: each round has other damages.
TEST_F(ProjectRecordTest, DamagedRecordsAreReadOrRefused) {
    // With the seed of the test run, a failing round can be repeated by giving the same seed
    // again.
    std::mt19937 random(static_cast<uint32_t>(testing::UnitTest::GetInstance()->random_seed()));
    const auto check = [&]<typename T>(const std::unique_ptr<T>& item) {
        // Damaged records of an older version take other paths through the reading.
        for (const uint32_t version : {Newest, 2022000001u}) {
            const Bytes whole = Write(*item, version);
            for (int i = 0; i < 300 && !whole.empty(); ++i) {
                Bytes bytes = whole;
                // Between 1 and 8 bytes are overwritten, about half of them with 0xFF, which turns
                // counts and lengths into huge or negative numbers more often than chance would.
                for (uint32_t damages = random() % 8 + 1; damages; --damages)
                    bytes[random() % bytes.size()] = static_cast<uint8_t>(random() % 2 ? random() : 0xFF);
                Core::IO::MemoryStreamReader reader(bytes);
                // Each attempt has a context of its own, so a failure doesn't carry over to the
                // next one.
                ProjectDeserializationContext reading;
                reading.version = version;
                if constexpr (std::is_base_of_v<Object, T>) {
                    // Whatever could be read is put to use: objects compute their bounds within
                    // the project, and other items are written again. No result is expected; the
                    // test is that each step comes to an end without a crash.
                    if (auto object = Object::Deserialize(reading, reader, *project))
                        project->objects.AppendWithoutUndo(std::move(object))->GetBounds({});
                } else if (const auto copy = T::Deserialize(reading, reader, project.get())) {
                    Write(*copy);
                }
            }
        }
        project->objects.Clear();
    };
    check(MakeLayer());
    check(MakeFilterSet());
    check(MakePlotStyle());
    check(MakeScene());
    check(MakeCatalog());
    check(MakeEnvironment());
    check(MakeGroup());
    check(MakeView());
}

// Scenes

TEST_F(ProjectRecordTest, OldScenesHoldTheStatesOfObjects) {
    Scene* const scene = project->scenes.Append(MakeScene());
    // Makes an object that is hidden and stands at At(3) in this scene. The flag tells whether it
    // takes part in scenes at all.
    const auto add = [&](const Uuid& identity, bool isInScenes) {
        auto* const object = project->objects.Append(std::make_unique<TestObject>(project.get()));
        object->SetIdentity(identity);
        object->sceneStates.Set(*scene, true, At(3), false);
        object->includeInScenes.Set(isInScenes, false);
        return object;
    };
    add(First, true);
    add(Second, false);
    const Bytes bytes = Write(*scene, 2024000003);
    // Up to this version a scene holds a count and, for each object, its identity, its place and
    // whether it is hidden. Only the first object is written, because the second doesn't take
    // part.
    EXPECT_EQ(bytes, Layout().Add(First).Text("Act 2").Add(9, 1, First, At(3), Yes).bytes);
    ASSERT_TRUE(Read<Scene>(bytes, 2024000003));
    // Reading leaves the states in the context, by the identities of the scene and the object.
    // Here both happen to be First.
    const auto* const record = context->FindSceneRecord(First, First);
    ASSERT_TRUE(record);
    EXPECT_TRUE(record->hidden);
    EXPECT_EQ(record->transformation, At(3));
}

// Copies

TEST_F(ProjectRecordTest, CopiesAreEqual) {
    // True keeps the identity, so the bytes can be equal. False gives the copy a new one.
    EXPECT_EQ(Write(*MakeLayer()->Clone(project.get(), true)), Write(*MakeLayer()));
    EXPECT_NE(MakeLayer()->Clone(project.get(), false)->GetIdentity(), First);
    const auto environment = MakeEnvironment()->Clone(*project);
    // This Clone isn't told to keep the identity, so it is set here before the records are
    // compared.
    environment->SetIdentity(First);
    EXPECT_EQ(Write(*environment), Write(*MakeEnvironment()));

    const auto camera = Camera::CreateDefault(project.get());
    camera->CopyFrom(*MakeCamera(), Object::CopyIdentity | Object::CopyContent | Object::CopyState);
    EXPECT_EQ(camera->ambientColor.Get(), Color(0xFFFFFFFF)); // These two belong to the camera itself.
    EXPECT_EQ(camera->effectStrength.Get(), 1);
    // With the two exceptions filled in by hand, equal bytes show that the rest was copied.
    camera->ambientColor.Set(0x40102030, false);
    camera->effectStrength.Set(17, false);
    EXPECT_EQ(Write(*camera), Write(*MakeCamera()));
}

TEST_F(ProjectRecordTest, StylesTellWhenTheirLooksChange) {
    constexpr uint32_t Ids[] = {PlotStyle::StyleChanged};
    TestHandler handler;
    const auto trigger = Core::Types::MakeRef<DocumentNodePropertiesTrigger>(&handler, Ids);
    trigger->Attach(*plotStyle);
    plotStyle->name.Set(U"A0", true);
    // The name doesn't change how a plot looks, so it isn't reported. The flag and the size below
    // are, once each.
    EXPECT_TRUE(handler.values.empty());
    plotStyle->lightingFixtureCircuit.Set(false, true);
    plotStyle->objectTextSize.Set(2, true);
    EXPECT_EQ(handler.values.size(), 2);
    // The style belongs to the project and outlives the handler, which ends with this test.
    trigger->Detach(*plotStyle);
}

// Whole projects

TEST_F(ProjectRecordTest, ProjectsOfAllVersionsReadBackEqual) {
    // Between them they meet each gate of the layers around the records.
    constexpr uint32_t Versions[] = {220000000,  240000016,  2019000003, 2019002000, 2022000001, 2023000013,
                                     2023000014, 2024000001, 2024000002, 2024000003, 2024000023, 2024000024};
    // The machine is the same fixed number for each writing, so that the bytes can be compared and
    // don't depend on the computer that runs the test.
    const auto write = [](const Project& whole, uint32_t version) {
        Core::Types::Collections::ValBuffer<uint8_t> bytes;
        Core::IO::MemoryStreamWriter writer(bytes);
        ProjectSerializationContext writing(version);
        writing.machine = 7;
        ProjectStream::Serialize(whole, writing, writer);
        EXPECT_FALSE(writing.IsFailed());
        return Bytes(bytes.begin(), bytes.end());
    };
    project->layers.Append(MakeLayer());
    project->filterSets.Append(MakeFilterSet());
    project->plotStyles.Append(MakePlotStyle());
    project->views.Append(MakeView())->camera->effectLevel.Set(0.25f, false); // Not used by each version.
    project->cameraPositions.Append(MakePosition());
    project->cameraPositionCatalogs.Append(MakeCatalog());
    project->renderingSettings->prioritise.Set(4, false);
    project->uiSettings.SetData(U"TransformDialog", Layout().Add(7).bytes);
    // Three scenes, of which the second is the current one. The loop over scenes below ends with
    // that one, too.
    for (int i = 0; i < 3; ++i)
        project->scenes.Append(std::make_unique<Scene>(project.get()))->dmxControlSlot.Set(i, false);
    project->currentScene.Set(project->scenes.At(1), false);
    // The Make functions give each item the same identity. Objects, including the member of the
    // group, get new ones so that they can be told apart in the scenes.
    project->objects.Append(MakeEnvironment())->SetIdentity(Uuid::Create());
    project->fixtureGroups.Append(std::make_unique<FixtureGroup>(project.get()))->number.Set(5, false);
    auto& group = static_cast<Group&>(*project->objects.Append(MakeGroup()));
    group.SetIdentity(Uuid::Create());
    group.members.At(0)->SetIdentity(Uuid::Create());
    // Places and visibility are set for the current scene, so the scenes are made current one
    // after the other. The group stands at At(0), At(100) and At(200) and is hidden only in the
    // third; its member is one step further each time.
    const auto moveThroughScenes = [&] {
        group.includeInScenes.Set(true, false);
        for (const int i : {0, 2, 1}) {
            project->currentScene.Set(project->scenes.At(i), false);
            group.SetTransformation(At(100 * i), false);
            group.SetHidden(i == 2, false);
            group.members.At(0)->SetTransformation(At(100 * i + 1), false);
        }
    };

    // The project stays the same and is changed on the way: from the first version that qualifies,
    // it keeps its states in scenes. So the versions before 2022000002 have to come first in the
    // list.
    for (const uint32_t version : Versions) {
        SCOPED_TRACE(version);
        if (version >= 2022000002) // Older groups had no place, and so none in scenes.
            moveThroughScenes();
        const Bytes bytes = write(*project, version);
        Core::IO::MemoryStreamReader reader(bytes);
        ProjectDeserializationContext reading;
        reading.machine = 7; // Settings of another machine are left out.
        ProjectError error;
        const auto copy = ProjectStream::Deserialize(reading, reader, error);
        ASSERT_TRUE(copy) << error.detail.ToUtf8();
        // The comparison is inside EXPECT_TRUE so that a failure doesn't print two whole projects.
        EXPECT_TRUE(write(*copy, version) == bytes);
        // The group was added last and has to be the last object of the copy as well.
        const Object* const copiedGroup = copy->objects.GetLast();
        for (uint32_t i = 0; i < 3 && version >= 2022000002; ++i) {
            EXPECT_EQ(copiedGroup->GetTransformation(copy->scenes.At(i)), At(100 * i));
            EXPECT_EQ(copiedGroup->GetHidden(copy->scenes.At(i)), i == 2);
        }
    }
}

// Machines

TEST_F(ProjectRecordTest, SettingsOfOneMachineDontReachAnother) {
    RenderingSettings settings(project.get());
    settings.prioritise.Store(4);
    settings.adaptiveQuality.Store(false);
    settings.resolutionLimit.Store(1080);
    settings.showPerformanceInformation.Store(true);
    settings.animationSpeed.Store(0.5f);
    settings.heatmapMinimum.Store(1);
    settings.heatmapMaximum.Store(2);
    // Writes the settings as one machine and reads them as another into a fresh object, whose
    // defaults show what was left out.
    const auto copy = [&](uint32_t writer, uint32_t reader, uint32_t version) {
        Core::Types::Collections::ValBuffer<uint8_t> bytes;
        Core::IO::MemoryStreamWriter stream(bytes);
        ProjectSerializationContext writing(version);
        writing.machine = writer;
        settings.Serialize(writing, stream);
        Core::IO::MemoryStreamReader source(bytes.GetData(), bytes.GetCount());
        ProjectDeserializationContext reading;
        reading.version = version;
        reading.machine = reader;
        auto result = std::make_unique<RenderingSettings>(project.get());
        result->Deserialize(reading, source);
        // Even settings that are ignored have to be read to their end, or what follows them in a
        // project would be read from the wrong place.
        EXPECT_TRUE(!source.IsFailed() && source.GetRemaining() == 0) << version;
        return result;
    };
    // The settings are taken over only if both machines are equal and not 0, and only from version
    // 2023000008 on. The heatmap doesn't depend on the machine but is missing in the oldest
    // versions. Two equal zeros count as unknown, and so as different.
    const struct {
        uint32_t writer, reader, version;
        bool takesSettings, takesHeatmap;
    } cases[] = {
        {5, 5, Newest, true, true},      {5, 6, Newest, false, true},     {0, 0, Newest, false, true},
        {5, 5, 2023000008, true, true},  {5, 5, 2023000007, false, true}, {5, 5, 2020000008, false, false},
        {5, 5, 220000003, false, false}, {5, 5, 220000004, false, false}, {5, 5, 240000017, false, false}};
    for (const auto& [writer, reader, version, takesSettings, takesHeatmap] : cases) {
        SCOPED_TRACE(version);
        const auto result = copy(writer, reader, version);
        // The other values are the defaults: 2, true, 0, and 10 to 3000 for the heatmap.
        EXPECT_EQ(result->prioritise.Get(), takesSettings ? 4 : 2);
        EXPECT_EQ(result->adaptiveQuality.Get(), !takesSettings);
        EXPECT_EQ(result->resolutionLimit.Get(), takesSettings ? 1080 : 0);
        EXPECT_EQ(result->heatmapMinimum.Get(), takesHeatmap ? 1 : 10);
        EXPECT_EQ(result->heatmapMaximum.Get(), takesHeatmap ? 2 : 3000);
        EXPECT_EQ(result->showPerformanceInformation.Get(), version >= 2020000021);
        EXPECT_EQ(result->animationSpeed.Get(), 0.5f);
    }
    ProjectSerializationContext writing(Newest);
    writing.machine = 7;
    Core::Types::Collections::ValBuffer<uint8_t> bytes;
    Core::IO::MemoryStreamWriter stream(bytes);
    settings.Serialize(writing, stream);
    // The machine, 7, stands after the speed of 0.5 and before the settings that depend on it: 4,
    // No and 1080. The range of the heatmap ends the record.
    EXPECT_EQ(Bytes(bytes.begin(), bytes.end()), Layout()
                                                     .Add(1, No, 1.0f, 900, 1, 3, 128, Yes, Yes, Yes, Yes, 2)
                                                     .Add(0.5f, 7, 2, 4, No, 1080, Yes, 1.0f, 2.0f)
                                                     .bytes);
}

TEST(UISettingsTest, KeepsWindowsOnTheMachineTheyWereOn) {
    constexpr uint32_t Here = 5, There = 6;
    using Core::Windows::ShowState;
    const Core::Windows::WindowPlacementState place{{-10, 20, 300, 400, true}, ShowState::Maximised};
    UISettings settings;
    settings.SaveWindowPlacement(U"UniverseWindow", First, place, There);
    settings.SaveWindowPlacement(U"UniverseWindow", Second, {}, Here);
    UISettings::Bytes bytes;
    // Placements are kept among the other data, under the name of the window followed by the
    // identity in brackets.
    ASSERT_TRUE(settings.GetData(U"UniverseWindow[00112233-4455-6677-8899-aabbccddeeff]", bytes));
    // The record starts with 2 and the machine, 6. After two single bytes come the four numbers of
    // the rectangle and one byte for each of the last two values: the flag within the first, and
    // the state at the end.
    EXPECT_EQ(Bytes(bytes.begin(), bytes.end()),
              Layout().Add(2, 6, uint8_t{2}, Yes, -10, 20, 300, 400, uint8_t{1}).bytes);

    // It goes through a stream, and through a computer that ignores it.
    UISettings::Bytes stream;
    Core::IO::MemoryStreamWriter writer(stream);
    settings.Serialize(writer);
    Core::IO::MemoryStreamReader reader(stream.GetData(), stream.GetCount());
    Core::IO::StreamingContext context;
    UISettings copy;
    copy.Deserialize(context, reader);
    EXPECT_TRUE(!reader.IsFailed() && reader.GetRemaining() == 0);
    Core::Windows::WindowPlacementState found;
    // The copy has the placement but doesn't give it to another machine, and neither does it
    // answer for an identity that wasn't saved.
    EXPECT_FALSE(copy.LoadWindowPlacement(U"UniverseWindow", First, found, Here));
    EXPECT_FALSE(copy.LoadWindowPlacement(U"UniverseWindow", Uuid(), found, There));
    EXPECT_TRUE(copy.LoadWindowPlacement(U"UniverseWindow", First, found, There));
    EXPECT_EQ(found, place);

    // Newer, damaged and anonymous ones count as none.
    const String name = U"UniverseWindow[00112233-4455-6677-8899-aabbccddeeff]";
    // In turn: a higher number at the start, a higher third value, a record that ends within the
    // rectangle, and no bytes.
    for (const Bytes& refused :
         {Layout().Add(3, 6, uint8_t{2}, No, No).bytes, Layout().Add(2, 6, uint8_t{3}, No, No).bytes,
          Layout().Add(2, 6, uint8_t{2}, Yes, 1).bytes, Bytes()}) {
        copy.SetData(name, refused);
        EXPECT_FALSE(copy.LoadWindowPlacement(U"UniverseWindow", First, found, There));
    }
    // A record of machine 0 belongs to nobody, even if the one who asks is 0 as well.
    copy.SetData(name, Layout().Add(2, 0, uint8_t{2}, No, No).bytes);
    EXPECT_FALSE(copy.LoadWindowPlacement(U"UniverseWindow", First, found, 0));
    // Failed calls leave the result alone: it still holds the placement that was found before.
    EXPECT_EQ(found, place);
}

// Old projects, which are trees of blocks

TEST_F(ProjectRecordTest, ReadsOldBlocks) {
    const auto addIdentity = [](BlockTreeWriter& tree, const char* name, const Uuid& identity) {
        tree.Add(name, identity.bytes.data(), 16);
    };
    // Red, green, blue, alpha, which is 0xFFFF0000 as a colour.
    const uint8_t red[] = {255, 0, 0, 255};
    BlockTreeWriter layerTree("Layer");
    addIdentity(layerTree, "Identifier", First);
    layerTree.AddText("Name", U"Old");
    layerTree.Add("PaperColor", red, 4);
    layerTree.Add<uint32_t>("Locked", 1);
    const auto oldLayer = ReadBlock<Layer>(layerTree);
    ASSERT_TRUE(oldLayer);
    EXPECT_EQ(oldLayer->GetIdentity(), First);
    // There is only one colour in this block, and the second is taken from it. A missing flag for
    // reports counts as true.
    EXPECT_EQ(oldLayer->paperSecondColor.Get(), Color(0xFFFF0000));
    EXPECT_TRUE(oldLayer->locked.Get() && oldLayer->includeInReports.Get());
    // A block with another name gives no item, but that isn't an error: the context stays usable,
    // so a reader can try one type after another.
    EXPECT_FALSE(ReadBlock<FilterSet>(layerTree));
    EXPECT_FALSE(ReadBlock<Scene>(layerTree));
    EXPECT_FALSE(ReadBlock<PlotStyle>(layerTree));
    EXPECT_FALSE(ReadBlock<SimulatorView>(layerTree));
    EXPECT_FALSE(context->IsFailed());

    // In the trees, a filter set goes by the name of LayerSet.
    BlockTreeWriter setTree("LayerSet");
    setTree.Add<uint32_t>("DMXControlSlot", 8);
    addIdentity(setTree.Add("LayerRecord"), "Identifier", Second);
    const auto oldSet = ReadBlock<FilterSet>(setTree);
    EXPECT_EQ(oldSet->dmxControlSlot.Get(), 8);
    EXPECT_EQ(oldSet->records.At(0)->member, Second);

    BlockTreeWriter sceneTree("Scene");
    addIdentity(sceneTree, "Identifier", First);
    for (const Uuid& object : {First, Second}) {
        BlockTreeWriter& record = sceneTree.Add("ObjectRecord");
        addIdentity(record, "Identifier", object);
        record.Add<Matrix4f>("Transformation", At(4));
        record.Add<uint8_t>("Hidden", 1);
    }
    ASSERT_TRUE(ReadBlock<Scene>(sceneTree));
    // As with old records, the states of objects wait in the context, grouped by the identity of
    // their scene. The block had two of them.
    EXPECT_EQ(context->scenes[First].size(), 2);
    EXPECT_TRUE(context->FindSceneRecord(First, Second)->hidden);

    BlockTreeWriter styleTree("PlotStyle");
    // With nothing but the regular size, the trusses use that as well. The single flag for slot
    // frames decides both of today's flags.
    styleTree.Add<float>("RegularTextSize", 0.5f);
    styleTree.Add<uint8_t>("LightingFixtureSlotFrames", 0);
    const auto oldStyle = ReadBlock<PlotStyle>(styleTree);
    EXPECT_EQ(oldStyle->trussTextSize.Get(), 0.5f);
    EXPECT_FALSE(oldStyle->lightingFixtureSlotFrames.Get() ||
                 oldStyle->lightingFixtureSlotFramesAlternate.Get());

    BlockTreeWriter settingsTree("UISettings");
    // Blocks within the settings become data under their own names, with the bytes as they are.
    settingsTree.Add("TransformDialog", red, 4);
    UISettings settings;
    UISettings::Bytes bytes;
    EXPECT_TRUE(settings.ReadFromBlock(*context, *MakeBlock(settingsTree)));
    EXPECT_TRUE(settings.GetData(U"TransformDialog", bytes));
    EXPECT_EQ(bytes.GetCount(), 4);
}

TEST_F(ProjectRecordTest, OldBlocksOfViewsSayHowToLook) {
    // Builds the block of a view that differs only in its type, its mode and the number of
    // cameras.
    const auto read = [this](uint32_t type, uint32_t mode, int cameras = 1) {
        BlockTreeWriter tree("SimulatorView");
        tree.Add<uint32_t>("Name", 3);
        tree.Add<uint32_t>("Type", type);
        tree.Add<uint32_t>("Mode", mode);
        tree.Add("PlotStyle", plotStyle->GetIdentity().bytes.data(), 16);
        for (int i = 0; i < cameras; ++i) {
            BlockTreeWriter& camera = tree.Add("Camera");
            camera.Add<float>("FocalDistance", 7);
            camera.Add<uint32_t>("BloomEffect", 0);
            camera.Add<uint8_t>("AutomaticExposure", 0);
            camera.Add<uint32_t>("PatchPrecision", 1);
        }
        return ReadBlock<SimulatorView>(tree);
    };
    using Types = SimulatorView::Types;
    // The type decides where the camera looks from: 0 the top, 1 the front, 2 the side, and 3 and
    // 4 the front again. The mode decides how the view is drawn: 0 Wireframe, 1 Plot, 2 Live. Type
    // 4 with mode 0 becomes Custom, and an unknown mode such as 7 falls back to Wireframe.
    const struct {
        uint32_t type, mode;
        Types expected;
        bool (Camera::*isTurned)() const;
    } cases[] = {
        {0, 0, Types::Wireframe, &Camera::IsTopView}, {1, 0, Types::Wireframe, &Camera::IsFrontView},
        {2, 1, Types::Plot, &Camera::IsSideView},     {4, 0, Types::Custom, &Camera::IsFrontView},
        {3, 2, Types::Live, &Camera::IsFrontView},    {4, 7, Types::Wireframe, &Camera::IsFrontView}};
    for (const auto& [type, mode, expected, isTurned] : cases) {
        const auto view = read(type, mode);
        ASSERT_TRUE(view);
        EXPECT_EQ(view->type.Get(), expected) << type << mode;
        EXPECT_TRUE((view->camera.Get()->*isTurned)()) << type << mode;
        // The block called Name holds a number, which becomes that of the view.
        EXPECT_EQ(view->number, 3);
        EXPECT_EQ(view->plotStyle.Get(), plotStyle);
        EXPECT_EQ(view->camera->focalDistance, 7);
        EXPECT_EQ(view->camera->bloomAmount.Get(), 0);
        EXPECT_FALSE(view->camera->automaticExposure.Get());
        EXPECT_EQ(view->camera->effectStrength.Get(), 0);
        // This comes from a PatchPrecision of 1 and is ten times the range that an old camera
        // record gets above.
        EXPECT_EQ(view->camera->patchRange.Get(), 6553.5f);
    }
    // A view needs exactly one camera. None and two are both refused.
    EXPECT_FALSE(read(0, 0, 0));
    EXPECT_FALSE(read(0, 0, 2));
    EXPECT_TRUE(context->IsFailed());
}

} // namespace
} // namespace Model::Base
