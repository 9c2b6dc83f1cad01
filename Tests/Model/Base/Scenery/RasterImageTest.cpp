/*
 * Checks flat scenery: a plan picture lying on the ground, a reflection plane, and the records of
 * both along with smoke and mapping regions. Sizes are given in drawing units and reach the bounds
 * multiplied by the unit, while the mesh itself stays unscaled. Most checks run on copies from a
 * written record or a clone as well, since size, picture and name have to survive both ways. The
 * picture leaves the object through a geometry sink, which gets it with its final size.
 */
#include "Model/Base/Scenery/RasterImage.h"

#include "Core/Imaging/Image.h"
#include "ExpectNear.h"
#include "Model/Base/Bodies/GeometrySink.h"
#include "Model/Base/RecordTest.h"
#include "Model/Base/Resources/MappingRegion.h"
#include "Model/Base/Scenery/ReflectionPlane.h"
#include "Model/Base/Scenery/Smoke.h"

#include <cmath>

namespace Model::Base {
namespace {

using Core::Types::String;
using Core::Types::Composite::Vector3f;

class RasterImageTest : public RecordTest {};

// 500 by 300 at a unit of 0.01 covers 5 by 3. The origin is the front left corner, so the depth
// runs to z = -3.
TEST_F(RasterImageTest, LiesFlatInDrawingUnits) {
    auto& plan =
        static_cast<RasterImage&>(*project->objects.Append(std::make_unique<RasterImage>(project.get())));
    plan.width.Set(500, false);
    plan.height.Set(300, false);
    plan.drawingUnit.Set(0.01f, false);
    const auto copy = Read<RasterImage>(Write(plan));
    const auto clone = plan.Clone(*project);
    // Original, record copy and clone must agree, which shows that the derived mesh and scale are
    // rebuilt and not just the stored numbers.
    for (const Object* const each : std::initializer_list<const Object*>{&plan, copy.get(), clone.get()}) {
        ExpectNear(each->GetBounds({}).minimum, {0, 0, -3});
        ExpectNear(each->GetBounds({}).maximum, {5, 0, 0});
    }
    // The picture stands on it once, and is seen from above.
    const BodyModel& sheet = plan.body->model.Get()->GetModel();
    // Two triangles with six separate corners, which is why the loop runs to 6.
    ASSERT_EQ(sheet.GetFaceCount(), 2);
    for (uint32_t i = 0; i < 6; ++i) {
        EXPECT_EQ(sheet.normals[i], (Vector3f{0, 1, 0}));
        EXPECT_EQ(sheet.textureCoordinates[i].x, sheet.positions[i].x / 500);
        // The division by -300 makes the coordinate rise from 0 at the front edge, z = 0, to 1 at
        // the back, z = -300.
        EXPECT_EQ(sheet.textureCoordinates[i].y, sheet.positions[i].z / -300);
    }
    // The order of the corners must agree with the normals: an upward cross product means they run
    // counterclockwise seen from above.
    const Vector3f up =
        (sheet.positions[1] - sheet.positions[0]).Cross(sheet.positions[2] - sheet.positions[0]);
    EXPECT_GT(up.y, 0);

    plan.width.Set(9e6f, false); // 9 km in millimetres
    EXPECT_EQ(plan.body->model.Get()->GetModel().GetFaceCount(), 2);
    // A width that is not a number leaves no valid bounds, instead of letting NaN spread into
    // them.
    plan.width.Set(NAN, false);
    EXPECT_FALSE(plan.GetBounds({}).valid);
}

TEST_F(RasterImageTest, GivesItsPicture) {
    // Keeps what the last AddImage call handed over and ignores lines and triangles. The start
    // values tell whether a call came.
    struct Sink : GeometrySink {
        void AddLine(const Vector3f&, const Vector3f&) override {}
        void AddTriangle(const Core::Types::Composite::Triangle&, uint8_t) override {}
        void AddImage(float newWidth, float newHeight, const Core::Types::Ref<Core::Imaging::Image>& newImage,
                      const String& newName) override {
            width = newWidth;
            height = newHeight;
            image = newImage;
            name = newName;
        }
        float width = 0;
        float height = 0;
        Core::Types::Ref<Core::Imaging::Image> image;
        String name;
    } sink;
    RasterImage plan(project.get());
    plan.EmitGeometry(sink);
    // A plan without a picture hands none to the sink.
    EXPECT_FALSE(sink.image);
    const auto picture = Core::Imaging::Image::Create(
        Core::Types::Uuid::Create(), 3, 2, Core::Imaging::Alpha::Opaque, Core::Imaging::PixelFormat::Bgra8);
    plan.image.Store(ImageStoredImageData::Create(picture->GetImageData(), project->imageStore.Get()));
    plan.drawingName.Store(U"Plan");
    plan.drawingUnit.Store(2);
    const auto copy = Read<RasterImage>(Write(plan));
    copy->EmitGeometry(sink);
    ASSERT_TRUE(sink.image);
    EXPECT_EQ(sink.image->GetWidth(), 3);
    // The size does not come from the 3 by 2 pixels: both sides measure 10 at a drawing unit of 2,
    // so the untouched width and height are 5.
    EXPECT_EQ(sink.width, 10);
    EXPECT_EQ(sink.height, 10);
    EXPECT_EQ(sink.name, U"Plan");
}

TEST_F(RasterImageTest, FlatAndEmptySceneryHasSmallRecords) {
    EXPECT_EQ(Write(RasterImage(project.get())).size(), 350);
    EXPECT_EQ(Write(ReflectionPlane(project.get())).size(), 337);
    EXPECT_EQ(Write(Smoke(project.get())).size(), 372);
    EXPECT_EQ(Write(MappingRegion(project.get())).size(), 46);

    ReflectionPlane floor(project.get());
    floor.depth.Store(6);
    // An initializer list gives out its elements as const, so unique pointers could not be moved
    // from it. Raw pointers go in, and the first line of the loop takes ownership again.
    for (const auto& copy : {Read<ReflectionPlane>(Write(floor)).release(),
                             static_cast<ReflectionPlane*>(floor.Clone(*project).release())}) {
        const std::unique_ptr<ReflectionPlane> owner(copy);
        // The plane is centred on its origin: a depth of 6 reaches from -3 to 3.
        EXPECT_EQ(copy->GetBounds({}).minimum, (Vector3f{-6, 0, -3}));
        EXPECT_EQ(copy->GetBounds({}).maximum, (Vector3f{6, 0, 3}));
    }
}

} // namespace
} // namespace Model::Base
