#pragma once

#include "Core/CriticalSection.h"
#include "Core/RandomGenerator.h"
#include "Core/Types/Composite/Sphere.h"
#include "Core/Types/Composite/Vector3f.h"
#include "Model/RealTime/RealTimeTask.h"

#include <span>
#include <vector>

namespace Model::RealTime {

class RealTimeManager;

/// What leaves the nozzle of a jet. The manager moves it on in each frame, on a worker; what has come out
/// stays as it is between the frames.
class ParticleSystem final : public RealTimeTask {
public:
    using Vector3f = Core::Types::Composite::Vector3f;

    /// As projects store it.
    enum class Kind : uint32_t { Gas, Fire, Water };

    struct Particle {
        Vector3f centre;
        float size = 0;
        float opacity = 1;
    };
    struct Jet {
        Vector3f origin{};
        Vector3f velocity{};    ///< In metres per second. Without any, nothing comes out.
        float particleSize = 0; ///< Near the nozzle, in metres.
        float limit = 0;        ///< Of water, the height at which it ends; else the length of the way.
    };

    /// Registers with the manager of the running program, if there is one.
    explicit ParticleSystem(Kind kind);
    ParticleSystem(const ParticleSystem&) = delete;
    ParticleSystem& operator=(const ParticleSystem&) = delete;
    ~ParticleSystem();

    /// From now on; what flies already goes on.
    void SetJet(const Jet& jet);
    void Step(uint32_t time) override;

    Kind GetKind() const { return kind_; }

    // On the main thread, between the frames' moves.

    std::span<const Particle> GetParticles() const { return particles_; }
    const Core::Types::Composite::Sphere& GetBounds() const { return bounds_; }

private:
    struct Flight {
        uint32_t begin = 0;
        Vector3f origin;
        Vector3f velocity;
        float startSize = 0;
        float lifetime = 0; ///< In seconds. Water has none.
    };

    /// Within so much to either side.
    float GetRandom(float range);
    /// Between two particles, in milliseconds.
    int32_t GetInterval(float speed) const;
    void Emit(uint32_t time);
    /// False when it has ended.
    bool Place(const Flight& flight, uint32_t time, Particle& particle) const;
    void PlaceAll(uint32_t time);

    const Kind kind_;
    RealTimeManager* const manager_;

    Core::CriticalSection lock_; ///< Guards what follows.
    Core::RandomGenerator random_;
    Jet jet_;
    int32_t backlog_ = 0;   ///< Milliseconds for which no particles have come yet.
    uint32_t lastTime_ = 0; ///< 0: it has not stepped yet.
    std::vector<Flight> flights_;
    std::vector<Particle> particles_; ///< One for each flight.
    Core::Types::Composite::Sphere bounds_;
};

} // namespace Model::RealTime
