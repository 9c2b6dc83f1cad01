#pragma once

#include "Core/ReferenceCounted.h"

#include <atomic>
#include <cstdint>
#include <deque>
#include <mutex>

namespace Model::Base {

class Document;
class DocumentTrigger;

/// The triggers of one document that have matched, until the transaction has ended. The triggers share it, so
/// that they can leave it at any time.
class DocumentTriggerQueue : public Core::ReferenceCounted {
public:
    explicit DocumentTriggerQueue(const Document* document) : document_(document) {}

    /// A trigger that waits already is not queued again.
    void Add(DocumentTrigger& trigger);
    /// When it returns, no other thread runs the trigger's handler any more.
    void Remove(const DocumentTrigger& trigger);

    /// Takes the first trigger out and calls it, until none is left. What handlers queue meanwhile goes to
    /// the end, and fires when their own transactions end.
    void Fire(uint8_t value);

    /// The document is being destroyed.
    void Close() { document_ = nullptr; }

private:
    struct Entry {
        DocumentTrigger* trigger;
        uint8_t value = 0;
        bool due = false; ///< Its transaction has ended.
    };

    /// Null at the end.
    DocumentTrigger* TakeNext(uint8_t& value);

    std::atomic<const Document*> document_;
    /// Held while handlers run, which may attach and detach triggers and change nodes.
    std::recursive_mutex firing_;
    /// Guards the entries. No other lock is taken under it.
    std::mutex lock_;
    std::deque<Entry> entries_;
};

} // namespace Model::Base
