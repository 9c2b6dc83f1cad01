/*
 * Adds up the light of emitters for display, and converts a chromaticity into positions within the
 * range that the emitters span.
 */
#include "UI/Support/ControlPane/EmitterMix.h"

#include <algorithm>

namespace UI::Support::ControlPane {

using Core::Types::Composite::Vector3f;

Vector3f MixEmitters(const Model::RealTime::MechanicalColorimetry::EmitterDefinition& emitters,
                     const std::function<float(uint32_t emitter)>& getLevel) {
    Vector3f all;
    Vector3f mix;
    for (uint32_t i = 0; i < emitters.emitters.size(); ++i) {
        if (!emitters.HasEmitter(i))
            continue;
        const auto [red, green, blue] = Core::Types::ConvertXyzToAp1(emitters.emitters[i].ToXyz());
        // Saturated emitters can lie outside AP1 and have negative components, which would take
        // light away from the others.
        const Vector3f light{std::max(red, 0.0f), std::max(green, 0.0f), std::max(blue, 0.0f)};
        all += light;
        mix += light * getLevel(i);
    }
    // Scaled by the sum at full, not by the mix, so dimming stays visible: a sum of (2, 4, 1) at
    // half level gives (0.25, 0.5, 0.125).
    const float largest = std::max({all.x, all.y, all.z});
    return largest > 0 ? mix / largest : Vector3f();
}

Core::Types::XyColor GetXyControls(const Model::RealTime::MechanicalColorimetry::EmitterDefinition& emitters,
                                   const Core::Types::XyColor& color) {
    const auto getControl = [](float value, float smallest, float greatest) {
        // An x of 0.3 between 0.2 and 0.6 gives 0.25. The least width of 0.001 prevents a division
        // by zero.
        return std::clamp((value - smallest) / std::max(greatest - smallest, 0.001f), 0.0f, 1.0f);
    };
    return {getControl(color.x, emitters.smallestXy.x, emitters.greatestXy.x),
            getControl(color.y, emitters.smallestXy.y, emitters.greatestXy.y)};
}

} // namespace UI::Support::ControlPane
