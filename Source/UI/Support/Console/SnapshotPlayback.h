#pragma once

#include "Model/Base/Document/DocumentNodePointer.h"
#include "Model/Operations/Fixtures/PlaySnapshotOperationContext.h"

#include <cstdint>

namespace Model::RealTime {
class RealTimeManager;
}

namespace UI::Support {

struct ProjectCoordinator;

/// Plays one snapshot of the open project, in time and in a loop. All of it happens on the main thread.
class SnapshotPlayback {
public:
    using Snapshot = Model::Base::Snapshot;

    /// Everything outlives it.
    SnapshotPlayback(Model::Base::Project& project, ProjectCoordinator& coordinator,
                     const Model::RealTime::RealTimeManager& clock);
    SnapshotPlayback(const SnapshotPlayback&) = delete;
    SnapshotPlayback& operator=(const SnapshotPlayback&) = delete;
    ~SnapshotPlayback() { SelectSnapshot(nullptr); }

    /// From its start; null ends playback, and the console has the lights again at once. All windows hear of
    /// it.
    void SelectSnapshot(Snapshot* snapshot);
    /// What plays, or null.
    const Snapshot* GetSnapshot() const { return static_cast<const Snapshot*>(snapshot_.Get()); }

    /// In every frame, after the universes have taken their levels, and before fixtures move. While the clock
    /// is frozen, nothing changes.
    void Step();

private:
    void ApplyFirstFrame(const Snapshot& snapshot, bool isLooped);

    ProjectCoordinator& coordinator_;
    const Model::RealTime::RealTimeManager& clock_;
    Model::Operations::PlaySnapshotOperationContext context_;
    Model::Base::DocumentNodePointer snapshot_;
    bool isSelected_ = false; ///< Stays when the snapshot is destroyed.
    bool isStarted_ = false;  ///< Its first frame was applied.
    uint32_t frame_ = 0;      ///< The last one that was applied.
    uint32_t startTime_ = 0;  ///< Of the loop, on the clock.
    int slowSteps_ = 0;       ///< Until time counts.
};

} // namespace UI::Support
