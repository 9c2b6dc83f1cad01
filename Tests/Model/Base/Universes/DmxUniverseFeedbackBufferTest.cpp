/*
 * Gathers levels for two universes in one buffer and checks what is marked as changed, also at the
 * upper end of the 512 channels.
 */
#include "Model/Base/Universes/DmxUniverseFeedbackBuffer.h"

#include "Model/Base/Universes/DmxUniverse.h"

#include <gtest/gtest.h>

namespace Model::Base {
namespace {

TEST(DmxUniverseFeedbackBuffer, CollectsTheLevelsOfEachUniverse) {
    DmxUniverse first(nullptr);
    DmxUniverse second(nullptr);
    DmxUniverseFeedbackBuffer buffer;
    EXPECT_EQ(buffer.SetLevel(first, 0, 255), 1);
    EXPECT_EQ(buffer.SetLevel(second, 511, 1), 512);
    EXPECT_EQ(buffer.SetLevel(first, 9, 0), 10);
    EXPECT_EQ(buffer.SetLevel(first, 512, 1), 511);
    ASSERT_EQ(buffer.GetUniverses().size(), 2);

    DmxUniverseFeedbackBuffer::UniverseDmxLevels& levels = *buffer.GetUniverses()[0];
    EXPECT_EQ(levels.universe, &first);
    EXPECT_EQ(levels.changed.count(), 2);
    EXPECT_TRUE(levels.changed[9]); // A level of 0 counts, too.
    const uint8_t source[] = {1, 2, 3, 4, 5};
    // From channel 510 on there is room for two of the five values: 510 gets 1 and 511 gets 2, so
    // two marks become four.
    EXPECT_EQ(levels.SetLevels(510, 5, source), 512);
    EXPECT_EQ(levels.levels[511], 2);
    EXPECT_EQ(levels.changed.count(), 4);
}

} // namespace
} // namespace Model::Base
