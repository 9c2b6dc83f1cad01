#pragma once

#include "Model/Base/Cameras/Camera.h"
#include "UI/Support/ControlPane/FixtureWindow.h"
#include "UI/Support/ControlPane/PaneCommand.h"
#include "UI/Support/Widgets/GxUiScrollView.h"

#include <vector>

namespace UI::Support::ControlPane {

class OptionsWindow;

/// Lies in the lower left corner of a view, and sets the selected fixtures by hand: at the left its options,
/// then a column for each kind of fixtures. Hidden at first.
class PaneWindow : public GxUiWindow {
public:
    /// The options also set how the camera sees the stage.
    PaneWindow(GxUiSpace& space, Model::Base::Project& project, ProjectCoordinator& coordinator,
               Model::Base::Camera& camera);
    ~PaneWindow() override;

    void SetOpen(bool isOpen);
    bool IsOpen() const { return IsVisible(); }
    /// The part of the view that it may cover.
    void SetArea(const Rectangle& area);

    // What goes on in the project. A hidden pane follows when it opens.

    void FollowSelection(); ///< Also other modes, wheels, accessories.
    void UpdateWells();     ///< Other properties of the fixtures.
    void RefreshWells();    ///< A console or a snapshot drives the fixtures now, or no longer.
    void FollowLevels();    ///< In each frame.

    // For its options

    void ApplyCommand(PaneCommand command);
    void SetFixtureAreaShown(bool isShown);
    bool IsFixtureAreaShown() const { return scrollView_->IsVisible(); }
    void SetGroupedByType(bool isGrouped);
    /// As far as the view has room.
    void SetHeight(int32_t height);

    bool OnMouse(MouseKind kind, Vector2i point, Vector2f wheel, uint32_t modifiers) override;

private:
    void RebuildFixtureWindows();
    void FollowDeletions();
    void EnableCommands();
    void UpdateBounds();

    PaneState state_;
    std::vector<Ref<FixtureWindow>> columns_;
    const Ref<GxUiScrollView> optionsView_; ///< For low views.
    const Ref<OptionsWindow> options_;
    const Ref<GxUiScrollView> scrollView_;
    const Ref<GxUiLayout> strip_; ///< Of the columns.
    bool isOutdated_ = true;      ///< The columns are those of another selection.
    uint32_t fixtureChanges_ = 0; ///< `Project::fixtureChanges` that they have seen
    uint32_t commandCount_ = 0;   ///< A command is a change of levels, though unpatched fixtures have none.
    int32_t height_ = 0;
    Rectangle area_;
};

} // namespace UI::Support::ControlPane
