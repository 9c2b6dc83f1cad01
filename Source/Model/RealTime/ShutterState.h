#pragma once

#include "Core/RandomGenerator.h"
#include "Model/RealTime/MechanicalChannel.h"

namespace Model::RealTime {

/// The shutter of a group of emitters, with the effects that it plays by itself.
struct ShutterState {
    /// Those between the strobe and the single flash differ only in where they begin.
    enum class Effect : uint8_t { None, Strobe, Pulse, Random, Effect4, Effect5, Effect6, SingleFlash = 10 };

    struct Range {
        float minimum = 0;
        float maximum = 0;

        float At(float part) const { return minimum + (maximum - minimum) * part; }
    };

    /// Frequencies of an effect that stands still.
    static constexpr float AlwaysOpen = -1;
    static constexpr float AlwaysClosed = -2;
    static constexpr float NoFraction = -1;
    static constexpr uint32_t ExposureTime = 40; ///< ms

    /// Each one has random effects of its own.
    ShutterState();

    /// Open, and without an effect.
    void Reset();

    void SetOpen(bool isOpen);
    void StartEffect(Effect newEffect, uint32_t newPhase, uint32_t time);
    /// A running effect goes on from where it is in its period.
    void SetFrequency(float newFrequency);
    void SetFlashFraction(float fraction);

    /// False when nothing has changed. A running effect changes something all the time.
    bool Step(uint32_t time, int32_t milliseconds);
    /// It flashes again and again.
    bool IsPeriodic() const { return effect != Effect::None && effect != Effect::SingleFlash; }

    /// The part of the exposure time before the last step in which it was closed. So a strobe that is faster
    /// than the frames shows as dimmed light.
    float GetClosedShare() const;

    MechanicalChannel channel; ///< 0 open, 1 closed.
    Effect effect = Effect::None;
    bool isEffectChanged = false;     ///< Since the last step.
    float frequency = 1;              ///< Hz, or one of the constants above.
    float flashDuration = 0.06f;      ///< In seconds: how long it opens in each period.
    float flashFraction = NoFraction; ///< The same as a part of the period, when that is what was asked for.
    Range frequencies{1, 10};
    Range flashDurations{0.06f, 0.06f};
    uint32_t phase = 0;         ///< ms
    uint32_t requestTime = 0;   ///< Of the last request.
    uint32_t referenceTime = 0; ///< Of the last step, or of the effect's start.
    Core::RandomGenerator random;

private:
    /// In each period, in milliseconds. Flashes follow each other with some darkness between them.
    uint32_t GetOpenTime() const;
    bool IsClosedAt(uint32_t time) const;
};

} // namespace Model::RealTime
