#include "Core/Types/Composite/Angles.h"
#include "ExpectNear.h"
#include "SimulatorViewFixture.h"

using Core::Types::Composite::Degree;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Model::Base::SimulatorView;
using Platform::Windows::ModifierShift;

namespace {

/// Looks from the front, where a metre is 36.2 pixels.
class GxSimulatorViewDrag : public GxSimulatorView {
protected:
    GxSimulatorViewDrag() : GxSimulatorView(EditingLevel::Everything) {}

    void Select(std::initializer_list<Static*> boxes) {
        {
            const Model::Base::DocumentWriteTransactionLock transaction(project.get());
            for (Static* const box : {&left, &right})
                box->SetSelected(transaction, std::ranges::find(boxes, box) != boxes.end(), false);
        }
        project->GetUndo().Clear();
        ShowFrame();
    }
    void ShowFrame() {
        Settle();
        RunFrames(2);
    }
    void DragBy(Point from, Point way, uint32_t modifiers = 0) {
        PressAt(from);
        for (int i = 1; i <= 4; ++i)
            PointAt({from.x + way.x * i / 4, from.y + way.y * i / 4}, modifiers);
        text = view->GetNavigator().GetStatusText().ToStdString();
        Release(modifiers);
        ShowFrame();
    }
    static Vector3f GetPlace(const Static& box) { return box.GetTransformation().GetTranslation(); }
    /// Everything that a drag has done.
    void ExpectOneStep(const std::string& what) {
        project->GetUndo().Undo();
        ExpectNear(GetPlace(left), {-1.5f, 0, 0}, 1e-5f);
        ExpectNear(GetPlace(right), {1.5f, 0, 0}, 1e-5f);
        EXPECT_FALSE(project->GetUndo().CanUndo()) << what;
        ShowFrame();
    }

    std::string text; ///< what stood beside the selection
};

TEST_F(GxSimulatorViewDrag, TheTakenPointStaysUnderThePointer) {
    GetSavedView().customSolid.Set(0, false);
    GetSavedView().type.Set(SimulatorView::Types::Custom, false);
    GetSavedView().camera->LookAt({-4, 3, 8}, {});
    Select({&right});
    const Point from{245, 160};
    const Point way{-60, 35};
    const std::optional<Vector3f> taken = view->PickWorldPosition({from.x, from.y});
    ASSERT_TRUE(taken);
    DragBy(from, way);
    const std::optional<Vector3f> found = view->PickWorldPosition({from.x + way.x, from.y + way.y});
    ASSERT_TRUE(found);
    const Vector3f moved = GetPlace(right) - Vector3f{1.5f, 0, 0};
    EXPECT_GT(moved.GetLength(), 1);
    ExpectNear(*found - moved, *taken, 0.03f);
    ExpectOneStep("a face");
}

TEST_F(GxSimulatorViewDrag, PlansShowHowFarItGoes) {
    Select({&right});
    DragBy({254, 150}, {36, -18});
    ExpectNear(GetPlace(right), {2.494f, 0.497f, 0}, 1e-3f);
    EXPECT_EQ(text, "ΔX 994.1mm, ΔY 497.1mm");
    ExpectOneStep("a move");
    DragBy({234, 170}, {36, -18}, ModifierShift); // Elsewhere, for it is no double click.
    ExpectNear(GetPlace(right), {2.494f, 0, 0}, 1e-3f);
    ExpectOneStep("a straight one");

    // A sector to the right of the middle. For another selection it begins there anew.
    Select({&left});
    Select({&right});
    DragBy({300, 145}, {10, 10});
    EXPECT_EQ(text, "X 1.776m, Y -276.1mm");
    ExpectNear(GetPlace(right), {1.5f, 0, 0}, 0);
    EXPECT_FALSE(project->GetUndo().CanUndo());
}

TEST_F(GxSimulatorViewDrag, TurnsFollowThePointerInSteps) {
    Select({&left, &right});
    const Point rim{200 + 126, 150 - 16};
    DragBy(rim, {-20, -50}, ModifierShift);
    EXPECT_EQ(text, "20°");
    ExpectNear(GetPlace(right), {1.5f * std::cos(20 * Degree), 1.5f * std::sin(20 * Degree), 0}, 1e-4f);
    ExpectOneStep("a turn");
}

TEST_F(GxSimulatorViewDrag, CornersSpreadTheSelection) {
    Select({&left, &right});
    // However far it is thrown, nothing is mirrored.
    DragBy({100, 103}, {-90, -50});
    EXPECT_NEAR(GetPlace(left).x, -1.5f - 90 / 36.2f * 4 / 5, 0.05f);
    EXPECT_NEAR(GetPlace(right).x, 1.5f - 90 / 36.2f / 5, 0.05f);
    ExpectOneStep("a larger one");
    DragBy({100, 103}, {290, 190});
    EXPECT_LT(GetPlace(left).x, GetPlace(right).x);
    ExpectOneStep("a smaller one");
}

TEST_F(GxSimulatorViewDrag, ThePlanSlidesAtItsEdge) {
    Select({&right});
    const auto getPixel = [this] { return (GetPlace(right).x - GetEye().x) / view->GetPixelSize() + 200; };
    PressAt({254, 150});
    PointAt({20, 150});
    ShowFrame();
    const float atEdge = getPixel();
    for (int i = 0; i < 10; ++i) { // The pointer is put back in between.
        const auto screen = Platform::Windows::GetPointer();
        display->PointAt({screen.x - 8, screen.y});
        Settle();
    }
    EXPECT_NEAR(getPixel(), atEdge, 0.1f);
    EXPECT_NEAR(GetEye().x, -80 * view->GetPixelSize(), 1e-3f);
    const auto screen = Platform::Windows::GetPointer();
    display->PointAt({screen.x + 6, screen.y});
    Settle();
    EXPECT_FALSE(Platform::Windows::GetPointerLock(view->GetHandle()).locked);
    EXPECT_EQ(view->ToClient({Platform::Windows::GetPointer().x, 0}).x, 26);
    PointAt({60, 150});
    Release();
    EXPECT_NEAR(getPixel(), 60, 0.6f);
    ExpectOneStep("with the view");
}

TEST_F(GxSimulatorViewDrag, ADragEndsWithItsSelection) {
    Select({&right});
    PressAt({254, 150});
    PointAt({264, 150});
    {
        const Model::Base::DocumentWriteTransactionLock transaction(project.get());
        right.SetSelected(transaction, false, false);
        left.SetSelected(transaction, true, false);
    }
    PointAt({274, 150});
    PointAt({284, 150});
    Release();
    ExpectNear(GetPlace(left), {-1.5f, 0, 0}, 0);
    EXPECT_FALSE(coordinator.isManipulating);
    ExpectOneStep("one half");
}

} // namespace
