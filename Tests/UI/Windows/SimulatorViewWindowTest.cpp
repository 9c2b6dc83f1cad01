/*
 * Tests how the simulator view reacts to the mouse, to changes of the project and to the loss of
 * textures. Input goes through the simulated display, and the results are read from the camera,
 * the selection, the number of frames or the pixels drawn. Many expected numbers follow from the
 * fixture's geometry: a view of 400 x 300 pixels, 10 m away from two boxes. Changing the window's
 * size or the boxes' places means working them out again.
 */
#include "Model/Base/Fixtures/LightingShape.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Trusses/Truss.h"
#include "Platform/Gx/OpenGl.h"
#include "SimulatorViewFixture.h"
#include "UI/Windows/Universes/UniverseView.h"

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Model::Base::SimulatorView;
using Platform::Windows::Button;
using Platform::Windows::ModifierCtrl;
using Platform::Windows::ModifierShift;

namespace {

TEST_F(GxSimulatorView, TheMouseMovesTheCamera) {
    PointAt({200, 150});
    display->Turn(120);
    Settle();
    // One notch of the wheel is 0.663 * 1000 / 300 = 2.21 m here, which takes the eye from 10 to
    // 7.79.
    EXPECT_NEAR(GetEye().z, 10 - 0.663f * 1000 / 300, 2e-3f); // With 1,000 rows, it would be 0.663 m.
    // Back to the start, so that the radius of the turn is 10 again.
    GetSavedView().camera->LookAt({0, 0, 10}, {});
    // 180 pixels make 90 degrees, so a pixel is half a degree.
    Drag(Button::Middle, {100, 150}, {280, 150});
    EXPECT_NEAR((GetEye() - Vector3f{-10, 0, 0}).GetLength(), 0, 1e-3f) << "a quarter turn";
    EXPECT_FALSE(coordinator.isManipulating);
}

TEST_F(GxSimulatorView, AViewThatIsRecalledInADragStays) {
    PointAt({100, 150});
    display->Press(Button::Middle);
    PointAt({105, 150});
    // Changes the camera while the button is still down. The next movement has to go on from here;
    // a drag that kept the camera from its start would bring the eye back to a distance of 10. The
    // direction may turn a little, so the length alone is checked.
    GetSavedView().camera->LookAt({0, 0, 30}, {});
    PointAt({106, 150});
    display->Release(Button::Middle);
    Settle();
    EXPECT_NEAR(GetEye().GetLength(), 30, 1e-3f);
}

TEST_F(GxSimulatorView, DrawsWhenThereIsAReason) {
    const auto countFrames = [this] {
        // Settling is counted too, so a frame drawn there does not escape.
        view->frames = 0;
        Settle();
        RunFrames(10);
        return view->frames;
    };
    EXPECT_EQ(countFrames(), 0);
    left.SetHidden(true, true);
    EXPECT_EQ(countFrames(), 1);
    // Two changes before the next frame share one drawing.
    left.plotTopTransformation.Set(Matrix4f::CreateTranslation(1, 0, 0), true);
    GetSavedView().camera->LookAt({0, 0, 12}, {});
    EXPECT_EQ(countFrames(), 1);
    // Nothing in the picture depends on this, so the change must not cause a frame.
    project->projectLocation.Set(U"Elsewhere", true);
    EXPECT_EQ(countFrames(), 0);
    // A live view draws in each of the ten frames, even though nothing changes.
    GetSavedView().type.Set(SimulatorView::Types::Live, true);
    EXPECT_EQ(countFrames(), 10);

    GetSavedView().type.Set(SimulatorView::Types::Wireframe, true);
    // Uses up the frame that the change of type causes. Its number does not matter here.
    countFrames();
    const auto suspend = [this](bool isSuspended) {
        for (UI::Support::ProjectCoordinatorHandler* const handler : coordinator.handlers)
            handler->SetRenderingSuspended(isSuspended);
    };
    suspend(true);
    left.SetHidden(false, true);
    // The change falls into the pause. It must not be forgotten, but drawn once when rendering
    // resumes.
    countFrames();
    suspend(false);
    EXPECT_EQ(countFrames(), 1) << "what has changed meanwhile";
}

/// Of textures with several levels, cards have made all but the first.
void LoseDrawings() {
    constexpr GLuint MostTextures = 4096;
    constexpr std::array<uint8_t, 4> Pink{255, 0, 200, 255};
    // Goes through possible texture names, as OpenGL has no list of those in use. The context has
    // to be current. For a name that is no texture, the values stay 0 and nothing is cleared.
    for (GLuint texture = 1; texture < MostTextures; ++texture) {
        GLint width = 0;
        GLint buffer = 0; // of texels, which have no levels
        GLint levels = 0;
        if (glIsTexture(texture)) {
            glGetTextureLevelParameteriv(texture, 0, GL_TEXTURE_WIDTH, &width);
            glGetTextureLevelParameteriv(texture, 0, GL_TEXTURE_BUFFER_DATA_STORE_BINDING, &buffer);
        }
        if (width > 1 && buffer == 0)
            glGetTextureParameteriv(texture, GL_TEXTURE_IMMUTABLE_LEVELS, &levels);
        // Begins at 1 to spare the first level: of eight levels, 1 to 7 turn pink. Textures
        // without immutable storage report 0 levels and are left alone.
        for (GLint level = 1; level < levels; ++level)
            glClearTexImage(texture, level, GL_RGBA, GL_UNSIGNED_BYTE, Pink.data());
    }
}

TEST_F(GxSimulatorView, WhatTheCardHasLostInItsSleepIsMadeAnew) {
    using namespace Core::Windows;
    auto truss = std::make_unique<Model::Base::Truss>(project.get());
    truss->unit.Store(U"T1"); // which plans show
    project->objects.Append(std::move(truss));
    GetSavedView().type.Set(SimulatorView::Types::Plot, true);
    auto* const frame = Controls::ScrollWindow::Create(top, Orientation::Vertical, false);
    auto* const channels = UI::Windows::UniverseView::Create(*frame, *resources, *project, coordinator);
    frame->Move({0, 0}, {400, 300});
    channels->SetUniverse(
        project->universes.Append(std::make_unique<Model::Base::DmxUniverse>(project.get())));

    // Reads the finished picture back from the window's surface, four bytes per pixel.
    const auto read = [this](const GxWindow& window) {
        Platform::Gx::Texture& drawn = *window.GetSurface()->GetColor();
        const uint32_t width = drawn.GetDescriptor().width;
        const uint32_t height = drawn.GetDescriptor().height;
        std::vector<uint8_t> picture(size_t{4} * width * height);
        EXPECT_TRUE(
            renderer->GetAdapter().GetDevice().GetTransfers().Read(drawn, {0, 0, width, height}, picture));
        return picture;
    };
    const auto draw = [&] {
        Settle();
        RunFrames();
        return std::pair(read(*view), read(*channels));
    };
    const auto pictures = draw();
    LoseDrawings();
    // Nothing in the project has changed, so the view would not draw by itself and would still
    // show the old picture.
    view->Redraw();
    // The value must not alter the picture, because the last comparison is with one drawn before
    // this call.
    channels->SetShowDmxValues(false); // draws it
    const auto lost = draw();
    // Makes sure that the damage shows in both windows. Otherwise, the comparison after the repair
    // would prove nothing.
    EXPECT_FALSE(lost.first == pictures.first || lost.second == pictures.second);
    for (UI::Support::ProjectCoordinatorHandler* const handler : coordinator.handlers)
        handler->HandleDrawingsLost();
    // Handling the loss has to bring about the new drawing as well, for nobody asks for a redraw
    // here. Both pictures must match byte by byte.
    EXPECT_TRUE(draw() == pictures);
    // Closed here, while the project and the coordinator that it uses still exist.
    frame->Destroy();
}

TEST_F(GxSimulatorView, ClicksAndRectanglesSelect) {
    // 300 pixels are 8.28 m.
    ClickAt({146, 150});
    // A metre is 300 / 8.28 = 36.2 pixels, so the centres at -1.5 and 1.5 m appear at 200 - 54 =
    // 146 and 200 + 54 = 254.
    EXPECT_EQ(GetSelected(), "left ");
    PressAt({254, 150}, ModifierShift);
    Release(ModifierShift);
    EXPECT_EQ(GetSelected(), "left right");
    // With Ctrl, a click on a selected box takes it out of the selection and keeps the other.
    PressAt({146, 150}, ModifierCtrl);
    Release(ModifierCtrl);
    EXPECT_EQ(GetSelected(), "right");
    // This point is above both boxes, and a click on nothing clears the selection.
    ClickAt({200, 20});
    EXPECT_EQ(GetSelected(), "");

    // The left box covers the columns from about 109 to 182 and the right one those from 218 to
    // 291, beyond the end at 254.
    Drag(Button::Left, {90, 90}, {254, 210}); // Only the left one lies wholly inside.
    EXPECT_EQ(GetSelected(), "left ");
    // Drawn the other way, from the lower right, the rectangle also takes what it merely touches.
    Drag(Button::Left, {254, 210}, {146, 90});
    EXPECT_EQ(GetSelected(), "left right");

    ClickAt({200, 20});
    // The right box is on this layer, and a locked layer keeps it from being selected.
    layer.lockedSecond.Set(true, true);
    ClickAt({254, 150});
    EXPECT_EQ(GetSelected(), "");
}

TEST_F(GxSimulatorView, DoubleClicksGoDeeperIntoGroups) {
    using Model::Base::Group;
    Group& outer = static_cast<Group&>(*project->objects.Append(std::make_unique<Group>(project.get())));
    Group& inner = static_cast<Group&>(*outer.members.Append(std::make_unique<Group>(project.get())));
    // Stands in the gap between the fixture's boxes and nearer to the eye, so a click in the
    // middle of the view hits it.
    const Model::Base::Object& box = *inner.members.Append(
        Builder::MakeBox(*project, {0.5f, 0.5f, 0.1f}, Matrix4f::CreateTranslation(0, 0, 1)));
    inner.members.Append(
        Builder::MakeBox(*project, {0.5f, 0.5f, 0.1f}, Matrix4f::CreateTranslation(0, 1, 1)));
    // Names each level that is selected. Two calls in a row can make a double click, so the order
    // of the expectations below matters.
    const auto click = [&] {
        ClickAt({200, 150});
        return std::string(outer.IsSelected() ? "outer " : "") + (inner.IsSelected() ? "inner " : "") +
               (box.IsSelected() ? "box" : "");
    };
    EXPECT_EQ(click(), "outer inner box");
    EXPECT_EQ(click(), "inner box") << "a double click";
    EXPECT_EQ(click(), "outer inner box") << "a click selects the whole group again";
    // The first double click reached the inner group and this one goes a level further, although a
    // single click has selected the whole group in between.
    EXPECT_EQ(click(), "box") << "a double click";
    EXPECT_EQ(click(), "outer inner box");
    EXPECT_EQ(click(), "box") << "it can't go deeper";
}

TEST_F(GxSimulatorView, InformationGoesWithItsSelection) {
    left.selected.Set(true, false);
    Settle();
    RunFrames(2);
    const std::optional<Point> button = FindButton(resources->images.selectionInformation);
    ASSERT_TRUE(button);
    ClickAt(*button);
    // The sheet takes the focus when it opens, which is how the test gets hold of it. The handle
    // can still be asked whether its window exists after that has closed.
    const Core::Windows::WindowHandle sheet = Platform::Windows::GetFocus();
    ASSERT_FALSE(sheet == *view);
    Settle();
    EXPECT_TRUE(sheet.Exists());
    right.selected.Set(true, false); // by a console, say
    Settle();
    EXPECT_FALSE(sheet.Exists());
}

TEST_F(GxSimulatorView, LampsAreSetByHandInLiveViews) {
    const auto& icon = resources->images.selectionControl;
    const auto settle = [this] {
        Settle();
        RunFrames(2);
    };
    const UI::Support::ControlPane::PaneWindow& pane = view->GetControlPane();
    GetSavedView().type.Set(SimulatorView::Types::Live, true);
    left.selected.Set(true, false);
    settle();
    // A box is no lamp, so selecting it offers no control.
    EXPECT_FALSE(FindButton(icon));
    project->objects.Append(std::make_unique<Model::Base::LightingShape>(project.get()))
        ->selected.Set(true, false);
    settle();
    ASSERT_TRUE(FindButton(icon));
    ClickAt(*FindButton(icon));
    settle();
    EXPECT_TRUE(pane.IsOpen());

    // The pointer has to be over the pane, or the wheel would move the camera.
    PointAt({pane.GetBounds().left + 60, pane.GetBounds().top + 60});
    display->Turn(120);
    settle();
    EXPECT_EQ(GetEye().z, 10) << "the wheel is the pane's";
    // Leaves the live view and comes back. The pane hides meanwhile, and the change of the grid
    // makes sure that an update in between does not alter whether it reopens.
    const auto lookAtDrawing = [&] {
        GetSavedView().type.Set(SimulatorView::Types::Wireframe, true);
        settle();
        EXPECT_FALSE(pane.IsOpen() || FindButton(icon));
        GetSavedView().grid.Set(!GetSavedView().grid.Get(), true);
        settle();
        GetSavedView().type.Set(SimulatorView::Types::Live, true);
        settle();
    };
    lookAtDrawing();
    EXPECT_TRUE(pane.IsOpen()) << "again";
    // The button also closes the pane, and that choice has to outlast the next detour.
    ClickAt(*FindButton(icon));
    lookAtDrawing();
    EXPECT_FALSE(pane.IsOpen()) << "the user has closed it";
}

TEST_F(GxSimulatorView, OthersGetStillsOfLiveViews) {
    using Core::Types::Composite::Vector2i;
    using UI::Windows::SimulatorViewStills;
    const struct {
        Vector2i wanted, view, size;
    } cases[] = {
        {{3840, 2160}, {1280, 720}, {1280, 720}},
        {{800, 600}, {640, 480}, {720, 540}},
        {{100, 2000}, {1920, 1080}, {54, 1080}},
        {{40, 30}, {400, 300}, {40, 30}},
    };
    // The result keeps the wanted proportions and does not exceed the wanted size: 100 x 2000 is
    // scaled by 1080 / 2000 = 0.54 to 54 x 1080. It may be larger than the view, as 720 x 540 from
    // 640 x 480 shows.
    for (const auto& [wanted, window, size] : cases)
        EXPECT_EQ(SimulatorViewStills::FitSize(wanted, window), size) << wanted.x;

    const auto ask = [this] { return SimulatorViewStills(*view).Take({40, 30}); };
    // The view is not live yet, so there is no still to take.
    EXPECT_FALSE(ask());
    GetSavedView().type.Set(SimulatorView::Types::Live, false);
    // There are no lamps in this project. Without ambient light, the box would be as dark as its
    // surroundings.
    GetSavedView().camera->ambientLighting.Set(1, false);
    const auto image = ask();
    ASSERT_TRUE(image);
    EXPECT_EQ(image->GetWidth(), 40u);
    // The first byte of a pixel in the middle row: for x = 14, that is (15 * 40 + 14) * 4 = 2456.
    // At 3.62 pixels per metre, the left box is centred at 20 - 5.4 = 14.6, while column 1 is well
    // outside it.
    const auto getLight = [&image](size_t x) { return image->GetBytes()[(15 * 40 + x) * 4]; };
    EXPECT_GT(getLight(14), getLight(1) + 20) << "the left box, and the dark beside it";
}

} // namespace
