#pragma once

#include "Core/Types/Composite/Vector3f.h"
#include "Model/Base/Optics/LightBeam.h"
#include "Model/RealTime/MechanicalState.h"

#include <array>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

namespace Model::Base {

class LightingFixture;

/// What a lighting fixture shows: one beam for each light source. In each frame in which something moves,
/// they take over where the mechanics of the fixture and of its accessories are, and so do its parts.
class LightingFixtureBeams {
public:
    using Vector3f = Core::Types::Composite::Vector3f;
    using Beams = std::vector<std::unique_ptr<LightBeam>>;

    LightingFixtureBeams(LightingFixture& fixture, const MediaStreamBroker& broker)
        : fixture_(fixture), broker_(broker) {}

    const Beams& Get() const { return beams_; }
    /// Where the main beam begins, in the fixture.
    Vector3f GetMainOrigin() const;
    /// Of the last frame, together with the accessories.
    const RealTime::MechanicalState& GetOutputs() const { return outputs_; }

    // On the main thread, when the fixture has changed. The next frame shows it.

    /// Other light sources. Beams that are what they were stay: the renderer holds on to them.
    void Rebuild();
    /// Another setting, or something else mounted in front.
    void UpdateLightSources();
    /// Other gobos and filters.
    void UpdateFrames();
    /// Takes the optics again, and places every part.
    void Invalidate() { isValid_ = false; }

    /// With the mechanics held, as `MechanicalHandler::Update` says.
    void Update();

private:
    using Parameters = LightBeamRealTimeParameters;

    struct Cell {
        uint32_t index = 0;
        bool isFiltered = false; ///< It belongs to the main light source.
    };

    /// With the place of each, and its light source.
    template <typename Function>
    void ForEachBeam(Function function);

    void FindCells();
    void UpdateOpening(LightBeam::RealTimeState& state, const LightingFixtureLightSource& source,
                       float extent) const;
    void UpdateEmission(LightBeam::RealTimeState& state, const LightingFixtureLightSource& source) const;

    void TakeOutputs();
    void UpdateColors(Parameters& parameters, const std::vector<Cell>& cells,
                      const Vector3f& filterColor) const;
    void UpdateZoom(Parameters& parameters, const LightBeam::Definition& beam,
                    const LightingFixtureOptics* optics) const;
    /// What the fixture has but once, the first beam shows.
    void UpdateFeatures(Parameters& parameters) const;
    size_t GetShownWheels() const;
    /// Colours that don't stand in a gate have no edge between them.
    void UpdateWheels(std::span<Parameters::Wheel> places, bool areInGate) const;
    void UpdateBlades(Parameters& parameters) const;
    /// What a mirror does to the beam.
    Core::Types::Composite::Matrix4f GetMirrorTurn(const Vector3f& origin) const;

    LightingFixture& fixture_;
    const MediaStreamBroker& broker_;
    Beams beams_;
    std::vector<std::vector<Cell>> cells_; ///< Of each beam.
    std::array<Vector3f, 5> flagColors_;
    std::vector<std::vector<Parameters::Slot>> wheels_; ///< What stands in the slots of each.

    RealTime::MechanicalState outputs_;
    RealTime::MechanicalState previousOutputs_;
    bool isValid_ = false;
};

} // namespace Model::Base
