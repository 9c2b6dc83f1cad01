#pragma once

#include <cstdint>

namespace Model::Base {

class DocumentTrigger;

class DocumentTriggerHandler {
public:
    /// The value is 1 when undo or redo made the change, and 0 otherwise.
    ///
    /// It runs on the thread that made the change. After a transaction it may change the document in its
    /// turn; readers of other threads may be at work, and the change waits for them. A handler that is told
    /// of a change outside any transaction runs under the lock of the changed node: it must not wait for the
    /// document.
    virtual void TriggerFired(DocumentTrigger& trigger, uint8_t value) = 0;

protected:
    ~DocumentTriggerHandler() = default;
};

} // namespace Model::Base
