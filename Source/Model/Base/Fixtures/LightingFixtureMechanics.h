#pragma once

#include "Model/RealTime/MechanicalDefinition.h"

namespace Model::Base {

class Fixture;
class LightingFixture;

/// What the mechanics of a lighting fixture have to know of it.
class LightingFixtureMechanics {
public:
    static RealTime::MechanicalDefinition Describe(const LightingFixture& fixture);
    /// What the active modes ask for the colour of each cell.
    static void ChooseColorModes(const Fixture& fixture,
                                 std::vector<RealTime::MechanicalDefinition::Cell>& cells);

    /// After a reset: lights what no console can, and takes animations out of the beam.
    static void Start(LightingFixture& fixture);
};

} // namespace Model::Base
