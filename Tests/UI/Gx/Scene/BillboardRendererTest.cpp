/*
 * Checks what one sees and clicks in a small viewport: icons, measures, labels of plans,
 * wireframes and the signs at lamps. A test fills the empty project of the fixture with Add, or
 * builds another with a Builder and hands it to Open. Then it sets the view and the camera, and
 * either asks Pick which object lies at a pixel or reads colours from a rendered picture. Objects,
 * view and camera are changed between these calls without telling the viewport, which has to
 * follow by itself. References to objects are good only as long as their project is the open one.
 */
#include "UI/Gx/Scene/BillboardRenderer.h"

#include "DefaultConfiguration.h"
#include "DemoProject/Builder.h"
#include "DemoProject/SampleFixtures.h"
#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/Cameras/SimulatorView.h"
#include "Model/Base/Fixtures/EffectFixture.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Scenery/Measure.h"
#include "Model/Base/Scenery/ReportItem.h"
#include "Model/Base/Scenery/Smoke.h"
#include "Model/Base/Scenery/Snapper.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Base/Trusses/Truss.h"
#include "Model/RealTime/TestMechanics.h"
#include "Model/Wizards/Curtain.h"
#include "Model/Wizards/Cylinder.h"
#include "Model/Wizards/StageDeck.h"
#include "UI/Gx/Device/RenderResources.h"
#include "UI/Gx/Frame/ViewportRenderer.h"
#include "UI/Gx/ProductFixture.h"
#include "UI/Gx/View/CameraViewParameters.h"
#include "UI/Gx/View/ViewState.h"

#include <algorithm>
#include <functional>
#include <limits>

using namespace UI::Gx;
using namespace Model::Base;
using Core::Types::Composite::Vector2i;
using Core::Types::Composite::Vector3f;

namespace {

class GxBillboards : public ProductFixture {
protected:
    // At 5 m and 45 degrees the picture shows 2 * 5 * tan(22.5) = 4.14 m, so a metre is about 48
    // pixels there. The pixel positions in the tests follow from this.
    static constexpr int32_t Side = 200;
    static constexpr int32_t Middle = Side / 2;

    GxBillboards() {
        Open(Project::Create());
        view.widgets = true;
    }

    // The viewport refers to the project, so it goes before the old project is replaced and is
    // made anew for the next one. Objects made through a builder stay where they are, and tests go
    // on using them after this.
    void Open(std::unique_ptr<Project> opened) {
        viewport = nullptr;
        project = std::move(opened);
        viewport = std::make_unique<ViewportRenderer>(*project, *resources);
    }

    // The project owns the new object. The arguments follow the project in the constructor of T.
    template <typename T, typename... Arguments>
    T& Add(Arguments... arguments) {
        return static_cast<T&>(
            *project->objects.AppendWithoutUndo(std::make_unique<T>(project.get(), arguments...)));
    }

    Measure& AddMeasure(Measure::MeasureType type, const Vector3f& first, const Vector3f& second) {
        auto& measure = Add<Measure>(type);
        // Both handles have to exist as soon as the measure is made. They are moved, not added.
        measure.handles.At(0)->SetTransformation(Matrix4f::CreateTranslation(first), false);
        measure.handles.At(1)->SetTransformation(Matrix4f::CreateTranslation(second), false);
        return measure;
    }

    std::vector<uint32_t> DrawPicture() {
        const auto target = MakeTarget(TextureFormat::Bgra8Srgb, Side, Side);
        viewport->Render(target, view, camera);
        return Read<uint32_t>(target);
    }
    /// How many pixels aren't black.
    size_t Draw() {
        // Read as a number, the alpha of a pixel is in the top byte. The mask drops it, so an
        // opaque black background counts as nothing.
        return static_cast<size_t>(
            std::ranges::count_if(DrawPicture(), [](uint32_t pixel) { return (pixel & 0xFFFFFF) != 0; }));
    }

    // Gives the first object found at the pixel, or null where there is none. The row defaults to
    // the middle, as many tests only move sideways.
    const Object* Pick(int32_t x, int32_t y = Middle) {
        const auto result = viewport->PickObjectIds(view, camera, {x, y});
        return result.items.empty() ? nullptr : result.items.front().object;
    }

