#include "Model/RealTime/RealTimeManager.h"

#include "Core/Concurrency/WorkerPool.h"
#include "Model/RealTime/MechanicalHandler.h"
#include "Model/RealTime/ParticleSystem.h"
#include "Model/RealTime/RealTimeRenderer.h"

#include <algorithm>
#include <utility>

namespace Model::RealTime {

using Core::CriticalSectionGuard;

RealTimeManager::RealTimeManager(Clock clock) : clock_(std::move(clock)) {}

void RealTimeManager::RunFrame() {
    const CriticalSectionGuard guard(rendererLock_);
    const bool isAdvancing = frozenTime_ == 0;
    for (RealTimeRenderer* const renderer : renderers_)
        renderer->BeginRealTimeFrame(isAdvancing);
    if (isAdvancing)
        Update();
    for (RealTimeRenderer* const renderer : renderers_)
        renderer->RenderRealTimeFrame();
    for (RealTimeRenderer* const renderer : renderers_)
        renderer->EndRealTimeFrame();
}

void RealTimeManager::Update() {
    const CriticalSectionGuard guard(mainLock_);
    const uint32_t time = GetCurrentTime();
    const int32_t milliseconds = previousTime_ == 0 ? -1 : static_cast<int32_t>(time - previousTime_);
    previousTime_ = time;
    uint32_t pending = 0; // The jets move while the mechanics do.
    for (ParticleSystem* const system : particleSystems_)
        Core::Concurrency::PostJob(&pending, [system, time] { system->Step(time); });
    for (MechanicalHandler* const handler : handlers_)
        handler->Advance(time, milliseconds);
    Core::Concurrency::WaitForJobs(pending);
}

uint32_t RealTimeManager::GetCurrentTime() const {
    const uint32_t frozenTime = frozenTime_;
    return frozenTime != 0 ? frozenTime : std::max(clock_(), 1u);
}

void RealTimeManager::FreezeClock() {
    frozenTime_ = std::max(clock_(), 1u);
}

void RealTimeManager::AddRealTimeRenderer(RealTimeRenderer* renderer) {
    const CriticalSectionGuard guard(rendererLock_);
    renderers_.AddUnowned(renderer);
}

void RealTimeManager::RemoveRealTimeRenderer(RealTimeRenderer* renderer) {
    const CriticalSectionGuard guard(rendererLock_);
    renderers_.Remove(renderer);
}

void RealTimeManager::AddMechanicalHandler(MechanicalHandler* handler) {
    const CriticalSectionGuard guard(mainLock_);
    handlers_.AddUnowned(handler);
}

void RealTimeManager::RemoveMechanicalHandler(MechanicalHandler* handler) {
    const CriticalSectionGuard guard(mainLock_);
    handlers_.Remove(handler);
}

void RealTimeManager::AddParticleSystem(ParticleSystem* system) {
    const CriticalSectionGuard guard(mainLock_);
    particleSystems_.push_back(system);
}

void RealTimeManager::RemoveParticleSystem(ParticleSystem* system) {
    const CriticalSectionGuard guard(mainLock_);
    std::erase(particleSystems_, system);
}

} // namespace Model::RealTime
