/*
 * Checks where annotations lie, how they are turned to stay readable, and how they follow their
 * object. A small label with a fixed box, attached to a plain object, makes the expected places
 * easy to work out; a real truss serves for the reading direction. Most expectations come from
 * ViewCases, which gives for each plot view the world directions that run right and down on the
 * screen. Matrices apply from left to right, so a turn times a translation turns first and then
 * moves.
 */
#include "Model/Base/Scenery/Annotation.h"

#include "ExpectNear.h"
#include "Model/Base/Document/DocumentNodeProperty.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/TextMetrics.h"
#include "Model/Base/Trusses/Truss.h"

#include <gtest/gtest.h>

namespace Model::Base {
namespace {

using Core::Types::Composite::Extent;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

class TestLabel : public Annotation {
public:
    // The label is tied to its object from the start, so the object must already exist and outlive
    // it.
    explicit TestLabel(Object& object) : Annotation(0x7D0000, object, {}) {}

    /// From the middle of the label one unit to the right and two down.
    LabelDrawing GetDrawing(const BoundsRequest&) const override {
        return {.boxes = {{.middle = {0.5f, 1}, .size = {1, 2}}}};
    }
};

class LabelledObject : public Object {
public:
    explicit LabelledObject(Project* project) : Object(Kind::Static, OnPlots::Movable, project, 0x7C0000) {
        // The label gets the object itself, which is why it is made in the body, when the base
        // class and the property are complete.
        label.Set(std::make_unique<TestLabel>(*this), false);
    }

