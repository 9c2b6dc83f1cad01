#pragma once

#include "Core/Windows/Controls/ScrollWindow.h"
#include "Model/Base/Document/DocumentNodePropertiesTrigger.h"
#include "Model/Base/Document/DocumentPropertiesTrigger.h"
#include "UI/Support/Console/ProjectCoordinator.h"
#include "UI/Windows/GxUiSpaceWindow.h"
#include "UI/Windows/Universes/UniverseViewState.h"

namespace UI::Windows {

/// The channels of one universe, live: as a grid with the devices that are patched to them, or as one card of
/// sliders for each device. It fills a scroll window.
class UniverseView : public GxUiSpaceWindow,
                     private Core::Windows::Controls::ScrollWindow::Content,
                     private Model::Base::DocumentTriggerHandler,
                     private Support::ProjectCoordinatorHandler,
                     private Support::ConsoleLinkHandler {
public:
    using ScrollWindow = Core::Windows::Controls::ScrollWindow;
    using ScrollPosition = Core::Windows::Controls::ScrollPosition;
    using DmxUniverse = Model::Base::DmxUniverse;

    enum class Mode : uint32_t { Channels, Fixtures };

    class Page; ///< What lies in the view.
    class ChannelsWindow;
    class FixturesWindow;

    /// At first it shows nothing. The project and the coordinator outlive it. Null when it can't be.
    static UniverseView* Create(ScrollWindow& scrollWindow, Gx::RenderResources& resources,
                                Model::Base::Project& project, Support::ProjectCoordinator& coordinator);

    UniverseView(ScrollWindow& scrollWindow, Gx::RenderResources& resources, Model::Base::Project& project,
                 Support::ProjectCoordinator& coordinator);
    ~UniverseView() override;

    /// Null: none. The view begins at the top again, as after a change of mode.
    void SetUniverse(DmxUniverse* universe);
    DmxUniverse* GetUniverse() const { return state_.GetUniverse(); }

    void SetMode(Mode mode);
    Mode GetMode() const { return mode_; }

    /// From 0 to 255 instead of percentages.
    void SetShowDmxValues(bool showDmxValues);
    bool ShowsDmxValues() const { return state_.showsDmxValues; }

    bool OnCreate(Event& event) override;
    void OnMouse(Event& event, MouseKind kind, Vector2i point, Vector2f wheel, uint32_t modifiers) override;
    void OnSize(Event& event, uint32_t width, uint32_t height) override;
    void OnDestroy(Event& event) override;
    int32_t OnDragHover(Core::Windows::DragAndDrop& drag, Vector2i point, uint32_t modifiers) override;
    void OnDrop(Core::Windows::DragAndDrop& drag, Vector2i point, uint32_t modifiers) override;
    void OnDragLeave() override;
    void Render(bool waitForScreen) override;

private:
    void OnViewResized(const Core::Windows::Rectangle& view) override;
    void OnScrolled(int32_t position) override;
    void TriggerFired(Model::Base::DocumentTrigger& trigger, uint8_t value) override;
    void HandleSnapshotPlaybackChanged(bool) override { PostRefresh(RefreshControls); }
    void HandleConsoleLinkChanged() override { PostRefresh(RefreshControls); }
    void HandleDrawingsLost() override { RenewPrimitives(); }

    /// What has to follow a change. However often it is asked for, it comes once.
    enum Refresh : uint32_t {
        RefreshPatch = 1,
        RefreshSelection = 2,
        RefreshControls = 4, ///< Whether levels can be set.
    };
    void PostRefresh(uint32_t what);
    void Rebuild(ScrollPosition position);
    bool CanEditLevels() const;

    /// So many channels of the universe will be taken. 0: it can't be dropped here.
    uint32_t CountDraggedChannels(const Core::Windows::DragAndDrop& drag) const;
    void Patch(const std::vector<Model::Base::UniversePatchable*>& patchables, uint16_t channel);

    ScrollWindow& scrollWindow_;
    Support::ProjectCoordinator& coordinator_;
    UniverseViewState state_;
    Mode mode_ = Mode::Channels;

    const Ref<Model::Base::DocumentPropertiesTrigger> selectionTrigger_;
    const Ref<Model::Base::DocumentNodePropertiesTrigger> patchTrigger_;
    const Ref<Model::Base::DocumentNodePropertiesTrigger> levelsTrigger_;
    std::atomic<uint32_t> postedRefresh_ = 0;
    std::atomic<bool> areLevelsNew_ = false;

    Ref<Page> page_; ///< While there is a window.
};

} // namespace UI::Windows
