#pragma once

namespace Model::Base {
class DocumentNode;
}

namespace UI::Support {

/// A window, or a link to a console, that shows the open project together with others.
///
/// Calls may come from any thread: who needs the main thread posts work to itself.
class ProjectCoordinatorHandler {
public:
    /// The user has finished a drag in a view.
    virtual void SelectionChanged() {}
    virtual void HandleSnapshotPlaybackChanged(bool /*isActive*/) {}
    /// The first frame of a snapshot is on: anew, or because it is played in a loop.
    virtual void HandleSnapshotRestarted(bool /*isLooped*/) {}
    /// While something else needs the graphics device.
    virtual void SetRenderingSuspended(bool /*isSuspended*/) {}
    /// Of a project that is about to be closed; null when there is none any more.
    virtual void HandleNodeClosing(const Model::Base::DocumentNode* /*project*/) {}

protected:
    ~ProjectCoordinatorHandler() = default;
};

} // namespace UI::Support
