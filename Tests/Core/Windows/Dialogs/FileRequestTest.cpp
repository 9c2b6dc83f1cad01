/*
 * File filters, the listing of a folder and the requests to open or save a file are tested here,
 * the requests through real dialogs driven by keys and clicks. The fixture fills a temporary
 * folder; a test queues its input with Play and then calls Open or Save, which returns once the
 * dialog has ended. The path goes both ways: it says where the dialog begins, and receives the
 * choice if the result is true. After a cancelled dialog it must be unchanged.
 */
#include "Core/Windows/Dialogs/FileRequest.h"

#include "Core/Windows/Dialogs/FileFilter.h"
#include "Core/Windows/Dialogs/FolderContents.h"
#include "Core/Windows/MessageBox.h"
#include "Core/Windows/WindowFixture.h"
#include "Platform/Controls/ListView.h"
#include "Tests/TemporaryFolder.h"

#include <filesystem>

#include <sys/stat.h>

namespace Core::Windows::Dialogs {

using Platform::Windows::Key;
using Platform::Windows::ModifierShift;
using Types::String;

TEST(FileFilters, MatchPatternsInEitherCase) {
    // Titles and pattern lists alternate, parted by "#", and the last "#" doesn't begin a fourth
    // filter. The first list starts with an empty pattern, which must not be taken for the
    // extension: that is "jpg", from the first pattern with text.
    const std::vector<FileFilter> filters =
        FileFilter::Parse(U"Pictures (*.jpg;*.JPEG)#;*.jpg;*.JPEG#All (*.*)#*.*#Cues#cue?.t*t#");
    ASSERT_EQ(filters.size(), 3u);
    EXPECT_EQ(filters[0].GetTitle(), String(U"Pictures (*.jpg;*.JPEG)"));
    EXPECT_EQ(filters[0].GetExtension(), String(U"jpg"));
    EXPECT_TRUE(filters[1].GetExtension().IsNullOrEmpty());
    const auto matches = [&](int index, const String& name) {
        return filters[static_cast<size_t>(index)].Matches(name);
    };
    EXPECT_TRUE(matches(0, U"a.b.jpeg") && matches(0, U"A.JPG"));
    // A pattern has to fit the whole name: "jpg" lacks the dot, "a.jpg2" has a character too many
    // and "a.jp" one too few.
    EXPECT_FALSE(matches(0, U"jpg") || matches(0, U"a.jpg2") || matches(0, U"a.jp"));
    EXPECT_TRUE(matches(1, U"no extension"));
    // A "*" may stand for nothing, so "t*t" fits "tt" as well as "text". A "?" needs exactly one
    // character, which "cue.tt" lacks and "cue12.tt" exceeds.
    EXPECT_TRUE(matches(2, U"Cue1.text") && matches(2, U"cueX.tt"));
    EXPECT_FALSE(matches(2, U"cue.tt") || matches(2, U"cue12.tt"));
}

namespace {

class FileRequests : public WindowFixture {
protected:
    FileRequests() {
        for (const char* const name : {"Z", "b"})
            std::filesystem::create_directory(folder / name);
        // The names cover numbers of different length, both cases, another type, a hidden file and
        // one that isn't valid UTF-8. The three bytes of "old" are the "3 B" expected in the
        // listing.
        for (const char* const name :
             {"Cue 10.png", "cue 2.png", "x.jpg", ".hidden.png", "bad\xFF.png", "b/in.png"})
            folder.Write(name, "old");
    }

    String GetFolder() const { return String::FromUtf8(folder.GetPath()); }

    void TypeName(std::u32string_view name) {
        TypeInstead(name);
        display->Press(Key::Enter, 0, U"\r");
    }
    void Press(Key key, uint32_t modifiers = 0) { display->Press(key, modifiers); }

    bool Open(String& path) {
        return FileRequest::RequestOpenFile({}, U"Open", U"PNG (*.png)#*.png#All (*.*)#*.*#", &path);
    }
    bool Save(String& path, uint32_t& format) {
        return FileRequest::RequestSaveFile({}, U"Save", U"Format:",
                                            {{U"JPEG", U"*.jpg;*.jpeg"}, {U"PNG", U"*.png"}}, &path, &format);
    }

