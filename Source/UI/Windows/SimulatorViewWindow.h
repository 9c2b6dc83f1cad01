#pragma once

#include "Model/Base/Cameras/SimulatorView.h"
#include "Model/Base/Document/DocumentPropertiesTrigger.h"
#include "Model/Operations/Materials/MaterialMappingOperation.h"
#include "UI/Dialogs/EditedView.h"
#include "UI/Gx/Frame/ViewportRenderer.h"
#include "UI/Gx/View/CameraViewParameters.h"
#include "UI/Gx/View/ViewState.h"
#include "UI/Support/Commands/UserActionRegistry.h"
#include "UI/Support/Console/ProjectCoordinator.h"
#include "UI/Support/ControlPane/PaneWindow.h"
#include "UI/Support/View/DebugPane.h"
#include "UI/Support/View/Navigator.h"
#include "UI/Windows/Dragging/SimulatorViewDragHandler.h"
#include "UI/Windows/Dragging/SimulatorViewDropTarget.h"
#include "UI/Windows/EditingLevel.h"
#include "UI/Windows/GxUiSpaceWindow.h"
#include "UI/Windows/SimulatorViewCommands.h"
#include "UI/Windows/SimulatorViewDrafterHandler.h"
#include "UI/Windows/SimulatorViewNavigatorHandler.h"
#include "UI/Windows/SimulatorViewStills.h"

#include <atomic>
#include <memory>
#include <optional>

namespace Application {
class Configuration;
}

