/*
 * Checks where cards of unequal height stand.
 */
#include "UI/Windows/Universes/UniverseCards.h"

#include <gtest/gtest.h>

using Core::Types::Composite::Rectangle;
using UI::Windows::UniverseCards;
using UI::Windows::UniverseViewMetrics;

TEST(UniverseCardsTest, StandInRows) {
    const int32_t heights[] = {100, 265, 50, 80};
    const UniverseCards cards(UniverseViewMetrics(96), 600, heights);
    EXPECT_EQ(cards.places[2], Rectangle::FromSize({372, 4}, {180, 50}));
    // The highest card of a row sets its height: 4 + 265 + 4 = 273, and 273 + 80 + 4 = 357 in all.
    EXPECT_EQ(cards.places[3], Rectangle::FromSize({4, 273}, {180, 80}));
    EXPECT_EQ(cards.height, 357);
    EXPECT_EQ(UniverseCards(UniverseViewMetrics(96), 600, {}).height, 0);
}
