#pragma once

#include "Core/Destructable.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace Core {

/// Entries with indices that never change while they live. A freed index is given out again as late as
/// possible.
///
/// Every slot stands in one of two chains: the used ones in the order of addition, the free ones oldest
/// first. A table has room for 16 entries, then twice as many and so on, and freed indices wait until the
/// room is used up; but memory is taken for indices that were given out only.
class IndexedSlotTable {
public:
    static constexpr uint32_t None = 0xFFFFFFFF;

    /// The key is never null: that marks a free slot. The table owns the object.
    uint32_t Add(void* key, std::unique_ptr<Destructable> owned = nullptr);
    void Remove(uint32_t index);

    uint32_t GetCount() const { return count_; }
    /// The first and next entry in the order of addition; `None` at the end.
    uint32_t GetFirst() const { return used_.first; }
    uint32_t GetNext(uint32_t index) const { return slots_[index].next; }
    uint32_t GetHighest() const { return highest_; }
    /// Null for a free index, or one that was never given out.
    void* GetKey(uint32_t index) const { return index < slots_.size() ? slots_[index].key : nullptr; }

private:
    struct Slot {
        uint32_t previous = None;
        uint32_t next = None;
        void* key = nullptr;
        std::unique_ptr<Destructable> owned;
    };
    struct Chain {
        uint32_t first = None;
        uint32_t last = None;
    };

    void Append(Chain& chain, uint32_t index);
    void Unlink(Chain& chain, uint32_t index);
    /// Of an unused slot.
    uint32_t TakeIndex();

    std::vector<Slot> slots_;
    Chain used_;
    Chain free_;
    uint32_t room_ = 0;
    uint32_t count_ = 0;
    uint32_t highest_ = None;
};

} // namespace Core
