/*
 * Builds a large show as a demo project: trusses full of lamps, an audience, a wall of screens and
 * haze. `Create` fills a builder part by part and sets the levels of frame 0; `SetLevels` can then
 * be called with other frames to move the lamps. `AddRig` and `SetLevels` share no table of lamps:
 * both number them from 0 across the universes and rely on `IsHead`, `LampsInUniverse` and
 * `ChannelsOfLamp` to agree, so a change to the patch has to suit both.
 */
#include "DemoProject/Arena.h"

#include "Core/Types/StringFormatter.h"
#include "DemoProject/Builder.h"
#include "DemoProject/SampleFixtures.h"
#include "DemoProject/SampleScenery.h"
#include "DemoProject/Theme.h"
#include "Model/Base/Scenery/Smoke.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Base/Trusses/Truss.h"
#include "Model/Base/Universes/DmxUniverse.h"
#include "Model/Base/Universes/MediaPlayer.h"
#include "Model/Wizards/Actor.h"
#include "Model/Wizards/FlatScreen.h"

#include <cmath>

using namespace Model::Base;
using Core::Types::Composite::Matrix4f;
using Model::Wizards::Actor;
using Model::Wizards::FlatScreen;

namespace {

// In metres

constexpr float Width = 60;
constexpr float Depth = 40;
constexpr float Height = 14;

constexpr uint32_t Trusses = 20;
constexpr uint32_t ChannelsOfLamp = 11; ///< as a moving head has; wash lights leave some unused
// 46 lamps, which take 506 channels; the last 6 stay free, as no lamp is split between universes.
constexpr uint32_t LampsInUniverse = 512 / ChannelsOfLamp;

// Of ten lamps, numbers 0 to 6 are moving heads and 7 to 9 wash lights.
bool IsHead(uint32_t lamp) {
    return lamp % 10 < 7;
}

/// From one side to the other, in the middle of the part that it has.
float Spread(uint32_t index, uint32_t count, float length) {
    // With 20 parts of 40 m, index 0 gives -19 and index 19 gives 19, in steps of 2 m.
    return ((static_cast<float>(index) + 0.5f) / static_cast<float>(count) - 0.5f) * length;
}

template <typename T>
T& Add(Builder& builder, float x, float y, float z) {
    T& object = builder.AddObject<T>();
    object.SetTransformation(Matrix4f::CreateTranslation(x, y, z), false);
    return object;
}

void AddRig(Builder& builder, uint32_t lamps) {
    Project& project = *builder.project;
    for (uint32_t i = 0; i < Trusses; ++i) {
        Truss& truss = Add<Truss>(builder, 0, Height + 0.2f, Spread(i, Trusses, Depth));
        truss.type.Set(TrussShape::Type::FourChords, false);
        truss.sectionLength.Set(Width, false);
        truss.affectsLight.Set(true, false);
    }
    for (uint32_t i = 0; i < lamps; ++i) {
        // A new universe begins at lamps 0, 46, 92 and so on, before the lamp that needs it.
        if (i % LampsInUniverse == 0)
            builder.AddNamed(project.universes, Core::Types::Format(U"Lamps from {0} on", i + 1));
        auto lamp =
            IsHead(i) ? SampleFixtures::CreateMovingHead(builder) : SampleFixtures::CreateWashLight(builder);
        // Rounded up: 50 lamps on 20 trusses make 3 places on a truss, the third filled on the
        // first ten only.
        const uint32_t lampsOnTruss = (lamps + Trusses - 1) / Trusses;
        lamp->transformation.Store(Matrix4f::CreateTranslation(Spread(i / Trusses, lampsOnTruss, Width),
                                                               Height, Spread(i % Trusses, Trusses, Depth)));
        UniversePatchProperty& patch = lamp->controllers.At(0)->patch;
        // The universe added last is the one for this lamp, which is why lamps are made in order.
        patch.universe.Store(project.universes.At(project.universes.GetCount() - 1));
        // Counted from 0, as in `SetLevels`: lamp 47 is the second of its universe and starts at
        // channel 11.
        patch.channel.Store(static_cast<uint16_t>(i % LampsInUniverse * ChannelsOfLamp));
        project.objects.AppendWithoutUndo(std::move(lamp));
    }
}

void AddPeople(Builder& builder) {
    constexpr uint32_t Columns = 20;
    constexpr uint32_t Rows = 10;
    for (uint32_t i = 0; i < Columns * Rows; ++i) {
        Actor& actor =
            Add<Actor>(builder, Spread(i % Columns, Columns, Width), 0, Spread(i / Columns, Rows, Depth));
        // As 9 is a multiple of 3, a pose comes with the same hair style wherever it returns.
        actor.armsPose.Set(Actor::ArmPoses{i % 9}, false);
        actor.hairStyle.Set(Actor::HairStyles{i % 3}, false);
        actor.affectsLight.Set(true, false);
        SampleScenery::Dress(builder, actor, U"Blue shirt");
    }
}

void AddScreens(Builder& builder) {
    constexpr uint32_t Columns = 10;
    constexpr uint32_t Rows = 2;
    for (uint32_t i = 0; i < Columns * Rows; ++i) {
        // The first ten form the lower row and the others the upper one, 1 m beyond the edge of
        // the area.
        FlatScreen& screen = Add<FlatScreen>(builder, Spread(i % Columns, Columns, Width),
                                             i < Columns ? 4.0f : 9.0f, -Depth / 2 - 1);
        screen.aspectRatio.Set(FlatScreen::AspectRatios::Ratio16To9, false);
        screen.displaySize.Set(6, false);
        screen.affectsLight.Set(true, false);
        SampleScenery::Cover(builder, *screen.screen.Get(), U"Screen");
    }
    MediaPlayer& player = builder.AddNamed(builder.project->mediaPlayers, U"Screen");
    builder.Add(player.playlist, Core::Types::String(U"Screen.mp4"));
}

void AddHaze(Builder& builder) {
    constexpr uint32_t Volumes = 5;
    for (uint32_t i = 0; i < Volumes; ++i) {
        Smoke& haze = Add<Smoke>(builder, Spread(i, Volumes, Width), Height / 2, 0);
        // As wide as the step between two volumes, 12 m, so they neither overlap nor leave a gap.
        haze.width.Set(Width / Volumes, false);
        haze.height.Set(Height, false);
        haze.depth.Set(Depth, false);
    }
}

/// From -1 to 1. Neighbours follow each other.
float Swing(uint32_t frame, uint32_t lamp, float frames) {
    // One full turn takes `frames` frames. A lamp is 0.1 radians ahead of the one before, so a
    // wave spans about 63 lamps.
    return std::sin(static_cast<float>(frame) * 6.2832f / frames + static_cast<float>(lamp) * 0.1f);
}

} // namespace

