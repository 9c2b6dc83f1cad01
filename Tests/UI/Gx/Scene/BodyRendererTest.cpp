/*
 * Draws small scenes and checks single pixels of what comes back. Most tests add props to the
 * project of the fixture, change something in the document, draw a frame and look up the surface
 * at a pixel; picking and shadow casters are asked for without such a frame. Changes reach the
 * renderer through the document, so a test has to draw or update before it looks. The camera
 * usually stands ten metres away, where a metre at the origin covers 16 pixels and (32, 32) is the
 * middle: a body at (1, 0.5) is found at (48, 24).
 */
#include "Core/Types/Composite/Angles.h"
#include "ExpectNear.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Base/TestArm.h"
#include "UI/Gx/BodyFixture.h"
#include "UI/Support/Primitives/PickResult.h"

#include <set>

using namespace UI::Gx;
using Core::Types::Color;
using Core::Types::Composite::Degree;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;
using Model::Base::BodyModel;
using Model::Base::BodyModelBuilder;
using Model::Base::DocumentNodeExtension;
using Model::Base::Layer;
using Model::Base::Material;

namespace {

class GxBodies : public BodyFixture {
protected:
    // Draws first, so that the normal reflects the changes made just before the call.
    Vector3f DrawNormal(uint32_t x, uint32_t y) {
        DrawFrame();
        return GetSurface(x, y).normal;
    }
};

// The renderer leaves its instance at the document node as an extension. The result is
// dereferenced unchecked, so this works only for props that have been added and while the renderer
// exists.
const BodyRenderInstance& GetInstance(const TestProp& prop) {
    return static_cast<const BodyRenderInstance&>(*prop.FindExtension(DocumentNodeExtension::Kind::Body));
}

} // namespace

// The box is 1.5 metres wide, so whatever its turn, it reaches at least 0.75 metres from the
// origin in every direction and covers the middle pixel, but not the corner at (1, 1).
TEST_F(GxBodies, KeepTheirColourAndNormalsInTheGBuffer) {
    TestProp& box = AddProp(MakeBox(1.5f, 1.5f, 1.5f));
    box.GetMaterial().baseColor.Set(Color(0xFFDC2011), false);
    box.GetMaterial().roughness.Set(0.4f, false);
    // The G-buffer is compared in ACEScg, so the colour of the document has to be converted first.
    const Vector3f color = box.GetMaterial().baseColor.Get().ToAcesCg();
    const Vector3f normals[] = {{1, 0, 0}, {-1, 0, 0}, {0, 1, 0}, {0, -1, 0}, {0, 0, 1}, {0, 0, -1}};
    for (int i = 0; i < 24; ++i) {
        const Matrix4f turn = Matrix4f::CreateFromEulerAngles({i * 0.7f, i * 1.3f, i * 0.4f});
        box.transformation.Set(turn, false);
        DrawFrame();
        const Surface surface = GetSurface(32, 32);
        ASSERT_TRUE(surface.isThere);
        for (const auto& [actual, expected] : {std::pair(surface.baseColor.x, color.x),
                                               {surface.baseColor.y, color.y},
                                               {surface.baseColor.z, color.z}})
            EXPECT_NEAR(actual, expected, expected * 0.01f);
        // Which face covers the pixel is not worked out. The nearest of the six turned normals
        // counts, and 180 degrees is the largest angle there can be.
        float angle = 180;
        for (const Vector3f& normal : normals)
            angle = std::min(angle, turn.TransformDirection(normal).AngleTo(surface.normal) / Degree);
        EXPECT_LT(angle, 0.2f) << i;
        // The angle alone would also accept the normal of the opposite face, as that is among the
        // six.
        EXPECT_GT(surface.normal.z, 0) << "it faces the eye";
        EXPECT_NEAR(surface.factors[1], 0.4f, 0.003f);
    }
    EXPECT_FALSE(GetSurface(1, 1).isThere);
}

