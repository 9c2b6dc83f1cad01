#pragma once

namespace Model::RealTime {
struct MechanicalState;
}

namespace Model::Base {

class LightingFixture;

/// Brings the parts of a lighting fixture, and of what it carries, to where the axes are.
class LightingFixtureMovement {
public:
    /// The outputs are those of the fixture together with its accessories. On the main thread; nothing of it
    /// can be undone.
    static void Apply(LightingFixture& fixture, const RealTime::MechanicalState& outputs);
};

} // namespace Model::Base