    const DefaultConfiguration configuration;
    // Uses the configuration above, which therefore has to be declared first.
    ViewState view{configuration, {0, 0, Side, Side}};
    std::unique_ptr<Project> project;
    // Declared after the project, so that it is destroyed before it.
    std::unique_ptr<ViewportRenderer> viewport;
    CameraViewParameters camera{.eye = {0, 0, 5}, .target = {0, 0, 0}};
};

} // namespace

TEST_F(GxBillboards, IconsHaveOneSizeAndArePickedThere) {
    constexpr int32_t Reach = 2; // of a pick, in pixels
    const Object& item = Add<ReportItem>();
    for (const float distance : {5.0f, 50.0f, 500.0f}) {
        camera.eye.z = distance;
        int32_t width = 0;
        // Counts the columns that find the icon. At each distance 32 + 2 * 2 = 36 of the 50 tried
        // must do so, which leaves seven on either side to notice an icon that grows.
        for (int32_t x = Middle - 25; x < Middle + 25; ++x)
            width += Pick(x) == &item;
        EXPECT_EQ(width, 32 + 2 * Reach) << distance;
    }
}

TEST_F(GxBillboards, IconsAreShownOnDemandAndWhenSelected) {
    auto& item = Add<ReportItem>();
    const size_t shown = Draw();
    EXPECT_GT(shown, 50u);
    view.widgets = false;
    EXPECT_EQ(Draw(), 0u);
    EXPECT_EQ(Pick(Middle), nullptr);
    // Selection alone brings the icon back while widgets are off, and with just as many pixels as
    // before.
    item.selected.Set(true, false);
    EXPECT_EQ(Draw(), shown);
    camera.target.z = 10; // It is behind the eye.
    EXPECT_EQ(Draw(), 0u);
}

TEST_F(GxBillboards, ACameraDoesNotSeeItself) {
    Camera& eye = *project->views.AppendWithoutUndo(SimulatorView::Create(project.get(), 1, {}, {0, 0, -1}))
                       ->camera.Get();
    EXPECT_GT(Draw(), 50u);
    // The eye isn't moved, so the icon would still be in the picture. Only being the camera of the
    // view hides it, even though it is selected, which would otherwise show it.
    view.camera = &eye;
    eye.selected.Set(true, false);
    EXPECT_EQ(Draw(), 0u);
}

TEST_F(GxBillboards, MeasuresArePickedByTheirLinesAndHandles) {
    const Measure& measure = AddMeasure(Measure::MeasureType::Line, {-1, 0, 0}, {1, 0, 0});
    // 100 / (5 * tan(22.5)) = 48.3. The handles at -1 m and 1 m are thus at columns 52 and 148.
    const int32_t metre = 48; // half the side, at 5 m and with 45 degrees
    EXPECT_EQ(Pick(Middle - metre), measure.handles.At(0));
    EXPECT_EQ(Pick(Middle + metre), measure.handles.At(1));
    // One pixel beside the line still finds it, and 20 pixels beside it or past its end find
    // nothing.
    EXPECT_EQ(Pick(Middle - metre / 2, Middle + 1), &measure);
    EXPECT_EQ(Pick(Middle, Middle + 20), nullptr);
    EXPECT_EQ(Pick(Middle + metre + 20), nullptr);
}

TEST_F(GxBillboards, LabelsOfPlansArePickedOverTheirObjects) {
    auto& truss = Add<Truss>();
    truss.unit.Set(U"T1", false);
    camera.eye = {0, 5, 0};
    view.style = RenderStyle::Plot;
    view.direction = ViewDirection::Top;
    const Object* const label = Pick(Middle);
    EXPECT_EQ(label, truss.annotation.Get());
    ASSERT_TRUE(label);
    EXPECT_EQ(label->GetOwner(), &truss) << "which a click selects";
    EXPECT_EQ(Pick(Middle, Middle + 60), nullptr);
    // The style remains that of a plan. The direction alone decides that the label can't be picked
    // here.
    view.direction = ViewDirection::Perspective;
    camera.eye = {0, 0, 5};
    EXPECT_NE(Pick(Middle), label);
}

namespace {

/// With its middle there.
LightingFixture& AddLamp(Builder& builder, DocumentNodeList<Object>& list, Vector3f middle) {
    auto& lamp =
        static_cast<LightingFixture&>(*list.AppendWithoutUndo(SampleFixtures::CreateWashLight(builder)));
    // Measured before the lamp is placed, so the middle is relative to its own origin. A body from
    // -0.4 to 0 has its middle at -0.2, and to bring that to 0 the lamp is moved up by 0.2.
    const Core::Types::Composite::Extent bounds = lamp.GetBodyBounds({});
    lamp.SetTransformation(Matrix4f::CreateTranslation(middle - (bounds.minimum + bounds.maximum) * 0.5f),
                           false);
    return lamp;
}

} // namespace

