/*
 * Checks File, its static operations on paths, and the stream reader and writer that work on an
 * open File. The tests use real files in a TemporaryFolder and look at the results through the
 * folder or the standard library, so that File is not its own only witness. Much of the attention
 * goes to what must stay as it was after a refusal: the old contents, a link, rights, or a
 * reader's position.
 */
#include "Core/IO/File.h"

#include "Core/IO/FileStreamReader.h"
#include "Core/IO/FileStreamWriter.h"
#include "StreamFixtures.h"
#include "TemporaryFolder.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <tuple>

#include <sys/stat.h>
#include <unistd.h>

using namespace Core::IO;
using Core::Types::String;

namespace {

String Text(const std::string& path) {
    return String::FromUtf8(path);
}

} // namespace

TEST(File, IsOpenInOneDirectionAtATime) {
    const TemporaryFolder folder;
    File file(Text(folder / "file"));
    // There is no file yet, and opening for reading doesn't make one.
    EXPECT_FALSE(file.OpenRead());
    EXPECT_TRUE(file.OpenWrite() && file.Write("abc", 3));
    EXPECT_FALSE(file.OpenRead());
    EXPECT_TRUE(file.Close());
    EXPECT_TRUE(file.OpenRead());
    EXPECT_TRUE(file.OpenRead());
    EXPECT_FALSE(file.OpenWrite()); // It would empty what is being read.
    EXPECT_EQ(file.GetSize(), 3);
    EXPECT_TRUE(file.Close());
    // Closing what is already closed counts as success.
    EXPECT_TRUE(file.Close());
    EXPECT_EQ(folder.Read("file"), "abc");
}

TEST(File, OperationsOnPaths) {
    const TemporaryFolder folder;
    const String first = Text(folder.Write("first", "one"));
    const String second = Text(folder.Write("second", "two"));
    EXPECT_TRUE(File::Exists(first));
    // The folder is there, but Exists is true for files only.
    EXPECT_FALSE(File::Exists(Text(folder.GetPath())));
    EXPECT_EQ(File::GetSize(first), 3);
    // Copy and Move refuse a target that exists; Replace is the one that overwrites it.
    EXPECT_FALSE(File::Copy(first, second));
    EXPECT_FALSE(File::Move(first, second));
    EXPECT_EQ(folder.Read("second"), "two");
    EXPECT_TRUE(File::Replace(first, second));
    EXPECT_EQ(folder.Read("second"), "one");
    EXPECT_TRUE(File::Delete(second));
    EXPECT_FALSE(File::Exists(second));
    EXPECT_FALSE(File::Exists(nullptr));
    EXPECT_FALSE(File::Delete(nullptr));
    EXPECT_FALSE(File(nullptr).OpenWrite());
}

TEST(File, StaysWhenItCantBeRewritten) {
    const TemporaryFolder folder;
    folder.Write("old", "old");
    std::filesystem::create_symlink("old", folder / "link");
    const String path = Text(folder / "link");
    const auto write = [](File& file) { return file.Write("new", 3); };
    // The callback writes everything and then reports failure. The old contents have to stay and
    // the file old.new, in which the new ones are prepared, has to be gone.
    EXPECT_FALSE(File::Rewrite(path, [&](File& file) { return write(file) && false; }));
    // Read gives "(missing)" for a file that isn't there.
    EXPECT_EQ(folder.Read("old") + folder.Read("old.new"), "old(missing)");

    File other(Text(folder / "old.new")); // of a program that does the same
    ASSERT_TRUE(other.OpenWrite());
    // While somebody else has old.new open for writing, Rewrite has to give up and must not delete
    // that file.
    EXPECT_FALSE(File::Rewrite(path, write));
    EXPECT_TRUE(File::Exists(other.GetPath()) && other.Close());

    // The closed old.new is still lying there, and a leftover like that must not block the next
    // attempt.
    EXPECT_TRUE(File::Rewrite(path, write));
    // The new contents go to the file behind the link. Putting them in place of the link would
    // leave "old" unchanged.
    EXPECT_TRUE(std::filesystem::is_symlink(folder / "link"));
    EXPECT_EQ(folder.Read("old"), "new");
    // A device has to be refused, as a regular file must not take its place.
    EXPECT_FALSE(File::Rewrite(U"/dev/null", write));
    // 255 bytes is the longest name that common Linux file systems allow, so ".new" can't be
    // appended to it. Rewrite has to manage all the same, and here also without an old file.
    const std::string longest(255, 'x');
    EXPECT_TRUE(File::Rewrite(Text(folder / longest), write));
    EXPECT_EQ(folder.Read(longest), "new");
}

TEST(File, KeepsItsRightsWhenItIsRewritten) {
    const TemporaryFolder folder;
    const std::string path = folder.Write("secret", "old");
    // For other users the call fails and the owner stays the same, which leaves the comparison of
    // owners true but weak.
    std::ignore = chown(path.c_str(), 1, 1); // Only root can.
    const auto getOwner = [&] {
        struct stat status {};
        stat(path.c_str(), &status);
        return status.st_uid;
    };
    const uid_t owner = getOwner();
    // With the common umask 022 a new file would get 0644, which is more than the first of these
    // rights and less than the second. Neither can come out right by chance.
    for (const auto rights : {std::filesystem::perms(0600), std::filesystem::perms(0664)}) {
        std::filesystem::permissions(path, rights);
        const auto getRights = [&](const std::string& of) {
            return std::filesystem::status(of).permissions();
        };
        EXPECT_TRUE(File::Rewrite(Text(path), [&](File& file) {
            // The rights are compared inside the callback, before anything is written: a secret
            // must not be readable by others even for a moment.
            return getRights(file.GetPath().ToStdString()) == rights && file.Write("new", 3);
        }));
        EXPECT_EQ(getRights(path), rights);
        EXPECT_EQ(getOwner(), owner);
    }
}

