#include "UI/Windows/SimulatorViewWindow.h"

#include "DefaultConfiguration.h"
#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/Fixtures/LightingShape.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/Static.h"
#include "UI/Support/WidgetFixture.h"

using namespace UI::Windows;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Model::Base::SimulatorView;
using Model::Base::Static;
using Model::Base::StoredBodyModel;
using Platform::Windows::Button;
using Platform::Windows::ModifierCtrl;
using Platform::Windows::ModifierShift;

namespace {

/// A view from 10 m away. Two boxes stand there, of which the right one is on a layer of its own.
class GxSimulatorView : public WidgetFixture {
protected:
    struct OpenedView : SimulatorViewWindow {
        using SimulatorViewWindow::GetSpace;
        using SimulatorViewWindow::SimulatorViewWindow;
        void Render(bool waitForScreen) override {
            ++frames;
            SimulatorViewWindow::Render(waitForScreen);
        }
        int frames = 0;
    };

    GxSimulatorView() {
        project->views.AppendWithoutUndo(SimulatorView::Create(project.get(), 1, {0, 0, 10}, {}));
        right.layer.Set(&layer, false);
        view = Core::Windows::Window::Create(
            std::make_unique<OpenedView>(configuration, *resources, actions, coordinator, GetSavedView()),
            top, U"", SimulatorViewWindow::Flags, 0, 0, 400, 300);
        view->SetFocus();
        Settle();
        RunFrames(2);
    }
    ~GxSimulatorView() override { view->Destroy(); }

    SimulatorView& GetSavedView() const { return *project->views.At(0); }
    Static& AddBox(float x) {
        Model::Base::BodyModelBuilder builder;
        builder.AddBox({2, 2, 0.1f});
        auto box = std::make_unique<Static>(project.get());
        box->body->model.Store(StoredBodyModel::Share(builder.Finish(), project->bodyModelStore.Get()));
        box->SetTransformation(Matrix4f::CreateTranslation(x, 0, 0), false);
        return static_cast<Static&>(*project->objects.Append(std::move(box)));
    }
    /// In two steps, from where the pointer is then: the program may have put it back.
    void Drag(Button button, Point from, Point to, uint32_t modifiers = 0) {
        PointAt(from, modifiers);
        display->Press(button, modifiers);
        Settle();
        for (int i = 0; i < 2; ++i) {
            const auto screen = Platform::Windows::GetPointer();
            display->PointAt({screen.x + (to.x - from.x) / 2, screen.y + (to.y - from.y) / 2}, modifiers);
            Settle();
        }
        display->Release(button, modifiers);
        Settle();
    }
    Vector3f GetEye() const { return GetSavedView().camera->GetTransformation().GetTranslation(); }
    /// Where the button that shows it can be clicked.
    std::optional<Point> FindButton(const Ref<Core::Imaging::Image>& icon) const {
        for (int y = 0; y < 300; y += 4)
            for (int x = 0; x < 400; x += 4) {
                const auto* const button =
                    dynamic_cast<const UI::Support::GxUiButton*>(view->GetSpace()->FindWindowAt({x, y}));
                if (button && button->icon == icon)
                    return Point{x, y};
            }
        return std::nullopt;
    }
    std::string GetSelected() const {
        return std::string(left.IsSelected() ? "left " : "") + (right.IsSelected() ? "right" : "");
    }

    const DefaultConfiguration configuration;
    const std::unique_ptr<Model::Base::Project> project = Model::Base::Project::Create();
    Model::Base::Layer& layer = *project->layers.Append(std::make_unique<Model::Base::Layer>(project.get()));
    Static& left = AddBox(-1.5f);
    Static& right = AddBox(1.5f);
    UI::Support::UserActionRegistry actions;
    UI::Support::ProjectCoordinator coordinator;
    OpenedView* view = nullptr;
};

TEST_F(GxSimulatorView, TheMouseMovesTheCamera) {
    PointAt({200, 150});
    display->Turn(120);
    Settle();
    EXPECT_NEAR(GetEye().z, 10 - 0.663f * 1000 / 300, 2e-3f); // With 1,000 rows, it would be 0.663 m.
    GetSavedView().camera->LookAt({0, 0, 10}, {});
    Drag(Button::Middle, {100, 150}, {280, 150});
    EXPECT_NEAR((GetEye() - Vector3f{-10, 0, 0}).GetLength(), 0, 1e-3f) << "a quarter turn";
    EXPECT_FALSE(coordinator.isManipulating);
}

TEST_F(GxSimulatorView, DrawsWhenThereIsAReason) {
    const auto countFrames = [this] {
        view->frames = 0;
        Settle();
        RunFrames(10);
        return view->frames;
    };
    EXPECT_EQ(countFrames(), 0);
    left.SetHidden(true, true);
    EXPECT_EQ(countFrames(), 1);
    left.plotTopTransformation.Set(Matrix4f::CreateTranslation(1, 0, 0), true);
    GetSavedView().camera->LookAt({0, 0, 12}, {});
    EXPECT_EQ(countFrames(), 1);
    project->projectLocation.Set(U"Elsewhere", true);
    EXPECT_EQ(countFrames(), 0);
    GetSavedView().type.Set(SimulatorView::Types::Live, true);
    EXPECT_EQ(countFrames(), 10);

    GetSavedView().type.Set(SimulatorView::Types::Wireframe, true);
    countFrames();
    const auto suspend = [this](bool isSuspended) {
        for (UI::Support::ProjectCoordinatorHandler* const handler : coordinator.handlers)
            handler->SetRenderingSuspended(isSuspended);
    };
    suspend(true);
    left.SetHidden(false, true);
    countFrames();
    suspend(false);
    EXPECT_EQ(countFrames(), 1) << "what has changed meanwhile";
}

TEST_F(GxSimulatorView, ClicksAndRectanglesSelect) {
    // 300 pixels are 8.28 m.
    ClickAt({146, 150});
    EXPECT_EQ(GetSelected(), "left ");
    PressAt({254, 150}, ModifierShift);
    Release(ModifierShift);
    EXPECT_EQ(GetSelected(), "left right");
    PressAt({146, 150}, ModifierCtrl);
    Release(ModifierCtrl);
    EXPECT_EQ(GetSelected(), "right");
    ClickAt({200, 20});
    EXPECT_EQ(GetSelected(), "");

    Drag(Button::Left, {90, 90}, {254, 210}); // Only the left one lies wholly inside.
    EXPECT_EQ(GetSelected(), "left ");
    Drag(Button::Left, {254, 210}, {146, 90});
    EXPECT_EQ(GetSelected(), "left right");

    ClickAt({200, 20});
    layer.lockedSecond.Set(true, true);
    ClickAt({254, 150});
    EXPECT_EQ(GetSelected(), "");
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
    EXPECT_FALSE(FindButton(icon));
    project->objects.Append(std::make_unique<Model::Base::LightingShape>(project.get()))
        ->selected.Set(true, false);
    settle();
    ASSERT_TRUE(FindButton(icon));
    ClickAt(*FindButton(icon));
    settle();
    EXPECT_TRUE(pane.IsOpen());

    PointAt({pane.GetBounds().left + 60, pane.GetBounds().top + 60});
    display->Turn(120);
    settle();
    EXPECT_EQ(GetEye().z, 10) << "the wheel is the pane's";
    GetSavedView().type.Set(SimulatorView::Types::Wireframe, true);
    settle();
    EXPECT_FALSE(pane.IsOpen() || FindButton(icon));
}

} // namespace
