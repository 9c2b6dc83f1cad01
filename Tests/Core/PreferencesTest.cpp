/*
 * Checks how preferences are kept in a text file, and what is left on disk when a save is killed
 * or fails. The fixture gives a test its own folder, where the settings lie as cfg and may be
 * joined by cfg.bak, cfg.old or cfg.new. Tests either write such a file by hand and look at what a
 * load followed by a save makes of it, or fill sections through the API and compare the result.
 * The last test goes through NativePreferences, which chooses its file below XDG_CONFIG_HOME.
 */
#include "Core/NativePreferences.h"
#include "Core/PreferencesFile.h"
#include "Core/Types/StringFormatter.h"
#include "Platform/Clock.h"
#include "TemporaryFolder.h"

#include <gtest/gtest.h>

#include <csignal>
#include <cstdlib>

#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace Core;
using Types::String;
using Section = PreferencesFile::FilePreferences;

namespace {

// A saved file starts with these lines. The 1 matters for reading too: a file that starts with 2
// loads as if it were empty.
const std::string Header = "1\n\n! Don't manually edit this file\n\n";

class PreferencesFileTest : public testing::Test {
protected:
    String Path() const { return String::FromUtf8(folder_ / "cfg"); }

    /// What the file of the folder holds, written again.
    std::string Reload() const {
        // Saving under another name leaves cfg and its neighbours as Load left them, so a test can
        // still look at them afterwards.
        const auto file = PreferencesFile::Create();
        file->Load(Path());
        EXPECT_TRUE(file->Save(String::FromUtf8(folder_ / "again")));
        return folder_.Read("again");
    }

    TemporaryFolder folder_;
};

std::string GetText(const Preferences& preferences, const char32_t* key) {
    // The marker shows whether ReadString touched the value at all, which tells a failed read from
    // one that gave null or an empty text.
    String value = U"unchanged";
    preferences.ReadString(String::FromUtf32(key), value);
    return value.IsNull() ? "null" : value.ToStdString();
}

} // namespace

TEST_F(PreferencesFileTest, WritesEachKindInItsOwnForm) {
    const auto file = PreferencesFile::Create();
    Section window(file, U"Window");
    const uint8_t bytes[] = {0x0A, 0xFF};
    // The form in the file follows the bytes, not the method called: the single byte 1 becomes a
    // "1" line like a true bool, and a text with a line break goes out as hex, because the break
    // would end its line.
    window.WriteBinary(U"Bytes", bytes, 2);
    window.WriteBinary(U"ByteOne", "\1", 1);
    window.WriteBool(U"Off", false);
    window.WriteString(U"Text", U" ü=b ");
    window.WriteString(U"Lines", U"a\nb");
    Section(file, nullptr).WriteString(U"Name", U"abc");
    Section(file, U"").WriteString(U"Empty", U"");
    ASSERT_TRUE(file->Save(Path()));

    // Sections and keys come out sorted, not in the order of writing: Window was filled first and
    // stands last, and ByteOne precedes Bytes because O sorts before s.
    const std::string expected = Header + "\nc\ns Name=abc\n\nc\ns Empty=\n\nc Window\n1 ByteOne\n"
                                          "x Bytes=0AFF\nx Lines=610A62\n0 Off\ns Text= ü=b \n\n#\n";
    EXPECT_EQ(folder_.Read("cfg"), expected);

    const auto read = PreferencesFile::Create();
    read->Load(Path());
    const Section again(read, U"Window");
    bool value = true;
    EXPECT_TRUE(again.ReadBool(U"Off", value));
    EXPECT_FALSE(value);
    EXPECT_EQ(GetText(again, U"Text"), " ü=b ");
    EXPECT_EQ(GetText(again, U"Lines"), "a\nb");
    // The null and the empty section name were both written as a bare "c", so reading puts their
    // values into one section, and Empty is found under the null name.
    EXPECT_EQ(GetText(Section(read, nullptr), U"Empty"), "");
    uint8_t both[2] = {};
    // The stored size must match the size asked for. One byte doesn't fill a buffer of two.
    EXPECT_FALSE(again.ReadBinaryInto(U"ByteOne", both, 2));
    EXPECT_TRUE(again.ReadBinaryInto(U"Bytes", both, 2));
    EXPECT_EQ(both[1], 0xFF);
}

