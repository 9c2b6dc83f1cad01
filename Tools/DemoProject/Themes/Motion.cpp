/*
 * Builds movers and jets from scratch, each with one controller of a single mode that is patched
 * to the project's first universe. AddMotion and AddJet choose the channels and a type number;
 * AddFixture assembles the fixture, hands it to the project and returns it for further settings.
 * In the demo the hoist takes hold of objects that are already in the project, so lamps and truss
 * have to be added earlier.
 */
#include "DemoProject/Builder.h"
#include "DemoProject/Theme.h"
#include "Model/Base/Fixtures/EffectFixture.h"
#include "Model/Base/Fixtures/MotionFixture.h"

#include <initializer_list>

using namespace Model::Base;
using Core::Types::String;
using Core::Types::Uuid;
using Core::Types::Composite::Matrix4f;
using Model::RealTime::ControlRequest;
using EffectKind = EffectFixture::EffectKind;
using MotionType = MotionFixture::MotionType;

namespace {

struct Channel {
    const char32_t* name;
    ControlRequest request;
};

ControlRequest GetAxis(uint16_t number) {
    return {.type = ControlRequest::ExtraChannel, .first = number, .last = number};
}

/// Driven by the universe "Stage" from this address on, each channel over its whole range. The control pane
/// takes fixtures of one type for equal.
template <typename T>
T& AddFixture(Builder& builder, std::unique_ptr<T> fixture, const String& name, uint32_t type,
              std::initializer_list<Channel> channels, uint16_t address) {
    Project& project = *builder.project;
    builder.Identify(*fixture);
    // A name-based identifier comes out the same for the same type number, so both flames share
    // one library identifier, and their modes take it over.
    fixture->libraryIdentifier = Uuid::CreateNameBased(Uuid("90cfd5b2-97f3-46e5-9a54-8c8a1f1b7c10"), type);
    fixture->name.Store(name);
    FixtureControllerMode mode;
    mode.identity = fixture->libraryIdentifier;
    mode.name = U"Standard";
    for (const auto& [channelName, request] : channels) {
        FixtureControllerParameter& parameter = mode.parameters.emplace_back();
        parameter.name = String::FromUtf32(channelName);
        FixtureControllerParameter::Command& command = parameter.commands.emplace_back();
        command.type = request.type;
        command.identifier = request.identifier;
        command.first = request.first;
        command.last = request.last;
        // Only the upper end is set: level 255 stands for value 1. The lower ends keep the
        // defaults of the command.
        command.to = 255;
        command.toValue = 1;
    }
    auto controller = std::make_unique<FixtureController>(*fixture);
    builder.Identify(*controller);
    controller->modes.push_back(std::move(mode));
    controller->activeMode.Store(0);
    controller->patch.universe.Store(project.universes.At(0));
    // Addresses count from 1 and channels from 0, so address 105 is stored as channel 104. Address
    // 0 would wrap around to 65535.
    controller->patch.channel.Store(static_cast<uint16_t>(address - 1));
    fixture->controllers.AppendWithoutUndo(std::move(controller));
    return static_cast<T&>(*project.objects.AppendWithoutUndo(std::move(fixture)));
}

MotionFixture& AddMotion(Builder& builder, MotionType type, uint16_t address) {
    auto fixture = std::make_unique<MotionFixture>(builder.project.get());
    fixture->motionType = type;
    // Travel listens to extra channel 2 instead, and both callers that ask for it set a range on
    // y.
    const ControlRequest turn{
        .type = ControlRequest::Pan, .identifier = ControlRequest::Position, .first = 1, .last = 1};
    return AddFixture(builder, std::move(fixture), U"Mover", static_cast<uint32_t>(type),
                      {{U"Position", type == MotionType::Travel ? GetAxis(2) : turn}}, address);
}

EffectFixture& AddJet(Builder& builder, EffectKind kind, uint16_t address) {
    // Movers and jets share one series of type numbers in AddFixture. A kind of value 1 becomes
    // 101, which stays apart from the movers as long as their type values are below 100.
    constexpr uint32_t FirstJet = 100; // Movers come before.
    return AddFixture(builder, std::make_unique<EffectFixture>(builder.project.get(), kind), U"Jet",
                      FirstJet + static_cast<uint32_t>(kind),
                      {{U"Valve", GetAxis(1)}, {U"Shut-off", GetAxis(2)}}, address);
}

/// The upstage truss rises by 1.5 m, with the heads that hang on it.
void AddHoist(Builder& builder) {
    MotionFixture& hoist = AddMotion(builder, MotionType::Travel, 105);
    hoist.SetTransformation(Matrix4f::CreateTranslation(0, 6.2f, -2.5f), false);
    hoist.layer.Set(builder.project->layers.At(0), false);
    hoist.xRange.Set(0, false);
    hoist.yRange.Set(1.5f, false);
    hoist.zRange.Set(0, false);
    // The hoist is in this list by now as well. Giving it the unit T1 would make it hang on
    // itself.
    for (Object* const object : builder.project->objects) {
        const bool isHead = object->GetTypeValue() == TypeValue::LightingFixture;
        if (isHead || object->unit.Get() == U"T1")
            object->motionFixture.Set(&hoist, false);
    }
}

/// A flame at each front corner of the stage, both shut.
void AddFlames(Builder& builder) {
    for (const float side : {-1.0f, 1.0f}) {
        // A jet has two channels, so the left one takes 106 and 107 and the right one 108 and 109,
        // straight after the hoist at 105.
        EffectFixture& jet = AddJet(builder, EffectKind::Fire, side < 0 ? 106 : 108);
        jet.SetTransformation(Matrix4f::CreateTranslation(2.9f * side, 1, 0.9f), false);
        jet.layer.Set(builder.project->layers.At(0), false);
        jet.verticalHeight.Set(2, false);
    }
}

void AddToDemo(Builder& builder) {
    AddHoist(builder);
    AddFlames(builder);
}

void AddMotions(Builder& builder) {
    AddMotion(builder, MotionType::Travel, 500).yRange.Set(3, false);
    AddMotion(builder, MotionType::Rotation, 501).rotationRange.Set(90, false);
    AddMotion(builder, MotionType::Construct, 502).construct.Set({{}, U"Tracker/1", {}}, false);
}

void AddJets(Builder& builder) {
    // All three share addresses 504 and 505, so one pair of levels drives them together.
    for (const EffectKind kind : {EffectKind::Gas, EffectKind::Fire, EffectKind::Water})
        AddJet(builder, kind, 504).verticalHeight.Set(3, false);
}

} // namespace

const Theme Motion{
    .addToDemo = AddToDemo,
    .rows = {{"motion", {}, AddMotions}, {"jets", {230000018, 2021000020}, AddJets}},
};
