#pragma once

#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Project/Project.h"
#include "UI/Gx/Lighting/LightSources.h"

#include <memory>
#include <vector>

/// Lamps that do what a tool or a test says, without a body and without DMX. They must outlive the project.
class HandLamps {
public:
    using LightBeam = Model::Base::LightBeam;
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using Vector3f = Core::Types::Composite::Vector3f;

    static constexpr Vector3f White{0.9775f, 1.0028f, 1.0792f};

    /// A lamp of one opening.
    static LightBeam::Definition MakeLens(uint32_t apertureType, float width, float height) {
        LightBeam::Definition definition{.kind = LightBeam::Kind::Light, .apertureType = apertureType};
        definition.apertures.Add({.cell = 1, .dimensionA = width, .dimensionB = height, .dimensionD = 360});
        return definition;
    }

    /// It shines along -y of its place. There is a colour for each cell. A broker
    /// with pictures stays as long as the lamp.
    LightBeam& Add(Model::Base::Project& project, UI::Gx::LightSources& lights,
                   const LightBeam::Definition& definition, const Matrix4f& place, float angle, float lumen,
                   const std::vector<Vector3f>& colors = {White},
                   const Model::Base::MediaStreamBroker* broker = nullptr) {
        using Model::Base::LightingFixture;
        Model::Base::LightingFixtureOptics optics(&project);
        optics.minimumField = optics.maximumField = {angle, angle, lumen};
        beams_.emplace_back().push_back(std::make_unique<LightBeam>(definition, broker));
        LightBeam& beam = *beams_.back()[0];
        beam.UpdateState([&](LightBeam::RealTimeState& state) {
            state.throwsLight = true;
            state.openingSize = {beam.GetExtent(), beam.GetExtent()};
            state.parameters.matrix = place;
            state.parameters.profiles = optics.ComputeBeamProfiles(definition.apertureType);
            state.parameters.cellColors.count = static_cast<uint32_t>(colors.size());
            for (uint32_t i = 0; i < colors.size(); ++i)
                state.parameters.cellColors[i] = colors[i];
        });
        auto& fixture = static_cast<LightingFixture&>(*project.objects.AppendWithoutUndo(
            LightingFixture::Create(&project, LightingFixture::FixtureTypes::Generic)));
        lights.AddLightingFixture(fixture, beams_.back());
        return beam;
    }

private:
    std::vector<std::vector<std::unique_ptr<LightBeam>>> beams_; ///< Of each fixture.
};
