/*
 * Opens the settings window for visualisation on a project of its own, either from a button on the
 * page or directly for a picture.
 */
#include "Gallery/Page.h"
#include "Model/Base/Cameras/RenderingSettings.h"
#include "Model/Base/Project/Project.h"
#include "UI/Windows/VisualisationSettingsWindow.h"

namespace Gallery {

namespace {

/// It stays open beside the others.
void Open(Handle owner) {
    // Static, so that project, registry and coordinator outlive this call while the window stays
    // open. Each further call uses the same three.
    static const auto project = Model::Base::Project::Create();
    static UI::Support::ModelViewRegistry registry;
    static UI::Support::ProjectCoordinator coordinator;
    UI::Windows::VisualisationSettingsWindow::Open(owner, *project->renderingSettings.Get(), registry,
                                                   coordinator);
}

void Fill(Handle page) {
    AddButton(page, "Open", {12, 12, 92, 37}, [=] { Open(page); });
}

void Pose(const std::function<void()>& shoot) {
    Open(0);
    // Takes the last window in the list for the one just opened.
    const Core::Windows::WindowHandle window = Platform::Windows::GetTopLevels().back();
    window.Move({}, {window.GetRectangle().GetWidth(), window.GetRectangle().GetHeight()});
    shoot();
}

const AddPage settings{{"visualisation settings", {104, 49}, Fill, Pose}};

} // namespace

} // namespace Gallery
