/*
 * Gives tests lamps on top of the bodies, textures and renderer of the base fixture. Added lamps
 * are kept by the fixture and can be altered between updates. An update takes the bodies first and
 * then the lights, and tells how much had to be redrawn.
 */
#pragma once

#include "BodyFixture.h"
#include "HandLamp.h"
#include "Model/Base/TestObject.h"

/// A project with lamps that do what the test says.
class LightFixture : public BodyFixture {
protected:
    using Lamp = HandLamp;
    using LightBeam = HandLamp::LightBeam;
    using Parameters = HandLamp::Parameters;

    static LightBeam::Definition MakeLens(float diameter, uint32_t apertureType = 0) {
        return HandLamp::MakeLens(diameter, apertureType);
    }
    Lamp& AddLamp(const LightBeam::Definition& definition, const Matrix4f& place = {}, float angle = 25) {
        return *lamps.emplace_back(std::make_unique<HandLamp>(*project, *lights, definition, place, angle));
    }

    template <typename Function>
    static void Set(Lamp& lamp, Function function) {
        lamp.Set(function);
    }
    static const UI::Gx::LightBeamInstance& GetBeam(const Lamp& lamp) { return lamp.GetBeam(); }

    /// How many shadow maps, profiles and pictures had to be drawn.
    std::array<uint32_t, 3> Update() {
        // A copy, so that the counts from before the update remain for the subtraction below.
        const UI::Gx::LightSources::Statistics before = lights->GetStatistics();
        // The bodies go first, since the lights need to know whether their shadows have changed.
        const bool haveShadowsChanged = bodies->Update();
        lights->Update(groupCapacity, haveShadowsChanged);
        const UI::Gx::LightSources::Statistics& now = lights->GetStatistics();
        return {now.shadowMaps - before.shadowMaps, now.profiles - before.profiles,
                now.pictures - before.pictures};
    }

    uint32_t groupCapacity = 128;
    std::vector<std::unique_ptr<HandLamp>> lamps;
    const std::unique_ptr<UI::Gx::LightSources> lights =
        std::make_unique<UI::Gx::LightSources>(*resources, *textures, *bodies);
};
