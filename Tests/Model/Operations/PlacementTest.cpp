#include "ExpectNear.h"
#include "Model/Base/Cameras/Camera.h"
#include "Model/Base/Scenery/FocusPlane.h"
#include "Model/Operations/Placement/FrameExtentOperation.h"
#include "Model/Operations/Placement/GetCenterOperation.h"
#include "Model/Operations/Placement/GetExtentOperation.h"
#include "Model/Wizards/Box.h"
#include "OperationTest.h"

namespace Model::Operations {
namespace {

using namespace Base;
using Core::Types::Composite::Extent;
using Core::Types::Composite::Vector3f;

class PlacementTest : public OperationTest {
protected:
    Wizards::Box& AddBox(float width, float height, const Matrix4f& place, Group* group = nullptr) {
        auto& box = Add<Wizards::Box>(place, group);
        box.width.Set(width, false);
        box.height.Set(height, false);
        box.depth.Set(0.5f, false);
        return box;
    }
    static Vector3f GetSize(const Extent& extent) { return extent.maximum - extent.minimum; }
};

TEST_F(PlacementTest, FramesWhatIsThere) {
    Camera camera(project.get());
    camera.LookAt({3, 2, 30}, {3, 2, 0});
    const auto frame = [&](FilterMode mode) { FrameExtentOperation::Run(*project, camera, mode, {}, 2); };
    const Matrix4f before = camera.GetTransformation();
    frame(FilterMode::All);
    EXPECT_EQ(camera.GetTransformation(), before);

    Wizards::Box& box = AddBox(4, 2, At(10, 0, -5));
    const Extent bounds = box.GetBounds({});
    const Vector3f middle = (bounds.minimum + bounds.maximum) * 0.5f;
    frame(FilterMode::Selected);
    EXPECT_EQ(camera.GetTransformation(), before);
    frame(FilterMode::All);
    EXPECT_NEAR((camera.GetTransformation().GetTranslation() - middle).GetLength(), 4.35f, 0.01f);
    ExpectNear(camera.GetFocusPoint(), middle, 0.001f);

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
    const auto& plane = Add<FocusPlane>(At(-30));
    EXPECT_FALSE(GetExtentOperation::GetObjectsExtent({}).valid);
    EXPECT_NEAR(GetSize(GetExtentOperation::GetObjectsExtent({&box, &other, &hidden})).x, 5, 0.001f);

    Select({&group, &box, &other});
    const auto measure = [&] { return GetSize(GetExtentOperation::GetObjectExtent(group, {}, false)); };
    group.SetTransformation(At(2), false);
    ExpectNear(measure(), {5, 1, 0.5f}, 0.001f); // Without a cube in the middle.

    GetExtentOperation all({}, GetExtentOperation::IncludeHidden);
    all.VisitProject(*project);
    EXPECT_NEAR(GetSize(all.GetExtent()).x, 10, 0.001f); // Without the plane.
    EXPECT_EQ(plane.GetKind(), Object::Kind::FocusPlane);

    Select({&other});
    EXPECT_NEAR(GetExtentOperation::GetObjectExtent(group, {}, false).minimum.x, 3.5f, 0.001f);
    ExpectNear(GetCenterOperation::Run(hidden), {9, 0, 0}, 0.001f);
}

} // namespace
} // namespace Model::Operations
