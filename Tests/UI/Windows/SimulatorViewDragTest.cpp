/*
 * Drags the selection with a simulated pointer and checks where the boxes end up, what the status
 * text says and what undo takes back. Two boxes stand at x = -1.5 and 1.5, and each test selects
 * from them, presses on a part of the navigator, moves and lets go. Selecting clears the undo
 * history, so whatever can be undone afterwards comes from the test itself. The later tests break
 * into a drag by undo, Escape or a new selection, or leave the moving of objects for lamps and
 * pictures.
 */
#include "Core/Types/Composite/Angles.h"
#include "Core/Windows/KeyBinding.h"
#include "ExpectNear.h"
#include "Model/Base/Resources/MappingRegion.h"
#include "Model/Base/Resources/TextureGenerator.h"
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
    // Objects can be changed at this level, which the drags here depend on.
    GxSimulatorViewDrag() : GxSimulatorView(EditingLevel::Everything) {}

    // Boxes that are not named are deselected, so an empty list leaves nothing selected. The
    // transaction ends with its block, before messages are handled and frames are drawn.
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
    // The way is divided into four moves, since a drag has to begin before it can go on. Whole
    // numbers are cut towards zero: {36, -18} passes {9, -4}, {18, -9} and {27, -13}, and the last
    // move hits the end exactly. The text is read while the button is still down, for it belongs
    // to the drag.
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
        // A single undo must bring both boxes back to their first places and leave nothing more to
        // undo. This holds only for a history that was empty before the drag. Afterwards the scene
        // is ready for another drag.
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
    // The place in the world under the pointer is compared before and after. Less the way of the
    // box, both must be the same point of its face.
    const std::optional<Vector3f> taken = view->PickWorldPosition({from.x, from.y});
    ASSERT_TRUE(taken);
    DragBy(from, way);
    const std::optional<Vector3f> found = view->PickWorldPosition({from.x + way.x, from.y + way.y});
    ASSERT_TRUE(found);
    const Vector3f moved = GetPlace(right) - Vector3f{1.5f, 0, 0};
    // Otherwise a drag that does nothing might pass.
    EXPECT_GT(moved.GetLength(), 1);
    ExpectNear(*found - moved, *taken, 0.03f);
    ExpectOneStep("a face");
}

TEST_F(GxSimulatorViewDrag, PlansShowHowFarItGoes) {
    Select({&right});
    DragBy({254, 150}, {36, -18});
    // 36 pixels are 36 / 36.21 = 0.994 m and 18 are 0.497 m, so x becomes 1.5 + 0.994. Pixels
    // count downwards, hence -18 leads up.
    ExpectNear(GetPlace(right), {2.494f, 0.497f, 0}, 1e-3f);
    EXPECT_EQ(text, "ΔX 994.1mm, ΔY 497.1mm");
    ExpectOneStep("a move");
    // Shift keeps the longer of the two ways: x goes as before and y stays 0.
    DragBy({234, 170}, {36, -18}, ModifierShift); // Elsewhere, for it is no double click.
    ExpectNear(GetPlace(right), {2.494f, 0, 0}, 1e-3f);
    ExpectOneStep("a straight one");

    // A sector to the right of the middle. For another selection it begins there anew.
    Select({&left});
    Select({&right});
    // This drag moves the pivot and not the box. The text therefore gives a place instead of a
    // difference: 10 pixels are 0.276 m, so X is 1.776 m and Y is -0.276 m. No undo step comes of
    // it.
    DragBy({300, 145}, {10, 10});
    EXPECT_EQ(text, "X 1.776m, Y -276.1mm");
    ExpectNear(GetPlace(right), {1.5f, 0, 0}, 0);
    EXPECT_FALSE(project->GetUndo().CanUndo());
}

