/*
 * Sets up the stage and the people of the demo from wizard objects, and adds rows of samples that
 * show the wizards one by one. Add places an object in the demo, while AddCovered makes a sample
 * and gives its parts a material. Materials are found by name, so AddMaterials has to run first.
 * The stage also asks for "LED wall" and "Black cloth", which AddMaterials doesn't add and which
 * must be in the project as well.
 */
#include "Core/Types/Composite/Angles.h"
#include "DemoProject/Builder.h"
#include "DemoProject/SampleScenery.h"
#include "DemoProject/Theme.h"
#include "Model/Base/Resources/Material.h"
#include "Model/Base/Universes/DmxUniverse.h"
#include "Model/Wizards/Actor.h"
#include "Model/Wizards/Arch.h"
#include "Model/Wizards/BlackBox.h"
#include "Model/Wizards/Box.h"
#include "Model/Wizards/Curtain.h"
#include "Model/Wizards/Cylinder.h"
#include "Model/Wizards/CylinderHull.h"
#include "Model/Wizards/FlatScreen.h"
#include "Model/Wizards/Panel.h"
#include "Model/Wizards/Polygon.h"
#include "Model/Wizards/Proscenium.h"
#include "Model/Wizards/Speaker.h"
#include "Model/Wizards/SphereHull.h"
#include "Model/Wizards/StageDeck.h"
#include "Model/Wizards/Staircase.h"
#include "Model/Wizards/Triangle.h"

using namespace Model::Base;
using namespace Model::Wizards;
using Core::Types::Color;
using Core::Types::String;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using SampleScenery::Cover;
using SampleScenery::Dress;

