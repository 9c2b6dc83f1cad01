#pragma once

#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Fixtures/LightingFixtureFeatures.h"

#include <span>

namespace Model::Base {

/// What there is to know of a feature of `Fixture`. Who adds one begins with its row here.
struct FeatureDefinition {
    enum Traits : uint32_t {
        Gradual = 1, ///< Users set it to any value between its ends.
        Grouped = 2, ///< Each emitter group of a cell has its own.
    };

    static const FeatureDefinition& Get(uint32_t feature);
    static std::span<const FeatureDefinition> GetAll();
    /// Whether such a request is for a gradual feature.
    static bool IsGradual(uint32_t requestType);

    Fixture::Feature feature{};
    // The request that asks for it
    uint32_t type = 0; ///< 0 where a single request can't.
    uint32_t identifier = 0;
    uint16_t firstIndex = 0; ///< What it calls index 0. 0 where it tells none.

    uint32_t traits = 0;
    float home = 0; ///< As `Fixture::RequestFeature` takes it; for light, full.
    /// What the user has set by hand, where lighting fixtures keep it: one value, or one for each index.
    std::span<float> (*getStored)(LightingFixtureFeatures&) = nullptr;
};

} // namespace Model::Base
