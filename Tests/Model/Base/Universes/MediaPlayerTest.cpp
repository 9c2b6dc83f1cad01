/*
 * Drives media players with levels on their two channels and reads what a watcher of their stream
 * receives. The test files are built so that one pixel or laser point tells which picture is
 * showing. Show time moves as the tests run the manager, so laser frames can be counted, while
 * files that are read in the background need polling. Further tests cover files that can't be
 * played, random use, camera streams and records from earlier versions.
 */
#include "Model/Base/Universes/MediaPlayer.h"

#include "Clips.h"
#include "Core/Concurrency/WorkerPool.h"
#include "LiveSources.h"
#include "Model/Base/Project/ProjectFile.h"
#include "Model/Base/RecordTest.h"
#include "Model/Base/Resources/MediaStreamBroker.h"
#include "Model/Base/Resources/VideoCapture.h"
#include "Model/RealTime/TestMechanics.h"
#include "ProjectFileWriter.h"
#include "Waiting.h"

#include <gtest/gtest.h>

#include <functional>
#include <random>

#include <sys/stat.h>

namespace Model::Base {
namespace {

using Communication::Base::LaserImage;
using Core::Imaging::Image;
using Core::Types::Ref;
using Core::Types::String;

constexpr uint32_t SmallResolution = 0; ///< 320 x 256

/// A laser show of the simplest kind: each frame is a point, whose red is the frame's number.
std::string MakeLaserShow(int frames) {
    std::string file;
    for (int frame = 0; frame < frames; ++frame) {
        // A header of 32 bytes and one point of 8. Byte 25 is the low byte of the number of
        // points, and byte 39 the point's red, so frame numbers stay distinct up to 255.
        std::string section(40, '\0');
        section.replace(0, 4, "ILDA");
        section[7] = 5; // Two coordinates and a true colour.
        section[25] = 1;
        section[39] = static_cast<char>(frame);
        file += section;
    }
    return file;
}

/// A player at the channels 111 and 112, and somebody who watches it.
class MediaPlayerTest : public testing::Test {
protected:
    MediaPlayerTest() { watcher.SetBinding({{}, U"VideoPlayers/Screen", {}}); }

    std::unique_ptr<MediaPlayer> Create(std::initializer_list<std::string> playlist) {
        auto player = std::make_unique<MediaPlayer>(project.get());
        player->name.Store(U"Screen");
        player->outputResolution.Store(SmallResolution);
        player->patch.channel.Store(110);
        player->patch.universe.Set(&universe, false);
        for (const std::string& path : playlist)
            player->playlist.AppendWithoutUndo(
                std::make_unique<MediaPlayer::PlaylistEntry>(project.get(), String::FromUtf8(path)));
        return player;
    }
    MediaPlayer& Add(std::initializer_list<std::string> playlist) {
        MediaPlayer& player = *project->mediaPlayers.AppendWithoutUndo(Create(playlist));
        // The player has to be in the project first, for its stream to be found.
        watcher.Connect();
        return player;
    }
    /// Of a picture that is the same everywhere, or of a point; -1 for none.
    int GetValue() const {
        // Stills and the film are grey, so the lowest byte stands for the whole pixel; PNG keeps a
        // still's value exactly.
        if (const Ref<Image> image = watcher.GetImage())
            return static_cast<int>(image->GetPixels()[0] & 0xFF);
        const Ref<LaserImage> frame = watcher.GetFrame();
        return frame && !frame->GetPoints().empty() ? frame->GetPoints()[0].red : -1;
    }
    /// Runs frames until it happens.
    bool Shows(const std::function<bool(int)>& isIt) {
        // Files load in the background, so frames run until the condition holds or HappensSoon
        // gives up.
        return HappensSoon([&] {
            manager.Run(10, 10);
            return isIt(GetValue());
        });
    }
    bool Shows(int value) {
        return Shows([value](int shown) { return shown == value; });
    }
    void SetLevels(uint8_t control, uint8_t entry) {
        universe.SetChannelLevel(110, control);
        universe.SetChannelLevel(111, entry);
    }
    std::string MakeStill(const std::string& name, int value) const {
        const std::string number = std::to_string(value);
        return clips.Make(name, "-f lavfi -i color=black:s=8x4,format=rgb24,lutrgb=" + number + ":" + number +
                                    ":" + number + " -frames:v 1");
    }

