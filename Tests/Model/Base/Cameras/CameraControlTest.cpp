/*
 * Drives cameras by the levels of a DMX universe and checks them after the manager ran for a
 * while. The fixture patches a camera to a universe and writes levels as 16-bit pairs; a run then
 * carries placements and moves over to the camera, whereas the choice of layers and scenes is
 * expected without one. Unchanged levels must leave the user's own changes alone, which several
 * tests check by setting the top view in between. The last test gets its levels from a source on
 * another thread, so the project has to take them over before the manager runs.
 */
#include "Model/Base/Cameras/CameraControl.h"

#include "ExpectNear.h"
#include "LiveSources.h"
#include "Model/Base/Cameras/CameraPositionCatalog.h"
#include "Model/Base/Cameras/SimulatorView.h"
#include "Model/Base/RecordTest.h"
#include "Model/Base/Scenery/Smoke.h"
#include "Model/RealTime/TestMechanics.h"

#include <atomic>
#include <thread>

namespace Model::Base {
namespace {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Mode = Camera::PatchMode;

class CameraControlTest : public RecordTest {
protected:
    // This body runs before the members are destroyed, so views and objects go while the manager
    // still exists.
    ~CameraControlTest() override { // The manager goes before the project.
        project->GetUndo().Clear();
        project->views.Clear();
        project->objects.Clear();
    }

    /// That of a view, which is patched from the first channel on.
    Camera& AddCamera(Mode mode) {
        Camera& camera =
            *project->views.Append(SimulatorView::Create(project.get(), 1, {0, 0, 20}, {}))->camera.Get();
        camera.patchMode.Set(mode, false);
        camera.patch.universe.Set(&universe, false);
        return camera;
    }
    // The first call creates the one catalog, and later calls append to it. A field of view of 0
    // stands for a position that leaves the camera's angle as it is.
    void AddPosition(uint32_t number, const Vector3f& place, float fieldOfView = 0) {
        if (project->cameraPositionCatalogs.IsEmpty()) {
            project->cameraPositionCatalogs.Append(std::make_unique<CameraPositionCatalog>(project.get()));
            // Recall puts this 7 into the high byte of its first pair, so the two must change
            // together.
            project->cameraPositionCatalogs.At(0)->number.Set(7, false);
        }
        auto position = std::make_unique<CameraPosition>(project.get());
        position->number.Store(number);
        position->transformation.Store(Matrix4f::CreateTranslation(place));
        position->verticalFieldOfView.Store(fieldOfView);
        project->cameraPositionCatalogs.At(0)->positions.Append(std::move(position));
    }
    /// Pairs of channels from the first one on.
    void SetPairs(std::initializer_list<uint16_t> pairs) {
        // Starting from the present output keeps the channels behind the given pairs: seven pairs
        // change 14 channels and leave the rest as they were.
        DmxUniverse::Levels levels = universe.GetOutput();
        size_t channel = 0;
        for (const uint16_t pair : pairs) {
            // The coarse byte comes first: 49151 is 0xBFFF and becomes the levels 191 and 255.
            levels[channel++] = static_cast<uint8_t>(pair >> 8);
            levels[channel++] = static_cast<uint8_t>(pair);
        }
        universe.SetLevels(levels, DmxUniverse::Mask().set());
    }
    void Recall(uint8_t position, uint16_t time, uint16_t dampening = 0) {
        // For position 2 the first pair is 7 << 8 | 2 = 1794, that is the levels 7 and 2. The
        // fourth pair is the curvature in the standard mode.
        SetPairs({static_cast<uint16_t>(7 << 8 | position), time, dampening, 0});
    }

