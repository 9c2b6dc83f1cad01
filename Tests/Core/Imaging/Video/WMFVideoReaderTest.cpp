/*
 * Plays real clips through WMFVideoReader and checks colours, rotation, timing, restarts, replaced
 * files and failures. Clips makes them from encoder options in its folder, where tests also write
 * altered or broken files. Play opens a file, sets the target and resets the clock; after that the
 * tests call Update over and over, as the program does once a frame, mostly within HappensSoon
 * because frames arrive some time later. Trouble with a file shows only when Update returns false,
 * not when it is opened.
 */
#include "Core/Imaging/Video/WMFVideoReader.h"

#include "Clips.h"
#include "Core/Imaging/Video/MadeUpSource.h"
#include "Platform/Clock.h"
#include "Waiting.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <random>
#include <thread>

#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

namespace Core::Imaging::Video {

using Types::Ref;
using Types::String;

namespace {

/// One step of the program's frame.
bool ShowsNewFrame(WMFVideoReader& reader) {
    // The result is false both when there is no new frame yet and when the reader has failed.
    // Tests that wait for a failure call Update themselves.
    bool hasNewFrame = false;
    return reader.Update(hasNewFrame) && hasNewFrame;
}

// True says only that the reader has taken the path; it comes for a missing file too. Whether the
// file can be played shows in later updates.
bool Play(WMFVideoReader& reader, const std::string& path, const Ref<Image>& image) {
    if (!reader.Open(String::FromUtf8(path)))
        return false;
    reader.SetTarget(image);
    reader.ResetClock();
    return true;
}

double Seconds() {
    return static_cast<double>(Platform::Nanoseconds()) / 1e9;
}

/// Plays a clip once at 60 updates a second; returns how long that takes, and counts its ends.
double PlayThrough(const std::string& path, int& ends) {
    WMFVideoReader reader;
    const Ref<Image> image = MakeTarget();
    EXPECT_TRUE(Play(reader, path, image));
    double start = 0; // taken before the look that starts the clock
    // Each try sets the start again, so what remains is the time just before the update that
    // showed the first frame.
    EXPECT_TRUE(HappensSoon([&] {
        start = Seconds();
        return ShowsNewFrame(reader);
    }));
    double end = 0;
    ends = 0;
    bool wasAtEnd = false;
    // Goes on for 0.2 s after the first end, so that an end reported twice is noticed.
    while (end == 0 || Seconds() < end + 0.2) {
        Platform::SleepUntil(Platform::Nanoseconds() + 16'000'000);
        ShowsNewFrame(reader);
        // Counts the changes from playing to being at the end, not the updates spent there. Only
        // the first of them sets the time that is returned.
        if (reader.IsAtEnd() && !wasAtEnd && ++ends == 1)
            end = Seconds();
        wasAtEnd = reader.IsAtEnd();
    }
    return end - start;
}

} // namespace

class VideoFiles : public testing::Test {
protected:
    Clips clips;
};

/// Eight bars whose Y, U and V are known, so their colours follow from the formulas.
TEST_F(VideoFiles, ShowColourBarsInEveryFormat) {
    // Red, green and blue from the top byte down. The odd last digits come from rounding Y, U and
    // V to whole numbers: green is 145, 54, 34, and its blue becomes (298 * 129 - 516 * 74 + 128)
    // >> 8 = 1.
    static constexpr uint32_t Bars[] = {0xFFFFFF, 0xFFFF00, 0x00FFFF, 0x00FF01,
                                        0xFF00FE, 0xFF0000, 0x0000FF, 0x000000};
    // Two cases are converted to the BT.709 matrix: one is 720 rows high and gets no -colorspace
    // option, the other has 180 rows and names the matrix. Both must show the same bars as the
    // rest. The odd size makes the halved chroma planes round up.
    const struct {
        const char* name;
        const char* encoding;
        uint32_t width = 320;
        uint32_t height = 180;
    } cases[] = {
        {"h264.mp4", "-c:v libx264 -crf 1 -pix_fmt yuv420p"},
        {"vp9.webm", "-c:v libvpx-vp9 -crf 1 -b:v 0 -deadline realtime -cpu-used 8 -pix_fmt yuv420p"},
        {"mjpeg.mov", "-c:v mjpeg -q:v 1 -pix_fmt yuvj420p"},
        {"10 bits.mp4", "-c:v libx264 -crf 1 -pix_fmt yuv420p10le"},
        {"full range.mp4", "-vf scale=out_range=full -color_range pc -c:v libx264 -crf 1 -pix_fmt yuvj420p"},
        {"high definition.mp4",
         "-vf format=gbrp,scale=out_color_matrix=bt709:flags=accurate_rnd -c:v libx264 -crf 1 -pix_fmt "
         "yuv420p",
         320, 720},
        {"bt709.mp4", "-vf format=gbrp,scale=out_color_matrix=bt709:flags=accurate_rnd -colorspace bt709 "
                      "-c:v libx264 -crf 1 -pix_fmt yuv420p"},
        {"odd.webm", "-c:v libvpx-vp9 -crf 1 -b:v 0 -deadline realtime -cpu-used 8 -pix_fmt yuv420p", 321,
         181},
        {"late.ts", "-c:v libx264 -crf 1 -pix_fmt yuv420p"}, // the stream starts at 1.4 s
        {"pairs.nut", "-c:v rawvideo -pix_fmt yuyv422"},
        {"upside down.avi", "-c:v rawvideo -pix_fmt bgr24"},
        {"rgb.mov", "-c:v png -pix_fmt rgb24"},
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(one.name);
        const std::string size = std::to_string(one.width) + "x" + std::to_string(one.height);
        const std::string path =
            clips.Make(one.name, "-f lavfi -i pal100bars=r=25:d=0.2:s=" + size + " " + one.encoding);
        WMFVideoReader reader;
        // The target has the size of the clip, so a pixel of the picture can be found at its own
        // place.
        const Ref<Image> image = MakeTarget(one.width, one.height);
        ASSERT_TRUE(Play(reader, path, image));
        ASSERT_TRUE(HappensSoon([&] { return ShowsNewFrame(reader); }));
        for (uint32_t bar = 0; bar < 8; ++bar)
            for (const uint32_t y : {5u, one.height - 1}) {
                // Takes the middle of a bar 40 pixels wide, away from edges that the codecs blur;
                // bar 3 is read at column 140. The last row is read as well because it suffers
                // first when a plane or stride is miscounted.
                const uint32_t pixel = image->GetPixels()[y * one.width + bar * 40 + 20];
                for (const int shift : {0, 8, 16}) // A wrong matrix is off by 15 and more.
                    EXPECT_NEAR(int(pixel >> shift & 255), int(Bars[bar] >> shift & 255), 4)
                        << "bar " << bar << ", row " << y << ", bit " << shift;
            }
    }
}

/// The matrices are those of the container's standard. Each letter is a quarter.
TEST_F(VideoFiles, AreTurnedAsTheyWereFilmed) {
    clips.Make("film.mp4", "-f lavfi -i \"color=s=64x64:d=0.1,geq=lum='16+50*gte(X,32)+100*gte(Y,32)':cb=128:"
                           "cr=128\" -c:v libx264 -pix_fmt yuv420p");
    // In the second case x becomes -y and y becomes x, a quarter turn clockwise. C, at the lower
    // left, lands to the left of A in the top row, and D to the left of B below: CADB.
    const struct {
        int a, b, c, d; ///< x becomes a x + c y, and y becomes b x + d y
        const char* quarters;
    } cases[] = {
        {1, 0, 0, 1, "ABCD"},  {0, 1, -1, 0, "CADB"}, {-1, 0, 0, -1, "DCBA"}, {0, -1, 1, 0, "BDAC"},
        {-1, 0, 0, 1, "BADC"}, {1, 0, 0, -1, "CDAB"}, {0, 1, 1, 0, "ACBD"},   {0, -1, -1, 0, "DBCA"},
    };
    for (const auto& one : cases) {
        std::string file = clips.folder.Read("film.mp4");
        // In a track header of version 0 the matrix starts 44 bytes after the letters of its name,
        // behind the times, the track number, the duration, the layer and the volume.
        size_t place = file.find("tkhd") + 44;
        // The file stores the matrix row by row, and the 0 is the third number of the first row.
        // The four numbers after these five stay as they are.
        for (const int factor : {one.a, one.b, 0, one.c, one.d}) {
            // A number has 16 bits before the point and 16 after it, high byte first: 1 is 00 01
            // 00 00, and -1 is FF FF 00 00.
            const char bytes[] = {static_cast<char>(factor >> 8), static_cast<char>(factor), 0, 0};
            file.replace(std::exchange(place, place + 4), 4, bytes, 4);
        }
        WMFVideoReader reader;
        const Ref<Image> image = MakeTarget(2, 2);
        ASSERT_TRUE(Play(reader, clips.folder.Write("turned.mp4", file), image));
        ASSERT_TRUE(HappensSoon([&] { return ShowsNewFrame(reader); }));
        std::string quarters;
        // The lumas 16, 66, 116 and 166 become greys of 0, 58, 116 and 175. Adding 29 before
        // dividing by 58 rounds to the nearest step: 175 gives 204 / 58 = 3, a D.
        for (const uint32_t pixel : image->GetPixels())
            quarters += static_cast<char>('A' + ((pixel & 0xFF) + 29) / 58);
        EXPECT_EQ(quarters, one.quarters);
    }
}

/// The last of two pictures takes half the time.
TEST_F(VideoFiles, TakeTheirTimeAndEndOnce) {
    const std::string path = clips.Make("clip.ts", "-f lavfi -i testsrc=r=2:d=1:s=64x64 -c:v libx264");
    int ends = 0;
    // The second picture begins at 0.5 s. An end reported as soon as it is shown would give about
    // that time, so 0.9 proves that its own duration is waited for.
    EXPECT_GT(PlayThrough(path, ends), 0.9);
    EXPECT_EQ(ends, 1);
}

/// For a quiet machine.
TEST_F(VideoFiles, DISABLED_OfTenSecondsTakeTenSeconds) {
    const std::string path =
        clips.Make("clip.mp4", "-f lavfi -i pal100bars=r=25:d=10:s=640x360 -c:v libx264");
    int ends = 0;
    const double seconds = PlayThrough(path, ends);
    std::printf("%.3f s\n", seconds);
    // The tolerance is two and a half frames of 40 ms, or about six steps of the loop in
    // PlayThrough.
    EXPECT_NEAR(seconds, 10, 0.1);
    EXPECT_EQ(ends, 1);
}

TEST_F(VideoFiles, RestartFromTheFirstFrame) {
    // The last one is a bare stream without a container, so it has neither an index nor times to
    // seek by.
    for (const char* const name : {"colours.mp4", "colours.ts", "colours.h264"}) {
        SCOPED_TRACE(name);
        const std::string path = clips.Make(
            name, "-f lavfi -i color=red:r=25:s=64x64:d=0.2 -f lavfi -i color=blue:r=25:s=64x64:d=0.4 "
                  "-filter_complex concat -c:v libx264 -pix_fmt yuv420p");
        WMFVideoReader reader;
        const Ref<Image> image = MakeTarget();
        ASSERT_TRUE(Play(reader, path, image));
        // The low byte of a pixel is its blue, which is near 0 in the red part and near 255 in the
        // blue one.
        const auto isRed = [&] { return (image->GetPixels()[0] & 0xFF) < 128; };
        ASSERT_TRUE(HappensSoon([&] { return !ShowsNewFrame(reader) && reader.IsAtEnd(); }));
        // Starts over from the end and plays into the blue part, so that the next restart comes
        // from the middle of the clip.
        ASSERT_TRUE(HappensSoon([&] {
            if (reader.IsAtEnd())
                reader.Restart();
            return ShowsNewFrame(reader) && !isRed();
        }));
        // The pause comes first: the restart must still show one new frame, and that has to be the
        // red one from the beginning.
        reader.Pause();
        reader.Restart();
        ASSERT_TRUE(HappensSoon([&] { return ShowsNewFrame(reader); }));
        EXPECT_TRUE(isRed());
        EXPECT_FALSE(reader.IsAtEnd());
    }
}

/// As when a film is exported again while it plays in a loop.
TEST_F(VideoFiles, AreOpenedAnewOnceTheyAreComplete) {
    const std::string options = ":d=0.2 -c:v libx264 -pix_fmt yuv420p";
    const std::string path = clips.Make("film.mp4", "-f lavfi -i color=red:r=25:s=64x64" + options);
    clips.Make("blue.mp4", "-f lavfi -i color=blue:r=50:s=96x64" + options);
    const std::string blue = clips.folder.Read("blue.mp4");
    WMFVideoReader reader;
    const Ref<Image> image = MakeTarget();
    ASSERT_TRUE(Play(reader, path, image));
    // Keeps the clip looping as the program would, and is true only for a new frame that is blue.
    const auto showsBlue = [&] {
        const bool hasNewFrame = ShowsNewFrame(reader);
        if (reader.IsAtEnd())
            reader.Restart();
        return hasNewFrame && (image->GetPixels()[0] & 0xFF) > 128;
    };
    ASSERT_TRUE(HappensSoon([&] { return ShowsNewFrame(reader); }));
    // Half a file stands for an export still being written. An MP4 usually has its index at the
    // end, so this half can't be played, and the red film has to go on meanwhile.
    clips.folder.Write("film.mp4", blue.substr(0, blue.size() / 2));
    // 40 steps of 16 ms are 0.64 s, about three rounds of the 0.2 s clip, so the reader comes past
    // the end and meets the half file.
    for (int i = 0; i < 40; ++i) {
        EXPECT_FALSE(showsBlue());
        Platform::SleepUntil(Platform::Nanoseconds() + 16'000'000);
    }
    clips.folder.Write("film.mp4", blue);
    EXPECT_TRUE(HappensSoon(showsBlue));
    // With its name gone the film must loop on as before. 0.2 s at 50 pictures a second are 10
    // frames, so the 20 below need a restart in between.
    std::filesystem::remove(path);
    for (int i = 0; i < 20; ++i) // more than one loop
        EXPECT_TRUE(HappensSoon(showsBlue));
}

TEST_F(VideoFiles, ThatCantBePlayedFailSoon) {
    std::filesystem::create_directory(clips.folder / "folder.mp4");
    // Opening a pipe to read waits until somebody opens it to write. Nobody does here, so a reader
    // that simply opened it would hang instead of failing.
    mkfifo((clips.folder / "pipe.mp4").c_str(), 0600);
    const std::string whole = clips.Make("whole.mp4", "-f lavfi -i testsrc=d=1 -c:v libx264");
    const std::string paths[] = {
        clips.folder / "folder.mp4",
        clips.folder / "pipe.mp4",
        clips.folder.Write("empty.mp4", ""),
        clips.folder.Write("text.mp4", "This is no film. It only says so.\n"),
        clips.folder.Write("half.mp4", clips.folder.Read("whole.mp4").substr(0, 3000)),
        clips.Make("sound.mp4", "-f lavfi -i sine=d=0.1"),
        clips.folder / "missing.mp4",
        "http://localhost/film.mp4",
    };
    for (const std::string& path : paths) {
        SCOPED_TRACE(path);
        WMFVideoReader reader;
        // Opening succeeds for all of these; the failure has to come from the updates below, and
        // soon.
        ASSERT_TRUE(Play(reader, path, MakeTarget()));
        bool hasNewFrame = false;
        EXPECT_TRUE(HappensSoon([&] { return !reader.Update(hasNewFrame); }));
    }
}

/// The list names a film on a server; nobody may call there.
TEST_F(VideoFiles, ReachNoNetwork) {
    // Non-blocking, so that accept returns at once with an error when nobody has called.
    const int server = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK, 0);
    sockaddr_in address{};
    // The port stays 0, which lets the system choose a free one; getsockname then tells which, for
    // the link in the list.
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof(address);
    ASSERT_EQ(bind(server, reinterpret_cast<sockaddr*>(&address), size), 0);
    ASSERT_EQ(listen(server, 5), 0);
    getsockname(server, reinterpret_cast<sockaddr*>(&address), &size);
    const std::string url = "http://127.0.0.1:" + std::to_string(ntohs(address.sin_port)) + "/film.ts";
    WMFVideoReader reader;
    ASSERT_TRUE(Play(reader,
                     clips.folder.Write("list.m3u8", "#EXTM3U\n#EXT-X-TARGETDURATION:1\n#EXTINF:1,\n" + url +
                                                         "\n#EXT-X-ENDLIST\n"),
                     MakeTarget()));
    bool hasNewFrame = false;
    EXPECT_TRUE(HappensSoon([&] { return !reader.Update(hasNewFrame); }));
    // The system completes connections by itself and keeps them in the queue of listen, so a call
    // made at any time before would be found here.
    EXPECT_LT(accept(server, nullptr, nullptr), 0);
    close(server);
}