// Each prop has a box and a material of its own with equal contents; the renderer is to find that
// out and keep one of each.
TEST_F(GxBodies, ShareMeshesAndMaterials) {
    std::vector<TestProp*> props;
    for (int i = 0; i < 200; ++i)
        props.push_back(&AddProp(MakeBox(1, 1, 1), Model::Base::At(i * 0.01f)));
    // Counts different addresses, not different contents. It has to be called after a frame, when
    // the instances have their meshes and materials.
    const auto count = [&] {
        std::set<const void*> meshes;
        std::set<const void*> looks;
        for (const TestProp* prop : props) {
            meshes.insert(GetInstance(*prop).GetBody());
            looks.insert(GetInstance(*prop).GetMaterial());
        }
        return std::pair(meshes.size(), looks.size());
    };
    DrawFrame();
    EXPECT_EQ(count(), std::pair(size_t{1}, size_t{1}));
    // Kept to show that a new colour leads to another entry in the cache, which all 200 props
    // share again.
    const CachedMaterial* const old = GetInstance(*props[0]).GetMaterial();
    for (TestProp* prop : props)
        prop->GetMaterial().baseColor.Set(Color(0xFF00FF00), false);
    DrawFrame();
    EXPECT_EQ(count(), std::pair(size_t{1}, size_t{1}));
    EXPECT_NE(GetInstance(*props[0]).GetMaterial(), old);
    EXPECT_GT(GetSurface(32, 32).baseColor.y, 0.5f);

    Material& material = props[0]->GetMaterial();
    material.image.Set(MakeHalfRed(0xFF00FF00), false);
    material.roughnessTexture.Set(material.image.Get(), false);
    const MaterialCache::Entry first = materials->GetMaterial(material);
    DrawFrame();
    // No frame is drawn between this change and the request below. The new entry can be complete
    // at once only because the pictures have been loaded for the one before.
    material.baseColor.Set(Color(0xFF0000FF), false);
    EXPECT_TRUE(materials->GetMaterial(material)->material) << "its pictures are there";
}

// Each step changes one property of the same box and leaves the others, so the places add up from
// step to step.
TEST_F(GxBodies, FollowTheDocument) {
    Layer& layer = *project->layers.AppendWithoutUndo(std::make_unique<Layer>(project.get()));
    TestProp& box = AddProp(MakeBox(0.5f, 0.5f, 0.5f));
    // Draws a frame for each question, so an expectation sees all changes made before it.
    const auto isAt = [this](uint32_t x, uint32_t y) {
        DrawFrame();
        return GetSurface(x, y).isThere;
    };
    EXPECT_TRUE(isAt(32, 32));
    box.transformation.Set(Model::Base::At(1, 0.5f), false);
    EXPECT_FALSE(isAt(32, 32));
    EXPECT_TRUE(isAt(48, 24));
    // This comes on top of the transformation: 1 - 1 = 0 across and still 0.5 up, which is pixel
    // (32, 24).
    box.SetRelativeTransformation(Model::Base::At(-1));
    EXPECT_TRUE(isAt(32, 24)) << "a motion fixture has taken it along";

    box.layer.Set(&layer, false);
    // Both masks differ in the lowest bit alone, and that decides whether the layer of the box is
    // seen.
    view.layerMask = {0};
    EXPECT_FALSE(isAt(32, 24));
    view.layerMask = {1};
    EXPECT_TRUE(isAt(32, 24));
    box.SetHidden(true, false);
    EXPECT_FALSE(isAt(32, 24));
    box.SetHidden(false, false);
    // Now the box reaches from 1.5 metres below the middle to 2.5 above. Pixel 50 is about 1.1
    // metres below, where the old box of half a metre was not.
    box.body->model.Set(Model::Base::StoredBodyModel::Share(MakeBox(0.2f, 4, 0.2f), nullptr), false);
    EXPECT_TRUE(isAt(32, 50));

    // A second body has to outlast the removal of the first. It ends half a metre below the
    // middle, so (32, 50) becomes empty while (32, 32) stays covered.
    AddProp(MakeBox(1, 1, 1));
    project->objects.RemoveAt(0);
    EXPECT_FALSE(isAt(32, 50));
    EXPECT_TRUE(isAt(32, 32));
}

