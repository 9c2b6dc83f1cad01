/*
 * Exercises the file functions on real files, mostly in a temporary folder that each test makes
 * for itself. Refusals show in the results, zero for a file number and false for an action, and
 * many tests then look at the folder to see that nothing was changed or left behind. File numbers
 * that were opened are handed back to CloseFile, whose result is checked too.
 */
#include "Platform/Files.h"

#include "Platform/Folders.h"
#include "TemporaryFolder.h"

#include <gtest/gtest.h>

#include <csignal>

#include <sys/resource.h>
#include <sys/stat.h>
#include <unistd.h>

using namespace Platform;

TEST(Files, GivesBackWhatWasWritten) {
    const TemporaryFolder folder;
    const std::string path = folder.GetPath() + "\\\xC3\xBC ber.bin"; // Either separator, any letters.
    const FileNumber writer = OpenFileForWriting(path);
    ASSERT_NE(writer, 0);
    EXPECT_TRUE(WriteFile(writer, "abcdef", 6));
    // This position doesn't fit into 32 bits. The one byte written there makes the size
    // 5,000,000,001, although only seven bytes were ever written.
    EXPECT_TRUE(SetFilePosition(writer, 5'000'000'000));
    EXPECT_TRUE(WriteFile(writer, "z", 1));
    EXPECT_TRUE(CloseFile(writer));
    EXPECT_EQ(GetFileSize(path), 5'000'000'001);

    const FileNumber reader = OpenFileForReading(path);
    ASSERT_NE(reader, 0);
    EXPECT_EQ(GetFileSize(reader), 5'000'000'001);
    char text[3] = {};
    EXPECT_TRUE(SetFilePosition(reader, 3) && ReadFile(reader, text, 3));
    EXPECT_EQ(std::string(text, 3), "def");
    EXPECT_TRUE(SetFilePosition(reader, 5'000'000'000));
    EXPECT_FALSE(ReadFile(reader, text, 2)); // Only one is left.
    EXPECT_FALSE(WriteFile(reader, text, 1));
    EXPECT_TRUE(CloseFile(reader));
}

TEST(Files, NothingGetsANameWithHalfACharacter) {
    const TemporaryFolder folder;
    const std::string path = folder.GetPath() + "/file";
    const std::string half = folder.GetPath() + "/\xED\xA0\x80"; // half of a surrogate pair
    EXPECT_TRUE(CloseFile(OpenFileForWriting(path)));
    EXPECT_EQ(OpenFileForWriting(half), 0);
    // The chain goes on only while the calls return false, so a refusal by all four is needed to
    // get to its end.
    EXPECT_FALSE(CopyFile(path, half) || MoveFile(path, half) || ReplaceFile(path, half) ||
                 CreateFolder(half));
    EXPECT_EQ(ListFolder(folder.GetPath()).size(), 1u);
}

TEST(Files, NobodyWritesWhatSomebodyHasOpen) {
    const TemporaryFolder folder;
    const std::string path = folder.Write("show", "content");

    const FileNumber reader = OpenFileForReading(path);
    const FileNumber second = OpenFileForReading(path);
    EXPECT_TRUE(reader != 0 && second != 0);
    // One reader is enough to keep a writer out, so closing the first of the two changes nothing
    // for the next attempt.
    EXPECT_EQ(OpenFileForWriting(path), 0);
    EXPECT_TRUE(CloseFile(reader));
    EXPECT_EQ(OpenFileForWriting(path), 0);
    EXPECT_TRUE(CloseFile(second));
    EXPECT_EQ(folder.Read("show"), "content");

    const FileNumber writer = OpenFileForWriting(path);
    ASSERT_NE(writer, 0);
    // Opening for writing has already emptied the file, before anything is written.
    EXPECT_EQ(folder.Read("show"), "");
    EXPECT_EQ(OpenFileForReading(path), 0);
    EXPECT_EQ(OpenFileForWriting(path), 0);
    EXPECT_TRUE(CloseFile(writer));
}

TEST(Files, OpensOnlyRegularFiles) {
    const TemporaryFolder folder;
    const std::string pipe = folder / "pipe";
    // Opening a pipe normally waits for the other end. Nobody opens that here, so a function that
    // waited would hang the test.
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
    for (const std::string& path : {pipe, folder.GetPath(), folder / "missing/file", std::string("/dev/null"),
                                    std::string(), std::string(5000, 'a')}) {
        EXPECT_EQ(OpenFileForReading(path), 0) << path;
        EXPECT_EQ(OpenFileForWriting(path), 0) << path;
    }
    // Only reading is tried, because opening a missing file for writing would create it.
    EXPECT_EQ(OpenFileForReading(folder / "missing"), 0);
}

TEST(Files, KnowsKindsAndSizes) {
    const TemporaryFolder folder;
    const std::string file = folder.Write("file", "12345");
    EXPECT_EQ(GetPathKind(file), PathKind::File);
    EXPECT_EQ(GetPathKind(folder.GetPath()), PathKind::Folder);
    EXPECT_EQ(GetPathKind(folder / "missing"), PathKind::Missing);
    EXPECT_EQ(GetFileSize(file), 5);
    EXPECT_EQ(GetFileSize(folder.GetPath()), 0);
    EXPECT_EQ(GetFileSize(folder / "missing"), 0);
}

TEST(Files, CopyAndMoveNeverOverwrite) {
    const TemporaryFolder folder;
    const std::string first = folder.Write("first", "one");
    const std::string second = folder.Write("second", "two");
    EXPECT_FALSE(CopyFile(first, second));
    EXPECT_FALSE(MoveFile(first, second));
    EXPECT_FALSE(CopyFile(first, first));
    EXPECT_EQ(folder.Read("first") + folder.Read("second"), "onetwo");

    EXPECT_TRUE(CopyFile(first, folder / "copy"));
    EXPECT_TRUE(MoveFile(first, folder / "moved"));
    // The moved file is gone from its old name, which reads as "(missing)", while the copy and the
    // moved file hold "one" each.
    EXPECT_EQ(folder.Read("first") + folder.Read("copy") + folder.Read("moved"), "(missing)oneone");
    EXPECT_FALSE(CopyFile(folder.GetPath(), folder / "folder"));
    EXPECT_EQ(GetPathKind(folder / "folder"), PathKind::Missing);
}

TEST(Files, NothingIsLeftOfACopyCutShort) {
    const TemporaryFolder folder;
    const std::string path = folder.Write("file", std::string(1'000'000, 'x'));
    rlimit usual{};
    getrlimit(RLIMIT_FSIZE, &usual);
    // Only the soft limit is lowered. The hard limit stays as it was, so the process may raise the
    // soft one again afterwards.
    const rlimit low{500'000, usual.rlim_max};
    // Writing beyond the limit raises SIGXFSZ, which ends the process by default. When it is
    // ignored, the write fails with an error instead, and CopyFile gets to handle it.
    const auto previous = std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &low);
    EXPECT_FALSE(CopyFile(path, folder / "copy"));
    setrlimit(RLIMIT_FSIZE, &usual);
    std::signal(SIGXFSZ, previous);
    EXPECT_EQ(GetPathKind(folder / "copy"), PathKind::Missing);
}

TEST(Files, MovesBetweenFileSystems) {
    const TemporaryFolder folder;
    // The process number keeps test runs at the same time from using one file.
    const std::string elsewhere = "/dev/shm/quelmar-test-" + std::to_string(getpid());
    struct stat here {
    }, there{};
    // A plain rename can't cross file systems, so the test only means something if the two device
    // numbers differ.
    if (stat("/dev/shm", &there) != 0 || access("/dev/shm", W_OK) != 0 ||
        stat(folder.GetPath().c_str(), &here) != 0 || here.st_dev == there.st_dev)
        GTEST_SKIP() << "one file system only";
    const std::string content(1'000'000, 'x');
    const std::string path = folder.Write("file", content);
    EXPECT_TRUE(MoveFile(path, elsewhere));
    EXPECT_EQ(GetPathKind(path), PathKind::Missing);
    // The old name is taken again, so the way back must fail and leave both files alone; the next
    // move shows that the content elsewhere survived.
    folder.Write("file", "other");
    EXPECT_FALSE(MoveFile(elsewhere, path));
    EXPECT_EQ(folder.Read("file"), "other");
    EXPECT_TRUE(MoveFile(elsewhere, folder / "back"));
    EXPECT_EQ(folder.Read("back"), content);
    EXPECT_EQ(GetPathKind(elsewhere), PathKind::Missing);
}

TEST(Files, ReplacesAndDeletes) {
    const TemporaryFolder folder;
    const std::string settings = folder.Write("settings", "old");
    const std::string fresh = folder.Write("settings.new", "new");
    EXPECT_TRUE(ReplaceFile(fresh, settings));
    EXPECT_EQ(folder.Read("settings") + folder.Read("settings.new"), "new(missing)");
    // The first call used up the new file, so there is nothing left to replace with.
    EXPECT_FALSE(ReplaceFile(fresh, settings));
    // Linux file systems commonly allow names of 255 bytes, so these two lie on both sides of the
    // limit.
    EXPECT_TRUE(CanReplaceFile(folder.GetPath() + "/" + std::string(255, 'x')));
    EXPECT_FALSE(CanReplaceFile(folder.GetPath() + "/" + std::string(256, 'x')));
    EXPECT_TRUE(DeleteFile(settings));
    EXPECT_FALSE(DeleteFile(settings));
    EXPECT_FALSE(DeleteFile(folder.GetPath()));
}