TEST_F(GxBillboards, WireframesAreClickedThroughWhatHasNoFaces) {
    Builder builder;
    const LightingFixture& lamp = AddLamp(builder, builder.project->objects, {-0.6f, 0, 0});
    auto& group = builder.AddObject<Group>();
    const LightingFixture& member = AddLamp(builder, group.members, {0, 5, -1});
    Open(builder.Finish());
    // Stands in front of lamp and column, with its near face at z = 1 + 0.05.
    Object& wall = *project->objects.AppendWithoutUndo(
        Builder::MakeBox(*project, {2, 2, 0.1f}, Matrix4f::CreateTranslation(0, 0, 1)));
    auto& column = Add<Model::Wizards::Cylinder>();
    column.sections.Set(64, false);
    column.SetTransformation(Matrix4f::CreateTranslation(0.6f, 0, 0), false);
    // Columns of the middle row. 71 is the lamp: 0.6 m * 48 = 29 left of the middle. 105 is 0.1 m
    // to the right, half a metre from the axis of the column. 40 is at the edge of the wall, 92 on
    // the wall between the other two, and 10 beside everything.
    const struct {
        int32_t x;
        const Object* inWireframe;
    } cases[] = {{71, &lamp}, {105, &column}, {40, &wall}, {92, &wall}, {10, nullptr}};
    for (const bool isWireframe : {false, true}) {
        view.isWireframe = isWireframe;
        // With faces the wall is found wherever there is anything. As a wireframe it lets clicks
        // through to lamp and column, but is still found where nothing else is.
        for (const auto& [x, inWireframe] : cases)
            EXPECT_EQ(Pick(x), isWireframe || !inWireframe ? inWireframe : &wall) << x;
        // A position in the world is on the near face of the wall in both modes, even where the
        // click itself finds the lamp.
        EXPECT_NEAR(viewport->PickWorldPosition(view, camera, {71, Middle})->z, 1.05f, 0.01f);
        // The corners are given from the lower right to the upper left. Lamp, column and wall are
        // found in both modes, hidden or not. The member of the group is 5 m higher and stays out.
        EXPECT_EQ(viewport->PickObjectIdsInRectangle(view, camera, {160, 160}, {40, 40}).items.size(), 3u);
    }

    // The cross of a selected group would keep a double click from what is in it.
    group.SetTransformation(Matrix4f::CreateTranslation(0, 5, 0), false);
    group.selected.Set(true, false);
    camera = {.eye = {0, 5, 5}, .target = {0, 5, 0}};
    // In a wireframe the member wins over the cross where it lies under the pointer, and 20 pixels
    // beside it the cross finds the group. With faces the group wins in the middle too.
    EXPECT_EQ(Pick(Middle), &member);
    EXPECT_EQ(Pick(Middle - 20), &group);
    view.isWireframe = false;
    EXPECT_EQ(Pick(Middle), &group);
}

TEST_F(GxBillboards, WireframesShowWhatIsBehindWalls) {
    Builder builder;
    AddLamp(builder, builder.project->objects, {});
    Open(builder.Finish());
    for (const bool isSelected : {true, false}) // The lines of the second lie before those of the first.
        project->objects
            .AppendWithoutUndo(Builder::MakeBox(*project, {2, 2, 0.1f},
                                                Matrix4f::CreateTranslation(0, 0, isSelected ? 1 : 2)))
            ->selected.Set(isSelected, false);
    view.direction = ViewDirection::Front;
    view.isWireframe = true;
    view.lineScale = 4; // Some pixels are covered wholly.
    const std::vector<uint32_t> picture = DrawPicture();
    // The lamp shows through both walls. 40 pixels to the left there is only the inside of the
    // walls, which must stay black.
    EXPECT_NE(picture[Middle * Side + Middle] & 0xFFFFFF, 0u);
    EXPECT_EQ(picture[Middle * Side + Middle - 40] & 0xFFFFFF, 0u);
    const uint32_t tint = view.configuration->selectionColor.GetValue().value & 0xFFFFFF;
    // Looks for the exact colour of selection, which only pixels covered wholly by a line can
    // have. If the nearer wall hid the lines of the selected one, too few would be left.
    EXPECT_GT(std::ranges::count_if(picture, [tint](uint32_t pixel) { return (pixel & 0xFFFFFF) == tint; }),
              300);
}

