#pragma once

#include "Core/Destructable.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace Model::Base {

class Document;

/// The history of a document: what was changed in one transaction is undone and redone as one group.
///
/// Only the thread that writes may change it; others look at it under the read lock.
class DocumentUndo {
public:
    /// One change. Steps announce what they do, and never record anything.
    class Step : public Core::Destructable {
    public:
        virtual void Undo() = 0;
        virtual void Redo() = 0;
        /// False when the changed node was destroyed for good meanwhile. The step is then passed over.
        virtual bool IsAlive() const = 0;
    };

    explicit DocumentUndo(Document& document) : document_(document) {}

    /// Begins and ends a transaction of its own. Nothing happens when there is nothing to undo.
    void Undo() { Replay(undo_, redo_, &Step::Undo); }
    void Redo() { Replay(redo_, undo_, &Step::Redo); }
    bool CanUndo() const { return HasLiveGroup(undo_); }
    bool CanRedo() const { return HasLiveGroup(redo_); }
    size_t GetGroupCount() const { return undo_.size(); } ///< of those that can be undone

    /// For the setters of properties. Without an open group the step is a group of its own.
    void AddStep(std::unique_ptr<Step> step);
    /// False while undo, redo or a roll-back is at work: what is changed then is no step of its own.
    bool IsRecording() const { return !replaying_; }

    /// Forgets everything, and destroys the nodes that only the history has kept alive.
    void Clear();

private:
    friend class Document;

    using Group = std::vector<std::unique_ptr<Step>>;

    // At the begin and end of the outermost transaction.

    void OpenGroup() { isOpen_ = true; }
    void ReopenLastGroup();
    void CommitGroup();
    void RollBackGroup();

    void Replay(std::vector<Group>& from, std::vector<Group>& to, void (Step::*action)());
    /// Applies the steps from the last to the first.
    void ApplyBackwards(const Group& group, void (Step::*action)());
    /// Makes a group of the steps that were recorded since the last one.
    void CommitSteps();
    static bool IsLive(const Group& group);
    static bool HasLiveGroup(const std::vector<Group>& groups);

    Document& document_;
    std::vector<Group> undo_; ///< The newest group last, and in each the newest step last.
    std::vector<Group> redo_; ///< The next group to redo last, and in each the oldest step last.
    Group openSteps_;         ///< Recorded, but not committed yet.
    bool isOpen_ = false;
    bool replaying_ = false;
};

} // namespace Model::Base
