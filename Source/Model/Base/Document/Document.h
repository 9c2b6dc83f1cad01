#pragma once

#include "Core/Types/Ref.h"
#include "Model/Base/Document/DocumentNode.h"
#include "Model/Base/Document/DocumentTriggerQueue.h"
#include "Model/Base/Document/DocumentUndo.h"

#include <array>
#include <atomic>
#include <condition_variable>
#include <cstdint>
#include <mutex>
#include <thread>

namespace Model::Base {

/// The root of a tree of nodes, with the lock that makes it safe between threads.
///
/// Many threads may read, or one may write; waiting writers go first. Both may be nested, and a writer may
/// read. But a thread that only reads must not begin to write: it would wait for itself. Use the scoped
/// `DocumentReadLock` and `DocumentWriteTransactionLock`; every setter of a property opens or joins a
/// transaction by itself.
///
/// The end of the outermost transaction closes the undo group, and then, with the lock given back, fires the
/// triggers that have matched. While they run, other threads may read, but not write. The handlers may change
/// the document in transactions of their own.
class Document : public DocumentNode {
public:
    /// Announced by the document itself.
    static constexpr uint32_t UndoHistoryChanged = 257;

    enum class BeginMode : uint8_t {
        KeepUndo,  ///< Leaves the undo group as it is.
        NewGroup,  ///< Collects a new undo group, or continues one that was left open.
        LastGroup, ///< Adds to the last committed undo group.
    };
    enum class EndMode : uint8_t {
        LeaveOpen, ///< The undo group stays open and the triggers stay queued, for a later transaction.
        Commit,
        RollBack,
    };

    ~Document() override { Close(); }

    void BeginRead();
    void EndRead();
    bool HasReadLock() const;

    /// The mode acts on the outermost transaction only. Its value goes to the handlers of triggers: 1 stands
    /// for undo. With `tryOnly` the answer is false when the thread would have to wait.
    bool BeginWriteTransaction(BeginMode mode = BeginMode::NewGroup, uint8_t value = 0,
                               bool tryOnly = false) {
        if (!IsWriter())
            return BeginOutermost(mode, value, tryOnly);
        ++writeDepth_;
        return true;
    }
    void EndWriteTransaction(EndMode mode = EndMode::Commit) {
        if (!IsWriter())
            return;
        if (writeDepth_ == 1)
            EndOutermost(mode);
        else
            --writeDepth_;
    }
    /// Whether the calling thread is in a transaction.
    bool IsWriter() const { return writer_.load(std::memory_order_relaxed) == std::this_thread::get_id(); }
    /// Whether it is in one, or fires triggers after one. No other thread is then.
    bool MayChange() const { return IsWriter() || firingThread_.load() == std::this_thread::get_id(); }

    /// While it is loaded or destroyed: nobody hears of changes.
    bool IsSilent() const { return isSilent_; }

    DocumentUndo& GetUndo() { return undo_; }

    DocumentTriggerQueue& GetTriggerQueue() { return *triggerQueue_; }

protected:
    explicit Document(uint32_t typeValue);

    void SetSilent(bool isSilent) { isSilent_ = isSilent; }

    /// The first step of the destructor of each document, while all its parts are there: drops the history
    /// with the nodes that only it has kept, and everybody who observes the document.
    void Close();

    /// Around the outermost transaction, while the thread still writes. The undo group is closed already when
    /// the second one is called.
    virtual void TransactionBegun() {} ///< A hook that nobody uses.
    virtual void TransactionEnded(bool /*committed*/, uint8_t /*value*/) {}

private:
    struct Reader {
        std::thread::id thread; ///< None when the entry is free.
        uint32_t depth = 0;
    };

    bool BeginOutermost(BeginMode mode, uint8_t value, bool tryOnly);
    void EndOutermost(EndMode mode);

    // With the lock held.

    /// A free entry belongs to no thread. Null when there is none.
    Reader* FindReader(std::thread::id thread);
    bool MustReaderWait(std::thread::id thread) const;
    bool MustWriterWait(std::thread::id thread) const;

    bool isSilent_ = false;
    DocumentUndo undo_;

    mutable std::mutex lock_; ///< Guards what follows.
    std::condition_variable changed_;
    std::array<Reader, 32> readers_;
    uint32_t waitingWriters_ = 0;
    std::atomic<std::thread::id> writer_;
    std::atomic<std::thread::id> firingThread_;
    uint32_t firingDepth_ = 0;

    uint32_t writeDepth_ = 0; ///< The writer's alone, like the next one.
    uint8_t transactionValue_ = 0;

    const Core::Types::Ref<DocumentTriggerQueue> triggerQueue_;
};

} // namespace Model::Base
