#pragma once

#include "Core/Imaging/Image.h"
#include "Core/Types/Composite/Vector2i.h"

namespace Model::Base {
class DocumentNode;
class SimulatorView;
} // namespace Model::Base
namespace UI::Gx {
class ViewportRenderer;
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

    // Questions, on the main thread. Null: somebody else may know.

    virtual Gx::ViewportRenderer* GetViewportRenderer(const Model::Base::SimulatorView& /*view*/) {
        return nullptr;
    }
    /// What a live view shows, at about this size.
    virtual Core::Types::Ref<Core::Imaging::Image> RenderStill(Core::Types::Composite::Vector2i /*size*/) {
        return nullptr;
    }

protected:
    ~ProjectCoordinatorHandler() = default;
};

} // namespace UI::Support