TEST_F(PreferencesFileTest, ReadsWhatPeopleEdit) {
    // Blanks around a key go, but everything behind the first "=" is kept, so "Key =a=b " gives
    // "a=b " with its blank. A later line for the same key wins. Of bad hex, "0g" still gives one
    // zero byte and hence "0 Bad", while the odd count of digits in "123" gives an empty value.
    // Lines without a value or with an unknown letter are skipped, and a "#" in the middle doesn't
    // stop the reading.
    const struct {
        const char* lines;
        const char* written;
    } cases[] = {
        {"s  Key =a=b ", "\nc\ns Key=a=b \n"},
        {"c  Window \r\n1  On \r\n0 On\r", "\nc Window\n0 On\n"},
        {"x Odd=123\nx Bad=0g\nx Empty=", "\nc\n0 Bad\ns Empty=\ns Odd=\n"},
        {"\xFF\xFE\ns NoValue\nq Other=1\ns Good=1", "\nc\ns Good=1\n"},
        {"s Before=1\n#\nc Late\ns Behind=1", "\nc\ns Before=1\n\nc Late\ns Behind=1\n"},
    };
    for (const auto& test : cases) {
        folder_.Write("cfg", std::string("1\n") + test.lines + "\n#\n");
        EXPECT_EQ(Reload(), Header + test.written + "\n#\n") << test.lines;
    }
    folder_.Write("cfg", "2\ns Key=a\n#\n");
    EXPECT_EQ(Reload(), Header + "\n#\n");
}

TEST_F(PreferencesFileTest, ReadsTheBackupOnlyWhenTheFileWasCut) {
    folder_.Write("cfg", "1\ns Key=cut\n");
    folder_.Write("cfg.bak", "1\ns Key=backup\n#\n");
    // The closing "#" is missing from cfg, which marks it as cut. The backup is then read and
    // stays in place, while the cut file is kept as cfg.old.
    EXPECT_NE(Reload().find("Key=backup"), std::string::npos);
    EXPECT_NE(folder_.Read("cfg.bak"), "(missing)");
    EXPECT_EQ(folder_.Read("cfg.old"), "1\ns Key=cut\n");

    // The backup from above still exists in the first pass, so finding it gone shows that loading
    // a whole cfg removes it.
    for (const char* const end : {"\n#\r\n", "#", "#\n\n\n"}) { // as editors leave it
        folder_.Write("cfg", std::string("1\ns Key=whole\n") + end);
        EXPECT_NE(Reload().find("Key=whole"), std::string::npos);
        EXPECT_EQ(folder_.Read("cfg.bak"), "(missing)");
    }
}

TEST_F(PreferencesFileTest, KnowsWhetherSomethingChanged) {
    const auto file = PreferencesFile::Create();
    Section section(file, U"Section");
    // Clears the flag before the change, so the result speaks of this change alone.
    const auto changes = [&](auto&& change) {
        file->SetDirty(false);
        change();
        return file->IsDirty();
    };
    // A new key counts as a change even when its value is empty.
    EXPECT_TRUE(changes([&] { section.WriteString(U"Key", U""); }));
    EXPECT_TRUE(changes([&] { section.WriteString(U"Key", U"a"); }));
    // The bytes equal those of the text stored before, and the comparison ignores which method
    // wrote them.
    EXPECT_FALSE(changes([&] { section.WriteBinary(U"Key", "a", 1); }));
    // Writing null to a section of the file removes the key.
    EXPECT_TRUE(changes([&] { section.WriteString(U"Key", nullptr); }));
    EXPECT_FALSE(section.Has(U"Key"));
    EXPECT_FALSE(changes([&] { section.Delete(U"Key"); })) << "the section went with its last value";
}

/// Old or new, but always whole: the same number under every key.
TEST_F(PreferencesFileTest, SurvivesAKillAtAnyMoment) {
    const auto save = [&](int number) {
        const auto file = PreferencesFile::Create();
        for (int key = 0; key < 200; ++key)
            Section(file, U"Section").WriteBinary(Types::Format(U"{0}", key), &number, sizeof(number));
        return file->Save(Path());
    };
    const uint64_t start = Platform::Nanoseconds();
    ASSERT_TRUE(save(0));
    // In microseconds, as usleep needs them. The 1 keeps it above zero for a very quick save.
    const uint64_t duration = (Platform::Nanoseconds() - start) / 1000 + 1;
    int kept = 0;
    for (int round = 0; round < 50; ++round) {
        int saved[2] = {};
        ASSERT_EQ(pipe(saved), 0);
        const pid_t child = fork();
        if (child == 0) {
            // The numbers start above the last one found, so that progress can be proved below.
            // Each finished save sends one byte to the parent.
            for (int number = kept + 1; save(number); ++number)
                (void)!write(saved[1], "", 1);
            // Leaves without running destructors or exit handlers, which would otherwise remove
            // the folder the parent still uses.
            _exit(1);
        }
        // With its own writing end open, the parent would wait forever in read() if the child
        // ended before sending a byte.
        close(saved[1]);
        // Once the child has saved, it is killed anywhere in the next two rounds.
        char byte;
        ASSERT_EQ(read(saved[0], &byte, 1), 1);
        // The delay grows with the round: for a save of 500 microseconds it is 200 in round 10,
        // 500 in round 25 and 980 in round 49.
        usleep(static_cast<useconds_t>(duration * round / 25));
        kill(child, SIGKILL);
        // The child must be gone before the file is loaded, or it could still be changing it.
        waitpid(child, nullptr, 0);
        close(saved[0]);

        const auto file = PreferencesFile::Create();
        file->Load(Path());
        int number = -1;
        ASSERT_TRUE(Section(file, U"Section").ReadBinaryInto(U"0", &number, sizeof(number)));
        for (int key = 1; key < 200; ++key) {
            int other = -1;
            Section(file, U"Section").ReadBinaryInto(Types::Format(U"{0}", key), &other, sizeof(other));
            ASSERT_EQ(other, number);
        }
        // The byte read from the pipe proves that at least kept + 1 was saved in full, so an older
        // number would mean a lost save.
        ASSERT_GT(number, kept);
        kept = number;
    }
}