TEST(File, SplitsPaths) {
    // A nullptr stands for a part that the path doesn't have. A dot in a directory or at the start
    // of a name begins no extension, and a slash at the very start separates nothing. With several
    // dots the last one counts, so "a/b.c.d" becomes "a/b.c.cfg".
    const struct {
        String path, directory, name, extension, replaced;
    } cases[] = {
        {U"C:\\data/show.tvp", U"C:\\data", U"show.tvp", U"tvp", U"C:\\data/show.cfg"},
        {U"notes", nullptr, U"notes", nullptr, U"notes.cfg"},
        {U"/x/y", U"/x", U"y", nullptr, U"/x/y.cfg"},
        {U"/a", nullptr, U"/a", nullptr, U"/a.cfg"},
        {U"dir.old/file", U"dir.old", U"file", nullptr, U"dir.old/file.cfg"},
        {U"/opt/app-1.2/quelmar", U"/opt/app-1.2", U"quelmar", nullptr, U"/opt/app-1.2/quelmar.cfg"},
        {U"a/b.c.d", U"a", U"b.c.d", U"d", U"a/b.c.cfg"},
        {U"/home/.hidden", U"/home", U".hidden", nullptr, U"/home/.hidden.cfg"},
        {U"a//b", U"a/", U"b", nullptr, U"a//b.cfg"},
        {U"a/b/", U"a/", U"b", nullptr, U"a/b/.cfg"},
    };
    for (const auto& [path, directory, name, extension, replaced] : cases) {
        EXPECT_EQ(File::GetDirectoryPart(path), directory) << path.ToStdString();
        EXPECT_EQ(File::GetNamePart(path), name) << path.ToStdString();
        EXPECT_EQ(File::GetExtension(path), extension) << path.ToStdString();
        EXPECT_EQ(File::ReplaceExtension(path, U"cfg"), replaced) << path.ToStdString();
    }
    EXPECT_TRUE(File::GetNamePart(nullptr).IsNull());
}

TEST(FileStreamReader, SeeksInBothDirections) {
    const TemporaryFolder folder;
    const std::string data = MakeData(100'000);
    File file(Text(folder.Write("file", data)));
    FileStreamReader reader(file);
    EXPECT_EQ(reader.GetRemaining(), 100'000);
    // Reading the byte moves the reader on by one, so the next relative seek counts from position
    // + 1.
    const auto expectAt = [&](uint32_t position) {
        EXPECT_EQ(reader.GetPosition(), position);
        EXPECT_EQ(reader.GetRemaining(), 100'000 - position);
        EXPECT_EQ(reader.Read<uint8_t>(), static_cast<uint8_t>(data[position]));
    };
    // Short and long jumps in both directions, with the last byte at the end.
    for (const int32_t position : {0, 100, 20'000, 90'000, 50, 16'384, 99'999}) {
        reader.Seek(position, true);
        expectAt(static_cast<uint32_t>(position));
    }
    // The byte at 99'999 has just been read, so this goes back from 100'000.
    reader.Seek(-50'000, false);
    expectAt(50'000);
    // The end itself is a valid position; one byte further is a failure and leaves the position
    // where it was.
    reader.Seek(100'000, true);
    EXPECT_EQ(reader.GetRemaining(), 0);
    EXPECT_FALSE(reader.IsFailed());
    reader.Seek(10, true);
    reader.Seek(100'001, true);
    EXPECT_TRUE(reader.IsFailed());
    EXPECT_EQ(reader.GetPosition(), 10);

    FileStreamReader second(file); // The file is still open, somewhere in its middle.
    EXPECT_EQ(ReadAll(second), data);
    EXPECT_FALSE(second.IsFailed());
}

TEST(FileStreamReader, AMissingFileHasNoData) {
    File file(U"/missing/file");
    FileStreamReader reader(file);
    EXPECT_EQ(reader.GetRemaining(), 0);
    // With no file even a seek past the missing data is accepted. The first read is what fails.
    reader.Seek(5, true);
    EXPECT_FALSE(reader.IsFailed());
    EXPECT_EQ(reader.Read<uint32_t>(), 0);
    EXPECT_TRUE(reader.IsFailed());
}

TEST(FileStreamWriter, MakesAFileOnlyForData) {
    const TemporaryFolder folder;
    File file(Text(folder / "file"));
    // Nothing is written before Finish, so no file may appear.
    FileStreamWriter empty(file);
    empty.Finish();
    EXPECT_FALSE(File::Exists(file.GetPath()));

    FileStreamWriter writer(file);
    const std::string data = MakeData(40'000);
    writer.Write(data.data(), 10);
    writer.Write(data.data() + 10, 39'990);
    writer.Finish();
    EXPECT_FALSE(writer.IsFailed());
    EXPECT_TRUE(file.Close());
    EXPECT_EQ(folder.Read("file"), data);

    File unreachable(U"/missing/file");
    FileStreamWriter failing(unreachable);
    failing.Write<uint32_t>(1);
    failing.Finish();
    // Checked after Finish, by when a write that was held back must have met the missing folder.
    EXPECT_TRUE(failing.IsFailed());
}
