#include "UI/Support/View/SnapOrchestrator.h"

#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/Cameras/Camera.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Scenery/Static.h"

#include <gtest/gtest.h>

using namespace Model::Base;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;
using UI::Support::SnapOrchestrator;

namespace {

/// Seen from the front, from 10 m away and with a field of view of 45 degrees.
class SnapOrchestratorTest : public testing::Test {
protected:
    std::unique_ptr<Static> MakeBox(Vector2f minimum, Vector2f maximum) {
        const Vector2f size = maximum - minimum;
        BodyModelBuilder builder;
        builder.AddBox({size.x, size.y, 1});
        auto box = std::make_unique<Static>(project.get());
        box->body->model.Store(StoredBodyModel::Share(builder.Finish(), project->bodyModelStore.Get()));
        box->SetTransformation(
            Matrix4f::CreateTranslation(minimum.x + size.x / 2, minimum.y + size.y / 2, -3), false);
        return box;
    }
    void AddBox(Vector2f minimum, Vector2f maximum) { project->objects.Append(MakeBox(minimum, maximum)); }

    /// Where the point ends, and on how many lines.
    std::string Snap(Vector2f point, std::vector<Vector3f> others = {}) const {
        const Vector3f start{point.x, point.y, 0};
        const auto snap = SnapOrchestrator::SnapPoint(*project, view, start, others);
        const Vector3f end = snap.correction.TransformPoint(start);
        EXPECT_EQ(end.z, 0);
        char text[80];
        std::snprintf(text, sizeof text, "%.2f %.2f, %zu", end.x, end.y, snap.guideLines.size());
        return text;
    }

    const std::unique_ptr<Project> project = Project::Create();
    SnapOrchestrator::View view{
        .bounds = {.matrix = Matrix4f::CreateTranslation(0, 0, -10)},
        .size = {16, 8.284271f},
    };
};

TEST_F(SnapOrchestratorTest, PointsSnapToCornersThenCrossingsThenLines) {
    AddBox({-1, -0.5f}, {1, 0.5f});
    AddBox({3.5f, 1}, {4.5f, 3});
    AddBox({-6, 0.62f}, {-4, 1.5f});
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
    EXPECT_EQ(Snap({2.2f, -0.71f}, {{2.1f, 3.5f, 7}}), "2.10 -0.71, 1") << "below another point";
}

TEST_F(SnapOrchestratorTest, OnlyWhatIsShownCatchesPoints) {
    auto& group = static_cast<Group&>(*project->objects.Append(std::make_unique<Group>(project.get())));
    group.SetTransformation(Matrix4f::CreateTranslation(5, 3, 0), false);
    Object& box = *group.members.Append(MakeBox({1, 1}, {2, 2}));
    auto& layer = *project->layers.Append(std::make_unique<Layer>(project.get()));
    box.layer.Set(&layer, false);
    project->objects.Append(Camera::CreateDefault(project.get()))
        ->SetTransformation(Matrix4f::CreateTranslation(-4, -3, 0), false);
    AddBox({7, 4.2f}, {7.5f, 6});

    EXPECT_EQ(Snap({5.1f, 3.1f}), "5.00 3.00, 2") << "the centre of a group";
    EXPECT_EQ(Snap({5.55f, 3.55f}), "5.55 3.55, 0") << "no edge of a group";
    EXPECT_EQ(Snap({-4.1f, -3.1f}), "-4.10 -3.10, 0") << "a camera";
    EXPECT_EQ(Snap({7.1f, 4.1f}), "7.10 4.10, 0") << "a corner outside of the view";

    EXPECT_EQ(Snap({2.1f, 2.1f}), "2.00 2.00, 2");
    group.SetHidden(true, false);
    EXPECT_EQ(Snap({2.1f, 2.1f}), "2.10 2.10, 0");
    view.hiddenObjects = true;
    EXPECT_EQ(Snap({2.1f, 2.1f}), "2.00 2.00, 2");
    FilterSet layers(project.get());
    view.filterSet = &layers;
    EXPECT_EQ(Snap({2.1f, 2.1f}), "2.10 2.10, 0");
    layers.AddLayer(layer, false);
    EXPECT_EQ(Snap({2.1f, 2.1f}), "2.00 2.00, 2");
}

} // namespace