TEST_F(GxBillboards, LampsHaveASignForWhatShapesTheirLight) {
    // The project belongs to the fixture and would outlive this local, which is why the test drops
    // it at its end.
    Model::RealTime::TestManager manager;
    Builder builder;
    builder.AddNamed(builder.project->universes, U"Stage");
    auto& lamp = static_cast<LightingFixture&>(
        *builder.project->objects.AppendWithoutUndo(SampleFixtures::CreateMovingHead(builder)));
    Open(builder.Finish());
    camera.eye.z = 100; // Its body has some pixels only.
    view.fixtureInformation = true;

    // Reads four cells of 8 by 8 pixels below the middle, columns 84 to 115 and rows 114 to 121,
    // and gives a letter for each.
    const auto getSigns = [this] {
        std::string signs;
        const std::vector<uint32_t> picture = DrawPicture();
        for (int32_t left = Middle - 16; left < Middle + 16; left += 8) {
            // Collects the bits of all pixels in the cell. It stays 0 if all are black, and is
            // exactly 0xFF0000 if the lit ones are pure red at full strength. One grey pixel among
            // them makes it 'w'.
            uint32_t light = 0;
            for (int32_t y = Middle + 14; y < Middle + 22; ++y)
                for (int32_t x = left; x < left + 8; ++x)
                    light |= picture[static_cast<size_t>(y * Side + x)] & 0xFFFFFF;
            signs += light == 0 ? '-' : light == 0xFF0000 ? 'r' : 'w';
        }
        return signs;
    };
    EXPECT_EQ(getSigns(), "----");
    // Each step adds to the ones before, as nothing is reset. So the signs fill up from left to
    // right, and in the last step the opened iris turns its sign red instead of removing it.
    const struct {
        uint32_t feature;
        uint32_t index;
        float value;
        const char* signs;
    } steps[] = {
        {Fixture::BladeInsertionFeature, 3, 0.2f, "w---"},
        {Fixture::IrisFeature, 0, 0.5f, "ww--"},
        {Fixture::WarmFlagFeature, 0, 0.1f, "www-"},
        {Fixture::FrostFeature, 0, 1, "wwww"},
        {Fixture::IrisFeature, 0, 1, "wrww"},
    };
    for (const auto& [feature, index, value, signs] : steps) {
        lamp.RequestFeature(feature, index, value, false, nullptr);
        EXPECT_EQ(getSigns(), signs);
    }
    project = nullptr; // before the manager
}

/// Also one without a white dimmer.
TEST_F(GxBillboards, LampsSayHowBrightTheyAre) {
    Model::RealTime::TestManager manager;
    Builder builder;
    auto& lamp = static_cast<LightingFixture&>(
        *builder.project->objects.AppendWithoutUndo(SampleFixtures::CreateWashLight(builder)));
    Open(builder.Finish());
    camera.eye.z = 100;
    view.fixtureInformation = true;
    // Counts bright pixels in 20 columns and 10 rows below the middle. Colours are compared as one
    // number, in which red weighs most: 0x900000 counts, but pure blue, 0x0000FF, doesn't. So the
    // blue light of the lamp itself can't pass for lit text.
    const auto countLit = [this] {
        const std::vector<uint32_t> picture = DrawPicture();
        size_t count = 0;
        for (int32_t y = Middle + 4; y < Middle + 14; ++y)
            for (int32_t x = Middle - 10; x < Middle + 10; ++x)
                count += (picture[static_cast<size_t>(y * Side + x)] & 0xFFFFFF) > 0x808080;
        return count;
    };
    // The picture of the dark lamp is the measure for the others. The blue emitter then has to
    // show as brightness, and an intensity of 0 has to bring back exactly the first count.
    lamp.RequestFeature(Fixture::DimmerFeature, 0, 0, false, nullptr);
    const size_t dark = countLit();
    lamp.RequestFeature(Fixture::Emitter1Feature + 2, 0, 1, false, nullptr); // Blue.
    const size_t full = countLit();
    EXPECT_GT(full, dark + 3) << "an F in place of a dash";
    lamp.RequestFeature(Fixture::IntensityFeature, 0, 0, false, nullptr);
    EXPECT_EQ(countLit(), dark);
    project = nullptr; // before the manager
}

