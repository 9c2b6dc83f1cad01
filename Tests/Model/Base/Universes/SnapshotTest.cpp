/*
 * Checks how a Snapshot is stored and read back: as a binary record in several versions, byte by
 * byte for one small record, and from the tagged blocks of old projects. MakeSnapshot fills a
 * snapshot with camera, level and media stream records; the tests write it, read it again and
 * compare fields or bytes. The project and the reading context come from the fixture. The last
 * test covers the search for a stream by name.
 */
#include "Model/Base/Universes/Snapshot.h"

#include "Communication/Base/LaserImage.h"
#include "Model/Base/RecordTest.h"

namespace Model::Base {
namespace {

using Core::Imaging::Image;
using Core::Types::String;
using Core::Types::Uuid;
using Core::Types::Composite::Matrix4f;

constexpr Uuid Device("00112233-4455-6677-8899-aabbccddeeff");
constexpr Uuid Mode("402eac60-bf26-4f5e-aead-b827d49fb127");

using SnapshotTest = RecordTest;

// The tests rely on the order of what is added: frame 0 has three stream records, of which the
// first two share a name and the third has none, and frame 1 stays empty.
std::unique_ptr<Snapshot> MakeSnapshot(Project* project) {
    auto snapshot = std::make_unique<Snapshot>(project);
    snapshot->name.Store(U"Finale");
    const auto picture =
        Image::Create(Device, 4, 2, Core::Imaging::Alpha::Opaque, Core::Imaging::PixelFormat::Bgra8);
    snapshot->thumbnail.Store(picture);
    snapshot->playbackRate = 60;
    snapshot->duration = 1000;
    const auto laser = Communication::Base::LaserImage::Create(2);
    laser->SetPoints(std::vector<Communication::Base::LaserImage::SourcePoint>{{0, 0, 1, 2, 3}, {1, 1}});

    Snapshot::Frame& frame = snapshot->frames.emplace_back();
    frame.timeOffset = 40;
    frame.cameraRecords.push_back({Device, Matrix4f::CreateTranslation(1, 2, 3), 0.5f, 0.25f, 2});
    frame.dmxLevelsRecords.push_back({Device, Mode, {1, 2, 255}});
    frame.dmxLevelsRecords.push_back({Mode, Device, {}});
    frame.mediaStreamRecords.push_back(
        Snapshot::MediaStreamRecord::Create(U"Wall", picture.Get(), laser.Get()));
    frame.mediaStreamRecords.push_back({U"Wall", {1}, {}});
    frame.mediaStreamRecords.push_back({});
    snapshot->frames.emplace_back();
    return snapshot;
}

TEST_F(SnapshotTest, EveryVersionKeepsWhatItKnows) {
    const std::unique_ptr<Snapshot> snapshot = MakeSnapshot(project.get());
    // The versions stand in pairs on both sides of a change: exposure is kept from 2021000008, the
    // playback rate from 2021000019 and useCameraRecords from 2022000015. Older records give -1,
    // 25 and true instead.
    for (const uint32_t version :
         {2021000007u, 2021000008u, 2021000018u, 2021000019u, 2022000014u, 2022000015u, Newest}) {
        SCOPED_TRACE(version);
        const auto copy = Read<Snapshot>(Write(*snapshot, version), version);
        ASSERT_TRUE(copy);
        EXPECT_EQ(copy->playbackRate, version < 2021000019 ? 25 : 60);
        EXPECT_EQ(copy->useCameraRecords, version < 2022000015);
        ASSERT_EQ(copy->frames.size(), 2u);
        EXPECT_EQ(copy->frames[0].cameraRecords[0].exposure, version < 2021000008 ? -1 : 2);

        // These three are the fields that some older version loses. With them put back, equal
        // bytes show that the rest of the record came through, whichever version was read.
        copy->playbackRate = snapshot->playbackRate;
        copy->useCameraRecords = snapshot->useCameraRecords;
        copy->frames[0].cameraRecords = snapshot->frames[0].cameraRecords;
        EXPECT_EQ(Write(*copy), Write(*snapshot));
    }
    ExpectOnlyWholeRecords(*snapshot);
}

TEST_F(SnapshotTest, LevelsStandInTheRecordAsTheyAre) {
    Snapshot snapshot(project.get());
    snapshot.frames.emplace_back().dmxLevelsRecords.push_back({Device, Mode, {7, 8}});
    // Numbers have their lowest byte first, so the rate 25 is 25, 0, 0, 0 and the flag is the
    // fifth byte. Identifiers stand as the 16 bytes of their text from left to right.
    const Bytes expected = {
        25,   0,    0,    0,    0,                                  // Rate, flag
        0,    0,    0,    0,    0,                                  // No name, no thumbnail
        1,    0,    0,    0,    0,    0,    0,    0,    0, 0, 0, 0, // One frame at 0, without cameras
        1,    0,    0,    0,                                        // One device
        0x00, 0x11, 0x22, 0x33, 0x44, 0x55, 0x66, 0x77,             //
        0x88, 0x99, 0xaa, 0xbb, 0xcc, 0xdd, 0xee, 0xff,             //
        0x40, 0x2e, 0xac, 0x60, 0xbf, 0x26, 0x4f, 0x5e,             //
        0xae, 0xad, 0xb8, 0x27, 0xd4, 0x9f, 0xb1, 0x27,             //
        2,    0,    0,    0,    7,    8,                            //
        0,    0,    0,    0,    0,    0,    0,    0,                // No streams, no loop
    };
    EXPECT_EQ(Write(snapshot), expected);

    // A size that the file doesn't have is refused before there is memory for it.
    Bytes huge = expected;
    // The last 14 bytes are the count of the levels (4), the levels 7 and 8 (2) and the zeros at
    // the end (8). The fill turns the count 2 into 0xFFFFFFFF.
    std::fill_n(huge.end() - 14, 4, uint8_t{0xFF});
    EXPECT_FALSE(Read<Snapshot>(huge));
}

TEST_F(SnapshotTest, ReadsBlocksOfOldProjects) {
    BlockTreeWriter tree("Snapshot");
    tree.AddText("Name", U"Old");
    tree.Add<uint32_t>("Duration", 500);
    // The later time comes first, and frames[0] is expected to have 80: frames keep the order of
    // their blocks and aren't sorted by time.
    for (const uint32_t time : {80u, 40u}) {
        BlockTreeWriter& frame = tree.Add("Frame");
        frame.Add<uint32_t>("TimeOffset", time);
        // With nothing but an identifier in it, the camera record keeps its defaults: the matrix
        // of Matrix4f() and NotRecorded as exposure.
        frame.Add("CR").Add("CI", Device.bytes.data(), 16);
        BlockTreeWriter& levels = frame.Add("FCR");
        levels.Add("FI", Device.bytes.data(), 16);
        levels.Add("AMLI", Mode.bytes.data(), 16);
        levels.Add("LV", "\x01\x02", 2);
        BlockTreeWriter& stream = frame.Add("MSFR");
        stream.AddText("MSRD", U"Wall");
        stream.Add("VFD", "abc", 3);
        frame.Add("Other");
    }
    const auto snapshot = ReadBlock<Snapshot>(tree);
    ASSERT_TRUE(snapshot);
    EXPECT_EQ(snapshot->name.Get(), U"Old");
    EXPECT_EQ(snapshot->duration, 500u);
    EXPECT_EQ(snapshot->playbackRate, 25u);
    EXPECT_TRUE(snapshot->useCameraRecords);
    ASSERT_EQ(snapshot->frames.size(), 2u);
    const Snapshot::Frame& frame = snapshot->frames[0];
    EXPECT_EQ(frame.timeOffset, 80u);
    EXPECT_EQ(frame.cameraRecords.at(0).cameraIdentifier, Device);
    EXPECT_EQ(frame.cameraRecords.at(0).transformation, Matrix4f());
    EXPECT_EQ(frame.cameraRecords.at(0).exposure, Snapshot::CameraRecord::NotRecorded);
    EXPECT_EQ(frame.dmxLevelsRecords.at(0).modeIdentifier, Mode);
    EXPECT_EQ(frame.dmxLevelsRecords.at(0).levels[1], 2);
    EXPECT_EQ(frame.FindMediaStreamRecord(U"Wall")->videoFrameData.GetCount(), 3u);

    // One bad block spoils the whole snapshot, although the two frames before it could be read a
    // moment ago.
    tree.Add("Frame").Add("CR").Add("T", "short", 5);
    EXPECT_FALSE(ReadBlock<Snapshot>(tree));
    EXPECT_TRUE(context->IsFailed());
}

TEST_F(SnapshotTest, TheFirstStreamOfANameCounts) {
    const std::unique_ptr<Snapshot> snapshot = MakeSnapshot(project.get());
    const Snapshot::Frame& frame = snapshot->frames[0];
    EXPECT_EQ(frame.FindMediaStreamRecord(U"Wall"), &frame.mediaStreamRecords[0]);
    // A null name finds the record without a name, while an empty string is a different name and
    // finds none. Upper and lower case count as well.
    EXPECT_EQ(frame.FindMediaStreamRecord(nullptr), &frame.mediaStreamRecords[2]);
    EXPECT_FALSE(frame.FindMediaStreamRecord(U""));
    EXPECT_FALSE(frame.FindMediaStreamRecord(U"wall"));
}

} // namespace
} // namespace Model::Base
