#pragma once

#include "Communication/Base/FixtureData.h"
#include "Core/Imaging/Image.h"
#include "Core/Types/Composite/Vector2i.h"

#include <span>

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
    /// The graphics card may have lost what it had drawn. On the main thread, between two frames.
    virtual void HandleDrawingsLost() {}
    /// While something else needs the graphics device.
    virtual void SetRenderingSuspended(bool /*isSuspended*/) {}
    /// Of a project that is about to be closed; null when there is none any more.
    virtual void HandleNodeClosing(const Model::Base::DocumentNode* /*project*/) {}

    // Questions, on the main thread. Null or false: somebody else may know.

    /// Makes the fixtures that a console has described, where it says.
    virtual bool PlaceItems(std::span<const Communication::Base::FixtureData> /*fixtures*/) { return false; }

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
