/*
 * Checks how typed text becomes a DMX address and how an address becomes text again. Each test
 * fills its own project with universes; parsing looks them up there, by name or number, and
 * formatting depends on the patch style.
 */
#include "Core/Phrases.h"
#include "Model/Base/Project/Project.h"

#include <gtest/gtest.h>

namespace Model::Base {
namespace {

using Core::Types::String;
using Style = DmxUniverse::PatchStyle;

class UniversePatchTest : public testing::Test {
protected:
    DmxUniverse& Add(const String& name, uint32_t number, Style style = Style::Indexed) {
        auto universe = std::make_unique<DmxUniverse>(project.get());
        universe->name.Store(name);
        universe->patchBase.Store(number);
        universe->patchStyle.Store(style);
        return *project->universes.Append(std::move(universe));
    }

    const std::unique_ptr<Project> project = Project::Create();
};

TEST_F(UniversePatchTest, UnderstandsWhatUsersType) {
    Add(U"Spare", 0);
    Add(U"Universe 1", 1);
    Add(U"universe 1", 2, Style::Contiguous);
    Add(U"Balcony", 3);
    Add(U"A.B", 4);
    // A lone number counts channels straight through universes of 512: 1025 is 2 * 512 + 1, so
    // universe 3, channel 0. A name in the same case wins: "universe 1" gives 2, while "UNIVERSE
    // 1" matches neither exactly and gives the first. Channels are typed from 1 and stored from 0.
    const struct {
        String text;
        uint32_t number; ///< Of the universe.
        int channel;     ///< -1: refused
    } cases[] = {
        {nullptr, 0, 0},
        {U"", 0, 0},
        {U"Universe 1.25", 1, 24},
        {U"universe 1/25", 2, 24},
        {U"UNIVERSE 1-25", 1, 24},
        {U"3:100", 3, 99},
        {U"A.B,512", 4, 511},
        {U"balcony.12.", 3, 11},
        {U"balcony. 12 ", 3, 11},
        {U"1025", 3, 0},
        {U"512", 1, 511},
        {U"Balcny.12", 0, -1},
        {U"2.0", 0, -1},
        {U"2.513", 0, -1},
        {U"2.x", 0, -1},
        {U"9.1", 0, -1},
        {U"0", 0, -1},
        {U"2049", 0, -1},
        {U"33554433", 0, -1},
        {U"/5", 0, -1},
        {U".", 0, -1},
        {U"Balcony", 0, -1},
    };
    for (const auto& [text, number, channel] : cases) {
        SCOPED_TRACE(text.ToStdString());
        const auto address = UniversePatchProperty::ParsePatch(text, *project);
        ASSERT_EQ(address.has_value(), channel >= 0);
        if (!address)
            continue;
        EXPECT_EQ(address->channel, channel);
        EXPECT_EQ(address->universe ? address->universe->patchBase.Get() : 0, number);
    }
}

TEST_F(UniversePatchTest, ShowsAddresses) {
    // The phrase source is global, so it is put back at the end; a failed EXPECT doesn't leave the
    // test before that.
    Core::SetPhraseSource([](const String& section, const String& key) { return section + U"." + key; });
    EXPECT_EQ(UniversePatchProperty::FormatPatch(&Add(U"Stage", 2), 0), U"Stage.1");
    // Contiguous universes count on from each other: (2 - 1) * 512 + 0 + 1 = 513.
    EXPECT_EQ(UniversePatchProperty::FormatPatch(&Add(U"Stage", 2, Style::Contiguous), 0), U"513");
    EXPECT_EQ(UniversePatchProperty::FormatPatch(nullptr, 7), U"Fixture.Unpatched");
    EXPECT_EQ(DmxUniverse::FormatPatchBaseRange(2, Style::Indexed), U"2.1-512");
    EXPECT_EQ(DmxUniverse::FormatPatchBaseRange(2, Style::Contiguous), U"513-1024");
    Core::SetPhraseSource(nullptr);
}

} // namespace
} // namespace Model::Base
