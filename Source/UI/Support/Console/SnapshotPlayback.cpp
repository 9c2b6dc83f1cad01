/*
 * Step drives playback from the clock: it applies the first frame, then every frame that has come
 * due, and starts again when the duration is over. SelectSnapshot is the one way in and out, also
 * when Step finds the snapshot gone, so the coordinator's flag and its handlers follow each
 * change.
 */
#include "UI/Support/Console/SnapshotPlayback.h"

#include "Model/RealTime/RealTimeManager.h"
#include "UI/Support/Console/ProjectCoordinator.h"

#include <utility>

namespace UI::Support {

namespace {

/// When the program starts, the first pictures take seconds to draw. What plays meanwhile would be missed.
constexpr int SlowPictures = 3;

} // namespace

SnapshotPlayback::SnapshotPlayback(Model::Base::Project& project, ProjectCoordinator& coordinator,
                                   const Model::RealTime::RealTimeManager& clock)
    : coordinator_(coordinator), clock_(clock), context_(project) {}

void SnapshotPlayback::SelectSnapshot(Snapshot* snapshot) {
    if (!snapshot && !isSelected_)
        return;
    // Step sets this flag with the first frame, so there is nothing to release before that.
    if (std::exchange(isStarted_, false))
        context_.Release();
    snapshot_ = snapshot;
    isSelected_ = snapshot;
    coordinator_.isSnapshotActive = isSelected_;
    for (ProjectCoordinatorHandler* const handler : coordinator_.handlers)
        handler->HandleSnapshotPlaybackChanged(isSelected_);
}

void SnapshotPlayback::ApplyFirstFrame(const Snapshot& snapshot, bool isLooped) {
    frame_ = 0;
    context_.ApplyFrame(snapshot, 0);
    for (ProjectCoordinatorHandler* const handler : coordinator_.handlers)
        handler->HandleSnapshotRestarted(isLooped);
}

void SnapshotPlayback::Step() {
    if (!isSelected_ || clock_.IsClockFrozen())
        return;
    // The selection outlasts a destroyed or detached snapshot, which lets this call get past the
    // early return there and tell the handlers.
    if (!snapshot_ || !snapshot_.Get()->IsAttached()) {
        SelectSnapshot(nullptr);
        return;
    }
    const auto& snapshot = static_cast<const Snapshot&>(*snapshot_.Get());
    const uint32_t now = clock_.GetCurrentTime();
    if (!std::exchange(isStarted_, true)) {
        slowSteps_ = SlowPictures;
        ApplyFirstFrame(snapshot, false);
        return;
    }
    // The start moves along with the clock for three steps, so only frames with offset 0 can come
    // due meanwhile.
    if (slowSteps_ > 0) {
        --slowSteps_;
        startTime_ = now;
    }
    // A duration of 0 never loops, which also avoids dividing by zero.
    if (snapshot.duration && now - startTime_ > snapshot.duration) {
        // Skips whole loops and keeps the rest: with start 5000, duration 1000 and now 7300, the
        // start becomes 7000 and playback goes on at 300.
        startTime_ += (now - startTime_) / snapshot.duration * snapshot.duration; // A still takes its time.
        ApplyFirstFrame(snapshot, true);
    }
    // After a late step several frames may be due; each is applied in its order, none is skipped.
    while (frame_ + 1 < snapshot.frames.size() && snapshot.frames[frame_ + 1].timeOffset <= now - startTime_)
        context_.ApplyFrame(snapshot, ++frame_);
    context_.ShowPictures();
}

} // namespace UI::Support
