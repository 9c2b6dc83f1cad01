#include "Core/VisualText.h"

#include <gtest/gtest.h>

namespace {

using Core::Types::String;

TEST(VisualTextTest, LettersStandAsTheyAreSeen) {
    const struct {
        String text;
        String seen;
    } cases[] = {
        {nullptr, nullptr},
        {U"舞台 (Stage) 1", U"舞台 (Stage) 1"},
        {U"\u05D0\u05D1\u05D2", U"\u05D2\u05D1\u05D0"},
        {U"\u05D0\u05D1 12..", U"..12 \u05D1\u05D0"},
        {U"Act (\u05D0\u05D1) 12", U"Act (\u05D1\u05D0) 12"},
        {U"(\u05D0\u05D1", U"\u05D1\u05D0)"},
        // Its second and third letter are one; the fourth never joins the one behind it.
        {U"\u0633\u0644\u0627\u0645", U"\uFEE1\uFEFC\uFEB3"},
    };
    for (const auto& [text, seen] : cases)
        EXPECT_EQ(Core::GetVisualOrder(Core::JoinLetters(text)), seen) << text.ToStdString();
}

} // namespace
