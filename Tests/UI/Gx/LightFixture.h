#pragma once

#include "BodyFixture.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/TestObject.h"
#include "UI/Gx/Lighting/LightSources.h"

/// A project with lamps, whose beams do what the test says.
class LightFixture : public BodyFixture {
protected:
    using LightBeam = Model::Base::LightBeam;
    using LightingFixture = Model::Base::LightingFixture;
    using Optics = Model::Base::LightingFixtureOptics;
    using Parameters = Model::Base::LightBeamRealTimeParameters;

    struct Lamp {
        LightingFixture& fixture;
        std::vector<std::unique_ptr<LightBeam>> beams;
    };

    void SetUp() override {
        BodyFixture::SetUp();
        lights = std::make_unique<UI::Gx::LightSources>(*resources, *textures, *bodies);
    }
    void TearDown() override {
        lights = nullptr;
        BodyFixture::TearDown();
    }

    static LightBeam::Definition MakeLens(float diameter, uint32_t apertureType = 0) {
        LightBeam::Definition definition{.kind = LightBeam::Kind::Light, .apertureType = apertureType};
        definition.apertures.Add({.cell = 1, .dimensionA = diameter, .dimensionB = diameter});
        return definition;
    }

    /// With one beam that points down, white and at full.
    Lamp& AddLamp(const LightBeam::Definition& definition, const Matrix4f& place, float angle = 25) {
        auto& fixture = static_cast<LightingFixture&>(*project->objects.AppendWithoutUndo(
            LightingFixture::Create(project.get(), LightingFixture::FixtureTypes::Generic)));
        fixture.transformation.Store(place);
        lamps.push_back(std::make_unique<Lamp>(Lamp{fixture, {}}));
        Lamp& lamp = *lamps.back();
        lamp.beams.push_back(std::make_unique<LightBeam>(definition));
        Optics optics(project.get());
        optics.minimumField = {10, 10, 10000};
        optics.maximumField = {angle, angle, 10000};
        lamp.beams[0]->UpdateState([&](LightBeam::RealTimeState& state) {
            state.throwsLight = true;
            state.parameters.matrix = place;
            state.parameters.profiles = optics.ComputeBeamProfiles(definition.apertureType);
            state.parameters.cellColors.count = 1;
        });
        lights->AddLightingFixture(fixture, lamp.beams);
        return lamp;
    }

    template <typename Function>
    static void Set(Lamp& lamp, Function function) {
        lamp.beams[0]->UpdateState([&](LightBeam::RealTimeState& state) { function(state.parameters); });
    }

    /// How many shadow maps, profiles and pictures had to be drawn.
    std::array<uint32_t, 3> Update() {
        const UI::Gx::LightSources::Statistics before = lights->GetStatistics();
        const bool haveShadowsChanged = bodies->Update();
        lights->Update(groupCapacity, haveShadowsChanged);
        const UI::Gx::LightSources::Statistics& now = lights->GetStatistics();
        return {now.shadowMaps - before.shadowMaps, now.profiles - before.profiles,
                now.pictures - before.pictures};
    }

    const UI::Gx::LightBeamInstance& GetBeam(const Lamp& lamp) {
        using Kind = Model::Base::DocumentNodeExtension::Kind;
        return *static_cast<const UI::Gx::LightSourceInstance&>(
                    *lamp.fixture.FindExtension(Kind::LightSources))
                    .beams[0];
    }

    uint32_t groupCapacity = 128;
    std::vector<std::unique_ptr<Lamp>> lamps;
    std::unique_ptr<UI::Gx::LightSources> lights;
};
