/*
 * Reads films that Clips makes from FFmpeg arguments and checks the times, sizes and orientation
 * of the samples. Each test opens a FileReader and then calls Read for one sample at a time, with
 * Seek in between where the position matters.
 */
#include "Platform/Video/FileReader.h"

#include "Clips.h"

#include <gtest/gtest.h>

namespace Platform::Video {

/// Key frames stand at 0, 2 and 4 s.
TEST(VideoFile, SeeksToTheKeyFrameBefore) {
    static constexpr int64_t Second = 10'000'000;
    const Clips clips;
    for (const char* const name : {"clip.mp4", "clip.ts", "clip.mkv", "clip.avi"}) {
        SCOPED_TRACE(name);
        // At 25 pictures a second, a group of 50 lasts 2 s. The threshold of 0 keeps changes of
        // scene from adding further key frames.
        FileReader reader(
            clips.Make(name, "-f lavfi -i testsrc=r=25:d=6:s=64x64 -c:v libx264 -g 50 -sc_threshold 0"));
        ASSERT_TRUE(reader.Open());
        Sample first;
        ASSERT_EQ(reader.Read(first), FrameReader::Progress::Sample);
        EXPECT_EQ(first.time, 0);
        // The targets go forward and back. 3.9 s must lead to 2 s, although the key frame at 4 s
        // is nearer.
        for (const auto& [time, keyFrame] : {std::pair(3.9, 2), {0.0, 0}, {5.5, 4}, {1.0, 0}}) {
            ASSERT_TRUE(reader.Seek(static_cast<int64_t>(time * Second)));
            Sample sample;
            ASSERT_EQ(reader.Read(sample), FrameReader::Progress::Sample);
            EXPECT_EQ(sample.time, keyFrame * Second);
            Sample next;
            ASSERT_EQ(reader.Read(next), FrameReader::Progress::Sample);
            // One picture lasts 400000 units, or 40 ms. Reading goes on from the key frame and
            // doesn't jump to the target.
            EXPECT_EQ(next.time, sample.time + Second / 25);
        }
    }
}

/// As when a console starts a film anew that has been exported again meanwhile.
TEST(VideoFile, StartsAnewWithItsLatestExport) {
    const Clips clips;
    const std::string film = " -f lavfi -i testsrc=d=1:s=";
    FileReader reader(clips.Make("film.mp4", film + "64x64"));
    ASSERT_TRUE(reader.Open());
    for (const bool isReplaced : {false, true}) {
        // In the first round the file is still the one that was opened. In the second, going back
        // to the start must notice the new one and say so in its first sample.
        ASSERT_TRUE(reader.Seek(0));
        Sample sample;
        ASSERT_EQ(reader.Read(sample), FrameReader::Progress::Sample);
        EXPECT_EQ(sample.isReplaced, isReplaced);
        EXPECT_EQ(sample.frame->width, isReplaced ? 96u : 64u);
        // Replaces the film while the reader has it open. The new width, 96 instead of 64, tells
        // the two apart.
        clips.Make("film.mp4", film + "96x64");
    }
}

/// Only the first picture says that the film stands on its head.
TEST(VideoFile, StaysTurnedUntilItSaysOtherwise) {
    const Clips clips;
    clips.Make("upright.mp4", "-f lavfi -i testsrc=d=0.2:s=64x64 -c:v libx264");
    FileReader reader(clips.Make("turned.mkv", "-i " + clips.folder / "upright.mp4" +
                                                   " -c copy -bsf:v "
                                                   "h264_metadata=display_orientation=insert:rotate=180"));
    ASSERT_TRUE(reader.Open());
    for (Sample sample; !sample.ended;) {
        // Emptied each time, so that a frame of the last round isn't taken for a new one when a
        // sample brings none.
        sample = {};
        ASSERT_EQ(reader.Read(sample), FrameReader::Progress::Sample);
        if (sample.frame) {
            // Half a turn swaps both directions. Each frame has to report it, not just the first.
            EXPECT_TRUE(sample.frame->orientation.fromRight && sample.frame->orientation.fromBottom);
        }
    }
}

} // namespace Platform::Video
