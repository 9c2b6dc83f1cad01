/*
 * Checks what a process learns from the system: its own path, the folders of the user, listings of
 * directories, the number of the computer and the locale. Tests that depend on the environment set
 * it through a guard object that restores it at the end of the block. The test of the path starts
 * a copy of this very program, which learns its role from such a variable and takes another branch
 * of the same test.
 */
#include "Core/Process.h"

#include "Core/IO/Directory.h"
#include "Core/Locale.h"
#include "Platform/Machine.h"
#include "TemporaryFolder.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>
#include <vector>

using namespace Core;
using Types::String;

namespace {

/// Sets a variable of the environment until the end of the block.
class Variable {
public:
    // A null value removes the variable. The name is kept as a pointer and must outlive the
    // object.
    Variable(const char* name, const char* value) : name_(name) {
        // The old value is copied before the change, because setenv may overwrite the memory
        // getenv points to.
        if (const char* old = std::getenv(name))
            old_ = old;
        value ? setenv(name, value, 1) : unsetenv(name);
    }
    // An empty old_ stands for "nothing to put back", so the variable is removed.
    ~Variable() { old_.empty() ? unsetenv(name_) : setenv(name_, old_.c_str(), 1); }

private:
    const char* name_;
    std::string old_;
};

} // namespace

/// What the copy of this program does that the next test starts.
void ReplaceOwnFile(const std::filesystem::path& path) {
    // Linux refuses to write to a program that is running, so the new file is written beside it
    // and renamed over it. From then on /proc/self/exe reads with " (deleted)" at its end, which
    // must not show up in the path.
    std::ofstream(path.string() + ".new") << "a newer program";
    std::filesystem::rename(path.string() + ".new", path);
    EXPECT_EQ(Process::GetExecutablePath().ToStdString(), path.string());
    EXPECT_EQ(Process().GetApplicationDirectory().ToStdString(), path.parent_path().string());
}

TEST(Process, KnowsItsPathAfterTheFileWasReplaced) {
    // True in the started copy alone. Without this branch the copy would make and start a further
    // copy of itself, and so on.
    if (const char* path = std::getenv("REPLACED_PROGRAM"))
        return ReplaceOwnFile(path);
    const TemporaryFolder folder;
    // The dot in the folder's name would show if the path were cut at a dot instead of a slash.
    std::filesystem::create_directory(folder / "a.b");
    const std::filesystem::path program = folder / "a.b/quelmar";
    std::filesystem::copy_file("/proc/self/exe", program);
    const Variable variable("REPLACED_PROGRAM", program.c_str());
    // The filter keeps the copy to this one test. Its failed expectations come back as an exit
    // status other than 0.
    const std::string command = program.string() + " --gtest_filter=Process.KnowsItsPath* > /dev/null";
    EXPECT_EQ(std::system(command.c_str()), 0);
}

TEST(Process, FindsTheFoldersOfTheUser) {
    const TemporaryFolder folder;
    const std::string& home = folder.GetPath();
    const Variable homeVariable("HOME", home.c_str());
    // Without this variable the folder falls back to .config in the home folder.
    const Variable noConfiguration("XDG_CONFIG_HOME", nullptr);
    EXPECT_EQ(Process::GetUserProfileDirectory().ToStdString(), home);
    // With false the path is put together but nothing is created.
    EXPECT_EQ(Process::GetUserDataFolder(U"Trelvan 2024", false).ToStdString(),
              home + "/.config/Trelvan 2024");
    EXPECT_FALSE(std::filesystem::exists(home + "/.config/Trelvan 2024"));

    // Neither deep nor er exists yet, so making the folder has to create its parents as well.
    const std::string configuration = home + "/deep/er";
    const Variable configurationVariable("XDG_CONFIG_HOME", configuration.c_str());
    for (int i = 0; i < 2; ++i) // made, then found
        EXPECT_EQ(Process::GetUserDataFolder(U"x", true).ToStdString(), configuration + "/x");
    EXPECT_TRUE(std::filesystem::is_directory(configuration + "/x"));

    std::ofstream(configuration + "/file").flush();
    // A file already has this name, so no folder can be made and the result is null.
    EXPECT_TRUE(Process::GetUserDataFolder(U"file", true).IsNull());
    // Parents are created for the configuration folder itself, but not inside the name asked for.
    EXPECT_TRUE(Process::GetUserDataFolder(U"missing/x", true).IsNull());
}

