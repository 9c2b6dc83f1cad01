/*
 * Plays a recorded snapshot into a project and checks what arrives at the DMX output, the cameras
 * and the video materials. The clock reads the time from a variable of the fixture, so a test sets
 * the time and calls Step by hand. SelectSnapshot chooses what is played, Step applies the frame
 * that is due, and selecting null gives the outputs back. The fixture also listens to the
 * coordinator and counts starts, loops and ends.
 */
#include "UI/Support/Console/SnapshotPlayback.h"

#include "LiveSources.h"
#include "Model/Base/Cameras/SimulatorView.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Resources/Material.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Base/TestFixture.h"
#include "Model/RealTime/RealTimeManager.h"
#include "UI/Support/Console/ProjectCoordinator.h"

#include <gtest/gtest.h>

#include <map>
#include <vector>

namespace UI::Support {
namespace {

using namespace Model::Base;
using Core::Imaging::Image;
using Core::Types::Composite::Matrix4f;

/// A lamp with one channel, the third one, and a snapshot to fill.
class SnapshotPlaybackTest : public testing::Test, public ProjectCoordinatorHandler {
protected:
    SnapshotPlaybackTest() {
        coordinator.handlers.AddUnowned(this);
        auto added = std::make_unique<TestFixture>(project.get());
        auto controller = std::make_unique<FixtureController>(*added);
        FixtureControllerMode mode;
        mode.identity = Core::Types::Uuid::Create();
        // One parameter makes one channel, patched below to index 2. The records of the frames
        // name both the controller and this mode, so the mode needs an identity.
        mode.parameters.emplace_back();
        controller->modes.push_back(mode);
        controller->activeMode.Store(0);
        controller->patch.universe.Set(&universe, false);
        controller->patch.channel.Store(2);
        // Kept as a plain pointer, since the controller is handed to the lamp and the lamp to the
        // project right after.
        lamp = controller.get();
        added->controllers.AppendWithoutUndo(std::move(controller));
        project->objects.AppendWithoutUndo(std::move(added));
    }

    // Counts only the calls that report an end, where isActive is false.
    void HandleSnapshotPlaybackChanged(bool isActive) override { ends += !isActive; }
    void HandleSnapshotRestarted(bool isLooped) override { ++(isLooped ? loops : starts); }

    Snapshot::Frame& AddFrame(uint32_t timeOffset, uint8_t level) {
        Snapshot::Frame& frame = snapshot.frames.emplace_back();
        frame.timeOffset = timeOffset;
        // The record holds two levels for a lamp of one channel. The 99 is surplus and must not
        // reach the channel behind it.
        frame.dmxLevelsRecords.push_back({lamp->GetIdentifier(), lamp->GetModeIdentifier(), {level, 99}});
        return frame;
    }
    /// Time counts from the fourth step.
    void Begin(uint32_t newTime) {
        for (int i = 0; i < 4; ++i)
            StepAt(newTime);
    }
    // The time has to be set before the step, which reads it through the clock.
    void StepAt(uint32_t newTime) {
        time = newTime;
        playback.Step();
    }
    uint8_t GetLevel() const { return universe.GetOutput()[2]; }

    // The order of the members matters: universe and snapshot are made inside the project, and the
    // playback refers to project, coordinator and clock. Being last, it is also destroyed first.
    const std::unique_ptr<Project> project = Project::Create();
    DmxUniverse& universe =
        *project->universes.AppendWithoutUndo(std::make_unique<DmxUniverse>(project.get()));
    Snapshot& snapshot = *project->snapshots.AppendWithoutUndo(std::make_unique<Snapshot>(project.get()));
    FixtureController* lamp = nullptr;

