/*
 * Hands out indices for keys and the objects owned with them. Each slot hangs in one of two chains
 * linked by index, used or free, and `Add` and `Remove` move it between them.
 */
#include "Core/IndexedSlotTable.h"

#include <algorithm>

namespace Core {

uint32_t IndexedSlotTable::Add(void* key, std::unique_ptr<Destructable> owned) {
    const uint32_t index = TakeIndex();
    Append(used_, index);
    slots_[index].key = key;
    slots_[index].owned = std::move(owned);
    highest_ = highest_ == None ? index : std::max(highest_, index);
    ++count_;
    return index;
}

void IndexedSlotTable::Remove(uint32_t index) {
    Unlink(used_, index);
    slots_[index].key = nullptr;
    while (highest_ != None && !slots_[highest_].key)
        --highest_; // 0 - 1 is None.
    // Destroyed when the function ends, after the slot is free and counted off, so its destructor
    // meets a finished table.
    const std::unique_ptr<Destructable> owned = std::move(slots_[index].owned);
    Append(free_, index);
    --count_;
}

void IndexedSlotTable::Append(Chain& chain, uint32_t index) {
    slots_[index].previous = chain.last;
    slots_[index].next = None;
    (chain.last == None ? chain.first : slots_[chain.last].next) = index;
    chain.last = index;
}

void IndexedSlotTable::Unlink(Chain& chain, uint32_t index) {
    // The slot keeps its old links; `Append` has to set them next.
    const Slot& slot = slots_[index];
    (slot.previous == None ? chain.first : slots_[slot.previous].next) = slot.next;
    (slot.next == None ? chain.last : slots_[slot.next].previous) = slot.previous;
}

uint32_t IndexedSlotTable::TakeIndex() {
    const auto size = static_cast<uint32_t>(slots_.size());
    // Freed indices come back only once the slots fill the room, the longest free first: with room
    // for 16, ten slots and one of them freed, the next index is 10.
    if (size == room_ && free_.first != None) {
        const uint32_t index = free_.first;
        Unlink(free_, index);
        return index;
    }
    if (size == room_)
        room_ = room_ ? room_ * 2 : 16;
    if (size == 0)
        slots_.reserve(2); // What a lamp needs for its labels.
    slots_.emplace_back();
    return size;
}

} // namespace Core