// The lamp is drawn twice: by the instance that AddProp made, at -1, and by the one added here,
// whose mounting brings it to -1 + 1 = 0.
TEST_F(GxBodies, PartsMoveByThemselves) {
    TestProp& lamp = AddProp(MakeBox(0.2f, 0.2f, 0.2f), Model::Base::At(-1));
    // Mounting and movement are handed over by address and the movement is read again for later
    // frames, so both must live as long as frames are drawn.
    Matrix4f movement;
    const Matrix4f mounting = Model::Base::At(1);
    bodies->AddInstance({.object = &lamp,
                         .body = &lamp.body,
                         .mounting = &mounting,
                         .movement = &movement,
                         .material = &lamp.material});
    DrawFrame();
    EXPECT_TRUE(GetSurface(16, 32).isThere);
    EXPECT_TRUE(GetSurface(32, 32).isThere);
    movement = Model::Base::At(0, 1); // nobody announces it
    DrawFrame();
    EXPECT_FALSE(GetSurface(32, 32).isThere);
    EXPECT_TRUE(GetSurface(32, 16).isThere);
}

// Compares the drawn arm with a pose worked out separately for the same time: where the pose has
// the hand there must be a surface, and at its place of rest none.
TEST_F(GxBodies, BendAsTheirAnimationDoes) {
    const auto arm = Model::Base::MakeArm();
    auto& item = static_cast<Model::Base::Static&>(
        *project->objects.AppendWithoutUndo(std::make_unique<Model::Base::Static>(project.get())));
    item.body->model.Set(Model::Base::StoredBodyModel::Share(arm, nullptr), false);
    // Without a material of its own, the instance needs a function that gets one from the cache.
    bodies->AddInstance({.object = &item,
                         .body = &item.body,
                         .animated = &item,
                         .getDefaultMaterial = [](MaterialCache& cache) {
                             return cache.GetColorMaterial(0xFFFFFFFF, 0, 0);
                         }});
    LookFrom({0, 0, 15}); // six metres
    const Vector3f hand{1.9f, 0, 0};
    // Takes a place in the world to its pixel with the matrices of the view. The result is used
    // unchecked, so the place must be in front of the camera and inside the picture.
    const auto isAt = [this](const Vector3f& place) {
        const std::optional<Vector3f> pixel = view.WorldToScreen(view.view * view.projection, place);
        return GetSurface(static_cast<uint32_t>(pixel->x), static_cast<uint32_t>(pixel->y)).isThere;
    };
    DrawFrame();
    EXPECT_TRUE(isAt(hand));

    Model::Base::BodyRigPose pose(*arm->rig, arm->animations[0]);
    for (const float time : {0.3f, 0.6f, 0.9f}) {
        // The sum is a double. A float near four million has steps of a quarter of a second, so
        // 0.3 and 0.6 would be lost if the time were narrowed before it is reduced to one round.
        // The pose below fits only if the length of the animation divides 4e6.
        animationTime = time + 4e6; // It is played over and over, for weeks.
        DrawFrame();
        pose.Evaluate(time);
        EXPECT_TRUE(isAt(pose.TransformPoint({{4}, {1}}, hand))) << time;
        // An arm that stays stiff would still cover this place.
        EXPECT_FALSE(isAt(hand)) << time;
    }
}

