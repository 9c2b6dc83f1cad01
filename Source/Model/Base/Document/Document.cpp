/*
 * Guards a tree of nodes with one mutex and one condition variable: a reader takes an entry in a
 * fixed table, a writer puts its thread into writer_. BeginRead and BeginOutermost wait until
 * MustReaderWait or MustWriterWait lets them in. EndOutermost closes the undo group while the
 * thread still writes, then gives up writer_ and fires the triggers under firingThread_, which
 * keeps other writers out until the handlers are done.
 */
#include "Model/Base/Document/Document.h"

#include "Core/FailAssertion.h"

#include <algorithm>

namespace Model::Base {

Document::Document(uint32_t typeValue)
    : DocumentNode(this, typeValue), undo_(*this),
      triggerQueue_(Core::Types::MakeRef<DocumentTriggerQueue>(this)) {}

void Document::Close() {
    undo_.Clear();
    ReleaseObservers();
    triggerQueue_->Close();
}

void Document::BeginRead() {
    const std::thread::id thread = std::this_thread::get_id();
    std::unique_lock guard(lock_);
    Reader* reader = FindReader(thread);
    // A thread that has an entry already skips the wait, even when writers are waiting: they wait
    // for that very entry, so both would hang.
    while (!reader) {
        if (!MustReaderWait(thread))
            reader = FindReader({});
        // With all 32 entries taken, a reader waits here even without a writer.
        if (!reader)
            changed_.wait(guard);
    }
    reader->thread = thread;
    ++reader->depth;
}

void Document::EndRead() {
    const std::lock_guard guard(lock_);
    Reader* const reader = FindReader(std::this_thread::get_id());
    if (!reader || --reader->depth)
        return;
    reader->thread = {};
    changed_.notify_all();
}

bool Document::HasReadLock() const {
    const std::lock_guard guard(lock_);
    return std::ranges::any_of(
        readers_, [](const Reader& reader) { return reader.thread == std::this_thread::get_id(); });
}

bool Document::BeginOutermost(BeginMode mode, uint8_t value, bool tryOnly) {
    const std::thread::id thread = std::this_thread::get_id();
    {
        std::unique_lock guard(lock_);
        CORE_ASSERT(!FindReader(thread)); // It would wait for itself.
        if (tryOnly && MustWriterWait(thread))
            return false;
        // From here on MustReaderWait holds back new readers, so a steady stream of them can't
        // starve the writer.
        ++waitingWriters_;
        changed_.wait(guard, [this, thread] { return !MustWriterWait(thread); });
        --waitingWriters_;
        writer_ = thread;
    }
    writeDepth_ = 1;
    transactionValue_ = value;
    if (mode == BeginMode::NewGroup)
        undo_.OpenGroup();
    else if (mode == BeginMode::LastGroup)
        undo_.ReopenLastGroup();
    TransactionBegun();
    return true;
}

void Document::EndOutermost(EndMode mode) {
    if (mode == EndMode::Commit)
        undo_.CommitGroup();
    else if (mode == EndMode::RollBack)
        undo_.RollBackGroup();
    TransactionEnded(mode == EndMode::Commit, transactionValue_);

    // A transaction begun by a handler overwrites the member, so Fire gets a copy.
    const uint8_t value = transactionValue_;
    {
        const std::lock_guard guard(lock_);
        // Set under the same guard that clears writer_, so no other writer slips in between. A
        // handler's own transaction takes the depth from 1 to 2 and back, and firingThread_ stays
        // until it is 0.
        ++firingDepth_;
        firingThread_ = std::this_thread::get_id();
        writer_ = std::thread::id();
        changed_.notify_all();
    }
    if (mode != EndMode::LeaveOpen)
        triggerQueue_->Fire(value);

    const std::lock_guard guard(lock_);
    if (--firingDepth_ == 0)
        firingThread_ = std::thread::id();
    changed_.notify_all();
}

Document::Reader* Document::FindReader(std::thread::id thread) {
    const auto found =
        std::ranges::find_if(readers_, [thread](const Reader& reader) { return reader.thread == thread; });
    return found == readers_.end() ? nullptr : &*found;
}

bool Document::MustReaderWait(std::thread::id thread) const {
    const std::thread::id writer = writer_;
    if (writer != std::thread::id())
        return writer != thread;
    // The firing thread may read past waiting writers, because they wait for its handlers to
    // finish.
    return waitingWriters_ && firingThread_.load() != thread;
}

bool Document::MustWriterWait(std::thread::id thread) const {
    const std::thread::id none;
    const std::thread::id firing = firingThread_;
    return writer_.load() != none || (firing != none && firing != thread) ||
           std::ranges::any_of(readers_, [none](const Reader& reader) { return reader.thread != none; });
}

} // namespace Model::Base
