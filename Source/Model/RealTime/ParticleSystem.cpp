/*
 * Emits particles from a jet and works out where they are in each frame. A flight keeps just its
 * start, and Place computes position, size and opacity from its age, so no error builds up from
 * step to step. Step runs under the lock that SetJet takes too: Emit first turns the time since
 * the last step into new flights, then PlaceAll drops the ended ones and rebuilds the particles
 * and their bounds.
 */
#include "Model/RealTime/ParticleSystem.h"

#include "Core/Clock.h"
#include "Core/Types/Composite/Extent.h"
#include "Model/Base/Resources/Services.h"
#include "Model/RealTime/RealTimeManager.h"

#include <algorithm>
#include <atomic>
#include <cmath>

namespace Model::RealTime {

using Core::CriticalSectionGuard;

namespace {

constexpr size_t MostParticles = 14'000;
constexpr float Gravity = 9.80665f;

/// Two jets don't look alike.
uint32_t GetNextSeed() {
    static std::atomic<uint32_t> seed = 1;
    return seed++;
}

} // namespace

ParticleSystem::ParticleSystem(Kind kind)
    : kind_(kind), manager_(Base::GetServices().realTimeManager), random_(GetNextSeed()) {
    if (manager_)
        manager_->AddTask(this);
}

ParticleSystem::~ParticleSystem() {
    if (manager_)
        manager_->RemoveTask(this);
}

void ParticleSystem::SetJet(const Jet& jet) {
    constexpr float SmallestParticle = 0.001f;
    const CriticalSectionGuard guard(lock_);
    if (jet_.velocity == Vector3f() && lastTime_ != 0) // It was shut: nothing is due for that time.
        lastTime_ = manager_ ? manager_->GetCurrentTime() : Core::GetMilliseconds();
    jet_ = jet;
    jet_.particleSize = std::max(SmallestParticle, jet.particleSize);
}

float ParticleSystem::GetRandom(float range) {
    return (static_cast<float>(random_.Next() % 32768) / 32767 * 2 - 1) * range;
}

int32_t ParticleSystem::GetInterval(float speed) const {
    if (kind_ != Kind::Water)
        return 5;
    // Drop by drop, each right behind the one before.
    const float dropsPerSecond = std::min(speed / jet_.particleSize + 0.5f, 1000.0f);
    // At 10 m/s and 0.02 m, 500 drops a second give 2 ms. The limits of 1 and 1000 drops keep the
    // interval between 1 and 1000 ms.
    return 1000 / std::max(static_cast<int32_t>(dropsPerSecond), 1);
}

void ParticleSystem::Emit(uint32_t time) {
    const float speed = jet_.velocity.GetLength();
    // Written as a negation so that NaN is turned away too.
    if (!(speed > 0) || !std::isfinite(speed))
        return;
    const float lifetime = jet_.limit / speed * (1 + GetRandom(0.05f));
    const float spread = kind_ == Kind::Water ? 0.06f : 2.5f;
    const int32_t interval = GetInterval(speed);
    // After a long pause, what would have come first has gone again.
    const auto longest = static_cast<int32_t>(MostParticles) * interval;
    // The unsigned difference stays right when the clock goes round; a time before the last step
    // counts as 0.
    backlog_ += std::clamp(static_cast<int32_t>(time - lastTime_), 0, longest);
    // A backlog of 12 ms at an interval of 5 gives two flights, begun 7 and 2 ms ago, and leaves 2
    // ms for the next step.
    for (; backlog_ > interval;) {
        backlog_ -= interval;
        // The backlog still shrinks when the system is full, so the skipped particles don't come
        // in a burst later.
        if (flights_.size() == MostParticles)
            continue;
        const Vector3f velocity = jet_.velocity + Vector3f{GetRandom(spread), 0, GetRandom(spread)};
        flights_.push_back(
            {time - static_cast<uint32_t>(backlog_), jet_.origin, velocity, jet_.particleSize, lifetime});
    }
}

bool ParticleSystem::Place(const Flight& flight, uint32_t time, Particle& particle) const {
    const float age = static_cast<float>(time - flight.begin) * 0.001f;
    const float fall = kind_ == Kind::Fire ? Gravity / 100 : Gravity / 2; // Hot gas hardly does.
    particle.centre = flight.origin + flight.velocity * age - Vector3f{0, fall * age * age, 0};
    if (kind_ == Kind::Water) {
        particle.size = (age + 1) * flight.startSize;
        // After one second a drop is twice as large and has a quarter of the opacity.
        particle.opacity = 1 / ((age + 1) * (age + 1));
        return particle.centre.y > jet_.limit;
    }
    // It grows in the first quarter of a second.
    particle.size = flight.startSize + std::min(4 * age, 1.0f) * (4 * flight.startSize + 1.1f);
    const float part = std::min(age / flight.lifetime, 1.0f);
    // Fire fades early, to half after a sixteenth of its life; gas still has three quarters at
    // half of its life.
    particle.opacity = 1 - (kind_ == Kind::Fire ? std::pow(part, 0.25f) : part * part);
    return age <= flight.lifetime;
}

void ParticleSystem::PlaceAll(uint32_t time) {
    particles_.clear();
    std::erase_if(flights_, [&](const Flight& flight) {
        Particle particle;
        const bool flies = Place(flight, time, particle);
        if (flies)
            particles_.push_back(particle);
        return !flies;
    });
    // With no particles the radius stays 0, while the centre keeps its old value.
    bounds_.radius = 0;
    if (particles_.empty())
        return;
    Core::Types::Composite::Extent box;
    float greatestSize = 0;
    for (const Particle& particle : particles_) {
        box.Include(particle.centre);
        greatestSize = std::max(greatestSize, particle.size);
    }
    bounds_.centre = (box.minimum + box.maximum) * 0.5f;
    // Half the diagonal reaches the outermost centres; half the greatest size is added for the
    // particles' own extent.
    bounds_.radius = ((box.maximum - box.minimum).GetLength() + greatestSize) / 2;
}

void ParticleSystem::Step(uint32_t time) {
    const CriticalSectionGuard guard(lock_);
    // The first step only notes the time, as there is no earlier one to measure from.
    if (lastTime_ != 0) {
        Emit(time);
        PlaceAll(time);
    }
    // A clock value of 0 would read as not having stepped yet.
    lastTime_ = std::max(time, 1u);
}

} // namespace Model::RealTime