    RealTime::TestManager manager;
    DmxUniverse& universe = *project->universes.Append(std::make_unique<DmxUniverse>(project.get()));
};

TEST_F(CameraControlTest, ChannelsPlaceTheCamera) {
    constexpr uint16_t Middle = 32768;
    Camera& camera = AddCamera(Mode::Legacy16BitStandard);
    // In this mode the fourth pair is the pan, the seventh the field of view and the ninth the
    // exposure. Zero gives an angle of 5, the top level an exposure of 3.
    SetPairs({65535, Middle, Middle, Middle, Middle, Middle, 0, 0, 65535});
    manager.Run(17);
    // The top level is 50 and the middle close to 0, so half a step is about 50 / 65535 = 0.00076.
    // Off by that much in both y and z, the place is 0.00108 away, just within the tolerance.
    ExpectNear(camera.GetTransformation().GetTranslation(), {50, 0, 0},
               0.0011f); // There is no level for the very middle.
    for (int axis = 0; axis < 3; ++axis)
        EXPECT_LT(camera.GetTransformation().GetAxis(axis).AngleTo(Matrix4f().GetAxis(axis)) * 57.3f, 0.003f);
    EXPECT_EQ(camera.verticalFieldOfView.Get(), 5);
    EXPECT_EQ(camera.exposure.Get(), 3);

    // A quarter turn to the left, and then up.
    SetPairs({Middle, Middle, Middle, 16384, 49151});
    manager.Run(17);
    // Both pairs lie a quarter of the range from the middle, which makes 90 degrees. The camera
    // looks along its negative third axis, so {0, -1, 0} means that it looks straight up.
    ExpectNear(camera.GetTransformation().GetAxis(2), {0, -1, 0}, 0.001f);
    // It looked along negative x before it tilted up, so its upper side now points towards
    // positive x.
    ExpectNear(camera.GetTransformation().GetAxis(1), {1, 0, 0}, 0.001f);

    // Steady levels leave the camera to the user.
    camera.SetTopView();
    // Channel 511 lies outside the 18 channels of this mode. The universe changes but the camera's
    // own levels don't, so this run must not put the old place back.
    universe.SetChannelLevel(511, 1);
    manager.Run(17);
    EXPECT_TRUE(camera.IsTopView());

    // The property takes a maximum of 500, yet the top level must stop at 179, short of a half
    // turn.
    camera.patchFieldOfViewMaximum.Set(500, false);
    SetPairs({0, 0, 0, 0, 0, 0, 65535});
    manager.Run(17);
    EXPECT_EQ(camera.verticalFieldOfView.Get(), 179);
}

TEST_F(CameraControlTest, MovesTakeTheirTime) {
    Camera& camera = AddCamera(Mode::Standard);
    AddPosition(1, {0, 0, 20});
    AddPosition(2, {10, 0, 20}, 90);
    for (const uint16_t dampening : {0, 32768, 65535}) {
        SCOPED_TRACE(dampening);
        Recall(1, 0);
        manager.Run(17);
        // On the way from 30 to 90, the angle is 60 at half time.
        camera.verticalFieldOfView.Set(30, false);
        Recall(2, 1000, dampening);
        // A time of 1000 makes 10000 in the units of Run: 5000 is half of it, 9800 falls short of
        // the end and 10040 is past it. This must hold for all three dampenings.
        manager.Run(5000, 40);
        ExpectNear(camera.GetTransformation().GetTranslation(), {5, 0, 20}, 0.01f);
        EXPECT_NEAR(camera.verticalFieldOfView.Get(), 60, 0.1f);
        manager.Run(4800, 40);
        EXPECT_LT(camera.GetTransformation().GetTranslation().x, 10);
        manager.Run(240, 40);
        ExpectNear(camera.GetTransformation().GetTranslation(), {10, 0, 20}, 0.001f);
        EXPECT_EQ(camera.verticalFieldOfView.Get(), 90);
    }
    Recall(1, 0);
    manager.Run(17);
    EXPECT_EQ(camera.verticalFieldOfView.Get(), 90) << "the position has no angle of its own";

    // The same numbers again are no new recall, and what doesn't exist changes nothing.
    camera.SetTopView();
    Recall(1, 500);
    Recall(3, 500);
    manager.Run(17);
    EXPECT_TRUE(camera.IsTopView());

    // Another layout doesn't keep the speed of the last move.
    Recall(2, 60000);
    // The move just recalled would take 600000 units, so a single run of 17 would hardly get
    // anywhere at its speed. The new layout has to reach 50 at once.
    camera.patchMode.Set(Mode::Legacy16BitStandard, false);
    SetPairs({65535, 32768, 32768});
    manager.Run(17);
    EXPECT_EQ(camera.GetTransformation().GetTranslation().x, 50);
}

TEST_F(CameraControlTest, ChoosesWhatIsSeen) {
    const auto addFilterSet = [this](uint32_t slot) {
        FilterSet& set = *project->filterSets.Append(std::make_unique<FilterSet>(project.get()));
        set.dmxControlSlot.Set(slot, false);
        return &set;
    };
    FilterSet* const first = addFilterSet(1);
    FilterSet* const second = addFilterSet(2);
    Scene& scene = *project->scenes.Append(std::make_unique<Scene>(project.get()));
    scene.dmxControlSlot.Set(64, false);
    Camera& camera = AddCamera(Mode::Legacy8BitExtended);
    const SimulatorView& view = *project->views.At(0);
    // No level has been written yet. Patching alone chooses slot 1, which a filter set has but no
    // scene.
    EXPECT_EQ(view.layerSet.Get(), first);
    EXPECT_FALSE(project->currentScene.Get());
    // These are the last two of the 18 channels, counted from zero. The numbers fit four levels to
    // a slot: 4 / 4 + 1 = 2 for the layers, 252 / 4 + 1 = 64 for the scene.
    universe.SetChannelLevel(16, 4);
    universe.SetChannelLevel(17, 252);
    EXPECT_EQ(view.layerSet.Get(), second);
    EXPECT_EQ(project->currentScene.Get(), &scene);

    camera.patchMode.Set(Mode::Extended, false);
    universe.SetChannelLevel(12, 1); // Here, 0 chooses nothing.
    EXPECT_EQ(view.layerSet.Get(), first);
    universe.SetChannelLevel(12, 0);
    EXPECT_EQ(view.layerSet.Get(), first);
}

TEST_F(CameraControlTest, ModesHaveTheirChannels) {
    const struct {
        Mode mode;
        size_t count;
        const char32_t* eighth;
        const char32_t* last;
    } cases[] = {
        {Mode::Legacy8BitStandard, 16, U"Pan Fine", U"-"},
        {Mode::Legacy8BitExtended, 18, U"Pan Fine", U"Scene"},
        {Mode::Legacy16BitStandard, 18, U"Pan Fine", U"Exposure Fine"},
        {Mode::Legacy16BitExtended, 20, U"Pan Fine", U"Scene"},
        {Mode::Standard, 12, U"Curvature Fine", U"Exposure Fine"},
        {Mode::Extended, 14, U"Curvature Fine", U"Scene"},
    };
    Camera& camera = AddCamera(Mode::Standard);
    for (const auto& [mode, count, eighth, last] : cases) {
        camera.patchMode.Set(mode, false);
        const std::vector<UniversePatchable::Channel> channels = camera.GetChannels();
        // A wrong size ends the test here, because channels[7] could lie past the end.
        ASSERT_EQ(channels.size(), count);
        EXPECT_EQ(camera.GetChannelCount(), count);
        EXPECT_EQ(channels[7].name, Core::Types::String::FromUtf32(eighth));
        EXPECT_EQ(channels[7].partner, 6);
        EXPECT_EQ(channels.back().name, Core::Types::String::FromUtf32(last));
        EXPECT_FALSE(camera.GetModeIdentifier().IsNil());
    }
    // Without channels there is nothing to read, and the levels written afterwards must do no
    // harm.
    camera.patchMode.Set(Mode{6}, false); // Of a newer program.
    EXPECT_EQ(camera.GetChannelCount(), 0);
    SetPairs({1, 2, 3});
}

/// Its source comes and goes under a running console, and the universe gets other numbers.
TEST_F(CameraControlTest, HearsSteadyLevelsAgain) {
    const LiveManager::Manager::CreateProvider providers[] = {&TestProvider::Create};
    const LiveManager links(providers);
    Communication::Base::Provider& provider = *links->GetProviders()[0];
    Camera& camera = AddCamera(Mode::Legacy16BitStandard);
    auto& smoke = static_cast<Smoke&>(*project->objects.Append(std::make_unique<Smoke>(project.get())));
    smoke.patch.universe.Set(&universe, false);
    universe.patchBase.Set(1, false);

    // Reconnecting comes first, so that a changed patchBase has its source before levels are
    // taken; only then can the run pass them on.
    const auto run = [this] {
        project->ReconnectUniverses();
        project->TakeReceivedLevels();
        manager.Run(16);
    };
    const TestUniverse other(provider, 2);
    constexpr uint8_t Levels[] = {255, 255};
    for (int restart = 0; restart < 100; ++restart) {
        std::atomic<bool> isRunning = true;
        std::thread console([&] {
            TestUniverse source(provider, 1);
            for (uint8_t noise = 0; isRunning; ++noise) {
                source->SetChannels(0, Levels, false);
                // The first two levels stay steady while this one, outside the camera's channels,
                // keeps changing.
                source->SetChannels(500, {&noise, 1}, false);
                std::this_thread::yield();
            }
        });
        for (uint32_t i = 0; i < 10; ++i) {
            // The number goes through 1, 2 and 3 repeatedly, so the universe leaves the console's
            // source and comes back to it.
            universe.patchBase.Set(i % 3 + 1, false);
            run();
        }
        universe.patchBase.Set(1, false);
        // Level 255 gives a density of 1, and the pair 65535 an x of 50. The wait has no limit:
        // levels that got lost would show as a test that hangs.
        while (smoke.density.Get() != 1 || camera.GetTransformation().GetTranslation().x != 50)
            run();
        isRunning = false;
        console.join();
        // The source was destroyed on its own thread before join returned. After this run, the
        // level written by hand must count again.
        run();
        universe.SetChannelLevel(0, 0);
        EXPECT_LT(smoke.density.Get(), 0.5f);
    }
}

} // namespace
} // namespace Model::Base