TEST_F(PreferencesFileTest, AFullDiskLeavesTheOldSettings) {
    const std::string old = folder_.Write("cfg", "1\ns Key=old\n#\n");
    folder_.Write("cfg.bak", "1\n#\n");
    const auto file = PreferencesFile::Create();
    // In any form of writing this takes at least 100,000 bytes, twice the limit set below.
    Section(file, nullptr).WriteBinary(U"Large", std::string(100'000, 'x').data(), 100'000);

    // No file may grow beyond a limit: writing fails in the middle.
    signal(SIGXFSZ, SIG_IGN);
    rlimit limit{};
    getrlimit(RLIMIT_FSIZE, &limit);
    // Lowers the soft limit alone. An ordinary process could not raise the hard limit again.
    const rlimit small{50'000, limit.rlim_max};
    setrlimit(RLIMIT_FSIZE, &small);
    const bool saved = file->Save(Path());
    setrlimit(RLIMIT_FSIZE, &limit);

    EXPECT_FALSE(saved);
    EXPECT_EQ(folder_.Read("cfg"), "1\ns Key=old\n#\n");
    EXPECT_EQ(folder_.Read("cfg.bak"), "1\n#\n");
    EXPECT_EQ(folder_.Read("cfg.new"), "(missing)");
    // The failed save lost nothing in memory, so the same object can be saved once there is room.
    EXPECT_TRUE(file->Save(Path()));
}

TEST_F(PreferencesFileTest, NativeSettingsLieInTheUsersFolder) {
    setenv("XDG_CONFIG_HOME", folder_.GetPath().c_str(), 1);
    NativePreferences settings(U"Company", U"Product", U"Section");
    EXPECT_FALSE(settings.Has(U"Language"));
    EXPECT_TRUE(settings.WriteString(U"Language", U"d\U0001F600"));
    EXPECT_TRUE(settings.WriteBool(U"On", true));
    // Text is stored as UTF-16 with the low byte first and a zero at the end: d is 6400, U+1F600
    // is the pair D83D DE00 and so 3DD800DE, then 0000. The value is on disk while the object
    // still lives.
    EXPECT_NE(folder_.Read("Company/Product/Section.cfg").find("x Language=64003DD800DE0000\n"),
              std::string::npos);
    EXPECT_EQ(GetText(settings, U"Language"), "d\U0001F600");

    uint32_t four = 7;
    // On is stored as one byte, so reading four fails and leaves the target alone.
    EXPECT_FALSE(settings.ReadBinaryInto(U"On", &four, 4));
    EXPECT_EQ(four, 7u);
    bool on = false;
    EXPECT_TRUE(settings.ReadBool(U"On", on) && on);
    EXPECT_FALSE(settings.ReadBool(U"Language", on));

    // Half of a surrogate pair has no valid form in UTF-16, so the write is refused.
    const char32_t surrogate[] = {0xD800, 0};
    EXPECT_FALSE(settings.WriteString(U"Language", String::FromUtf32(surrogate)));
    // Three bytes can't be made of units of two, so reading them as text fails.
    settings.WriteBinary(U"Odd", "a\0\0", 3);
    EXPECT_EQ(GetText(settings, U"Odd"), "unchanged");
    // Unlike in a section of PreferencesFile, null leaves the key in place with an empty text,
    // which is why the first Delete still finds it.
    EXPECT_TRUE(settings.WriteString(U"Language", nullptr));
    EXPECT_EQ(GetText(settings, U"Language"), "");
    EXPECT_TRUE(settings.Delete(U"Language"));
    EXPECT_FALSE(settings.Delete(U"Language"));

    // Without a section the file is Product.cfg, beside the folder Product that holds the files of
    // the sections.
    NativePreferences(U"Company", U"Product", nullptr).WriteBool(U"On", true);
    EXPECT_NE(folder_.Read("Company/Product.cfg").find("1 On\n"), std::string::npos);
}
