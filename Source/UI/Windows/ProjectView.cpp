/*
 * Draws one view of a project in a window of its own. Changes of the document and of the window's
 * size only set an atomic flag; the frame itself is drawn when RenderRealTimeFrame finds that flag
 * set, or in each call when the view is live. InitializeGx must have run before the first frame,
 * because it makes the renderer and the colour texture that Render uses. OnDestroy undoes the
 * registrations before it lets the renderer go.
 */
#include "UI/Windows/ProjectView.h"

#include "Model/Base/Document/DocumentReadLock.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Resources/Services.h"
#include "Model/Base/Scenery/SimulatorView.h"
#include "Model/RealTime/RealTimeManager.h"
#include "UI/Gx/Frame/CameraViewParameters.h"
#include "UI/Gx/Frame/ViewState.h"

namespace UI::Windows {

using Model::Base::DocumentReadLock;

namespace {

Model::RealTime::RealTimeManager& GetRealTimeManager() {
    return *Model::Base::GetServices().realTimeManager;
}

} // namespace

/// Any change of the project may show.
class ProjectView::ChangeTrigger : public Model::Base::DocumentTrigger {
public:
    using DocumentTrigger::DocumentTrigger;
    // Done here and not left to the base class: once its destructor runs, the overrides below are
    // no longer part of the object.
    ~ChangeTrigger() override { StopWatching(); }

    bool MatchesNodeProperty(uint32_t, uint32_t) const override { return true; }
    bool MatchesProperty(uint32_t) const override { return true; }
};

// The view is looked up once and kept by reference, so it has to stay in the project as long as
// the window exists.
ProjectView::ProjectView(const Program& program, Model::Base::Project& project)
    : GxWindow(program.GetRenderer()->GetAdapter(), ColorOnly), program_(program), project_(project),
      view_(*project.views.At(0)), trigger_(Core::Types::MakeRef<ChangeTrigger>(this)) {}

bool ProjectView::InitializeGx() {
    renderer_ = std::make_unique<Gx::ViewportRenderer>(project_, *program_.GetRenderResources());
    color_ = program_.GetRenderer()->CreateWindowColorTexture(GetSurface());
    trigger_->Attach(project_);
    // Comes last, because from here on a frame can be asked for, and that needs the renderer and
    // the texture.
    GetRealTimeManager().AddRealTimeRenderer(this);
    return true;
}

void ProjectView::OnSize(Event& event, uint32_t width, uint32_t height) {
    GxWindow::OnSize(event, width, height);
    isDirty_ = true;
}

void ProjectView::OnDestroy(Event& event) {
    // Comes first, so that no further frame is asked for while the renderer goes away.
    GetRealTimeManager().RemoveRealTimeRenderer(this);
    trigger_->Detach(project_);
    renderer_ = nullptr;
    GxWindow::OnDestroy(event);
}

void ProjectView::RenderRealTimeFrame() {
    const bool isLive = view_.type.Get() == Model::Base::SimulatorView::Types::Live;
    // Reading and clearing are one step, so a change that arrives during the drawing sets the flag
    // again and gets a frame of its own. The exchange stands before isLive so that the flag is
    // cleared for live views, too.
    if (isDirty_.exchange(false) || isLive)
        RenderFrame(false);
}

void ProjectView::Render(bool) {
    const Core::CriticalSectionGuard guard(program_.GetRenderResources()->frameLock);
    const Gx::TextureDescriptor& size = color_->GetDescriptor();
    Gx::ViewState state(program_.GetConfiguration(),
                        {0, 0, static_cast<int32_t>(size.width), static_cast<int32_t>(size.height)});
    // Lines keep their apparent width on dense screens: 96 dpi gives 1, 144 dpi gives 1.5.
    state.lineScale = static_cast<float>(GetDpi()) / 96;
    Gx::CameraViewParameters camera;
    {
        // Held just while settings and camera are copied out of the document, and released before
        // the drawing starts. The camera behind state.camera is read inside for the same reason.
        const DocumentReadLock lock(&project_);
        GetViewSettings(view_, state);
        camera = Gx::GetCameraViewParameters(*state.camera);
    }
    renderer_->Render(color_, state, camera);

    Gx::CommandBuffer& buffer = program_.GetRenderer()->AcquireCommandBuffer();
    buffer.SetPresentTarget(GetSurface());
    buffer.Commit();
}

} // namespace UI::Windows