TEST_F(GxBillboards, LabelsOfPlansStayBehindWalls) {
    Builder builder;
    Static& box = builder.AddBox({}, {2, 1, 1});
    box.unit.Set(U"A", false);
    // Hangs 1.5 m up, above the top of the box at 0.5 m, and covers it wholly when seen from
    // above.
    Static& wall = builder.AddBox({0, 1.5f, 0}, {4, 0.1f, 4});
    Open(builder.Finish());
    camera.eye = {0, 5, 0};
    view.style = RenderStyle::Plot;
    view.direction = ViewDirection::Top;
    EXPECT_EQ(Pick(Middle), &wall);
    view.isWireframe = true; // One sees through it.
    EXPECT_EQ(Pick(Middle), box.annotation.Get());
    view.isWireframe = false;
    EXPECT_EQ(Pick(Middle), &wall);
    // Now below the box. The transformation is set, not added, so the wall goes from 1.5 to -1.5.
    wall.SetTransformation(Matrix4f::CreateTranslation(0, -1.5f, 0), false);
    EXPECT_EQ(Pick(Middle), box.annotation.Get());
}

/// Wherever that has its origin, and however far it reaches. What lies before it hides them.
TEST_F(GxBillboards, LabelsOfPlansLieOverTheirOwnBody) {
    for (const float origin : {-3.0f, 0.0f, 3.0f}) {
        Builder builder;
        Static& box = builder.AddBox({0, origin, 0}, {2, 6, 3});
        BodyModelBuilder mesh;
        mesh.transform = true;
        // Moves the mesh against the origin, so the body always reaches from -3 to 3 in the world.
        // With the origin at 3 its middle is at 3 - 3 = 0. Only the place of the origin within the
        // body changes from round to round.
        mesh.pointMatrix = Matrix4f::CreateTranslation(0, -origin, 0);
        mesh.AddBox({2, 6, 3});
        box.body->model.Set(StoredBodyModel::Share(mesh.Finish(), builder.project->bodyModelStore.Get()),
                            false);
        box.unit.Set(U"A", false);
        Open(builder.Finish());
        view.style = RenderStyle::Plot;
        for (const ViewDirection direction :
             {ViewDirection::Top, ViewDirection::Front, ViewDirection::Side}) {
            view.direction = direction;
            EXPECT_EQ(Pick(Middle), box.annotation.Get()) << static_cast<uint32_t>(direction);
        }
        view.direction = ViewDirection::Top;
        // Above the top of the body at 3, so it must hide the label. It goes with its project when
        // the next round opens another.
        const Object* const roof = project->objects.AppendWithoutUndo(
            Builder::MakeBox(*project, {4, 0.1f, 4}, Matrix4f::CreateTranslation(0, 4, 0)));
        EXPECT_EQ(Pick(Middle), roof) << origin;
    }
}

/// Enough of their object is seen, and they are whole, or they aren't there. Only layers in front cut them.
TEST_F(GxBillboards, NoEdgeCutsLabelsOfPlans) {
    Builder builder;
    // Its top is at height 0, where the label of the deck is, and its front is nearer to the eye.
    // The edge thus runs across the label, which must still be whole.
    builder.AddBox({0, -1, 0}, {8, 2, 6});
    auto& deck = builder.AddObject<Model::Wizards::StageDeck>();
    deck.unit.Set(U"A", false); // at its foot
    Static& wall = builder.AddBox({}, {4, 4, 0.1f});
    Layer& layer = builder.AddNamed(builder.project->layers, U"Front");
    layer.paperPriority.Set(Layer::Priority::Front, false);
    Open(builder.Finish());
    camera.eye.z = 1;
    view.style = RenderStyle::Plot;
    view.direction = ViewDirection::Front;
    const auto expect = [&](float top, const Object* above, const Object* below) {
        constexpr int32_t Quarter = 6; // of its height, in pixels
        // The wall is 4 m high, so its middle is 2 m below the wanted top. At z = 4 it stands
        // before the floor, whose front is at z = 3.
        wall.SetTransformation(Matrix4f::CreateTranslation(0, top - 2, 4), false);
        // Both rows are inside the label, one on each side of its middle. If the two differ,
        // something has cut it.
        EXPECT_EQ(Pick(Middle, Middle - Quarter), above) << top;
        EXPECT_EQ(Pick(Middle, Middle + Quarter), below) << top;
    };
    const Object* const label = deck.annotation.Get();
    // A wall up to the middle of the label, or half a metre above it, leaves enough of the deck in
    // sight, and the label is whole. At 1.5 m too little is left, and the label is gone
    // altogether.
    expect(0, label, label);
    expect(0.5f, label, label);
    expect(1.5f, &wall, &wall);
    // On a layer in front the same wall does cut: it hides the lower part of the label and leaves
    // the upper one.
    wall.layer.Set(&layer, false);
    expect(0, label, &wall);
}

