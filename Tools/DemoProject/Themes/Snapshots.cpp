/*
 * Records what the lamps and the LED panels receive and turns it into snapshots: a moving show, a
 * still, and one small snapshot with hand-made records. For the first two, the levels are copied
 * from the universe's current output and then changed for each lamp, so patch and levels must be
 * in place beforehand. Lamps are told apart by their number of channels alone.
 */
#include "Communication/Base/LaserImage.h"
#include "DemoProject/Builder.h"
#include "DemoProject/SampleFixtures.h"
#include "DemoProject/Theme.h"
#include "Model/Base/Resources/TextureGenerator.h"
#include "Model/Base/Scenery/FocusPlane.h"
#include "Model/Base/Selection/ObjectVisitor.h"
#include "Model/Base/Universes/Snapshot.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

// In Thumbnails/Thumbnails.S
extern "C" const uint8_t ShowThumbnailBegin[];
// Begin and end enclose the bytes of the picture. The arrays have no known size here, so the
// length comes from the distance between the two.
extern "C" const uint8_t ShowThumbnailEnd[];
extern "C" const uint8_t StillThumbnailBegin[];
extern "C" const uint8_t StillThumbnailEnd[];

using namespace Model::Base;
using Communication::Base::LaserImage;
using Core::Imaging::Image;
using Core::Types::Uuid;
using Core::Types::Composite::Matrix4f;