TEST_F(GxBodies, ShowTheSideThatTheirMaterialAllows) {
    // At this pixel, a box without its front shows one of its inner sides.
    TestProp& box = AddProp(MakeBox(2, 2, 2));
    box.GetMaterial().doubleSided.Set(false, false);
    // The front is nine metres away and reaches to about pixel 49, the back at eleven metres only
    // to 46. If the front were left out, the ray at 48 would meet the side at x = 1, whose normal
    // is across the view.
    ExpectNear(DrawNormal(48, 32), {0, 0, 1}, 0.01f);
    Matrix4f mirror;
    // Mirroring reverses the winding of the triangles. Without regard to that, the front would be
    // taken for a back and vanish.
    mirror.m[0] = -1;
    box.transformation.Set(mirror, false);
    ExpectNear(DrawNormal(48, 32), {0, 0, 1}, 0.01f);
    // Box and view are both mirrored now, so the winding is reversed twice and the front must
    // still be kept. The pass is set together with the view.
    view.view = mirror * view.view;
    view.pass = PassKind::Reflection;
    ExpectNear(DrawNormal(48, 32), {0, 0, 1}, 0.01f);
    view.pass = PassKind::Normal;
    // Replaces the mirrored view for the rest of the test.
    LookFrom({0, 0, 10});

    // The box would cover the pixel where the missing triangle is to be noticed.
    box.SetHidden(true, false);
    BodyModelBuilder builder;
    const Vector2f triangle[] = {{-1, -1}, {1, -1}, {0, 1}};
    builder.AddPlanarTriangle(triangle, 0, true);
    TestProp& face = AddProp(builder.Finish());
    for (const float angle : {90.0f, -90.0f}) {
        const Matrix4f turn = Matrix4f::CreateFromEulerAngles({angle * Degree, 0, 0});
        // Worked out from the matrix, so that the test does not depend on the direction in which a
        // positive angle turns.
        const bool isUpperSideSeen = turn.TransformDirection({0, 1, 0}).z > 0;
        face.transformation.Set(turn, false);
        face.GetMaterial().doubleSided.Set(true, false);
        // From below too, the normal of a double-sided triangle has to point to the eye.
        ExpectNear(DrawNormal(32, 32), {0, 0, 1}, 0.01f);
        face.GetMaterial().doubleSided.Set(false, false);
        DrawFrame();
        // With one side, the same triangle is there in one of the two turns and gone in the other.
        EXPECT_EQ(GetSurface(32, 32).isThere, isUpperSideSeen);
    }
}

TEST_F(GxBodies, ShowPicturesUprightAndInTheirPlace) {
    // Above red and green, below the same and darker.
    const uint32_t pixels[] = {0xFFFF0000, 0xFF00FF00, 0xFF800000, 0xFF008000};
    const auto image = Core::Imaging::Image::Create(
        Core::Types::Uuid::Create(), 2, 2, Core::Imaging::Alpha::Opaque, Core::Imaging::PixelFormat::Bgra8);
    // The rows go from the top down, while the texture coordinates below start at the lower edge.
    // A picture put on upside down would have the dark row above.
    std::ranges::copy(pixels, image->GetPixels().begin());
    const auto picture = Model::Base::ImageStoredImageData::Create(image->GetImageData(), nullptr);

    // Two metres wide, with texture coordinates in metres from the lower left corner.
    BodyModelBuilder builder;
    const Vector3f corners[] = {{-1, -1, 0}, {1, -1, 0}, {1, 1, 0}, {-1, 1, 0}};
    for (const auto& [a, b, c] : {std::array{0, 1, 2}, {0, 2, 3}}) {
        Core::Types::Composite::Triangle triangle{{corners[a], corners[b], corners[c]}, {}};
        triangle.SetFaceNormal();
        // Moves the corners from -1 to 1 into 0 to 2, so that the lower left one is the origin.
        const auto locate = [&corners](int i) { return Vector2f{corners[i].x + 1, corners[i].y + 1}; };
        builder.AddTriangle(triangle, {locate(a), locate(b), locate(c)}, 0);
    }
    TestProp& wall = AddProp(builder.Finish());
    Material& material = wall.GetMaterial();
    material.baseColor.Set(Color(0xFFFFFFFF), false);
    material.image.Set(picture, false);

    // The middles of the quarters of the square that the picture covers.
    const auto expectPicture = [this](const char* name, uint32_t left, uint32_t right, uint32_t top,
                                      uint32_t bottom) {
        DrawFrame();
        const auto getColor = [this](uint32_t x, uint32_t y) { return GetSurface(x, y).baseColor; };
        // Ratios instead of exact colours, because a pure red or green has some of the other
        // channels in ACEScg. Green has about 0.92 of green to 0.34 of red, hence the factor of
        // only 2.
        EXPECT_GT(getColor(left, top).x, 4 * getColor(left, top).y) << name;
        EXPECT_GT(getColor(right, top).y, 2 * getColor(right, top).x) << name;
        // Half the value, 0x80, is about 0.22 of the light, which is below 0.3.
        EXPECT_LT(getColor(left, bottom).x, 0.3f * getColor(left, top).x) << name;
        EXPECT_LT(getColor(right, bottom).y, 0.3f * getColor(right, top).y) << name;
    };
    // As large as the wall, so the picture fills pixels 16 to 48 once and its quarters have their
    // middles near 24 and 40.
    material.width.Set(2, false);
    material.height.Set(2, false);
    expectPicture("by texture coordinates", 24, 39, 24, 39);

    // On the square of one metre around (0.5, 0.5), whatever the size of the material.
    Matrix4f place;
    place.m[0] = place.m[5] = 0.5f;
    wall.material.mappingTransformation.Set(place, false);
    wall.material.mappingStyle.Set(Model::Base::MaterialProperty::MappingStyle::Transformed, false);
    // From 0 to 1 metre both ways is 32 to 48 across and 16 to 32 down, with the middles of the
    // quarters near 36 and 44, and 20 and 28.
    expectPicture("by its place", 36, 43, 20, 27);
}