TEST(Directory, ListsFilesAndFolders) {
    const TemporaryFolder folder;
    for (const char* name : {"b.TXT", "A.txt", "c.txt2", "Ä.txt", "\xFF.txt"})
        folder.Write(name, "");
    std::filesystem::create_directory(folder / "sub.txt");
    std::filesystem::last_write_time(
        folder / "A.txt",
        std::filesystem::file_time_type::clock::from_sys(std::chrono::sys_seconds(std::chrono::seconds(1))));

    const String path = String::FromUtf8(folder.GetPath());
    // The extension is compared without regard to case and must match in full, which leaves out
    // c.txt2. Folders are listed like files. The name with the byte FF is not valid UTF-8 and is
    // left out, also from the full list below, which has five of the six entries.
    const auto files = IO::Directory::GetFiles(path, U".Txt");
    std::vector<std::string> names;
    for (const auto& file : files)
        names.push_back(file.name.ToStdString());
    EXPECT_EQ(names, (std::vector<std::string>{"A.txt", "b.TXT", "sub.txt", "Ä.txt"}));
    // Counted in steps of 100 ns since 1601: 116444736000000000 for the start of 1970, plus
    // 10000000 for the one second set above.
    EXPECT_EQ(files[0].lastWriteTime, 116444736010000000);
    EXPECT_FALSE(files[0].isDirectory);
    EXPECT_TRUE(files[2].isDirectory);

    EXPECT_EQ(IO::Directory::GetFiles(path).size(), 5u);
    EXPECT_TRUE(IO::Directory::GetFiles(path + String(U"/missing")).empty());
    // Create makes one level, so it fails where the parent is missing.
    EXPECT_FALSE(IO::Directory::Create(path + String(U"/missing/one")));
}

TEST(Process, TheFirstOneIsCurrent) {
    {
        const Process first;
        const Process second;
        // The second object doesn't take the place of the first. Both are gone after the block,
        // and with them the current process.
        EXPECT_EQ(Process::GetCurrent(), &first);
    }
    EXPECT_EQ(Process::GetCurrent(), nullptr);
}

TEST(Process, TheNumberOfTheComputerStays) {
    EXPECT_EQ(Process::GetSystemVolumeSerialNumber(), Process::GetSystemVolumeSerialNumber());
    // Small systems and containers have no identity, but a name.
    EXPECT_EQ(Process::GetSystemVolumeSerialNumber() != 0, !Platform::GetComputerName().empty());
}

TEST(Locale, IsKnownWithoutBeingInstalled) {
    // The expected text holds the measurement system (1 for en_US, otherwise 0), the decimal
    // separator and the language. LC_ALL overrides the rest, but an empty LC_ALL counts as not
    // set: in the second case the comma comes from LC_NUMERIC, and the 1 and "en" come from LANG.
    // C, POSIX and no setting at all give "0 . en".
    const struct {
        const char* all;
        const char* numeric;
        const char* lang;
        const char* expected;
    } cases[] = {
        {"de_DE.UTF-8", "en_US.UTF-8", "en_US.UTF-8", "0 , de"},
        {"", "de_DE.UTF-8", "en_US.UTF-8", "1 , en"},
        {nullptr, nullptr, "en_GB", "0 . en"},
        {nullptr, nullptr, "fr_CH@euro", "0 , fr"},
        {"C.UTF-8", "de_DE", "de_DE", "0 . en"},
        {"POSIX", nullptr, nullptr, "0 . en"},
        {nullptr, nullptr, nullptr, "0 . en"},
    };
    for (const auto& test : cases) {
        const Variable all("LC_ALL", test.all);
        const Variable numeric("LC_NUMERIC", test.numeric);
        // Cleared so that settings of the machine running the test can't take precedence over
        // LANG.
        const Variable measurement("LC_MEASUREMENT", nullptr);
        const Variable messages("LC_MESSAGES", nullptr);
        const Variable lang("LANG", test.lang);
        const String result = GetLocaleInfoString(LocaleInformation::MeasurementSystem) + String(U" ") +
                              GetLocaleInfoString(LocaleInformation::DecimalSeparator) + String(U" ") +
                              GetLocaleInfoString(LocaleInformation::Language);
        EXPECT_EQ(result.ToStdString(), test.expected) << (test.all    ? test.all
                                                           : test.lang ? test.lang
                                                                       : "none");
    }
}