TEST_F(VideoFiles, PlayAndCloseByTheDozen) {
    const std::string path = clips.Make("clip.mp4", "-f lavfi -i testsrc=r=25:d=2:s=640x360 -c:v libx264");
    std::thread([] {}).join(); // with the first one the thread sanitizer begins one of its own
    // Counted before the first reader exists, as the number to come back to.
    const size_t threads = CountThreads();
    std::mt19937 random(std::random_device{}());
    struct Player {
        WMFVideoReader reader;
        Ref<Image> image = MakeTarget(64, 36);
        uint64_t end = 0;
    };
    std::vector<std::unique_ptr<Player>> players;
    for (int i = 0; i < 20; ++i) {
        players.push_back(std::make_unique<Player>());
        ASSERT_TRUE(Play(players.back()->reader, path, players.back()->image));
        // Each player gets less than a second of a clip of 2 s, so all are closed while they still
        // play, at times that differ from run to run.
        players.back()->end = Platform::Milliseconds() + random() % 1000;
    }
    while (!players.empty()) {
        // Destroys readers on this thread while others go on, which brings out mistakes in what
        // they share.
        std::erase_if(players, [](const auto& player) { return Platform::Milliseconds() >= player->end; });
        for (const auto& player : players)
            ShowsNewFrame(player->reader);
        Platform::SleepUntil(Platform::Nanoseconds() + 16'000'000);
    }
    // The number may take a moment to fall after the last reader is gone; one that stays higher
    // means a thread was left behind.
    EXPECT_TRUE(HappensSoon([&] { return CountThreads() <= threads; }));
}

} // namespace Core::Imaging::Video