std::unique_ptr<Project> Arena::Create(uint32_t lamps) {
    Builder builder;
    builder.project->projectName.Set(U"Arena", false);
    for (const Theme* const theme : Themes) {
        if (theme->addResources)
            theme->addResources(builder);
    }
    // What the themes added must go, or lamp 0 would not be in the first universe, where
    // `SetLevels` starts to count.
    builder.project->universes.Clear();
    SimulatorView& view = builder.AddView({0, 5, 36}, {0, 6, 0});
    view.camera->ambientLighting.Store(0.2f);
    view.widgets.Store(false);

    builder.AddBox({0, -0.5f, 0}, {Width + 20, 1, Depth + 20});
    AddPeople(builder);
    AddScreens(builder);
    AddHaze(builder);
    AddRig(builder, lamps);
    // Needs the universes that `AddRig` has just made.
    SetLevels(*builder.project, 0);
    return builder.Finish();
}

void Arena::SetLevels(Project& project, uint32_t frame) {
    // Maps -1 to 0 and 1 to 254, so the cast can't overflow.
    const auto toLevel = [](float value) { return static_cast<uint8_t>(127.5f + 127 * value); };
    // Runs on from one universe to the next. In the last one it may pass the last lamp and fill
    // channels that nothing is patched to.
    uint32_t lamp = 0;
    for (DmxUniverse* const universe : project.universes) {
        DmxUniverse::Levels levels{};
        for (uint32_t i = 0; i < LampsInUniverse; ++i, ++lamp) {
            uint8_t* const channels = &levels[i * ChannelsOfLamp];
            // Lamps 2, 5, 8 and so on stay dark.
            const uint8_t dimmer = lamp % 3 == 2 ? 0 : 255;
            // The colours have different periods and so drift apart; all three meet again after
            // 3000 frames.
            const uint8_t colors[] = {toLevel(Swing(frame, lamp, 200)), toLevel(Swing(frame, lamp, 300)),
                                      toLevel(Swing(frame, lamp, 500))};
            if (!IsHead(lamp)) {
                channels[0] = dimmer;
                // A wash light has its colours right after the dimmer; its other channels stay 0.
                std::ranges::copy(colors, channels + 1);
                continue;
            }
            // The swing is scaled down around the middle: levels 102 to 152 here, 89 to 165 for
            // the tilt.
            channels[0] = toLevel(0.2f * Swing(frame, lamp, 400)); // Pan,
            channels[2] = toLevel(0.3f * Swing(frame, lamp, 250)); // and tilt: up to 40 degrees.
            channels[4] = dimmer;
            std::ranges::copy(colors, channels + 6);
            channels[9] = 221;
            channels[10] = lamp % 4 == 0 ? 170 : 0;
        }
        // The full mask makes the zeros count too, so nothing of an earlier frame remains.
        universe->SetLevels(levels, DmxUniverse::Mask().set());
    }
}