    DocumentNodeProperty<TestLabel> label{this, 0x7C0001};
};

struct ViewCase {
    PlotView view;
    PlotSpace space;
    Vector3f right; ///< On the screen.
    Vector3f down;
    Matrix4f quarterTurn; ///< In the plane of the screen.
    Matrix4f mirrored;    ///< There, from left to right.
};

// Both matrices leave the viewing axis alone. From the top, the quarter turn swaps X and Z with
// one sign changed and keeps Y, while the mirrored one negates X. In the section the screen's
// right is Z, so there Z is negated.
const ViewCase ViewCases[] = {
    {PlotView::Top,
     PlotSpace::Top,
     {1, 0, 0},
     {0, 0, 1},
     {{0, 0, 1, 0, 0, 1, 0, 0, -1, 0, 0, 0, 0, 0, 0, 1}},
     {{-1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}}},
    {PlotView::Front,
     PlotSpace::Front,
     {1, 0, 0},
     {0, -1, 0},
     {{0, 1, 0, 0, -1, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}},
     {{-1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}}},
    {PlotView::Section,
     PlotSpace::Section,
     {0, 0, 1},
     {0, -1, 0},
     {{1, 0, 0, 0, 0, 0, 1, 0, 0, -1, 0, 0, 0, 0, 0, 1}},
     {{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, -1, 0, 0, 0, 0, 1}}},
};

TEST(Annotation, LiesAlongItsObjectAndRunsDownTheScreenInEachView) {
    const std::unique_ptr<Project> project = Project::Create();
    auto& object = static_cast<LabelledObject&>(
        *project->objects.Append(std::make_unique<LabelledObject>(project.get())));
    const TestLabel& label = *object.label.Get();
    for (const ViewCase& test : ViewCases) {
        SCOPED_TRACE(static_cast<int>(test.view));
        for (const Matrix4f& turn : {Matrix4f(), test.quarterTurn}) {
            object.SetTransformation(turn * Matrix4f::CreateTranslation(5, 6, 7), false);
            // The plane's first axis is the label's reading direction, its second runs down the
            // lines, and its origin is the object's. Both axes must turn along with the object.
            const Matrix4f matrix = label.GetLabelPlane(test.view);
            ExpectNear(matrix.TransformDirection({1, 0, 0}), turn.TransformDirection(test.right));
            ExpectNear(matrix.TransformDirection({0, 1, 0}), turn.TransformDirection(test.down));
            ExpectNear(matrix.GetTranslation(), {5, 6, 7});
        }
    }
}

TEST(Annotation, IsReadFromBelowOrFromTheRight) {
    const std::unique_ptr<Project> project = Project::Create();
    auto& truss = static_cast<Truss&>(*project->objects.Append(std::make_unique<Truss>(project.get())));
    for (const ViewCase& test : ViewCases) {
        // Points into the screen, away from the viewer: for the top view (1, 0, 0) x (0, 0, 1) =
        // (0, -1, 0). Turning about it keeps the truss in the plane of the screen.
        const Vector3f axis = test.right.Cross(test.down);
        // It runs to the right.
        const Matrix4f level =
            test.view == PlotView::Section ? Matrix4f::CreateRotationY(-1.5707964f) : Matrix4f();
        ExpectNear(level.GetAxis(0), test.right);
        for (int degrees = 0; degrees < 360; degrees += 5) {
            SCOPED_TRACE(testing::Message() << static_cast<int>(test.view) << ": " << degrees);
            const Matrix4f turn = Matrix4f::CreateRotation(axis, static_cast<float>(degrees) * 0.017453293f);
            truss.SetTransformation(level * turn, false);
            // The mirrored offset turns the plane inside out, yet the final label matrix must
            // still show legible text.
            for (const Matrix4f& offset : {Matrix4f(), test.mirrored}) {
                truss.annotation->FindPlotTransformation(test.space)->Set(offset, false);
                const Matrix4f matrix =
                    Annotation::GetLabelMatrix(test.view, truss.annotation->GetLabelPlane(test.view));
                const Vector3f along = matrix.GetAxis(0);
                // The text may run against the truss, but not across it, hence the absolute value.
                EXPECT_NEAR(std::abs(along.Dot(truss.GetTransformation().GetAxis(0))), 1, 1e-5f);
                // Right, down and into the screen form a right-handed set. Mirrored text would
                // give -1 here.
                EXPECT_NEAR(along.Cross(matrix.GetAxis(1)).Dot(axis), 1, 1e-5f) << "mirrored";
                // The text has to run to the right. For an upright truss the first part is about 0
                // and the small second part decides: running up gives 0 + 0.001 and passes,
                // running down gives -0.001 and fails. At 85 degrees the first part is already
                // 0.087, so the second no longer matters.
                EXPECT_GT(along.Dot(test.right) - 1e-3f * along.Dot(test.down), 0) << "on its head";
            }
        }
    }
}

TEST(Annotation, CanBeMovedInOneViewOnly) {
    const std::unique_ptr<Project> project = Project::Create();
    auto& object = static_cast<LabelledObject&>(
        *project->objects.Append(std::make_unique<LabelledObject>(project.get())));
    TestLabel& label = *object.label.Get();
    for (const ViewCase& test : ViewCases) {
        SCOPED_TRACE(static_cast<int>(test.view));
        object.SetTransformation(test.quarterTurn * Matrix4f::CreateTranslation(5, 6, 7), false);
        const Matrix4f move = Matrix4f::CreateTranslation(test.right * 3);
        // The move in world space must have no effect. If it had, the label would end up 6 units
        // to the right instead of 3.
        label.Transform(PlotSpace::World, move, Object::TransformMode::AboutOrigin, true);
        label.Transform(test.space, move, Object::TransformMode::AboutOrigin, true);

        Object::BoundsRequest request{.view = test.view, .mode = BoundsMode::Plot};
        const Extent bounds = label.GetBounds(request);
        // The far corner of the box, 1 right and 2 down, turns with the object. The move doesn't:
        // from the top, the label's origin goes from (5, 6, 7) to (8, 6, 7), whatever the turn.
        const Vector3f corner = test.quarterTurn.TransformDirection(test.right + test.down * 2);
        Extent expected;
        expected.Include(Vector3f{5, 6, 7} + test.right * 3);
        expected.Include(Vector3f{5, 6, 7} + test.right * 3 + corner);
        ExpectNear(bounds.minimum, expected.minimum);
        ExpectNear(bounds.maximum, expected.maximum);

        // Back to where the object itself is drawn in this view.
        object.FindPlotTransformation(test.space)->Set(Matrix4f::CreateTranslation(1, 1, 1), false);
        label.ResetPlotTransformation(test.space, true);
        EXPECT_EQ(label.FindPlotTransformation(test.space)->Get(), Matrix4f::CreateTranslation(1, 1, 1));
    }
    // A hidden label takes up no room, so its bounds are not valid.
    label.shown.Set(false, true);
    EXPECT_FALSE(label.GetBounds({.view = PlotView::Top, .mode = BoundsMode::Plot}).valid);
}

TEST(Annotation, MakesRoomForItsText) {
    struct Metrics : TextMetrics {
        // Each character is one unit wide, which makes the expected widths easy to work out.
        float MeasureText(const Core::Types::String& text) const override {
            return static_cast<float>(text.GetLength());
        }
    } metrics;
    const std::unique_ptr<Project> project = Project::Create();
    // Not part of the project, so it must be declared after it to be destroyed first.
    LabelledObject object(project.get());
    const TestLabel& label = *object.label.Get();
    // The line height is 1.22 times the text size, 0.122 here. Measured text is 3 * 0.1 wide plus
    // a margin of 0.6 line heights, 0.3732 in all. Without metrics the width is 0.8 line heights,
    // and even an empty text keeps its full height.
    EXPECT_FLOAT_EQ(label.MeasureLabel(&metrics, U"123", 0.1f).x, 0.6f * 0.122f + 0.3f);
    EXPECT_FLOAT_EQ(label.MeasureLabel(nullptr, U"123", 0.1f).x, 0.8f * 0.122f);
    EXPECT_FLOAT_EQ(label.MeasureLabel(nullptr, U"", 0.1f).y, 0.122f);
}

TEST(Annotation, FollowsItsObjectWithoutStepsOfItsOwn) {
    const std::unique_ptr<Project> project = Project::Create();
    Layer* const layer = project->layers.Append(std::make_unique<Layer>(project.get()));
    auto& object = static_cast<LabelledObject&>(
        *project->objects.Append(std::make_unique<LabelledObject>(project.get())));
    const TestLabel& label = *object.label.Get();

    object.layer.Set(layer, true);
    object.SetTransformation(Matrix4f::CreateTranslation(1, 2, 3), true);
    EXPECT_EQ(label.layer.Get(), layer);
    EXPECT_EQ(label.GetTransformation(), object.GetTransformation());

    // Three steps were made on the object: append, layer and transformation. Three undos have to
    // take back exactly these; a step recorded by the label itself would shift every check below.
    project->GetUndo().Undo();
    EXPECT_EQ(label.GetTransformation(), Matrix4f());
    project->GetUndo().Undo();
    EXPECT_EQ(label.layer.Get(), nullptr);
    project->GetUndo().Undo();
    EXPECT_TRUE(project->objects.IsEmpty());
    project->GetUndo().Redo();
    project->GetUndo().Redo();
    // The label reference is still valid, because the history keeps the removed object and redo
    // brings back the same one.
    EXPECT_EQ(label.layer.Get(), layer);
}

} // namespace
} // namespace Model::Base
