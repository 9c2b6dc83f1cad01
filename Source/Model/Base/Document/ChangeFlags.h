#pragma once

namespace Model::Base {

/// How a change came about. The flags travel unchanged through every notification.
struct ChangeFlags {
    /// The user can undo the change.
    bool recorded = false;
    /// Undo, redo or a roll-back makes the change, or the removal of a node without undo.
    bool byUndo = false;
    /// Document triggers are to hear of it.
    bool propagate = true;
};

} // namespace Model::Base
