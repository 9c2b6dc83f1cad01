/*
 * Records which node tables a trigger is registered in, and withdraws it from them and from the
 * queue. Each entry holds a reference to its table, so the table can still be called after lock_
 * is released.
 */
#include "Model/Base/Document/DocumentTrigger.h"

#include "Model/Base/Document/Document.h"

#include <algorithm>

namespace Model::Base {

void DocumentTrigger::StopWatching() {
    std::unique_lock guard(lock_);
    // Forget may erase entries while the lock is open, so each round looks at the vector afresh
    // instead of keeping an iterator.
    while (!entries_.empty()) {
        const Entry entry = entries_.back();
        entries_.pop_back();
        guard.unlock();
        entry.table->Remove(*this, entry.slot);
        guard.lock();
    }
    guard.unlock();
    if (queue_)
        queue_->Remove(*this);
}

void DocumentTrigger::Attach(DocumentNode& node) {
    const Core::Types::Ref<DocumentTriggerTable> table = &node.GetTriggerTable();
    const uint32_t slot = table->Add(*this);
    const std::lock_guard guard(lock_);
    entries_.push_back({&node, table, slot});
    if (Document* const document = node.GetDocument())
        queue_ = &document->GetTriggerQueue();
}

// Takes out one entry, the first for this node; if it was attached twice, the other remains.
void DocumentTrigger::Detach(const DocumentNode& node) {
    std::unique_lock guard(lock_);
    const auto found =
        std::ranges::find_if(entries_, [&node](const Entry& entry) { return entry.node == &node; });
    if (found == entries_.end())
        return;
    // Copied, because erasing destroys the original and its reference to the table.
    const Entry entry = *found;
    entries_.erase(found);
    guard.unlock();

    // The queue comes last: nobody puts the trigger into it again for this node.
    entry.table->Remove(*this, entry.slot);
    if (queue_)
        queue_->Remove(*this);
}

void DocumentTrigger::Forget(const DocumentTriggerTable& table) {
    const std::lock_guard guard(lock_);
    std::erase_if(entries_, [&table](const Entry& entry) { return entry.table.Get() == &table; });
}

} // namespace Model::Base