namespace {

/// Goes once around in a loop of the show.
float Swing(float time) {
    // Time 1 is a whole loop, so 0 and 1 give the same value and the show repeats without a jump.
    // Time 0.25 gives the peak of 1.
    return std::sin(2 * std::numbers::pi_v<float> * time);
}

void AddToPair(Snapshot::Bytes& levels, uint32_t channel, float offset) {
    // The high byte comes first: 0x80 and 0x00 make 32768, and an offset of 5000 gives 37768,
    // written back as 0x93 and 0x88. The clamp stops a large offset from leaving the 16-bit range,
    // where the conversion would be undefined.
    const float value = static_cast<float>(levels[channel] << 8 | levels[channel + 1]) + offset;
    const auto pair = static_cast<uint16_t>(std::clamp(value, 0.0f, 65535.0f));
    levels[channel] = static_cast<uint8_t>(pair >> 8);
    levels[channel + 1] = static_cast<uint8_t>(pair);
}

constexpr uint32_t HeadChannels = 11;
constexpr uint32_t WashChannels = 4;

/// Of the two kinds of lamps that mix colours: three levels. Null for others.
uint8_t* FindColor(Snapshot::Bytes& levels) {
    // The count is the only clue, so any lamp with 11 or 4 channels is treated as one of these
    // two. The pointer goes into the levels and is good only while they stay unchanged in size.
    return levels.GetCount() == HeadChannels   ? &levels[6]
           : levels.GetCount() == WashChannels ? &levels[1]
                                               : nullptr;
}

/// What the universe says.
template <typename Device>
Snapshot::DmxLevelsRecord Record(const Device& device, const Uuid& mode) {
    // The universe must not be null. FindPatchedLamps drops lamps without one, and the panels get
    // theirs along with the other resources.
    const DmxUniverse::Levels& output = device.patch.universe.Get()->GetOutput();
    Snapshot::DmxLevelsRecord record{device.GetIdentifier(), mode, {}};
    record.levels.Append(&output[device.patch.channel.Get()], device.GetChannelCount());
    return record;
}
Snapshot::DmxLevelsRecord Record(const FixtureController& controller) {
    return Record(controller, controller.GetModeIdentifier());
}

/// The picture on the LED panels.
Snapshot::DmxLevelsRecord RecordPanels(const Project& project) {
    constexpr Uuid Rgb("402eac60-bf26-4f5e-aead-b827d49fb127"); // Recordings have modes of their own.
    return Record(*project.textureGenerators.At(0), Rgb);
}

std::vector<const FixtureController*> FindPatchedLamps(Project& project) {
    std::vector<const FixtureController*> controllers;
    Selection::ObjectVisitor([&controllers](Object& object) {
        const uint32_t type = object.GetTypeValue();
        // The type is checked before the cast below, which would be wrong for other objects.
        if (type != TypeValue::LightingFixture && type != TypeValue::LightingShape)
            return;
        const auto& fixture = static_cast<const Fixture&>(object);
        // Only the first controller counts; a fixture patched through a later one alone is left
        // out.
        if (!fixture.controllers.IsEmpty() && fixture.controllers.At(0)->patch.universe.Get())
            controllers.push_back(fixture.controllers.At(0));
    }).VisitProject(project);
    return controllers;
}

/// From a still of the stage.
Core::Types::Ref<Image> LoadThumbnail(const uint8_t* begin, const uint8_t* end) {
    return Image::LoadFromMemory({begin, end}, Core::Imaging::Alpha::Opaque);
}

/// Moving heads sweep; all colours change.
void AddShow(Builder& builder) {
    // 60 pictures a second for 8 seconds make 480.
    constexpr uint32_t Steps = 480; // one for each picture
    Snapshot& show = builder.AddNamed(builder.project->snapshots, U"Show");
    show.thumbnail.Store(LoadThumbnail(ShowThumbnailBegin, ShowThumbnailEnd));
    show.duration = 8000;
    show.playbackRate = 60;
    const std::vector<const FixtureController*> lamps = FindPatchedLamps(*builder.project);
    for (uint32_t step = 0; step < Steps; ++step) {
        Snapshot::Frame& frame = show.frames.emplace_back();
        // Multiplying first keeps the rounding from adding up: the last step lands on 7983,
        // whereas 479 steps of a rounded 16 would end at 7664.
        frame.timeOffset = step * show.duration / Steps;
        float time = static_cast<float>(step) / Steps;
        for (const FixtureController* const lamp : lamps) {
            // Every step starts from a fresh copy of the output, so the swings below do not pile
            // up from frame to frame.
            Snapshot::Bytes& levels = frame.dmxLevelsRecords.emplace_back(Record(*lamp)).levels;
            if (levels.GetCount() == HeadChannels) {
                AddToPair(levels, 0, 5000 * Swing(time));
                // A quarter of a loop ahead of the first pair, so the beam moves around an oval
                // and not back and forth on a line.
                AddToPair(levels, 2, 3000 * Swing(time + 0.25f));
            }
            uint8_t* const color = FindColor(levels);
            // Without colour channels the loop ends at once. The three levels are a third of a
            // loop apart, and each runs between 0 and 255.
            for (uint32_t i = 0; color && i < 3; ++i)
                color[i] = static_cast<uint8_t>(127.5f * (1 + Swing(time + static_cast<float>(i) / 3)));
            // The next lamp runs an eighth of a loop ahead, which makes a wave across the rig.
            // Values above 1 do no harm, as the sine repeats.
            time += 1.0f / 8;
        }
        frame.dmxLevelsRecords.push_back(RecordPanels(*builder.project));
    }
}

/// Blue from the front, pink from behind.
void AddStill(Builder& builder) {
    Snapshot& still = builder.AddNamed(builder.project->snapshots, U"Still");
    still.thumbnail.Store(LoadThumbnail(StillThumbnailBegin, StillThumbnailEnd));
    Snapshot::Frame& frame = still.frames.emplace_back();
    for (const FixtureController* const lamp : FindPatchedLamps(*builder.project)) {
        Snapshot::Bytes& levels = frame.dmxLevelsRecords.emplace_back(Record(*lamp)).levels;
        // Its levels take light away: 0, 150 and 40 leave about 255 red, 105 green and 215 blue, a
        // pink. The other lamps add light, so 50, 40 and 255 are a blue.
        const bool isHead = levels.GetCount() == HeadChannels; // It mixes cyan, magenta and yellow.
        if (uint8_t* const color = FindColor(levels))
            std::ranges::copy(
                isHead ? std::array<uint8_t, 3>{0, 150, 40} : std::array<uint8_t, 3>{50, 40, 255}, color);
    }
    frame.dmxLevelsRecords.push_back(RecordPanels(*builder.project));
}

void AddToDemo(Builder& builder) {
    AddShow(builder);
    AddStill(builder);
}

/// With a record of every kind.
void AddSnapshot(Builder& builder) {
    constexpr Uuid Id("c0b2d9a4-0a35-4a4f-9a52-7b1f5c1e6d12");
    // The camera record and the DMX record below both refer to this plane by its identity.
    const Uuid screen = builder.AddPlane(builder.project->objects, {0, 1, 0}, 2, 1).GetIdentity();
    const auto picture =
        Image::Create(Id, 8, 4, Core::Imaging::Alpha::Opaque, Core::Imaging::PixelFormat::Bgra8);
    std::ranges::fill(picture->GetPixels(), 0xFF4060C0);
    const auto laser = LaserImage::Create(3);
    laser->identity = Id;
    laser->SetPoints(
        std::vector<LaserImage::SourcePoint>{{0, 0, 255, 0, 0}, {1, 0, 0, 255, 0}, {0.5f, 1, 0, 0, 255}});

    Snapshot& snapshot = builder.AddNamed(builder.project->snapshots, U"Everything");
    snapshot.thumbnail.Store(picture);
    snapshot.playbackRate = 50;
    snapshot.duration = 1000;
    snapshot.useCameraRecords = true;
    Snapshot::Frame& frame = snapshot.frames.emplace_back();
    frame.cameraRecords.push_back({screen, Matrix4f::CreateTranslation(0, 2, 5), 40, 0.5f, 1});
    frame.dmxLevelsRecords.push_back({screen, Id, {255, 128, 0}});
    frame.mediaStreamRecords.push_back(
        Snapshot::MediaStreamRecord::Create(U"Wall", picture.Get(), laser.Get()));
    // Half of the duration. This comes last, because adding a frame may move the first one and
    // leave the reference to it dangling.
    snapshot.frames.emplace_back().timeOffset = 500;
}

} // namespace

const Theme Snapshots{
    .addToDemo = AddToDemo,
    .rows = {{"snapshots", {2021000008, 2021000019, 2022000015}, AddSnapshot}},
};