    uint32_t time = 1;
    Model::RealTime::RealTimeManager clock{[this] { return time; }};
    ProjectCoordinator coordinator;
    int starts = 0;
    int loops = 0;
    int ends = 0;
    SnapshotPlayback playback{*project, coordinator, clock}; // At its end, it may announce one more.
};

TEST_F(SnapshotPlaybackTest, StandsAboveTheConsoleUntilItEnds) {
    const LiveManager manager(std::array{TestProvider::Create});
    const TestUniverse console(*manager->GetProviders()[0], 1);
    universe.BindExternalUniverse(console->GetIdentity(), nullptr);
    // Sends one level on all channels and has the project take it in, so that the console's value
    // can change in the middle of the playback.
    const auto send = [&](uint8_t level) {
        DmxUniverse::Levels levels;
        levels.fill(level);
        console->SetChannels(0, levels, false);
        project->TakeReceivedLevels();
    };
    AddFrame(0, 200);
    send(10);
    playback.SelectSnapshot(&snapshot);
    StepAt(1);
    send(20);
    EXPECT_EQ(GetLevel(), 200);
    EXPECT_EQ(universe.GetOutput()[3], 20); // The lamp has one channel only.

    // The lamp moves to another channel while it is played. Ending must still release index 2,
    // where the level was written, so that the console's 20 shows there again.
    lamp->patch.channel.Set(7, false); // What it had before comes back, too.
    playback.SelectSnapshot(nullptr);
    EXPECT_EQ(GetLevel(), 20);
    // The universe lives longer than the console and the manager, which are local to this test, so
    // the binding is undone before they go.
    universe.BindExternalUniverse({}, nullptr);
}

TEST_F(SnapshotPlaybackTest, AppliesEachFrameOnceInALoop) {
    snapshot.duration = 1000;
    for (const uint32_t frame : {0u, 1u, 2u})
        AddFrame(40 * frame, static_cast<uint8_t>(10 + frame));
    playback.SelectSnapshot(&snapshot);
    // The wrap comes after 4096: the step at 4090 has the time 0xFFFFFFFA and the one at 4100 has
    // 4.
    constexpr uint32_t Start = 0xFFFFF000; // The clock wraps meanwhile.
    std::map<uint8_t, int> changes;
    for (uint32_t passed = 0; passed <= 10'500; passed += 10) {
        const uint8_t previous = GetLevel();
        StepAt(std::max(Start + passed, 1u));
        // Adds 1 only when the level changed, but makes an entry for any level seen. A step that
        // showed something other than 10, 11 or 12 would thus leave an extra key and fail the
        // comparison.
        changes[GetLevel()] += GetLevel() != previous;
    }
    // The frames at 0, 40 and 80 come once in each pass of 1000. Up to 10500 there are eleven
    // passes, one start and ten loops.
    EXPECT_EQ(changes, (std::map<uint8_t, int>{{10, 11}, {11, 11}, {12, 11}}));
    EXPECT_EQ(starts, 1);
    EXPECT_EQ(loops, 10);

    // Counted from the fourth step, the playback stands at 470 of its pass. While frozen, 560 more
    // change nothing; after resuming it is at 1030, so 30 into the next pass, where level 10 is
    // due.
    clock.FreezeClock();
    StepAt(time + 560);
    EXPECT_EQ(GetLevel(), 12);
    clock.ResumeClock();
    playback.Step();
    EXPECT_EQ(GetLevel(), 10);

    // Four whole passes go by in one step but count as one loop. The place in the pass stays at
    // 30, so 60 later it is at 90, behind the frame at 80 with level 12.
    StepAt(time + 4000); // In a still, say.
    StepAt(time + 60);
    EXPECT_EQ(loops, 12) << "it begins anew only once";
    EXPECT_EQ(GetLevel(), 12);
}

TEST_F(SnapshotPlaybackTest, WithoutFramesTheLightsAreOut) {
    DmxUniverse::Levels full;
    full.fill(255);
    // All bits of the mask are set, so the project has its own level on every channel for the
    // playback to cover and give back.
    universe.SetLevels(full, DmxUniverse::Mask().set());
    playback.SelectSnapshot(&snapshot);
    StepAt(1);
    EXPECT_EQ(GetLevel(), 0);
    EXPECT_EQ(universe.GetOutput()[3], 255);
    playback.SelectSnapshot(nullptr);
    EXPECT_EQ(GetLevel(), 255);
}

TEST_F(SnapshotPlaybackTest, EndsWithItsSnapshot) {
    AddFrame(0, 200);
    // This removal can be undone, so the snapshot lives on and the second round plays the same
    // object again. Each removal must be noticed by the next step and announced once.
    for (int i = 1; i <= 2; ++i) {
        playback.SelectSnapshot(&snapshot);
        StepAt(time + 1);
        EXPECT_EQ(GetLevel(), 200);
        project->snapshots.RemoveAt(0);
        StepAt(time + 1);
        EXPECT_EQ(GetLevel(), 0);
        EXPECT_EQ(ends, i);
        project->GetUndo().Undo();
    }
    playback.SelectSnapshot(&snapshot);
    StepAt(time + 1);
    // From here on the reference to the snapshot must not be used, and the playback has to end
    // without reading it.
    project->snapshots.RemoveAtWithoutUndo(0); // It is destroyed.
    StepAt(time + 1);
    EXPECT_EQ(GetLevel(), 0);
    EXPECT_EQ(ends, 3);
}

TEST_F(SnapshotPlaybackTest, OnlyPatchedCamerasMove) {
    const Matrix4f place = Matrix4f::CreateTranslation(1, 2, 3);
    project->CreateDefaultViews();
    Camera& patched = *project->views.At(0)->camera.Get();
    Camera& free = *project->views.At(1)->camera.Get();
    // The patch to a universe is what sets this camera apart; both have a record in the frame with
    // the same place.
    patched.patch.universe.Set(&universe, false);
    patched.patch.channel.Set(500, false);
    patched.exposure.Store(2);
    snapshot.useCameraRecords = true;
    Snapshot::Frame& frame = AddFrame(0, 0);
    for (const Camera* const camera : {&free, &patched})
        frame.cameraRecords.push_back({camera->GetIdentity(), place, 30});
    playback.SelectSnapshot(&snapshot);
    StepAt(1);
    EXPECT_EQ(patched.GetTransformation(), place);
    EXPECT_EQ(patched.verticalFieldOfView.Get(), 30);
    // The record carries a place and a field of view, so the exposure set before has to survive.
    EXPECT_EQ(patched.exposure.Get(), 2);
    EXPECT_NE(free.GetTransformation(), place);
}

TEST_F(SnapshotPlaybackTest, PicturesOfOneSizeRenewTheirTexture) {
    std::vector<const Material*> walls;
    for (int i = 0; i < 2; ++i) {
        auto wall = std::make_unique<Static>(project.get());
        wall->material.material.Set(std::make_unique<Material>(project.get()), false);
        // Both walls name the same stream and are expected to share one image.
        wall->material.material->videoStream.Set({{}, U"Wall", nullptr}, false);
        walls.push_back(wall->material.material.Get());
        project->objects.AppendWithoutUndo(std::move(wall));
    }
    const uint32_t widths[] = {8, 8, 8, 16};
    for (const uint32_t width : widths) {
        const auto picture =
            Image::Create({}, width, 8, Core::Imaging::Alpha::Opaque, Core::Imaging::PixelFormat::Bgra8);
        // Read before the frame is added, so it is the index of the new one. Even pictures are
        // black and odd ones white, which tells them apart.
        const uint32_t index = static_cast<uint32_t>(snapshot.frames.size());
        std::ranges::fill(picture->GetPixels(), index % 2 ? 0xFFFFFFFF : 0xFF000000);
        AddFrame(40 * index, 0)
            .mediaStreamRecords.push_back(
                Snapshot::MediaStreamRecord::Create(U"Wall", picture.Get(), nullptr));
    }
    playback.SelectSnapshot(&snapshot);
    Core::Types::Uuid identity;
    // Makes the time count from 1, so that frame i is due at 1 + 40 * i.
    Begin(1);
    for (uint32_t i = 0; i < 4; ++i) {
        SCOPED_TRACE(i);
        StepAt(1 + 40 * i);
        const auto shown = walls[0]->videoBroker.GetImage();
        ASSERT_TRUE(shown);
        EXPECT_EQ(shown, walls[1]->videoBroker.GetImage());
        EXPECT_EQ(shown->GetWidth(), widths[i]);
        EXPECT_EQ(shown->GetPixels()[0], i % 2 ? 0xFFFFFFFF : 0xFF000000);
        // Pictures of equal size go into the same image, whose counter runs 1, 2, 3. The last one
        // is 16 wide instead of 8, needs a new image and starts at 1 again. Stepping once more on
        // the first frame does not raise the counter.
        EXPECT_EQ(shown->GetChangeCounter(), i < 3 ? i + 1 : 1);
        EXPECT_EQ(shown->GetId() == identity, i == 1 || i == 2);
        identity = shown->GetId();
    }
    playback.SelectSnapshot(nullptr);
    EXPECT_FALSE(walls[0]->videoBroker.GetImage());
}

} // namespace
} // namespace UI::Support