    TemporaryFolder folder;
};

} // namespace

TEST_F(FileRequests, ListFoldersFirstThenFilesInNaturalOrder) {
    for (const char* const name : {"Show 2026-12-31.png", "Show 2026-12-30.png"})
        folder.Write(name, "old");
    const FileFilter filter(U"PNG", U"*.png");
    std::string names;
    // Everything about an item goes into one string, so a single comparison covers order, kind and
    // size. Numbers count by value, so 2 comes before 10, and case doesn't matter, so "b" comes
    // before "Z". The filter drops x.jpg but no folders; the hidden file and the one with the
    // invalid name are missing too.
    for (const FolderItem& item : ReadFolder(GetFolder(), &filter))
        names +=
            item.name.ToStdString() + (item.isFolder ? "/ " : " ") + item.GetSizeText().ToStdString() + ", ";
    EXPECT_EQ(names, "b/ , Z/ , cue 2.png 3 B, Cue 10.png 3 B, Show 2026-12-30.png 3 B, "
                     "Show 2026-12-31.png 3 B, ");
}

TEST_F(FileRequests, OpenAFileThatExists) {
    String path = GetFolder() + U"/x.jpg";
    // Counted from here, as other tests may have raised it. The box about the missing file and the
    // dialog itself make two ends; entering the folder "b" adds none, as the same dialog goes on.
    const uint32_t ends = ModalEndCount;
    Play({[&] {
              TypeName(U"missing");
              Press(Key::Enter); // the box that says so
          },
          [&] { TypeName(U"b"); }, // a folder
          [&] { TypeName(U"in.png"); }});
    EXPECT_TRUE(Open(path));
    EXPECT_EQ(path, GetFolder() + U"/b/in.png");
    EXPECT_EQ(ModalEndCount - ends, 2u);

    Play({[&] { Press(Key::Escape); }});
    EXPECT_FALSE(Open(path));
    EXPECT_EQ(path, GetFolder() + U"/b/in.png");
    // Without a path to write to, the request fails before any dialog is run, so the count rises
    // by one only, for the dialog left with Escape.
    EXPECT_FALSE(FileRequest::RequestOpenFile({}, U"Open", U"", nullptr));
    EXPECT_EQ(ModalEndCount - ends, 3u);
}

/// With the keyboard alone: to the list, down to the first file past the folders, and Enter.
TEST_F(FileRequests, OpenAFileFromTheList) {
    String path = GetFolder();
    // From the name, where the focus is at first, Shift+Tab leads back to the list.
    Play({[&] { Press(Key::Tab, ModifierShift); },
          [&] {
              Press(Key::Home);
              Press(Key::Enter); // into the folder "b"
          },
          [&] {
              Press(Key::Down);
              Press(Key::Enter);
          }});
    EXPECT_TRUE(Open(path));
    EXPECT_EQ(path, GetFolder() + U"/b/in.png");
}

/// Although its row is selected still, and something else was typed into the name.
TEST_F(FileRequests, OpenTheFileThatIsDoubleClicked) {
    namespace ListView = Platform::Controls::ListView;
    String path = GetFolder() + U"/b";
    // The list is recognised among the dialog's children by having columns. Its row is placed
    // relative to the list, so the centre has to be converted to the screen before the click.
    const auto clickFile = [&] {
        const auto children = Platform::Windows::GetChildren(GetLast());
        const auto list = std::ranges::find_if(
            children, [](Platform::Windows::Handle child) { return ListView::CountColumns(child) > 0; });
        ASSERT_NE(list, children.end());
        display->Click(Platform::Windows::ToScreen(*list, ListView::GetRowPlace(*list, 0).Centre()));
    };
    Play({clickFile, [&] { Press(Key::Tab); }, [&] { display->Type(U"other"); },
          [&] {
              // A second press right after the click makes it a double click, and must open the
              // row's file rather than the typed "other". If it didn't, the Escape that follows
              // would cancel the dialog and Open would return false.
              clickFile();
              display->Press();
              display->Release();
          },
          [&] { Press(Key::Escape); }});
    EXPECT_TRUE(Open(path));
    EXPECT_EQ(path, GetFolder() + U"/b/in.png");
}

TEST_F(FileRequests, SaveWithTheExtensionOfTheFormat) {
    String path = GetFolder();
    uint32_t format = 0;
    // The path is a bare folder, so the name is typed. Down moves the choice from index 0 to 1,
    // and the name gets the extension of that format's pattern, "a.png".
    Play({[&] {
              display->Type(U"a");
              Press(Key::Tab);
              Press(Key::Down); // the second format
          },
          [&] { display->Press(Key::Enter); }});
    EXPECT_TRUE(Save(path, format));
    EXPECT_EQ(path, GetFolder() + U"/a.png");
    EXPECT_EQ(format, 1u);

    path = GetFolder() + U"/picture.PNG"; // changes with the format
    // The format is still 1 from the call before, so Up leads to index 0. Of its two patterns the
    // first gives the new extension, ".jpg". The empty step lets the loop go round once more
    // before Enter.
    Play({[&] {
              Press(Key::Tab);
              Press(Key::Up);
          },
          [] {}, [&] { Press(Key::Enter); }});
    EXPECT_TRUE(Save(path, format));
    EXPECT_EQ(path, GetFolder() + U"/picture.jpg");
    EXPECT_EQ(format, 0u);

    // A name without a folder; the format stays 0, hence ".jpg".
    path = U"next"; // to the one before
    Play({[&] { Press(Key::Enter); }});
    EXPECT_TRUE(Save(path, format));
    EXPECT_EQ(path, GetFolder() + U"/next.jpg");
}

TEST_F(FileRequests, RefuseWhatCantBeReplaced) {
    const std::string pipe = folder / "pipe.jpg";
    // A named pipe exists but is no regular file, so saving to it is refused with a message
    // instead of a question. Enter closes the message, and the dialog stays open until Escape.
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
    String path = String::FromUtf8(pipe);
    uint32_t format = 0;
    Play({[&] {
              Press(Key::Enter);
              Press(Key::Left); // a question would take it for Yes
              Press(Key::Enter);
          },
          [&] { Press(Key::Escape); }});
    EXPECT_FALSE(Save(path, format));
}

/// Message boxes take their input in a loop of their own, so it waits there already.
TEST_F(FileRequests, AskBeforeAFileIsReplaced) {
    const String first = GetFolder() + U"/x.jpg";
    String path = first;
    uint32_t format = 0;
    // Answering No leads back to the dialog, which Escape then cancels. The path is the same after
    // both answers, so it is the returned value that tells them apart.
    Play({[&] {
              Press(Key::Enter);
              Press(Key::Enter); // No is the default
          },
          [&] { Press(Key::Escape); }});
    EXPECT_FALSE(Save(path, format));
    EXPECT_EQ(path, first);

    Play({[&] {
        Press(Key::Enter);
        Press(Key::Left); // to Yes
        Press(Key::Enter);
    }});
    EXPECT_TRUE(Save(path, format));
    EXPECT_EQ(path, first);
}

} // namespace Core::Windows::Dialogs