/// A click on a lamp finds it, whatever hangs or stands behind it.
TEST_F(GxBillboards, LabelsOfPlansLeaveNearerLampsFree) {
    Builder builder;
    const auto addLamp = [&builder](DocumentNodeList<Object>& list, float x) {
        auto& lamp =
            static_cast<LightingFixture&>(*list.AppendWithoutUndo(SampleFixtures::CreateWashLight(builder)));
        lamp.SetTransformation(Matrix4f::CreateTranslation(x, 0, 0), false);
        return &lamp;
    };
    // Both lamps start at the same height, 0.1 m apart, so the label of the first lies partly over
    // the second and is still the one found.
    LightingFixture* const lamp = addLamp(builder.project->objects, 0);
    lamp->unit.Set(U"1", false);
    auto& group = builder.AddObject<Group>();
    LightingFixture* const neighbour = addLamp(group.members, 0.1f);
    Open(builder.Finish());
    camera.eye = {0, 5, 0};
    view.style = RenderStyle::Plot;
    view.direction = ViewDirection::Top;
    EXPECT_EQ(Pick(Middle), lamp->annotations[FixtureAnnotation::Unit].Get());
    // Raised by 3 m, the neighbour is nearer to the eye than the lamp with the label, and the
    // click finds it instead.
    neighbour->SetTransformation(Matrix4f::CreateTranslation(0.1f, 3, 0), false);
    EXPECT_EQ(Pick(Middle), neighbour);
    group.unit.Set(U"G", false);
    EXPECT_EQ(Pick(Middle), group.annotation.Get()) << "over its own member";
}

/// Walls as one mesh, curtains at an angle and frames of pipes show no broad face to the eye.
TEST_F(GxBillboards, ThinThingsHideNoLabelsOfPlans) {
    // Puts all boxes into one mesh on a single object, so that their common bounds reach over the
    // label although the faces don't.
    const auto addBoxes = [](Builder& builder, std::initializer_list<std::pair<Vector3f, Vector3f>> boxes) {
        BodyModelBuilder mesh;
        mesh.transform = true;
        for (const auto& [middle, size] : boxes) {
            mesh.pointMatrix = Matrix4f::CreateTranslation(middle);
            mesh.AddBox(size);
        }
        builder.AddBox({}, {}).body->model.Set(
            StoredBodyModel::Share(mesh.Finish(), builder.project->bodyModelStore.Get()), false);
    };
    const std::function<void(Builder&)> cases[] = {
        [&](Builder& builder) {
            // Three sides of a room, with walls of no thickness. The bounds are 12 m by 12 m, but
            // from above there is no face over the middle.
            addBoxes(builder, {{{-6, 3, 0}, {0, 6, 12}}, {{6, 3, 0}, {0, 6, 12}}, {{0, 3, -6}, {12, 6, 0}}});
        },
        [&](Builder& builder) {
            // Two pipes of 5 cm that cross the box 0.4 m beside its middle, one along each axis.
            addBoxes(builder, {{{0.4f, 3, 0}, {0.05f, 0.05f, 12}}, {{0, 3, 0.4f}, {12, 0.05f, 0.05f}}});
        },
        [](Builder& builder) {
            auto& curtain = builder.AddObject<Model::Wizards::Curtain>();
            // Turned by 0.9 radians, about 52 degrees, so bounds along the axes are much wider
            // than the cloth seen from above.
            curtain.SetTransformation(
                Matrix4f::CreateRotationY(0.9f) * Matrix4f::CreateTranslation(0.8f, 3, 0), false);
        },
    };
    camera.eye = {0, 5, 0};
    view.style = RenderStyle::Plot;
    view.direction = ViewDirection::Top;
    for (const auto& add : cases) {
        Builder builder;
        Static& box = builder.AddBox({}, {1, 1, 1});
        box.unit.Set(U"A", false);
        add(builder);
        Open(builder.Finish());
        // The message is the index of the case, taken from its place in the array.
        EXPECT_EQ(Pick(Middle), box.annotation.Get()) << &add - cases;
    }
}

