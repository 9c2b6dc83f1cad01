#pragma once

#include "Model/Base/Fixtures/Fixture.h"

#include <optional>

namespace Model::Base {

class LightingFixture;

/// What plans show of a lighting fixture in and around its symbol.
class LightingFixturePlan {
public:
    using Matrix4f = Core::Types::Composite::Matrix4f;

    explicit LightingFixturePlan(const LightingFixture& fixture) : fixture_(fixture) {}

    /// Adds to what labels say of every fixture.
    Fixture::AnnotationData Describe(Fixture::AnnotationData data) const;
    LabelDrawing GetSymbolTexts(const Object::BoundsRequest& request) const;
    /// In the steps in which the symbol turns. In radians.
    float SnapAngle(float angle) const;
    /// From the bolt that marks the side of the power connector into the plane of the symbol. None without a
    /// connector, or where the style doesn't show it.
    std::optional<Matrix4f> GetPowerBoltMatrix(const Plots::PlotStyle* style) const;

private:
    const LightingFixture& fixture_;
};

} // namespace Model::Base