TEST_F(GxBodies, ShowClearPartsOfAPictureAsTheirMaterialWants) {
    const auto picture = MakeHalfRed(0x0000FF00); // clear, and green
    TestProp& board = AddProp(MakeBox(2, 2, 0.1f));
    // Two metres like the front of the board, so the red half is at the left and the clear half at
    // the right of the middle.
    LayOn(board.material, picture, 2);
    board.GetMaterial().baseColor.Set(Color(0xFFFFFFFF), false);
    // Also checks the red half, which must stay in each mode, and that a clear half that is drawn
    // shows its green.
    const auto isClear = [&](Material::AlphaMode mode) {
        board.GetMaterial().alphaMode.Set(mode, false);
        DrawFrame();
        const Surface clear = GetSurface(40, 32);
        EXPECT_GT(GetSurface(24, 32).baseColor.x, 4 * GetSurface(24, 32).baseColor.y);
        EXPECT_TRUE(!clear.isThere || clear.baseColor.y > 2 * clear.baseColor.x);
        return !clear.isThere;
    };
    EXPECT_FALSE(isClear(Material::AlphaMode::Opaque));
    EXPECT_TRUE(isClear(Material::AlphaMode::Mask));
    // Back again, to see that the cut-out does not stick to a picture that both modes use.
    EXPECT_FALSE(isClear(Material::AlphaMode::Opaque));

    const MaterialCache::Entry paper = materials->GetImageMaterial(picture);
    DrawFrame();
    EXPECT_EQ(Read<uint32_t>(paper->textures[MaterialDescriptor::BaseColor]->texture)[0], 0xFFFFFFFF);
}

TEST_F(GxBodies, ShowStreamsThatComeLater) {
    Material& screen = AddProp(MakeBox(1.5f, 1.5f, 1.5f)).GetMaterial();
    // With luminance the stream appears as light, so the test reads the light of the surface and
    // not its base colour.
    screen.luminance.Set(1, false);
    screen.videoStream.Set({{}, U"Server/1", {}}, false);
    // This frame has a stream but no picture yet. It must not settle the look of the material for
    // the frames that follow.
    DrawFrame();
    const auto picture = Core::Imaging::Image::Create(
        Core::Types::Uuid::Create(), 1, 1, Core::Imaging::Alpha::Opaque, Core::Imaging::PixelFormat::Bgra8);
    picture->GetPixels()[0] = 0xFFFF0000;
    screen.videoBroker.SetPlayback(picture, nullptr);
    DrawFrame();
    const Vector3f light = GetSurface(32, 32).light;
    EXPECT_GT(light.x, 4 * light.z);
}