/// A click there finds what one sees, but lamps are pointed at where things really are.
TEST_F(GxBillboards, PlansFromAboveShowTheRigBelowACeiling) {
    // Without its symbol the lamp is drawn by its body, and the same clicks must give the same
    // objects.
    for (const bool hasSymbol : {true, false}) {
        Builder builder;
        Static& ceiling = builder.AddBox({0, 6, 0}, {8, 0.2f, 8});
        auto& truss = builder.AddObject<Truss>();
        truss.type.Set(TrussShape::Type::FourChords, false);
        truss.sectionLength.Set(3, false);
        truss.SetTransformation(Matrix4f::CreateTranslation(0, 5, 0), false);
        auto& lamp = static_cast<LightingFixture&>(
            *builder.project->objects.AppendWithoutUndo(SampleFixtures::CreateWashLight(builder)));
        lamp.SetTransformation(Matrix4f::CreateTranslation(0, 4, 0), false);
        if (!hasSymbol)
            lamp.plotSymbol.Set(nullptr, false);
        const Measure& measure =
            builder.AddMeasure(Measure::MeasureType::Line, {{-1, 5.3f, 0}, {1, 5.3f, 0}});
        Open(builder.Finish());
        // The eye is only 3 m up, below lamp, truss and ceiling. From there a metre is 100 / (3 *
        // tan(22.5)) = 80 pixels, so 40 are half a metre and 12 are 15 cm.
        camera.eye = {0, 3, 0};
        view.style = RenderStyle::Plot;
        view.direction = ViewDirection::Top;
        constexpr int32_t Beside = Middle + 40; // half a metre
        constexpr int32_t Chord = 12;
        // The lamp is found at the middle although the truss hangs above it. Half a metre along, a
        // click finds the truss at its chord and the measure on its axis, and the ceiling only
        // where none of them is.
        EXPECT_EQ(Pick(Middle), &lamp) << hasSymbol;
        EXPECT_EQ(Pick(Beside, Middle + Chord), &truss);
        EXPECT_EQ(Pick(Beside), &measure);
        EXPECT_EQ(Pick(Beside, Middle + 40), &ceiling);
        const auto place = viewport->PickWorldPosition(view, camera, {Beside, Middle + Chord});
        ASSERT_TRUE(place);
        // The top of the ceiling, 6 + 0.1, at the very pixel where a click finds the truss below
        // it.
        EXPECT_NEAR(place->y, 6.1f, 0.01f);
    }
}

TEST_F(GxBillboards, OddNumbersTakeNoTime) {
    // Dividing the 2 m by 1e-9 would ask for two thousand million marks. NaN fails every
    // comparison, so a plain test for numbers up to 0 lets it through.
    for (const float segment : {0.0f, 1e-9f, -1.0f, std::numeric_limits<float>::quiet_NaN()})
        AddMeasure(Measure::MeasureType::Scale, {-1, 0, 0}, {1, 0, 0}).segmentLength.Set(segment, false);
    // Infinity and 1e30 would never end a loop in steps of fixed size. At 1e30 adding a metre no
    // longer changes a float.
    for (const float width : {1000.0f, 1e30f, std::numeric_limits<float>::infinity()}) {
        auto& haze = Add<Smoke>();
        haze.width.Set(width, false);
        haze.height.Set(4, false);
        haze.depth.Set(4, false);
    }
    auto& ring = Add<Snapper>();
    ring.snapperType = Snapper::SnapperType::Ring;
    ring.sections.Set(0, false);
    Add<EffectFixture>(EffectFixture::EffectKind::Water).verticalHeight.Set(-5, false);
    // Selected objects show their lines too, so each odd number gets into the drawing.
    project->objects.ForEach([](Object& object) { object.selected.Set(true, false); });
    for (const RenderStyle style : {RenderStyle::Wireframe, RenderStyle::Plot}) {
        for (const ViewDirection direction : {ViewDirection::Top, ViewDirection::Front, ViewDirection::Side,
                                              ViewDirection::Perspective, ViewDirection::Orthographic}) {
            view.style = style;
            view.direction = direction;
            // No time is measured. A loop that follows one of the numbers shows as a test that
            // doesn't end, and something must still be visible in all ten pictures.
            EXPECT_GT(Draw(), 0u);
        }
    }
}
