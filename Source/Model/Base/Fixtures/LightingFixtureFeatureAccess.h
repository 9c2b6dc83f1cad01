#pragma once

#include "Model/Base/Fixtures/FixtureControllerParameter.h"
#include "Model/RealTime/ControlRequest.h"

#include <cstdint>
#include <optional>
#include <vector>

namespace Model::Base {

class LightingFixture;
class LightingFixtureLightSource;

/// What stands between the features of a lighting fixture, as users see them, and the requests that its
/// mechanics and DMX modes understand.
class LightingFixtureFeatureAccess {
public:
    struct Step {
        RealTime::ControlRequest request{};
        float value = 0;
    };

    explicit LightingFixtureFeatureAccess(const LightingFixture& fixture) : fixture_(fixture) {}

    /// What to ask for, in this order. Nothing when there is no such feature. Some values are others when the
    /// request may become levels.
    std::vector<Step> GetSteps(uint32_t feature, uint8_t group, uint32_t index, float value,
                               bool mayBecomeLevels) const;

    /// Whether the mechanics count it from 1 down to 0, as the fixture's settings say. Irises and colours that
    /// no console or accessory drives rest at 0, where they must have no effect, so they never are.
    bool IsInverted(uint32_t feature, uint8_t group, uint32_t index) const;

    // The zoom is 0 wide to 1 narrow, the angle in degrees. Nothing for a light source without optics.

    std::optional<float> GetZoom(uint32_t lightSource, float angle) const;
    std::optional<float> GetZoomAngle(uint32_t lightSource, float zoom) const;
    /// From 1 on; 0 when the light source shines nowhere.
    uint32_t GetZoomCell(uint32_t lightSource) const;

    /// What the fixture makes of a level: wheels don't follow it in a straight line.
    float GetCommandValue(const FixtureControllerParameter::Command& command, uint32_t level) const;

private:
    using Command = FixtureControllerParameter::Command;

    std::vector<Step> GetShutterSteps(RealTime::ControlRequest request, float frequency) const;
    std::vector<Step> GetWheelSteps(RealTime::ControlRequest request, float frame,
                                    bool mayBecomeLevels) const;
    /// Whether one of the fixture's active modes can make such a request.
    bool IsKnown(const RealTime::ControlRequest& request) const;
    /// The request, or the other one when the fixture's active modes know only that one.
    RealTime::ControlRequest ChooseKnown(const RealTime::ControlRequest& request,
                                         const RealTime::ControlRequest& other) const;
    /// Three colour modes have two numbers each, and the fixture's modes know one of them.
    RealTime::ControlRequest ChooseColorMode(const RealTime::ControlRequest& request) const;
    /// The value for a scroller's frame, from 0 on, in the mode that drives the wheel. Nothing for others.
    std::optional<float> FindScrollerValue(const RealTime::ControlRequest& request, uint32_t frame) const;
    /// Of a scroller whose whole channel runs through its frames. 0 for any other command.
    uint32_t GetScrollerFrameCount(const Command& command) const;

    const LightingFixture& fixture_;
};

} // namespace Model::Base