namespace UI::Windows {

/// One saved view of the open project, in which users look around, select, and point lamps. It draws a live
/// view in each frame, others when something has changed.
class SimulatorViewWindow : public GxUiSpaceWindow,
                            private Model::Base::DocumentTriggerHandler,
                            private Support::ConsoleLinkHandler,
                            private Support::ProjectCoordinatorHandler {
public:
    using Vector3f = Core::Types::Composite::Vector3f;
    using SimulatorView = Model::Base::SimulatorView;

    using EditingLevel = Windows::EditingLevel;

    /// The project outlives the window.
    SimulatorViewWindow(const Application::Configuration& configuration, Gx::RenderResources& resources,
                        Support::UserActionRegistry& actions, Support::ProjectCoordinator& coordinator,
                        SimulatorView& view, EditingLevel editingLevel = EditingLevel::Presentation);
    ~SimulatorViewWindow() override;

    const Application::Configuration& GetConfiguration() const { return configuration_; }
    Support::UserActionRegistry& GetActions() const { return actions_; }
    Support::ProjectCoordinator& GetCoordinator() const { return coordinator_; }
    SimulatorView& GetView() const { return view_; }
    EditingLevel GetEditingLevel() const { return editingLevel_; }
    Model::Base::Project& GetProject() const { return *view_.GetProject(); }
    Support::Navigator& GetNavigator() const { return *navigator_; }
    SimulatorViewDragHandler& GetDragHandler() { return dragHandler_; }
    Support::ControlPane::PaneWindow& GetControlPane() const { return *controlPane_; }
    Support::DebugPane& GetDebugPane() const { return *debugPane_; }
    SimulatorViewCommands& GetCommands() { return commands_; }
    SimulatorViewNavigatorHandler& GetNavigatorHandler() { return navigatorHandler_; }
    SimulatorViewDrafterHandler& GetDrafterHandler() { return drafterHandler_; }

    using GxUiSpaceWindow::GetResources;
    using GxUiSpaceWindow::GetSpace;
    using GxUiSpaceWindow::Redraw;

    /// The first picture may take seconds. Until then the view says which project comes. False: nobody can
    /// have seen that yet.
    bool ShowTitle();
    /// Shown, or at least drawn.
    bool HasPicture() const { return hasPicture_; }

    /// What the saved view shows, and how.
    Gx::ViewState GetSettings() const;
    /// How objects are measured there.
    static Model::Base::Object::BoundsRequest GetBoundsRequest(const Gx::ViewState& settings);
    /// For commands and dialogs.
    Dialogs::EditedView GetEditedView() const;
    bool CanEdit() const { return editingLevel_ == EditingLevel::Everything; }
    Core::Types::Composite::Extent GetSelectionExtent() const;
    /// The selection is to be shown anew, and turned about its middle again.
    void RestartEditing();
    /// Other commands can be used now, or are checked.
    void RequestCommandUpdate();
    /// Something else has been selected, and isn't shown yet.
    bool HasNewSelection() const { return isPivotOutdated_; }
    /// The camera looks straight at a plane now. It has the grid until the camera turns away.
    void KeepPlane();
    /// Straight at the ground, a wall, or the plane that is kept.
    bool IsFacingPlane() const;

    /// While the user drags, nobody else need follow.
    void BeginInteraction();
    void EndInteraction();

    /// What clicks and drags do with the selection.
    enum class EditMode {
        None,        ///< They move it.
        Replace,     ///< It waits for what takes its place.
        MapMaterial, ///< They move the pictures on it.
        Focus,       ///< They point lamps.
    };
    EditMode GetEditMode() const { return editMode_; }
    /// Clicks and drags belong to it: measuring, or another edit mode.
    bool IsToolOpen() const { return editMode_ != EditMode::None || drafterHandler_.GetDrafter(); }
    void SetEditMode(EditMode mode);
    /// A part of the pictures, which is moved in place of the whole; null for that.
    const Model::Base::MappingRegion* GetEditedRegion() const;
    /// On the selected surfaces, as the view shows them.
    Model::Operations::MaterialMappingOperation GetPictures() const {
        return Model::Operations::MaterialMappingOperation(GetProject(), IsLive());
    }
    void SetEditedRegion(const Model::Base::MappingRegion* region);

    /// From the saved view and its camera. Under the frame lock.
    struct Picture {
        Gx::ViewState state;
        Gx::CameraViewParameters camera;
    };
    Picture PreparePicture() const;

    // Places, in pixels of the view

    struct Picks {
        Support::PickResult result;
        Core::Types::Composite::Matrix4f toPicture; ///< From the world.
    };
    /// What the user has clicked, when both are the same, or dragged over.
    Picks PickObjects(Vector2i from, Vector2i to, bool withLocked);
    /// What is seen there.
    std::optional<Vector3f> PickWorldPosition(Vector2i point);
    /// A way on the screen, at the distance of the focus point.
    Vector3f ScreenDeltaToWorld(Vector2i way) const;
    /// The same in the plane through this point that faces the eye.
    Vector3f GetPlaceAt(Vector2i point, const Vector3f& inPlane) const;
    /// Where something new stands that is put there. Aligned views don't say how far away from the eye that
    /// is, the project does.
    Vector3f GetDropPoint(Vector2i point) const;
    /// For what has just been put there: until something else is selected, a button lets the user set the
    /// distance from the eye. Only aligned views need that.
    void OfferInsertionPoint();
    /// Of one pixel there, in metres.
    float GetPixelSize() const;

    bool OnCreate(Event& event) override;
    void UpdateUserActions(Event& event, Window& menuWindow) override;
    bool OnUserAction(Core::Windows::UserAction& action) override { return commands_.Run(action); }
    void OnKey(Event& event, uint32_t keyCode, bool pressed, uint32_t modifiers) override;
    int32_t OnDragHover(Core::Windows::DragAndDrop& drag, Vector2i point, uint32_t modifiers) override;
    void OnDrop(Core::Windows::DragAndDrop& drag, Vector2i point, uint32_t modifiers) override;
    void OnDragLeave() override;
    void OnSize(Event& event, uint32_t width, uint32_t height) override;
    void OnPaint(Event& event, Core::Windows::PaintContext& context) override;
    void OnDestroy(Event& event) override;
    bool InitializeGx() override;
    void Render(bool waitForScreen) override;

protected:
    bool IsAlwaysDrawn() const override;
    void EndRealTimeFrame() override;

private:
    using Trigger = Core::Types::Ref<Model::Base::DocumentPropertiesTrigger>;

    Trigger MakeTrigger(std::span<const Model::Base::DocumentPropertiesTrigger::Property> properties);
    /// All but that of the view.
    std::array<const Trigger*, 5> GetProjectTriggers() const {
        return {&selectionTrigger_, &lookTrigger_, &plotTrigger_, &columnTrigger_, &wellTrigger_};
    }

    // From any thread

    void TriggerFired(Model::Base::DocumentTrigger& trigger, uint8_t value) override;
    void SelectionChanged() override { PostRefresh(RefreshSelection); }
    void HandleConsoleLinkChanged() override { PostRefresh(RefreshControls); }
    void HandleSnapshotPlaybackChanged(bool) override { PostRefresh(RefreshControls); }
    void HandleSnapshotRestarted(bool isLooped) override;
    void HandleDrawingsLost() override;
    void SetRenderingSuspended(bool isSuspended) override;
    bool PlaceItems(std::span<const Communication::Base::FixtureData> fixtures) override;
    Gx::ViewportRenderer* GetViewportRenderer(const SimulatorView& view) override {
        return &view == &view_ ? viewport_.get() : nullptr;
    }
    Ref<Core::Imaging::Image> RenderStill(Vector2i size) override {
        return SimulatorViewStills(*this).Take(size);
    }

    /// What has to follow a change. However often it is asked for, it comes once before the next frame.
    enum Refresh : uint32_t {
        RefreshSettings = 1,
        RefreshSelection = 2,

        // In the control pane

        RefreshColumns = 4,
        RefreshWells = 8,
        RefreshControls = 16, ///< Whether they can be moved.
    };
    void PostRefresh(uint32_t what);
    /// The view shows something else, or in another way.
    void UpdateSettings();
    bool IsOnKeptPlane() const;
    bool IsLive() const { return view_.GetShownType() == SimulatorView::Types::Live; }
    void PlaceControlPane();
    void ShowControlPaneIfLive();
    /// The box around the selection, and the buttons beside it.
    void UpdateSelection();
    Support::Navigator::SelectionTools GetSelectionTools() const;
    void DrawPictureMarks(const Gx::ViewState& state);

    const Application::Configuration& configuration_;
    Support::UserActionRegistry& actions_;
    Support::ProjectCoordinator& coordinator_;
    SimulatorView& view_;
    const EditingLevel editingLevel_;
    SimulatorViewDrafterHandler drafterHandler_{*this};
    SimulatorViewCommands commands_{*this};
    SimulatorViewNavigatorHandler navigatorHandler_{*this};
    SimulatorViewDragHandler dragHandler_{*this};
    SimulatorViewDropTarget dropTarget_{*this};
    Ref<Support::Navigator> navigator_; ///< while there is a window, like the next two
    Ref<Support::ControlPane::PaneWindow> controlPane_;
    Ref<Support::DebugPane> debugPane_;

    const Trigger viewTrigger_; ///< What the view says of itself.
    const Trigger selectionTrigger_;
    const Trigger lookTrigger_;   ///< What can be seen in any view,
    const Trigger plotTrigger_;   ///< and what in plots alone.
    const Trigger columnTrigger_; ///< Which columns the control pane has,
    const Trigger wellTrigger_;   ///< and what they say, beside the levels.

    EditMode editMode_ = EditMode::None;
    /// It was open when the live view was left.
    bool isControlPaneWaiting_ = false;
    bool isInsertionPending_ = false; ///< For the next selection.
    bool hasInsertion_ = false;       ///< For this one.
    Core::Types::Uuid editedRegion_;
    std::unique_ptr<Gx::ViewportRenderer> viewport_; ///< While there is a window.
    std::optional<Vector3f> planeNormal_;            ///< of the kept plane
    std::atomic<uint32_t> postedRefresh_ = 0;
    std::atomic<bool> isPivotOutdated_ = true; ///< Something else has been selected.
    std::atomic<bool> isSuspended_ = false;
    std::atomic<bool> isExposureOutdated_ = false;
    bool hasDrawn_ = false; ///< in this frame
    bool hasPicture_ = false;
    bool isOnScreen_ = false; ///< The display has asked for its contents.
};

} // namespace UI::Windows
