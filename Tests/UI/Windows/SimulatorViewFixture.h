/*
 * Opens a simulator view of 400 x 300 pixels on a project and gives tests the means to drag in it,
 * find its buttons and read its selection. The boxes are added while the members are initialized;
 * the constructor then adds the saved view and opens the window on it. Tests change the project or
 * send input, let the window settle and then look at the result.
 */
#pragma once

#include "DefaultConfiguration.h"
#include "DemoProject/Builder.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/Static.h"
#include "UI/Support/WidgetFixture.h"
#include "UI/Windows/SimulatorViewWindow.h"

/// A view from 10 m away. Two boxes stand there, of which the right one is on a layer of its own.
class GxSimulatorView : public WidgetFixture {
protected:
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using Vector3f = Core::Types::Composite::Vector3f;
    using SimulatorView = Model::Base::SimulatorView;
    using Static = Model::Base::Static;
    using StoredBodyModel = Model::Base::StoredBodyModel;
    using Button = Platform::Windows::Button;

    struct OpenedView : UI::Windows::SimulatorViewWindow {
        using SimulatorViewWindow::GetSpace;
        using SimulatorViewWindow::SimulatorViewWindow;
        // Counts the frames that are really drawn, so that tests can tell an idle view from a busy
        // one.
        void Render(bool waitForScreen) override {
            ++frames;
            SimulatorViewWindow::Render(waitForScreen);
        }
        int frames = 0;
    };

    using EditingLevel = UI::Windows::SimulatorViewWindow::EditingLevel;
    /// Its first view is opened.
    explicit GxSimulatorView(EditingLevel editingLevel = EditingLevel::Presentation,
                             std::unique_ptr<Model::Base::Project> opened = Model::Base::Project::Create())
        : project(std::move(opened)) {
        // The window below is opened on the first saved view, so this has to be there before it.
        project->views.AppendWithoutUndo(SimulatorView::Create(project.get(), 1, {0, 0, 10}, {}));
        right.layer.Set(&layer, false);
        view = Core::Windows::Window::Create(
            std::make_unique<OpenedView>(configuration, *resources, actions, coordinator, GetSavedView(),
                                         editingLevel),
            top, U"", UI::Windows::SimulatorViewWindow::Flags, 0, 0, 400, 300);
        view->SetFocus();
        Settle();
        // Gets the first drawing over with, so that a test starts with a view at rest.
        RunFrames(2);
    }
    // Runs before the members are destroyed, so the window is gone before the project, actions and
    // coordinator that it was given.
    ~GxSimulatorView() override { view->Destroy(); }

    SimulatorView& GetSavedView() const { return *project->views.At(0); }
    Static& AddBox(float x) {
        // The boxes are 2 m wide: at -1.5 and 1.5 they reach from -2.5 to -0.5 and from 0.5 to
        // 2.5, which leaves a gap of 1 m in the middle.
        return static_cast<Static&>(*project->objects.Append(
            Builder::MakeBox(*project, {2, 2, 0.1f}, Matrix4f::CreateTranslation(x, 0, 0))));
    }
    /// In two steps, from where the pointer is then: the program may have put it back.
    void Drag(Button button, Point from, Point to, uint32_t modifiers = 0) {
        PointAt(from, modifiers);
        display->Press(button, modifiers);
        Settle();
        for (int i = 0; i < 2; ++i) {
            const auto screen = Platform::Windows::GetPointer();
            // Each step is half the way: from 100 to 280, twice 90 pixels. An odd distance would
            // lose a pixel to the integer division.
            display->PointAt({screen.x + (to.x - from.x) / 2, screen.y + (to.y - from.y) / 2}, modifiers);
            Settle();
        }
        display->Release(button, modifiers);
        Settle();
    }
    Vector3f GetEye() const { return GetSavedView().camera->GetTransformation().GetTranslation(); }
    /// Where the button that shows it can be clicked.
    std::optional<Point> FindButton(const Ref<Core::Imaging::Image>& icon) const {
        // Tries every fourth pixel of the window, so the limits have to match the size it is
        // created with. The point found lies near the button's upper left edge.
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
        // "left " keeps its space even when it stands alone; with nothing selected, the result is
        // empty.
        return std::string(left.IsSelected() ? "left " : "") + (right.IsSelected() ? "right" : "");
    }

    const DefaultConfiguration configuration;
    const std::unique_ptr<Model::Base::Project> project;
    // Members are initialized in the order of their declaration: the layer and the boxes need the
    // project, so they have to stay below it.
    Model::Base::Layer& layer = *project->layers.Append(std::make_unique<Model::Base::Layer>(project.get()));
    Static& left = AddBox(-1.5f);
    Static& right = AddBox(1.5f);
    UI::Support::UserActionRegistry actions;
    UI::Support::ProjectCoordinator coordinator;
    OpenedView* view = nullptr;
};
