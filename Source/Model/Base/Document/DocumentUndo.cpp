/*
 * Recorded steps gather in an open group, which becomes the newest undo group on commit and is
 * applied backwards on a roll-back. Undo and redo share Replay, which moves one group from one
 * history to the other. Steps whose node is gone are passed over, and groups without a live step
 * are dropped on the way.
 */
#include "Model/Base/Document/DocumentUndo.h"

#include "Model/Base/Document/Document.h"

#include <algorithm>
#include <utility>

namespace Model::Base {

void DocumentUndo::AddStep(std::unique_ptr<Step> step) {
    openSteps_.push_back(std::move(step));
    if (!isOpen_)
        CommitSteps();
}

void DocumentUndo::Clear() {
    // Destroyed nodes may look at the history: they find it empty.
    const std::vector<Group> undo = std::exchange(undo_, {});
    const std::vector<Group> redo = std::exchange(redo_, {});
    const Group steps = std::exchange(openSteps_, {});
}

void DocumentUndo::ReopenLastGroup() {
    if (!isOpen_ && !undo_.empty()) {
        // The newest group is taken back out of the history, so that further steps join it and are
        // undone together with it.
        openSteps_ = std::move(undo_.back());
        undo_.pop_back();
    }
    isOpen_ = true;
}

void DocumentUndo::CommitGroup() {
    isOpen_ = false;
    CommitSteps();
}

void DocumentUndo::CommitSteps() {
    if (openSteps_.empty())
        return;
    undo_.push_back(std::exchange(openSteps_, {}));
    // A new change makes the redo groups invalid. They are destroyed at the end of the method,
    // when the member is already empty, so nodes that die with them find no stale history.
    const std::vector<Group> outdated = std::exchange(redo_, {});
    document_.PropertyChanged(Document::UndoHistoryChanged, {});
}

void DocumentUndo::RollBackGroup() {
    isOpen_ = false;
    const Group steps = std::exchange(openSteps_, {});
    ApplyBackwards(steps, &Step::Undo);
}

void DocumentUndo::Replay(std::vector<Group>& from, std::vector<Group>& to, void (Step::*action)()) {
    document_.BeginWriteTransaction(Document::BeginMode::KeepUndo, 1);
    if (!HasLiveGroup(from)) {
        document_.EndWriteTransaction(Document::EndMode::LeaveOpen);
        return;
    }
    CommitSteps(); // What was left open is the newest group now.
    while (!from.empty() && !IsLive(from.back()))
        from.pop_back();
    // If the commit above made a group, it also emptied the redo history, so a redo may find
    // nothing left here.
    if (!from.empty()) {
        Group group = std::move(from.back());
        from.pop_back();
        ApplyBackwards(group, action);
        // Steps A, B, C are undone as C, B, A and stored in that order, so that redo, which also
        // starts from the last, applies A, B, C.
        std::ranges::reverse(group);
        to.push_back(std::move(group));
        document_.PropertyChanged(Document::UndoHistoryChanged, {.byUndo = true});
    }
    document_.EndWriteTransaction();
}

void DocumentUndo::ApplyBackwards(const Group& group, void (Step::*action)()) {
    // The former value is restored at the end, so a nested call doesn't switch recording on again
    // too early.
    const bool wasReplaying = std::exchange(replaying_, true);
    for (auto step = group.rbegin(); step != group.rend(); ++step) {
        if ((*step)->IsAlive())
            ((**step).*action)();
    }
    replaying_ = wasReplaying;
}

bool DocumentUndo::IsLive(const Group& group) {
    return std::any_of(group.rbegin(), group.rend(), [](const auto& step) { return step->IsAlive(); });
}

bool DocumentUndo::HasLiveGroup(const std::vector<Group>& groups) {
    return std::any_of(groups.rbegin(), groups.rend(), &DocumentUndo::IsLive);
}

} // namespace Model::Base
