#include "Communication/Base/LaserImage.h"
#include "DemoProject/Builder.h"
#include "DemoProject/SampleFixtures.h"
#include "DemoProject/Theme.h"
#include "Model/Base/Scenery/FocusPlane.h"
#include "Model/Base/Selection/ObjectVisitor.h"
#include "Model/Base/Universes/Snapshot.h"

#include <algorithm>
#include <cmath>
#include <numbers>

using namespace Model::Base;
using Communication::Base::LaserImage;
using Core::Imaging::Image;
using Core::Types::Uuid;
using Core::Types::Composite::Matrix4f;

namespace {

/// Goes once around in a loop of the show.
float Swing(float time, float phase) {
    return std::sin(2 * std::numbers::pi_v<float> * (time + phase));
}

void AddToPair(Snapshot::Bytes& levels, uint32_t channel, float offset) {
    const float value = static_cast<float>(levels[channel] << 8 | levels[channel + 1]) + offset;
    const auto pair = static_cast<uint16_t>(std::clamp(value, 0.0f, 65535.0f));
    levels[channel] = static_cast<uint8_t>(pair >> 8);
    levels[channel + 1] = static_cast<uint8_t>(pair);
}

/// From what the universe says. Moving heads sweep; all colours change.
Snapshot::DmxLevelsRecord Record(const FixtureController& controller, float time, float phase) {
    constexpr uint32_t HeadChannels = 11;
    constexpr uint32_t WashChannels = 4;
    const uint32_t count = controller.GetChannelCount();
    const DmxUniverse::Levels& output = controller.patch.universe.Get()->GetOutput();
    Snapshot::DmxLevelsRecord record{controller.GetIdentifier(), controller.GetModeIdentifier(), {}};
    record.levels.Append(&output[controller.patch.channel.Get()], count);
    const bool isHead = count == HeadChannels;
    if (isHead) {
        AddToPair(record.levels, 0, 5000 * Swing(time, phase));
        AddToPair(record.levels, 2, 3000 * Swing(time, phase + 0.25f));
    }
    if (!isHead && count != WashChannels)
        return record;
    for (uint32_t color = 0; color < 3; ++color)
        record.levels[(isHead ? 6 : 1) + color] =
            static_cast<uint8_t>(127.5f * (1 + Swing(time, phase + static_cast<float>(color) / 3)));
    return record;
}

void AddShow(Builder& builder) {
    constexpr uint32_t Steps = 200;
    Snapshot& show = builder.AddNamed(builder.project->snapshots, U"Show");
    show.duration = 8000;
    std::vector<const FixtureController*> controllers;
    Selection::ObjectVisitor([&controllers](Object& object) {
        const auto* const fixture = dynamic_cast<const LightingFixture*>(&object);
        if (fixture && !fixture->controllers.IsEmpty() && fixture->controllers.At(0)->patch.universe.Get())
            controllers.push_back(fixture->controllers.At(0));
    }).VisitProject(*builder.project);
    for (uint32_t step = 0; step < Steps; ++step) {
        Snapshot::Frame& frame = show.frames.emplace_back();
        frame.timeOffset = step * show.duration / Steps;
        for (size_t i = 0; i < controllers.size(); ++i)
            frame.dmxLevelsRecords.push_back(
                Record(*controllers[i], static_cast<float>(step) / Steps, static_cast<float>(i) / 8));
    }
}

/// With a record of every kind.
void AddSnapshot(Builder& builder) {
    constexpr Uuid Id("c0b2d9a4-0a35-4a4f-9a52-7b1f5c1e6d12");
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
    snapshot.frames.emplace_back().timeOffset = 500;
}

} // namespace

const Theme Snapshots{
    .addToDemo = AddShow,
    .rows = {{"snapshots", {2021000008, 2021000019, 2022000015}, AddSnapshot}},
};