TEST_F(GxBodies, LeaveTheirNumbersForPicking) {
    // Both cover the middle, where depth must decide. At (20, 32) the ray passes about 0.7 metres
    // left of the middle, beside the near box and still on the far one.
    const TestProp& far = AddProp(MakeBox(2, 2, 0.1f), Model::Base::At(0, 0, -1));
    const TestProp& near = AddProp(MakeBox(0.5f, 0.5f, 0.1f));
    UI::Support::PickResult result;
    // Drawing enters the objects here, and the pixels refer to that list, so it must outlive the
    // drawing and the lookup.
    view.picks = &result;
    view.phase = DrawPhase::PointPick;
    // The pass is recorded by hand, as the numbers need an integer target, so the update has to be
    // called here too.
    bodies->Update();
    const auto target = MakeTarget(TextureFormat::R32UI, Side, Side);
    RenderPassDescriptor pass;
    pass.colors[0].texture = target;
    // Zero stands for no object, which is why the numbers start at one.
    pass.colors[0].clearColor = {};
    pass.depth.texture = MakeTarget(TextureFormat::Depth32F, Side, Side);
    CommandBuffer& buffer = renderer->AcquireCommandBuffer();
    {
        // The encoder has to be gone before the buffer is committed, hence the block.
        RenderCommandEncoder encoder(buffer, pass);
        const RenderCommandEncoder::View eye{view.view, view.projection};
        encoder.SetViews({&eye, 1});
        bodies->Draw(encoder, view);
    }
    buffer.Commit();
    const Texels ids = ReadTexels(*renderer, target);
    const auto getObject = [&](uint32_t x, uint32_t y) -> const Model::Base::Object* {
        const auto id = static_cast<uint32_t>(ids[y * Side + x][0]);
        // Number 1 is entry 0 of the list. A number beyond the list makes at() throw.
        return id == 0 ? nullptr : result.drawnObjects.at(id - 1);
    };
    EXPECT_EQ(getObject(32, 32), &near);
    EXPECT_EQ(getObject(20, 32), &far);
    EXPECT_EQ(getObject(2, 2), nullptr);
}

// Box and lamp stand at the same place. The box has to meet every condition at once to cast a
// shadow: it affects light, is not hidden and has its layer in the set; the lamp is not to be
// found.
TEST_F(GxBodies, CastShadowsWhenTheyAreSeenAndMayDoSo) {
    Layer& layer = *project->layers.AppendWithoutUndo(std::make_unique<Layer>(project.get()));
    Model::Base::FilterSet& set =
        *project->filterSets.AppendWithoutUndo(std::make_unique<Model::Base::FilterSet>(project.get()));
    TestProp& box = AddProp(MakeBox(1, 1, 1), Model::Base::At(3));
    box.layer.Set(&layer, false);
    const TestProp& lamp = AddProp(MakeBox(1, 1, 1), Model::Base::At(3));
    std::vector<uint32_t> casters;
    const auto findAt = [&](float x) {
        return bodies->FindShadowCasters(Core::Types::Composite::Sphere{{x, 0, 0}, 1}, lamp, casters);
    };
    // Taken while nothing casts a shadow, this is the value that later results are compared with.
    const uint32_t none = findAt(3);
    const auto isCaster = [&] {
        bodies->Update();
        // The sphere ends at 1 and the box begins at 2.5. This call comes first because the next
        // one has to leave its own casters in the list.
        EXPECT_EQ(findAt(0), none) << "too far away";
        const bool isFound = findAt(3) != none;
        // One caster or none: the list must be filled anew by each search, not added to.
        EXPECT_EQ(casters.size(), isFound);
        return isFound;
    };
    EXPECT_FALSE(isCaster());
    box.affectsLight.Set(true, false);
    EXPECT_TRUE(isCaster());
    box.SetHidden(true, false);
    EXPECT_FALSE(isCaster());
    box.SetHidden(false, false);
    // The set is still empty, so the layer of the box is not in it.
    bodies->SetLayerSet(&set);
    EXPECT_FALSE(isCaster());
    set.AddLayer(layer, false);
    // Handed over again after the change, so the test does not ask whether the renderer notices a
    // new layer in the set by itself.
    bodies->SetLayerSet(&set);
    EXPECT_TRUE(isCaster());
    project->objects.RemoveAt(0);
    EXPECT_FALSE(isCaster());
}

// Here the renderer goes first and the project stays. Its instances have to take themselves off
// the document nodes, or the props would keep pointers to them.
TEST_F(GxBodies, OfAClosedProjectAreGone) {
    AddProp(MakeBox(1, 1, 1));
    Model::Base::Object& second = AddProp(MakeBox(1, 1, 1));
    // No frame can be drawn after this.
    bodies = nullptr;
    EXPECT_EQ(second.FindExtension(DocumentNodeExtension::Kind::Body), nullptr);
}