    const LiveManager live;
    RealTime::TestManager manager;
    const Clips clips;
    const std::unique_ptr<Project> project = Project::Create();
    DmxUniverse& universe =
        *project->universes.AppendWithoutUndo(std::make_unique<DmxUniverse>(project.get()));
    // Declared last and therefore destroyed first, before the project whose stream it watches.
    MediaStreamBroker watcher;
};

/// More of it with `--gtest_repeat`.
TEST_F(MediaPlayerTest, FollowsItsControlChannel) {
    // Each gets brighter while it plays.
    const std::string film = clips.Make("film.mp4", "-f lavfi -i color=black:r=25:d=4:s=64x64,format=gray,"
                                                    "geq=lum=2*N -c:v libx264 -pix_fmt yuv420p");
    // Both last 100 frames. The film grows by about 2 a frame and the laser show by 1, so the
    // value tells the position.
    for (const std::string& path : {film, clips.folder.Write("show.ILD", MakeLaserShow(100))}) {
        SCOPED_TRACE(path);
        // Control levels in this test: 5 pauses, 10 plays, 20 starts again and plays, 30 goes back
        // to the start and stands, and 40 changes nothing.
        SetLevels(5, 0);
        Add({path});
        ASSERT_TRUE(Shows([](int value) { return value >= 0 && value < 5; }));
        for (int i = 0; i < 3; ++i) {
            SetLevels(10, 0);
            ASSERT_TRUE(Shows([](int value) { return value > 20; }));
            SetLevels(20, 0); // From the start, and it plays on.
            // The value was above 20, so below 15 proves the jump back, and above 20 again that it
            // didn't stop there.
            ASSERT_TRUE(Shows([](int value) { return value < 15; }));
            ASSERT_TRUE(Shows([](int value) { return value > 20; }));
            SetLevels(5, 0);
            manager.Run(10);
            const int paused = GetValue();
            SetLevels(40, 0); // No command.
            Platform::SleepUntil(Platform::Nanoseconds() + 50'000'000);
            manager.Run(100, 10);
            EXPECT_NEAR(GetValue(), paused, 3);
            SetLevels(30, 0); // It stands at the first picture.
            ASSERT_TRUE(Shows([](int value) { return value < 3; }));
            Platform::SleepUntil(Platform::Nanoseconds() + 50'000'000);
            manager.Run(100, 10);
            EXPECT_LT(GetValue(), 3);
        }
        project->mediaPlayers.RemoveAtWithoutUndo(0);
        EXPECT_EQ(GetValue(), -1);
    }
}

/// While a project opens, nobody steps. Screens without a picture would be white in the first one.
TEST_F(MediaPlayerTest, FilmsHaveAPictureInTheFirstStep) {
    const std::string film = clips.Make("film.mp4", "-f lavfi -i testsrc=r=25:d=1:s=64x64 -c:v libx264");
    uint64_t time = 10'000'000; // In nanoseconds. Twice as long each time, for slow machines.
    // Each try needs a new player, since only the first step after adding counts. The time doubles
    // before it is used, so the waits are 20 ms, 40 ms, 80 ms and so on.
    EXPECT_TRUE(HappensSoon([&] {
        Add({film});
        Platform::SleepUntil(Platform::Nanoseconds() + (time *= 2));
        manager.Run(10);
        const bool hasPicture = GetValue() >= 0;
        project->mediaPlayers.RemoveAtWithoutUndo(0);
        return hasPicture;
    }));
}

TEST_F(MediaPlayerTest, LaserShowsLoopAndGoOnWhereTheyStood) {
    SetLevels(10, 0);
    MediaPlayer& player = Add({clips.folder.Write("show.ild", MakeLaserShow(10))});
    ASSERT_TRUE(Shows(1));
    SetLevels(20, 0);
    // At 25 frames a second a frame lasts 40 ms, so 160 ms from the start lead to frame 4.
    manager.Run(4 * 40, 10);
    EXPECT_EQ(GetValue(), 4);
    SetLevels(5, 0);
    manager.Run(5000);
    EXPECT_EQ(GetValue(), 4);
    SetLevels(10, 0);
    // Five frames on from 4 is 9, the last of ten, after which the show starts over at 0.
    manager.Run(5 * 40, 10);
    EXPECT_EQ(GetValue(), 9);
    manager.Run(10);
    EXPECT_EQ(GetValue(), 0);
    // A frame now takes 10 ms, so 50 ms bring it from 0 to 5.
    player.ildaFrameRate.Set(100, false);
    manager.Run(50, 10);
    EXPECT_EQ(GetValue(), 5);
}

TEST_F(MediaPlayerTest, ChoosesEntriesByLevel) {
    for (int i = 0; i < 4; ++i)
        MakeStill(std::to_string(i) + ".PNG", 10 * i);
    const auto path = [this](int i) { return clips.folder / (std::to_string(i) + ".PNG"); };
    MediaPlayer& player = Add({path(0), path(1), path(2), path(3)});
    ASSERT_TRUE(Shows(0));
    // Each case starts with the picture of the one before. In Full mode the level is the entry's
    // index, and 100 and 255 leave the 20 standing; in Legacy mode 100 selects the last of the
    // four entries.
    const struct {
        MediaPlayer::Mode mode;
        uint8_t level;
        int value;
    } cases[] = {
        {MediaPlayer::Mode::Full, 2, 20},     {MediaPlayer::Mode::Full, 100, 20}, // There is no such entry.
        {MediaPlayer::Mode::Full, 255, 20},   {MediaPlayer::Mode::Full, 1, 10},
        {MediaPlayer::Mode::Legacy, 100, 30},
    };
    for (const auto& one : cases) {
        player.mode.Store(one.mode);
        SetLevels(10, one.level);
        EXPECT_TRUE(Shows(one.value)) << int{one.level};
    }
    EXPECT_EQ(watcher.GetImage()->GetWidth(), 320);
    EXPECT_EQ(watcher.GetImage()->GetHeight(), 256);
    // A new size redraws the current picture, and a new path for the current entry loads it, both
    // without another command. Entry 3 is current since the Legacy case.
    player.outputResolution.Set(41, false);
    EXPECT_TRUE(Shows([this](int) { return watcher.GetImage()->GetWidth() == 640; }));
    player.playlist.At(3)->path.Set(String::FromUtf8(path(1)), false);
    EXPECT_TRUE(Shows(10));

    // At the last channel there is no second one.
    player.patch.channel.Set(511, false);
    // The entry's level would be at index 512, so it counts as 0 and the first picture comes.
    EXPECT_TRUE(Shows(0));
}

/// The files were on another computer, and lie beside the project now.
TEST_F(MediaPlayerTest, PlaysAsStoredOnceTheProjectIsOpen) {
    MakeStill("a.png", 77);
    MakeStill("b.png", 88);
    // These paths lead nowhere here; only the file names match the stills, which lie in the folder
    // where the project is saved.
    Add({"C:\\Shows\\a.png", "C:\\Shows\\b.png"});
    SetLevels(10, 1);
    const String path = String::FromUtf8(clips.folder / "show.tvp");
    ProjectSerializationContext context(ProjectStream::NewestVersion);
    ASSERT_TRUE(ProjectFileWriter::Save(path, ProjectFileWriter::GetBytes(*project, context)));
    // The opened player has the same key, so the old one has to go before the watcher connects
    // again.
    project->mediaPlayers.RemoveAtWithoutUndo(0);

    ProjectError error;
    const std::unique_ptr<Project> opened = ProjectFile::Open(path, error);
    ASSERT_TRUE(opened);
    watcher.Connect();
    opened->StartMediaPlayers();
    // At first entry 0 is shown. The saved levels 10 and 1 act with the first frame, and then
    // b.png comes.
    EXPECT_TRUE(Shows(77));
    opened->TakeReceivedLevels();
    EXPECT_TRUE(Shows(88));
}

TEST_F(MediaPlayerTest, WhatIsNoMediaFileShowsNothing) {
    mkdir((clips.folder / "folder.png").c_str(), 0777);
    // Opening a pipe to read waits for a writer, and none comes, so a player that just opened it
    // would hang.
    mkfifo((clips.folder / "pipe.jpg").c_str(), 0666);
    MediaPlayer& player = Add({
        clips.folder / "missing.mp4",
        clips.folder.Write("empty.mp4", ""),
        clips.folder.Write("empty.jpg", ""),
        clips.folder.Write("empty.ild", ""),
        clips.folder.Write("text.png", "This is no picture. It only says so.\n"),
        clips.folder.Write("half.ild", MakeLaserShow(1).substr(0, 20)),
        clips.folder / "folder.png",
        clips.folder / "pipe.jpg",
        "http://127.0.0.1:8000/a.mp4",
        MakeStill("fine.png", 50),
    });
    const size_t threads = CountThreads();
    const uint32_t fine = player.playlist.GetCount() - 1;
    const auto expect = [&](int value) {
        for (uint32_t entry = 0; entry < fine; ++entry) {
            player.SelectEntry(entry);
            // The loading is over when the thread count is down again. Only then does an unchanged
            // value mean that the file was refused.
            EXPECT_TRUE(Shows([&](int) { return CountThreads() <= threads; })) << entry;
            manager.Run(100, 10);
            EXPECT_EQ(GetValue(), value) << entry;
        }
    };
    expect(-1);
    player.SelectEntry(fine);
    EXPECT_TRUE(Shows(50));
    expect(50); // The last picture stays.

    // A size that nobody knows.
    player.outputResolution.Set(99, false);
    player.SelectEntry(fine);
    EXPECT_TRUE(Shows([&](int) { return CountThreads() <= threads; }));
    EXPECT_EQ(watcher.GetImage()->GetWidth(), 320);
}

/// For the sanitizers. `--gtest_repeat` makes it longer.
TEST_F(MediaPlayerTest, TwentyPlayersDoWhatTheyLike) {
    const std::string files[] = {
        clips.Make("film.mp4", "-f lavfi -i testsrc=r=25:d=1:s=320x180 -c:v libx264"),
        clips.folder.Write("show.ild", MakeLaserShow(10)),
        MakeStill("still.png", 50),
        clips.Make("large.jpg", "-f lavfi -i testsrc=s=2000x2000 -frames:v 1"),
        clips.folder / "missing.png",
    };
    // The workers are started before the count, as they stay until the end; otherwise the final
    // comparison would take them for leftovers.
    Core::Concurrency::StartWorkers(4);
    const size_t threads = CountThreads();
    // All twenty share a name, a universe and the channels, so one change of levels reaches each
    // of them.
    for (int i = 0; i < 20; ++i)
        Add({files[0], files[1], files[2], files[3], files[4]});
    std::mt19937 random(std::random_device{}());
    const uint64_t end = Platform::Milliseconds() + 1000;
    while (Platform::Milliseconds() < end) {
        const uint32_t index = random() % project->mediaPlayers.GetCount();
        MediaPlayer& player = *project->mediaPlayers.At(index);
        constexpr uint32_t Resolutions[] = {0, 5, 41, 99};
        switch (random() % 5) {
        case 0:
            // Index 5 is one past the playlist's end, and 99 above is a size nobody knows.
            player.SelectEntry(random() % 6);
            break;
        case 1:
            player.outputResolution.Set(Resolutions[random() % 4], false);
            break;
        case 2:
            SetLevels(static_cast<uint8_t>(random() % 40), static_cast<uint8_t>(random() % 6));
            break;
        case 3: {
            // The player lives on outside the project for one step, then returns at the end of the
            // list.
            std::unique_ptr<MediaPlayer> detached = project->mediaPlayers.RemoveAtWithoutUndo(index);
            manager.Run(10);
            project->mediaPlayers.AppendWithoutUndo(std::move(detached));
            break;
        }
        default:
            watcher.Connect();
            manager.Run(10);
            GetValue();
        }
    }
    while (!project->mediaPlayers.IsEmpty())
        project->mediaPlayers.RemoveAtWithoutUndo(0);
    // With the players gone, their threads must end too. This is the test's only check; the rest
    // is that nothing crashes or hangs.
    EXPECT_TRUE(HappensSoon([&] { return CountThreads() <= threads; }));
    Core::Concurrency::StopWorkers();
}

TEST_F(MediaPlayerTest, CamerasHaveAStream) {
    auto capture = std::make_unique<VideoCapture>(project.get());
    capture->name.Store(U"Pit");
    VideoCapture& camera = *project->videoCaptures.AppendWithoutUndo(std::move(capture));
    // Lists each stream as server name and key, so that one string shows both the names and the
    // count.
    const auto getStreams = [this] {
        std::string keys;
        for (const auto& entry : live->GetMediaStreams())
            keys += entry.serverName.ToStdString() + ", " + entry.pathKey.ToStdString() + ". ";
        return keys;
    };
    EXPECT_EQ(getStreams(), "Video Players, VideoPlayers/Pit. ");
    watcher.SetBinding({{}, U"VideoPlayers/Pit", {}});
    camera.name.Set(U"Balcony", false);
    EXPECT_EQ(getStreams(), "Video Players, VideoPlayers/Balcony. ");
    watcher.Connect(); // It is the same stream, so they find each other again.
    EXPECT_EQ(watcher.GetBinding().displayName, U"Video Players - Balcony");
    project->videoCaptures.RemoveAtWithoutUndo(0);
    EXPECT_EQ(getStreams(), "");
}

// Records

class MediaPlayerRecordTest : public RecordTest {
protected:
    // Each path ends with a comma, so an empty entry would show up as two commas in a row.
    static std::string GetPlaylist(const MediaPlayer& player) {
        std::string text;
        for (const MediaPlayer::PlaylistEntry* const entry : player.playlist)
            text += entry->path.Get().ToStdString() + ",";
        return text;
    }
};

TEST_F(MediaPlayerRecordTest, OldOnesAreLegacy) {
    MediaPlayer player(project.get());
    player.name.Store(U"Screen");
    player.ildaFrameRate.Store(30);
    for (const auto* const path : {U"a.mp4", U"", U"C:\\b.png", U""})
        player.playlist.AppendWithoutUndo(
            std::make_unique<MediaPlayer::PlaylistEntry>(project.get(), String::FromUtf32(path)));
    // The versions lie on both sides of two steps: before 2022000011 the frame rate reads as 25
    // instead of 30, and before 2024000010 the mode as Legacy. The empty paths are gone in each
    // case.
    const struct {
        uint32_t version;
        uint32_t frameRate;
        MediaPlayer::Mode mode;
    } cases[] = {
        {2022000010, 25, MediaPlayer::Mode::Legacy},
        {2022000011, 30, MediaPlayer::Mode::Legacy},
        {2024000009, 30, MediaPlayer::Mode::Legacy},
        {2024000010, 30, MediaPlayer::Mode::Full},
    };
    for (const auto& one : cases) {
        const auto copy = Read<MediaPlayer>(Write(player, one.version), one.version);
        ASSERT_TRUE(copy);
        EXPECT_EQ(copy->name.Get(), U"Screen");
        EXPECT_EQ(copy->ildaFrameRate.Get(), one.frameRate);
        EXPECT_EQ(copy->mode.Get(), one.mode);
        EXPECT_EQ(GetPlaylist(*copy), "a.mp4,C:\\b.png,");
    }
    ExpectOnlyWholeRecords(player);

    BlockTreeWriter tree("VideoPlayer");
    tree.Add<uint16_t>("Channel", 7);
    tree.AddText("Name", U"Wall");
    tree.Add<uint32_t>("OutputResolution", 42);
    // The old form holds the playlist as one text, divided by bars. Empty parts between them are
    // dropped, so two entries remain.
    tree.AddText("Playlist", U"|a.mp4||b.mp4||");
    const auto old = ReadBlock<MediaPlayer>(tree);
    ASSERT_TRUE(old);
    EXPECT_EQ(old->patch.channel.Get(), 7);
    EXPECT_EQ(old->name.Get(), U"Wall");
    EXPECT_EQ(old->outputResolution.Get(), 42);
    EXPECT_EQ(old->mode.Get(), MediaPlayer::Mode::Legacy);
    EXPECT_EQ(GetPlaylist(*old), "a.mp4,b.mp4,");
    EXPECT_FALSE(ReadBlock<MediaPlayer>(BlockTreeWriter("Snapshot")));
}

} // namespace
} // namespace Model::Base
