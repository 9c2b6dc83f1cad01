/*
 * Checks that TextBoundaries finds where one visible character ends and the next begins. The first
 * test turns lines of Unicode's own test data into a text and its expected boundaries and walks
 * them in both directions. The second asks for indexes within a character, at both ends and in a
 * null text.
 */
#include "Core/TextBoundaries.h"

#include <gtest/gtest.h>

#include <fstream>
#include <sstream>
#include <vector>

using namespace Core;
using Types::String;

/// Lines such as: ÷ 0020 × 0308 ÷ 0020 ÷ # comment
TEST(TextBoundariesTest, CharactersOfUnicodesOwnTest) {
    std::ifstream file("/usr/share/unicode/auxiliary/GraphemeBreakTest.txt");
    int lines = 0;
    for (std::string line; std::getline(file, line);) {
        std::istringstream words(line.substr(0, line.find('#')));
        std::u32string text;
        std::vector<uint32_t> expected;
        for (std::string word; words >> word;) {
            // The number of code points read so far is the index of the boundary. The sample line
            // above gives 0, 2 and 3.
            if (word == "÷")
                expected.push_back(static_cast<uint32_t>(text.size()));
            else if (word != "×")
                text += static_cast<char32_t>(std::stoul(word, nullptr, 16));
        }
        if (text.empty())
            continue;
        ++lines;
        const TextBoundaries boundaries({}, String::FromUtf32(text.c_str()));
        std::vector<uint32_t> forward{0};
        // At the end of the text GetNext returns its argument, which ends the walk. GetPrevious
        // does the same at 0.
        while (boundaries.GetNext(forward.back()) != forward.back())
            forward.push_back(boundaries.GetNext(forward.back()));
        EXPECT_EQ(forward, expected) << line;
        std::vector<uint32_t> backward{expected.back()};
        while (boundaries.GetPrevious(backward.front()) != backward.front())
            backward.insert(backward.begin(), boundaries.GetPrevious(backward.front()));
        EXPECT_EQ(backward, expected) << line;
    }
    // Without the data file the loop above never runs, and only this check fails.
    EXPECT_GT(lines, 600);
}

TEST(TextBoundariesTest, IndexesInsideAndBehind) {
    const auto language = LanguageTag::Parse(U"de-419-1996", LanguageTag::FourLetters::Language);
    const TextBoundaries boundaries(language, U"a\U0001F468\u200D\U0001F469b"); // a family between letters
    // The family takes the indexes 1 to 3, so from any of them the next boundary is 4, and 5 is
    // the end of the text.
    EXPECT_EQ(boundaries.GetNext(1), 4u);
    EXPECT_EQ(boundaries.GetNext(2), 4u);
    EXPECT_EQ(boundaries.GetPrevious(3), 1u);
    EXPECT_EQ(boundaries.GetNext(5), 5u);
    EXPECT_EQ(boundaries.GetPrevious(0), 0u);
    const TextBoundaries nothing(language, nullptr);
    EXPECT_EQ(nothing.GetNext(0), 0u);
    EXPECT_EQ(nothing.GetPrevious(0), 0u);
}
