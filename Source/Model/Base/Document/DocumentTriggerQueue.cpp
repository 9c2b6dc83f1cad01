/*
 * Matched triggers wait here in order until Fire marks them as due and calls them one at a time.
 * The entries lock covers only the bookkeeping, so handlers can queue and remove triggers
 * themselves. The firing lock is held through the handlers, so that Remove on another thread can
 * wait for them to finish.
 */
#include "Model/Base/Document/DocumentTriggerQueue.h"

#include "Core/FailAssertion.h"
#include "Model/Base/Document/Document.h"
#include "Model/Base/Document/DocumentTrigger.h"

#include <algorithm>

namespace Model::Base {

void DocumentTriggerQueue::Add(DocumentTrigger& trigger) {
    const std::lock_guard guard(lock_);
    const auto isTrigger = [&trigger](const Entry& entry) { return entry.trigger == &trigger; };
    if (std::ranges::none_of(entries_, isTrigger))
        entries_.push_back({&trigger});
}

void DocumentTriggerQueue::Remove(const DocumentTrigger& trigger) {
    // While this thread may change the document, no other one fires.
    const Document* const document = document_;
    std::unique_lock firing(firing_, std::defer_lock);
    if (!document || !document->MayChange()) {
        // Handlers that write wait for readers, and this thread waits for handlers.
        CORE_ASSERT(!document || !document->HasReadLock());
        // Taken before the entries lock, in the same order as in Fire; the opposite order could
        // deadlock.
        firing.lock();
    }
    const std::lock_guard guard(lock_);
    std::erase_if(entries_, [&trigger](const Entry& entry) { return entry.trigger == &trigger; });
}

void DocumentTriggerQueue::Fire(uint8_t value) {
    const std::lock_guard firing(firing_);
    {
        const std::lock_guard guard(lock_);
        for (Entry& entry : entries_) {
            // A nested Fire from a handler leaves the outer entries with the value of their own
            // transaction.
            if (!entry.due)
                entry = {entry.trigger, value, true};
        }
    }
    while (DocumentTrigger* const trigger = TakeNext(value))
        trigger->Fire(value); // The handler may destroy it.
}

DocumentTrigger* DocumentTriggerQueue::TakeNext(uint8_t& value) {
    const std::lock_guard guard(lock_);
    // Add appends, so entries that aren't due stand behind the due ones, and the first of them
    // ends the loop in Fire.
    if (entries_.empty() || !entries_.front().due)
        return nullptr;
    const Entry entry = entries_.front();
    entries_.pop_front();
    value = entry.value;
    return entry.trigger;
}

} // namespace Model::Base
