#pragma once

#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Project/Project.h"
#include "UI/Gx/Lighting/LightSources.h"

#include <memory>
#include <vector>

/// A lamp with one beam, which does what a tool or a test says. At first it is white and at full, and points
/// down from its place.
class HandLamp {
public:
    using LightBeam = Model::Base::LightBeam;
    using LightingFixture = Model::Base::LightingFixture;
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using Parameters = Model::Base::LightBeamRealTimeParameters;

    /// A round lens, or another opening of this size.
    static LightBeam::Definition MakeLens(float diameter, uint32_t apertureType = 0) {
        LightBeam::Definition definition{.kind = LightBeam::Kind::Light, .apertureType = apertureType};
        definition.apertures.Add({.cell = 1, .dimensionA = diameter, .dimensionB = diameter});
        return definition;
    }

    /// The angle is that of its widest zoom, in degrees; the narrowest is 10.
    HandLamp(Model::Base::Project& project, UI::Gx::LightSources& lights,
             const LightBeam::Definition& definition, const Matrix4f& place, float angle = 25,
             const Model::Base::MediaStreamBroker* broker = nullptr, bool takesGobos = false)
        : fixture(static_cast<LightingFixture&>(*project.objects.AppendWithoutUndo(
              LightingFixture::Create(&project, LightingFixture::FixtureTypes::Generic)))) {
        fixture.transformation.Store(place);
        fixture.definition.hasGoboSlot = takesGobos;
        beams_.push_back(std::make_unique<LightBeam>(definition, broker));
        Model::Base::LightingFixtureOptics optics(&project);
        optics.minimumField = {10, 10, 10000};
        optics.maximumField = {angle, angle, 10000};
        Set([&](Parameters& parameters, LightBeam::RealTimeState& state) {
            state.throwsLight = true;
            parameters.matrix = place;
            parameters.profiles = optics.ComputeBeamProfiles(definition.apertureType);
            parameters.cellColors.count = 1;
        });
        lights.AddLightingFixture(fixture, beams_);
    }

    /// The function gets the parameters of the beam, and the rest of its state if it wants to.
    template <typename Function>
    void Set(Function function) {
        beams_[0]->UpdateState([&function](LightBeam::RealTimeState& state) {
            if constexpr (std::invocable<Function, Parameters&>)
                function(state.parameters);
            else
                function(state.parameters, state);
        });
    }

    const UI::Gx::LightBeamInstance& GetBeam() const {
        const auto* const extension =
            fixture.FindExtension(Model::Base::DocumentNodeExtension::Kind::LightSources);
        return *static_cast<const UI::Gx::LightSourceInstance*>(extension)->beams[0];
    }

    LightingFixture& fixture;

private:
    std::vector<std::unique_ptr<LightBeam>> beams_;
};