TEST_F(GxSimulatorViewDrag, TheSelectionSnapsToItsNeighbours) {
    Select({&right});
    PressAt({254, 150});
    PointAt({254, 146});
    PointAt({254, 143});
    // Had the box followed the pointer by 7 pixels, its edge would be at 107 and a pick at 110
    // would hit it.
    RunFrames(2);
    // It is drawn where it will be: the upper edge lies at 114 still.
    EXPECT_TRUE(view->PickObjects({254, 110}, {254, 110}, false).result.items.empty());
    Release();
    ShowFrame();
    ExpectNear(GetPlace(right), {1.5f, 0, 0}, 1e-4f);
    ExpectOneStep("with the snap");
    // With Ctrl nothing snaps, and 7 pixels remain 7 / 36.2 = 0.193 m.
    DragBy({234, 170}, {0, -7}, Platform::Windows::ModifierCtrl);
    ExpectNear(GetPlace(right), {1.5f, 0.193f, 0}, 1e-3f);
    ExpectOneStep("without");
}

TEST_F(GxSimulatorViewDrag, AClickMovesNothing) {
    right.SetTransformation(Matrix4f::CreateTranslation(1.5f, 0.1f, 0),
                            false); // Near to where it would snap.
    Select({&right});
    PressAt({254, 150});
    using Core::Windows::KeyCode;
    // A change of modifiers makes the navigator look at the drag again though the pointer has not
    // moved. That must not pull the box over the last 0.1 m to its neighbour's height.
    view->GetNavigator().OnKey(KeyCode::Modifier, true, ModifierShift);
    view->GetNavigator().OnKey(KeyCode::Modifier, false, 0);
    Release();
    ExpectNear(GetPlace(right), {1.5f, 0.1f, 0}, 0);
    EXPECT_FALSE(project->GetUndo().CanUndo());
}

TEST_F(GxSimulatorViewDrag, TurnsFollowThePointerInSteps) {
    Select({&left, &right});
    // Seen from the middle at {200, 150}, this lies at 7.2° and the end of the drag, {306, 84}, at
    // 31.9°. With Shift the 24.7° between them become 20°. Both boxes turn about the middle
    // between them, so the right one stays on a circle of 1.5 m.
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
    // The opposite edge at x = 2.5 stays where it is, and the selection is 5 m wide. The left box
    // is 4 m away from that edge and gets 4/5 of the 2.49 m, the right one is 1 m away and gets
    // 1/5.
    EXPECT_NEAR(GetPlace(left).x, -1.5f - 90 / 36.2f * 4 / 5, 0.05f);
    EXPECT_NEAR(GetPlace(right).x, 1.5f - 90 / 36.2f / 5, 0.05f);
    ExpectOneStep("a larger one");
    // The opposite corner is at about {290, 186}, and this drag ends beyond it at {390, 293}. The
    // boxes must keep their order all the same.
    DragBy({100, 103}, {290, 190});
    EXPECT_LT(GetPlace(left).x, GetPlace(right).x);
    ExpectOneStep("a smaller one");
    EXPECT_TRUE(view->GetCommands().Run(actions.group));
    ShowFrame();
    // At the same place a group gives the text of a move, since there is nothing to spread.
    DragBy({100, 103}, {30, 20});
    EXPECT_TRUE(text.starts_with("Δ")) << "A group is one thing: " << text;
}

