#pragma once

#include <algorithm>
#include <cstdint>
#include <utility>
#include <vector>

namespace Core::Types::Collections {

/// A growable array whose free room lies where it was last changed.
///
///   0 1 2 3 . . . 4 5 6
///
/// So changes near each other are quick anywhere: removing all elements one by one from the front, or every
/// second one, takes no longer than from the end.
template <typename T>
class GapBuffer {
public:
    uint32_t GetCount() const { return static_cast<uint32_t>(slots_.size()) - (gapEnd_ - gap_); }
    const T& operator[](uint32_t index) const {
        return slots_[index < gap_ ? index : index + gapEnd_ - gap_];
    }

    void Insert(uint32_t index, T element) {
        if (gap_ == gapEnd_)
            Grow();
        MoveGap(index);
        slots_[gap_++] = std::move(element);
    }

    T Remove(uint32_t index) {
        MoveGap(index);
        return std::exchange(slots_[gapEnd_++], T());
    }

    /// Searches outwards from the place of the last change. The count when there is no such element.
    template <typename Predicate>
    uint32_t FindIndex(Predicate predicate) const {
        const uint32_t count = GetCount();
        uint32_t below = std::min(gap_, count);
        for (uint32_t above = below; below > 0 || above < count; ++above) {
            if (above < count && predicate((*this)[above]))
                return above;
            if (below > 0 && predicate((*this)[--below]))
                return below;
        }
        return count;
    }

private:
    void MoveGap(uint32_t index) {
        const auto begin = slots_.begin();
        if (index < gap_)
            std::move_backward(begin + index, begin + gap_, begin + gapEnd_);
        else
            std::move(begin + gapEnd_, begin + gapEnd_ + (index - gap_), begin + gap_);
        gapEnd_ = gapEnd_ - gap_ + index;
        gap_ = index;
    }

    /// Only when the gap is closed.
    void Grow() {
        const auto count = static_cast<uint32_t>(slots_.size());
        gap_ = count;
        slots_.resize(std::max<size_t>(4, size_t{count} * 2));
        gapEnd_ = static_cast<uint32_t>(slots_.size());
    }

    std::vector<T> slots_;
    uint32_t gap_ = 0;
    uint32_t gapEnd_ = 0;
};

} // namespace Core::Types::Collections