namespace {

void AddMaterials(Builder& builder) {
    // Returns the material, so that the caller can set the few properties that the others leave at
    // their defaults.
    const auto add = [&](const String& name, Color color, float roughness) -> Material& {
        Material& material = builder.AddNamed(builder.project->materials, name);
        material.baseColor.Store(color);
        material.roughness.Store(roughness);
        return material;
    };
    add(U"Dark floor", 0xFF4B4B4B, 0.7f).doubleSided.Store(false); // From below one sees the stage.
    add(U"Dark walls", 0xFF4B4B4B, 0.9f);
    add(U"Wood", 0xFF9A7147, 0.5f);
    add(U"Red cloth", 0xFF8C1420, 0.95f);
    add(U"Black lacquer", 0xFF202020, 0.6f);
    add(U"Brown hair", 0xFF4A3426, 0.45f);
    add(U"Skin", 0xFFFFE9CA, 0.6f);
    add(U"White shirt", 0xFFFFFFFF, 0.9f);
    add(U"Blue shirt", 0xFF4A74B8, 0.9f);
    add(U"Green shirt", 0xFF5F8F5A, 0.9f);
    add(U"Trousers", 0xFF202020, 0.9f);
    add(U"Leather", 0xFF282828, 0.4f);
    Material& screen = add(U"Screen", 0xFF000000, 0.4f);
    screen.luminance.Store(100); // Brighter ones dim the beams.
    // These are the sides of a 16:9 picture with a diagonal of 3 m, which is what AddStage gives
    // the screen as its display size. Change them together.
    screen.width.Store(2.616f);
    screen.height.Store(1.47f);
    screen.videoStream.Store({{}, U"VideoPlayers/Screen", {}});
}

// Everything goes to layer 0 at first, and callers that want another layer or a rotation set it
// afterwards.
template <typename T>
T& Add(Builder& builder, const Vector3f& position) {
    T& object = builder.AddObject<T>();
    object.layer.Set(builder.project->layers.At(0), false);
    object.SetTransformation(Matrix4f::CreateTranslation(position), false);
    return object;
}

/// Without a console. At full, the exposure would follow the panels, and all beams would fade.
void LightPanels(DmxUniverse& universe) {
    constexpr uint8_t Colors[][3] = {{116, 48, 20}, {30, 100, 95}, {30, 60, 112}, {96, 30, 108}};
    constexpr uint32_t Columns = 8;
    DmxUniverse::Levels levels{};
    DmxUniverse::Mask mask{};
    // Four rows of eight cells with three colours each take 96 levels, from 120 to 215. The mask
    // is true for just these.
    for (uint32_t channel = 0; channel < Columns * 4 * 3; ++channel) {
        const uint32_t cell = channel / 3;
        // The cells fall into four blocks of 4 x 2, one for each entry of Colors. Cell 21 is in
        // the third row, so 21 / 16 * 2 = 2, and in column 5, so 5 / 4 = 1: it takes entry 3, and
        // its first level is 120 + 63 = 183.
        const uint32_t quarter = cell / (2 * Columns) * 2 + cell % Columns / 4;
        levels[120 + channel] = Colors[quarter][channel % 3];
        mask[120 + channel] = true;
    }
    universe.SetLevels(levels, mask);
}

// The project must already have the layers 0 and 2 and a first universe, as they are taken by
// index.
void AddStage(Builder& builder) {
    auto& room = Add<BlackBox>(builder, {});
    room.height.Set(8, false);
    room.layer.Set(builder.project->layers.At(2), false); // "Room"
    Cover(builder, *room.floor.Get(), U"Dark floor");
    Cover(builder, *room.walls.Get(), U"Dark walls");
    // Six decks, 2 m apart across the stage and 1 m apart in depth, so that they form one
    // platform.
    for (const float x : {-2.0f, 0.0f, 2.0f}) {
        for (const float z : {-0.5f, 0.5f}) {
            auto& deck = Add<StageDeck>(builder, {x, 0, z});
            Cover(builder, *deck.deck.Get(), U"Wood");
            Cover(builder, *deck.support.Get(), U"Black lacquer");
        }
    }
    // Five sections over a height of 1 m and a length of 1.5 m rise by 0.2 m and advance by 0.3 m
    // each. The height is that at which AddPeople puts the actors.
    auto& stairs = Add<Staircase>(builder, {-2, 0, 1.75f});
    stairs.sections.Set(5, false);
    stairs.height.Set(1, false);
    stairs.startWidth.Set(1.2f, false);
    stairs.endWidth.Set(1.2f, false);
    stairs.length.Set(1.5f, false);
    Cover(builder, *stairs.part.Get(), U"Wood");
    auto& curtain = Add<Curtain>(builder, {0, 2.5f, -3.2f});
    curtain.width.Set(8, false);
    curtain.height.Set(5, false);
    Cover(builder, *curtain.part.Get(), U"Red cloth");
    // The screen and the panels hang 0.3 m in front of the curtain, which is at -3.2.
    auto& screen = Add<FlatScreen>(builder, {0, 3.7f, -2.9f});
    screen.aspectRatio.Set(FlatScreen::AspectRatios::Ratio16To9, false);
    screen.displaySize.Set(3, false);
    Cover(builder, *screen.screen.Get(), U"Screen");
    // Two columns of four panels on either side, 0.4 m apart both ways. They stay clear of the
    // screen, which reaches about 1.3 m to each side of the middle.
    for (const float x : {-3.4f, -3.0f, 3.0f, 3.4f}) {
        for (const float y : {1.4f, 1.8f, 2.2f, 2.6f}) {
            auto& panel = Add<Panel>(builder, {x, y, -2.9f});
            panel.intensity.Set(0.1f, false);
            Cover(builder, *panel.screenPart.Get(), U"LED wall");
        }
    }
    LightPanels(*builder.project->universes.At(0));
    for (const float x : {-3.6f, 3.6f}) {
        auto& speaker = Add<Speaker>(builder, {x, 0.455f, -0.5f});
        Cover(builder, *speaker.cabinet.Get(), U"Black lacquer");
        Cover(builder, *speaker.front.Get(), U"Black cloth");
    }
}

/// Three people on the stage. At night, the outer two stand beside the middle one.
void AddPeople(Builder& builder) {
    Project& project = *builder.project;
    const auto add = [&](const Vector3f& position, float degrees, uint32_t arms, uint32_t legs,
                         const String& shirt) -> Actor& {
        auto& actor = Add<Actor>(builder, position);
        // This replaces the plain translation from Add. The rotation comes first, so the actor
        // turns on the spot; the other way round, it would swing about the middle of the stage.
        actor.SetTransformation(Matrix4f::CreateRotationY(degrees * Core::Types::Composite::StoredDegree) *
                                    Matrix4f::CreateTranslation(position),
                                false);
        // The poses are given as numbers. AddActors goes through the same ones, arms from 0 to 8
        // and legs from 0 to 5, so its row shows what a number looks like.
        actor.armsPose.Set(Actor::ArmPoses{arms}, false);
        actor.legsPose.Set(Actor::LegPoses{legs}, false);
        // The actors have to take part in the scenes for the move below to count for the second
        // scene alone.
        actor.includeInScenes.Set(true, false);
        Dress(builder, actor, shirt);
        return actor;
    };
    add({0, 1, 0.3f}, 0, 7, 0, U"Blue shirt");
    Actor& left = add({-1.7f, 1, -0.3f}, 30, 4, 5, U"White shirt");
    left.hairStyle.Set(Actor::HairStyles::Long, false);
    left.height.Set(1.68f, false);
    Actor& right = add({1.7f, 1, -0.3f}, -30, 8, 0, U"Green shirt");
    right.beard.Set(true, false);
    right.height.Set(1.82f, false);

    // The move applies to the current scene, so the second one is made current for a while. The
    // outer two go from 1.7 m to 0.7 m beside the middle, and from -0.3 to 0 in depth. The first
    // scene must be current again at the end, or whatever is added later would go on in the wrong
    // one.
    Scene* const day = project.currentScene.Get();
    project.currentScene.Set(project.scenes.At(1), false);
    for (const auto& [actor, way] : {std::pair{&left, 1.0f}, {&right, -1.0f}})
        actor->Transform(PlotSpace::World, Matrix4f::CreateTranslation(way, 0, 0.3f),
                         Object::TransformMode::AboutOrigin, false);
    project.currentScene.Set(day, false);
}

void AddToDemo(Builder& builder) {
    AddStage(builder);
    AddPeople(builder);
}

/// Each pose of the arms, and then each of the legs.
void AddActors(Builder& builder) {
    constexpr uint32_t ArmPoseCount = 9;
    constexpr uint32_t LegPoseCount = 6;
    // Fifteen actors: numbers 0 to 8 show the arms, and 9 to 14 show the legs, where 9 is
    // subtracted to start at pose 0 again. The counts have to follow the poses of Actor.
    for (uint32_t i = 0; i < ArmPoseCount + LegPoseCount; ++i) {
        auto& actor = builder.AddObject<Actor>();
        if (i < ArmPoseCount)
            actor.armsPose.Set(Actor::ArmPoses{i}, false);
        else
            actor.legsPose.Set(Actor::LegPoses{i - ArmPoseCount}, false);
        // The remainders spread the other features over the row with different periods. Heels go
        // to 3, 8 and 13, and bare feet to 7 alone. Actors 2 and 14 have both beard and moustache,
        // 8 has just the beard, and 6 and 10 have just the moustache.
        actor.hairStyle.Set(Actor::HairStyles{(i + 1) % 3}, false);
        actor.shoeType.Set(i % 5 == 3 ? Actor::ShoeStyles::HighHeels
                           : i == 7   ? Actor::ShoeStyles::None
                                      : Actor::ShoeStyles::Plain,
                           false);
        actor.moustache.Set(i % 4 == 2, false);
        actor.beard.Set(i % 6 == 2, false);
        Dress(builder, actor, U"Blue shirt");
    }
}

template <typename T>
T& AddCovered(Builder& builder) {
    T& wizard = builder.AddObject<T>();
    for (WizardPart* const part : wizard.GetParts()) {
        // Parts without a material of their own are passed over, so this works for any wizard,
        // whatever its parts are.
        if (part->HasOwnMaterial())
            Cover(builder, *part, U"Wood");
    }
    return wizard;
}

void AddShapes(Builder& builder) {
    AddCovered<Box>(builder);
    AddCovered<Cylinder>(builder);
    AddCovered<Triangle>(builder);
    AddCovered<Curtain>(builder);
    AddCovered<FlatScreen>(builder);
}

/// Before 2019000003 some of their parts had a colour in place of a material.
void AddColoured(Builder& builder) {
    AddCovered<StageDeck>(builder);
    AddCovered<Speaker>(builder);
    AddCovered<BlackBox>(builder);
}

/// One that turns the one way, and one that turns the other way.
template <typename T>
void AddBothWays(Builder& builder) {
    for (const float rotation : {90.0f, -90.0f})
        AddCovered<T>(builder).rotation.Set(rotation, false);
}

void AddOutlines(Builder& builder) {
    // An L: a square of 2 x 2 without its upper right quarter. The corner at {1, 1} points
    // inwards, so the sample also covers an outline that isn't convex. The first point isn't
    // repeated at the end.
    AddCovered<Polygon>(builder).outline.Set({{0, 0}, {2, 0}, {2, 1}, {1, 1}, {1, 2}, {0, 2}}, false);
    AddCovered<Proscenium>(builder);
}

void AddPanel(Builder& builder) {
    auto& panel = AddCovered<Panel>(builder);
    panel.make.Set(U"Trelvan", false);
    panel.name.Set(U"Panel 36", false);
    panel.frameWidth.Set(0.02f, false);
    panel.pixelPitchHeight.Set(0.0222f, false);
    panel.extraText.Set(U"Left", false);
}

void AddCurves(Builder& builder) {
    AddCovered<Arch>(builder);
    AddBothWays<CylinderHull>(builder);
    AddBothWays<SphereHull>(builder);
    AddBothWays<Staircase>(builder);
}

} // namespace

const Theme Wizards{
    .addResources = AddMaterials,
    .addToDemo = AddToDemo,
    .rows = {{"shapes", {230000003}, AddShapes},
             {"platforms", {2019000003}, AddColoured},
             {"curves", {220000002, 220000009}, AddCurves},
             {"outlines", {2021000011}, AddOutlines},
             {"LED panels", {220000002, 2023000006, 2024000016}, AddPanel},
             {"actors", {240000018}, AddActors, true}},
};
