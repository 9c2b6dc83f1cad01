#pragma once

#include "Core/Windows/BoxLayout.h"
#include "Core/Windows/Window.h"
#include "Model/Base/Document/DocumentNodePropertiesTrigger.h"
#include "UI/Support/Commands/ModelViewRegistry.h"
#include "UI/Windows/Universes/UniverseView.h"

namespace UI::Windows {

class UniverseViewSettingsWindow;

/// One universe of the project, live, in a window of its own. The project remembers its place.
class UniverseWindow : public Core::Windows::Window,
                       private Support::ProjectCoordinatorHandler,
                       private Model::Base::DocumentTriggerHandler {
public:
    using WindowHandle = Core::Windows::WindowHandle;
    using DmxUniverse = Model::Base::DmxUniverse;

    /// What outlives all windows with universe views.
    struct Surroundings {
        Gx::RenderResources& resources;
        Model::Base::Project& project;
        Support::ProjectCoordinator& coordinator;
        Support::ModelViewRegistry& registry;
    };

    /// Brings the one for this universe to the top, if there is one.
    static void Open(const WindowHandle& owner, const Surroundings& surroundings, DmxUniverse& universe,
                     UniverseView::Mode mode, bool showsDmxValues);

    UniverseWindow(const Surroundings& surroundings, DmxUniverse& universe);

    bool OnCreate(Event& event) override;
    void OnFocusChanged(Event& event) override;
    void OnSize(Event& event, uint32_t width, uint32_t height) override;
    void OnDestroy(Event& event) override;

private:
    void HandleNodeClosing(const Model::Base::DocumentNode* project) override;
    /// From any thread.
    void TriggerFired(Model::Base::DocumentTrigger& trigger, uint8_t value) override;
    /// It may have another name, or be gone.
    void FollowUniverse();

    const Surroundings surroundings_;
    const Model::Base::DocumentNodePointer universe_;
    const Core::Types::Uuid identity_; ///< Of the universe.
    Core::Windows::BoxLayout layout_{Core::Windows::Orientation::Vertical};
    UniverseView* view_ = nullptr;
    UniverseViewSettingsWindow* settings_ = nullptr;
    const Core::Types::Ref<Model::Base::DocumentNodePropertiesTrigger> trigger_;
};

} // namespace UI::Windows