TEST_F(GxSimulatorViewDrag, ThePlanSlidesAtItsEdge) {
    Select({&right});
    // Where the box is on the screen, with the way of the eye taken off. It can stay the same
    // while box and view both move.
    const auto getPixel = [this] { return (GetPlace(right).x - GetEye().x) / view->GetPixelSize() + 200; };
    PressAt({254, 150});
    PointAt({20, 150});
    ShowFrame();
    const float atEdge = getPixel();
    for (int i = 0; i < 10; ++i) { // The pointer is put back in between.
        // The pointer is asked for each time because it does not stay where the last move took it.
        // Ten moves of 8 pixels slide the view by 80.
        const auto screen = Platform::Windows::GetPointer();
        display->PointAt({screen.x - 8, screen.y});
        Settle();
    }
    EXPECT_NEAR(getPixel(), atEdge, 0.1f);
    EXPECT_NEAR(GetEye().x, -80 * view->GetPixelSize(), 1e-3f);
    const auto screen = Platform::Windows::GetPointer();
    // Moving inwards ends the slide. The pointer is free again and goes on from the edge: 20 + 6 =
    // 26.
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
        // The selection changes while the button is down. The moves after it must not carry the
        // newly selected box along, and what the first one has gone remains a single step.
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

TEST_F(GxSimulatorViewDrag, UndoTakesADragBackThatIsStillGoingOn) {
    const auto getPivot = [this] { return view->GetNavigator().GetPivot(); };
    Select({&right});
    PressAt({254, 150});
    PointAt({264, 150});
    // Ctrl keeps the snap out, so the pivot follows the pointer by 20 pixels to about 2.05.
    PointAt({274, 150}, Platform::Windows::ModifierCtrl);
    EXPECT_GT(getPivot().x, 1.9f);
    view->GetCommands().Run(actions.undo);
    // The button is still down after the undo, but the drag is over and further moves must not
    // start it again.
    PointAt({284, 150});
    Release();
    ShowFrame();
    ExpectNear(GetPlace(right), {1.5f, 0, 0}, 0);
    ExpectNear(getPivot(), {1.5f, 0, 0}, 1e-5f);
    EXPECT_FALSE(project->GetUndo().CanUndo());
}

TEST_F(GxSimulatorViewDrag, UndoTakesAPivotBackThatWasPlacedByHand) {
    const auto getPivot = [this] { return view->GetNavigator().GetPivot(); };
    // A frame is drawn after the step, so that the navigator has seen it before the pivot is read.
    const auto replay = [this](Core::Windows::UserAction& action) {
        view->GetCommands().Run(action);
        ShowFrame();
    };
    Select({&right});
    DragBy({300, 145}, {10, 10});
    const Vector3f placed = getPivot();
    DragBy({254, 150}, {36, -18}, Platform::Windows::ModifierCtrl);
    const Vector3f moved = getPivot();
    // A pivot placed by hand goes along with the drag and keeps its distance to the box.
    ExpectNear(moved - placed, GetPlace(right) - Vector3f{1.5f, 0, 0}, 1e-4f);
    EXPECT_GT(moved.x, placed.x + 0.9f);
    replay(actions.undo);
    ExpectNear(getPivot(), placed, 1e-5f);
    replay(actions.redo);
    ExpectNear(getPivot(), moved, 1e-5f);
    replay(actions.undo);
    right.unit.Set(U"1", true); // Both leave it where it is.
    right.unit.Set(U"2", true);
    // This takes back the second change of the unit, which has nothing to do with the drag, so the
    // pivot must not jump to the place of some other step.
    replay(actions.undo);
    ExpectNear(getPivot(), placed, 1e-5f);
    Select({&left}); // It turns about its own middle.
    ExpectNear(getPivot(), {-1.5f, 0, 0}, 1e-5f);
}

TEST_F(GxSimulatorViewDrag, EscapeTakesADragBack) {
    Select({&right});
    // This one can be undone. It lies below the drags in the history and shows at the end whether
    // Escape took back too much or too little.
    left.SetHidden(true, true);
    const Vector3f pivot = view->GetNavigator().GetPivot();
    PressAt({254, 150});
    PointAt({264, 150});
    PointAt({284, 150});
    EXPECT_GT(GetPlace(right).x, 2);
    Press(Key::Escape);
    // After Escape the button is still down, but the moves no longer count. The box stays
    // selected, since this Escape was meant for the drag alone.
    PointAt({294, 150});
    Release();
    ShowFrame();
    ExpectNear(GetPlace(right), {1.5f, 0, 0}, 0);
    ExpectNear(view->GetNavigator().GetPivot(), pivot, 0);
    EXPECT_EQ(GetSelected(), "right");
    EXPECT_FALSE(coordinator.isManipulating);
    PressAt({234, 170});
    // There is no step of this drag to take back, so an undo here would hit the hiding of the left
    // box.
    Press(Key::Escape); // Nothing has moved yet.
    Release();
    EXPECT_TRUE(left.IsHidden());
    project->GetUndo().Undo();
    EXPECT_FALSE(left.IsHidden() || project->GetUndo().CanUndo());
}

TEST_F(GxSimulatorViewDrag, LampsArePointedWhereTheirLightIsSeen) {
    using EditMode = UI::Windows::SimulatorViewWindow::EditMode;
    GetSavedView().type.Set(SimulatorView::Types::Live, false);
    Select({&right});
    view->SetEditMode(EditMode::Focus);
    ShowFrame();
    EXPECT_EQ(view->GetEditMode(), EditMode::Focus);
    // The mode survives the frames of a live view but not the change to wireframe.
    GetSavedView().type.Set(SimulatorView::Types::Wireframe, false);
    ShowFrame();
    EXPECT_EQ(view->GetEditMode(), EditMode::None);
}

TEST_F(GxSimulatorViewDrag, PicturesMoveOnTheirObjects) {
    using Core::Types::Composite::Extent;
    using EditMode = UI::Windows::SimulatorViewWindow::EditMode;
    // Gives false for a disabled action without sending it, so the test can also ask what is not
    // allowed. Frames are drawn only after an action was handled.
    const auto choose = [this](Core::Windows::UserAction& action) {
        view->GetCommands().UpdateStates();
        return action.enabled && Core::Windows::DispatchUserAction(*view, action) && (ShowFrame(), true);
    };
    // The matrix leads from the unit square of the picture into the world, so its two corners tell
    // place and size.
    const auto expectPicture = [this](const Vector3f& lowerLeft, const Vector3f& upperRight) {
        const Matrix4f place = right.GetPicturePlaces(nullptr).at(0);
        ExpectNear(place.TransformPoint({0, 0, 0}), lowerLeft, 1e-3f);
        ExpectNear(place.TransformPoint({1, 1, 0}), upperRight, 1e-3f);
    };
    auto material = std::make_unique<Model::Base::Material>(project.get());
    material->width.Set(1, false);
    material->height.Set(1, false);
    using Model::Base::TextureGenerator;
    material->textureGenerator.Set(
        project->textureGenerators.AppendWithoutUndo(
            std::make_unique<TextureGenerator>(project.get(), TextureGenerator::Kind::Matrix)),
        false);
    right.material.material.Set(std::move(material), false);
    auto& region =
        *project->mappingRegions.Append(std::make_unique<Model::Base::MappingRegion>(project.get()));
    region.width.Set(960, false);
    Select({&right});
    EXPECT_FALSE(choose(actions.resetMapping));
    ASSERT_TRUE(choose(actions.mapMaterial));
    // While a picture is being mapped, these commands must not reach the object under it.
    EXPECT_FALSE(choose(actions.deleteSelected) || choose(actions.deselect));

    expectPicture({1.5f, 0, 0}, {2.5f, 1, 0});
    project->GetUndo().Clear();
    DragBy({272, 140}, {-36, 18});
    // The picture is 1 m wide and high and goes 0.994 m to the left and 0.497 m down. The box
    // itself stays.
    expectPicture({0.506f, -0.497f, 0}, {1.506f, 0.503f, 0});
    ExpectOneStep("a picture");
    expectPicture({1.5f, 0, 0}, {2.5f, 1, 0});
    EXPECT_TRUE(choose(actions.mapMappingToExtents));
    // Now it covers the front of the box, which is 2 m wide and high and lies at z = 0.05.
    expectPicture({0.5f, -1, 0.05f}, {2.5f, 1, 0.05f});
    view->SetEditedRegion(&region); // The left half.
    EXPECT_TRUE(choose(actions.mapMappingToExtents));
    // The region is to fill the same 2 m. As it is half of the picture, the whole becomes 4 m wide
    // and reaches from 0.5 to 4.5.
    expectPicture({0.5f, -1, 0.05f}, {4.5f, 1, 0.05f});
    EXPECT_TRUE(choose(actions.clearMappingRegion) && choose(actions.resetMapping));
    ExpectNear(GetPlace(right), {1.5f, 0, 0}, 0);

    Press(Key::Escape);
    ShowFrame();
    EXPECT_EQ(view->GetEditMode(), EditMode::None);
    EXPECT_TRUE(choose(actions.mapMaterial));
    // Without a selection there is nothing to map, so the mode ends by itself, as it does with
    // Escape.
    Select({});
    EXPECT_EQ(view->GetEditMode(), EditMode::None);
}

} // namespace
