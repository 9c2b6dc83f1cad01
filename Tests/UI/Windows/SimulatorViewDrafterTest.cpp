/*
 * Checks the measuring tool of the simulator view through simulated input and commands. An action
 * starts the tool, pointer moves and clicks feed it, and the tests read its text and points back
 * from the drafter that the view hands out. That drafter is null while nothing is measured, so a
 * test starts the tool before it reads anything. The tests also hold the tool to its way out:
 * which camera remains, which buttons return and what is remembered for the next time.
 */
#include "Core/Types/Composite/Angles.h"
#include "SimulatorViewFixture.h"

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Model::Base::Camera;
using Model::Base::SimulatorView;
using Platform::Windows::Button;
using Platform::Windows::ModifierAlt;
using Platform::Windows::ModifierCtrl;
using Platform::Windows::ModifierShift;

namespace {

class GxSimulatorViewDrafter : public GxSimulatorView {
protected:
    UI::Support::Drafter* GetDrafter() const { return view->GetDrafterHandler().GetDrafter(); }
    // States are refreshed first, since enabled would otherwise be that of an earlier moment. A
    // disabled action gives false without being sent, which lets tests expect a refusal. Two
    // frames run only after the view has taken the action.
    bool Run(Core::Windows::UserAction& action) {
        view->GetCommands().UpdateStates();
        return action.enabled && view->OnUserAction(action) && (RunFrames(2), true);
    }
    void PressEscape() {
        display->Press(Key::Escape);
        display->Release(Key::Escape);
        Settle();
    }
    void ClickAt(Point place, uint32_t modifiers = 0) {
        PressAt(place, modifiers);
        Release(modifiers);
    }
    // A space follows each line, the last one too, so expected texts end with one.
    std::string Read() const {
        std::string text;
        for (const Core::Types::String& line : GetDrafter()->GetReadout())
            text += std::string(line.ToUtf8().get()) + " ";
        return text;
    }
    size_t CountPoints() const { return GetDrafter()->GetPoints().size(); }
};

TEST_F(GxSimulatorViewDrafter, SaysWhereACornerIs) {
    const struct {
        void (Camera::*setView)();
        // The expected places count from the middle of a pixel: 186 is (186.5 - 200) / 36.2 =
        // -0.37 m across, and 110 is (150 - 110.5) / 36.2 = 1.09 m up.
        Point pointer; ///< 5 pixels off; 36 are a metre
        const char* corner;
        const char* pointed;
    } cases[] = {
        {&Camera::SetTopView, {186, 144}, "X: -500mm Z: -50mm ", "X: -370mm Z: -150mm "},
        {&Camera::SetFrontView, {186, 110}, "X: -500mm Y: 1m ", "X: -370mm Y: 1.09m "},
        {&Camera::SetSideView, {205, 110}, "Z: 50mm Y: 1m ", "Z: 150mm Y: 1.09m "},
    };
    // A view that is a little askew must still count as a plan and give readings along the axes.
    // The axis of the turn has length 1, for 0.36 + 0.64 = 1.
    const float slightly = 0.4f * Core::Types::Composite::Degree;
    for (const auto& [setView, pointer, corner, pointed] : cases) {
        Camera& camera = *GetSavedView().camera.Get();
        (camera.*setView)();
        camera.SetFocus(Matrix4f::CreateRotation({0.6f, 0, 0.8f}, slightly) *
                            camera.GetTransformation().WithoutTranslation(),
                        {0, 0, 0}, 10);
        ASSERT_TRUE(Run(actions.measure));
        PointAt(pointer);
        EXPECT_EQ(Read(), corner);
        // With Ctrl the same pointer no longer catches the corner, so the text tells its own
        // place.
        PointAt(pointer, ModifierCtrl);
        EXPECT_EQ(Read(), pointed);
        PressEscape();
    }
}

TEST_F(GxSimulatorViewDrafter, TheReadoutStaysInTheView) {
    ASSERT_TRUE(Run(actions.measure));
    const auto isWithin = [](float value, int32_t limit) {
        return value >= 0 && value <= static_cast<float>(limit);
    };
    // At the rim a text beside the pointer would run out of the picture unless it is moved
    // inwards.
    for (const Point place : {Point{0, 0}, {399, 0}, {0, 299}, {399, 240}, {240, 299}}) {
        PointAt(place);
        UI::Support::PrimitiveBuffer buffer(false);
        view->GetSpace()->RenderWindows(buffer, {400, 300});
        uint32_t letters = 0;
        const auto& triangles = buffer.GetTriangles();
        for (const auto& batch : triangles.batches) {
            if (batch.colorMode != UI::Support::ColorMode::Text)
                continue;
            letters += batch.count;
            for (uint32_t i = batch.first; i < batch.first + batch.count; ++i)
                for (const auto& vertex : triangles.records[i].vertices)
                    EXPECT_TRUE(isWithin(vertex.position.x, 400) && isWithin(vertex.position.y, 300));
        }
        // Without this the test would also pass when no text is drawn at all, as the loop above
        // would check nothing.
        EXPECT_GT(letters, 0) << place.x << ' ' << place.y;
    }
}

TEST_F(GxSimulatorViewDrafter, DrawsLinesUntilItIsClosed) {
    const Matrix4f before = GetSavedView().camera->GetTransformation();
    ASSERT_TRUE(Run(actions.measure));
    ClickAt({20, 20});
    // Shift keeps the line open for further points. Letting go of it ends the line, so the next
    // click starts again with one point.
    ClickAt({60, 20}, ModifierShift);
    ClickAt({60, 60}, ModifierShift);
    EXPECT_EQ(CountPoints(), 3);
    display->Release(Key::Shift);
    Settle();
    ClickAt({20, 90});
    EXPECT_EQ(CountPoints(), 1) << "a new line";
    ClickAt({60, 90});
    ClickAt({20, 120});
    EXPECT_EQ(CountPoints(), 1) << "without Shift, the second point is the last";

    // The point is kept in the world and not in pixels, so it must come out exactly equal after
    // the view has been moved.
    const Vector3f point = GetDrafter()->GetPoints()[0];
    Drag(Button::Left, {100, 150}, {150, 130}, ModifierAlt);
    Drag(Button::Middle, {100, 150}, {150, 130});
    EXPECT_EQ(CountPoints(), 1);
    // Both drags go 50 pixels to the right, 100 together. At a distance of 10 the 300 pixels of
    // height span 2 * 10 * tan(22.5°) = 8.284271 m, so the eye goes 2.76 m to the left.
    EXPECT_NEAR(GetEye().x, -100 * 8.284271f / 300, 1e-4f);
    display->Turn(120);
    Settle();
    EXPECT_EQ(GetDrafter()->GetPoints()[0], point);

    // A release without its press must do nothing. The first full Escape then drops the points,
    // and the second ends the tool and puts the camera back.
    display->Release(Key::Escape);
    Settle();
    EXPECT_EQ(CountPoints(), 1) << "a menu was closed with it";
    PressEscape();
    ASSERT_TRUE(GetDrafter());
    EXPECT_EQ(CountPoints(), 0);
    PressEscape();
    EXPECT_FALSE(GetDrafter());
    EXPECT_EQ(GetSavedView().camera->GetTransformation(), before);
    EXPECT_EQ(GetSavedView().camera->focalDistance, 10);
    EXPECT_FALSE(coordinator.isManipulating);

    ASSERT_TRUE(Run(actions.measure));
    EXPECT_FALSE(FindButton(resources->images.navigationPan)) << "the navigator is out of the way";
    // The view may be turned while measuring, but leaving by the button brings back the camera
    // from before, as Escape does.
    Drag(Button::Left, *FindButton(resources->images.navigationOrtho), {300, 200});
    EXPECT_NE(GetSavedView().camera->GetTransformation(), before);
    ClickAt(*FindButton(resources->images.selectionExit));
    EXPECT_FALSE(GetDrafter());
    EXPECT_EQ(GetSavedView().camera->GetTransformation(), before);
    EXPECT_TRUE(FindButton(resources->images.navigationPan));
}

TEST_F(GxSimulatorViewDrafter, EndsWhenAnAslantViewIsRecalled) {
    Camera& camera = *GetSavedView().camera.Get();
    camera.LookAt({3, 4, 5}, {});
    ASSERT_TRUE(Run(actions.storePosition[0]));
    const Matrix4f aslant = camera.GetTransformation();
    camera.SetTopView();
    ASSERT_TRUE(Run(actions.storePosition[1]));
    ASSERT_TRUE(Run(actions.measure));
    // Recalling a plan keeps the tool. The aslant view ends it, and the camera then stays at the
    // recalled place instead of going back to where measuring began.
    ASSERT_TRUE(Run(actions.recallPosition[1]));
    EXPECT_TRUE(GetDrafter());
    ASSERT_TRUE(Run(actions.recallPosition[0]));
    EXPECT_FALSE(GetDrafter());
    EXPECT_EQ(camera.GetTransformation(), aslant);
}

TEST_F(GxSimulatorViewDrafter, RemembersForEachViewWhetherItDimsTheRest) {
    EXPECT_FALSE(Run(actions.dimBackground)) << "nothing is dim";
    ASSERT_TRUE(Run(actions.measure));
    EXPECT_FALSE(Run(actions.measure)) << "once is enough";
    EXPECT_TRUE(GetDrafter()->isBackgroundDim);
    // This switches the dimming off. The next measurement must start with that choice, and the
    // command must show it by its check mark.
    ASSERT_TRUE(Run(actions.dimBackground));
    PressEscape();
    ASSERT_TRUE(Run(actions.measure));
    EXPECT_FALSE(GetDrafter()->isBackgroundDim);
    view->GetCommands().UpdateStates();
    EXPECT_FALSE(actions.dimBackground.checked);
    PressEscape();

    // These data replace the choice stored before, and the tool starts dim again, as it did the
    // first time.
    const uint8_t ofNewerProgram[] = {2, 0, 0, 0, 0};
    project->uiSettings.SetData(U"Drafter[1]", ofNewerProgram);
    ASSERT_TRUE(Run(actions.measure));
    EXPECT_TRUE(GetDrafter()->isBackgroundDim);

    GetSavedView().type.Set(SimulatorView::Types::Live, true);
    Settle();
    EXPECT_FALSE(GetDrafter()) << "perspective has no measure";
    EXPECT_FALSE(Run(actions.measure));
}

} // namespace
