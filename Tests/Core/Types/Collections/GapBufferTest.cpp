/*
 * Compares GapBuffer with a std::vector through 1999 random insertions and removals. The fixed
 * seed makes each run repeat the same steps.
 */
#include "Core/Types/Collections/GapBuffer.h"

#include <gtest/gtest.h>

#include <random>
#include <vector>

TEST(GapBuffer, BehavesLikeAnArray) {
    Core::Types::Collections::GapBuffer<int> buffer;
    std::vector<int> expected;
    std::mt19937 random(1);
    for (int i = 1; i < 2000; ++i) {
        const auto index = static_cast<uint32_t>(random() % (expected.size() + 1));
        // About two in five steps remove an element, so the buffer grows slowly. An index equal to
        // the count can only insert, at the end.
        if (index < expected.size() && random() % 5 < 2) {
            EXPECT_EQ(buffer.Remove(index), expected[index]);
            expected.erase(expected.begin() + index);
        } else {
            buffer.Insert(index, i);
            expected.insert(expected.begin() + index, i);
        }
        ASSERT_EQ(buffer.GetCount(), expected.size());
        // Each number is inserted once but may be gone again. The vector's search then yields its
        // size, so FindIndex must return the count for no match.
        const int wanted = static_cast<int>(random() % i + 1);
        const auto found = std::ranges::find(expected, wanted) - expected.begin();
        ASSERT_EQ(buffer.FindIndex([wanted](int element) { return element == wanted; }), found);
    }
    for (uint32_t i = 0; i < buffer.GetCount(); ++i)
        EXPECT_EQ(buffer[i], expected[i]);
}
