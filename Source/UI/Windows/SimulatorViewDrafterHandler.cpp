/*
 * Opens and closes the drafter for measuring, and finds snap points for it and for drags. Open
 * remembers the camera's pose, hides the navigator and makes the drafter; EditorClosed reverses
 * these steps. Whether drafter_ is set tells the rest of the window if measuring is going on. Each
 * search for a snap goes through FindSnap, which describes to the search what the view shows.
 */
#include "UI/Windows/SimulatorViewDrafterHandler.h"

#include "Core/Windows/Menu.h"
#include "Model/Base/Document/DocumentReadLock.h"
#include "Model/Base/Project/Project.h"
#include "UI/Support/Primitives/PrimitiveFontTextMetrics.h"
#include "UI/Windows/SimulatorViewWindow.h"

namespace UI::Windows {

using Core::Types::MakeRef;
using Model::Base::Camera;
using Model::Base::SimulatorView;
using Support::PrimitiveFontTextMetrics;
using Support::SnapOrchestrator;

bool SimulatorViewDrafterHandler::CanOpen() const {
    // The first test keeps a second drafter from replacing an open one, which would also overwrite
    // the remembered pose.
    return !drafter_ && !window_.GetView().IsPerspective() && window_.IsFacingPlane();
}

void SimulatorViewDrafterHandler::Open() {
    SimulatorView& view = window_.GetView();
    Camera& camera = *view.camera.Get();
    // Has to come before the camera is straightened below, or closing would lead back to the
    // straightened pose.
    before_ = {camera.GetTransformation(), camera.focalDistance};
    // Half a degree makes up for centimetres.
    if (view.GetPlotView() != Model::Base::PlotSpace::World)
        camera.SetViewOfNearestSide({});

    window_.GetSpace()->LoseMouse(); // A drag that is going on is over.
    window_.GetNavigator().SetVisible(false);
    drafter_ = MakeRef<Support::Drafter>(
        *window_.GetSpace(), Support::Drafter::Handlers{*this, *this, window_.GetNavigatorHandler()}, view,
        window_.GetConfiguration());
    drafter_->SetViewportSize(window_.GetClientSize());
    window_.SetFocus();
    window_.RestartEditing();
}

void SimulatorViewDrafterHandler::Close() {
    // The local reference keeps the drafter alive until its Close has returned, because
    // EditorClosed clears drafter_ and may be called from within it.
    if (const Core::Types::Ref<Support::Drafter> open = drafter_)
        open->Close();
}

void SimulatorViewDrafterHandler::EditorClosed() {
    drafter_ = nullptr;
    window_.GetNavigator().SetVisible(true);
    Camera& camera = *window_.GetView().camera.Get();
    camera.focalDistance = before_.focalDistance;
    camera.SetTransformation(before_.transformation, false);
    window_.RestartEditing();
}

SnapOrchestrator::Snap SimulatorViewDrafterHandler::SnapPoint(const Vector3f& point,
                                                              std::span<const Vector3f> drawnPoints) {
    return FindSnap([&](Model::Base::Project& project, const SnapOrchestrator::View& view) {
        return SnapOrchestrator::SnapPoint(project, view, point, drawnPoints);
    });
}

SnapOrchestrator::Snap SimulatorViewDrafterHandler::SnapObjects(Model::Base::FilterMode moving) {
    return FindSnap([moving](Model::Base::Project& project, const SnapOrchestrator::View& view) {
        return SnapOrchestrator::SnapObjects(project, view, moving);
    });
}

SnapOrchestrator::Snap SimulatorViewDrafterHandler::FindSnap(const Search& search) const {
    // Covers the search as well, which walks through the project.
    const Model::Base::DocumentReadLock lock(&window_.GetProject());
    const Gx::ViewState settings = window_.GetSettings();
    const auto size = window_.GetClientSize();
    const auto& font = window_.GetResources().regularFont;
    // The bounds below get a pointer to this local object, so it has to live until the search is
    // done. The scale makes the metrics independent of the font's pixels: a font of 20 pixels
    // gives 0.05.
    const PrimitiveFontTextMetrics metrics(font, 1 / static_cast<float>(font->GetPixelSize()));
    // The size is turned from pixels into units of the world: 800 pixels of 0.01 each are 8.
    SnapOrchestrator::View view{
        .bounds = SimulatorViewWindow::GetBoundsRequest(settings),
        .size = {static_cast<float>(size.x) * GetPixelSize(), static_cast<float>(size.y) * GetPixelSize()},
        .hiddenObjects = settings.hiddenObjects,
        .filterSet = window_.GetView().layerSet.Get(),
    };
    view.bounds.matrix = window_.GetView().camera->GetFocusTransformation();
    view.bounds.metrics = &metrics;
    return search(window_.GetProject(), view);
}

float SimulatorViewDrafterHandler::GetPixelSize() const {
    return window_.GetPixelSize();
}

void SimulatorViewDrafterHandler::ShowEditorOptions(Support::GxUiButton& button) {
    // The menu shows the action's state as it stands, so it is brought up to date first.
    window_.GetCommands().UpdateStates();
    Core::Windows::Menu menu;
    menu.AddAction(window_.GetActions().dimBackground);
    window_.GetNavigatorHandler().RunMenu(menu, button);
}

} // namespace UI::Windows
