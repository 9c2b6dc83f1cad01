#pragma once

#include "Core/Windows/GxWindow.h"
#include "Model/Base/Document/DocumentTrigger.h"
#include "Model/RealTime/RealTimeRenderer.h"
#include "UI/Gx/Frame/ViewportRenderer.h"
#include "UI/Program.h"

#include <atomic>
#include <memory>

namespace Model::Base {
class SimulatorView;
}

namespace UI::Windows {

/// Shows the first saved view of a project.
class ProjectView : public Core::Windows::GxWindow,
                    public Model::RealTime::RealTimeRenderer,
                    public Model::Base::DocumentTriggerHandler {
public:
    /// The project has views, and outlives the window.
    ProjectView(const Program& program, Model::Base::Project& project);

    bool InitializeGx() override;
    void OnSize(Event& event, uint32_t width, uint32_t height) override;
    void OnDestroy(Event& event) override;
    void Render(bool waitForScreen) override;

    /// Views with light are drawn in each frame, others when something has changed.
    void RenderRealTimeFrame() override;
    void TriggerFired(Model::Base::DocumentTrigger&, uint8_t) override { isDirty_ = true; }

private:
    class ChangeTrigger;

    const Program& program_;
    Model::Base::Project& project_;
    const Model::Base::SimulatorView& view_;
    Core::Types::Ref<Model::Base::DocumentTrigger> trigger_;
    std::unique_ptr<Gx::ViewportRenderer> renderer_;
    Gx::Ref<Gx::TextureHandle> color_;
    std::atomic<bool> isDirty_ = true;
};

} // namespace UI::Windows
