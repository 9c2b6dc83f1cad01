/*
 * Drives each frame: renderers begin, mechanics and tasks move on, then all renderers draw and
 * end. Update hands the tasks to workers and moves the handlers on the calling thread meanwhile,
 * with one time for both. A frozen clock skips the movement but still draws. The renderer lock
 * spans the whole frame, the main lock just the lists and the tick.
 */
#include "Model/RealTime/RealTimeManager.h"

#include "Core/Concurrency/WorkerPool.h"
#include "Model/Base/Resources/Services.h"
#include "Model/RealTime/MechanicalHandler.h"
#include "Model/RealTime/RealTimeRenderer.h"
#include "Model/RealTime/RealTimeTask.h"
#include "Model/RealTime/VideoMediaServer.h"

#include <algorithm>
#include <utility>

namespace Model::RealTime {

using Core::CriticalSectionGuard;

namespace {

std::unique_ptr<VideoMediaServer> CreateVideoServer() {
    Communication::Base::CommunicationManager* const manager = Base::GetServices().communicationManager;
    return manager ? std::make_unique<VideoMediaServer>(*manager) : nullptr;
}

constexpr int32_t AtOnce = -1; ///< In place of a time that has passed: everything arrives.

} // namespace

RealTimeManager::RealTimeManager(Clock clock) : clock_(std::move(clock)), videoServer_(CreateVideoServer()) {}

// Defined here because the header only declares VideoMediaServer, and the unique pointer needs the
// full type to delete it.
RealTimeManager::~RealTimeManager() = default;

void RealTimeManager::RunFrame() {
    const CriticalSectionGuard guard(rendererLock_);
    // Read once, so that a change of the clock during the frame can't split it.
    const bool isAdvancing = frozenTime_ == 0;
    if (isAdvancing)
        StartMechanics();
    for (RealTimeRenderer* const renderer : renderers_)
        renderer->BeginRealTimeFrame(isAdvancing);
    if (isAdvancing)
        Update();
    for (RealTimeRenderer* const renderer : renderers_)
        renderer->RenderRealTimeFrame();
    for (RealTimeRenderer* const renderer : renderers_)
        renderer->EndRealTimeFrame();
}

/// Renderers already want to know where things stand when the first frame begins.
void RealTimeManager::StartMechanics() {
    const CriticalSectionGuard guard(mainLock_);
    // Once a tick has moved the handlers, this has nothing left to do.
    if (previousTime_ != 0)
        return;
    for (MechanicalHandler* const handler : handlers_)
        handler->Advance(GetCurrentTime(), AtOnce);
}

void RealTimeManager::Update() {
    const CriticalSectionGuard guard(mainLock_);
    const uint32_t time = GetCurrentTime();
    const int32_t milliseconds = previousTime_ == 0 ? AtOnce : static_cast<int32_t>(time - previousTime_);
    // With no handlers it returns to 0, so the next ones to come are placed at once instead of
    // moving through the gap.
    previousTime_ = handlers_.IsEmpty() ? 0 : time;
    uint32_t pending = 0;
    for (RealTimeTask* const task : tasks_)
        Core::Concurrency::PostJob(&pending, [task, time] { task->Step(time); });
    for (MechanicalHandler* const handler : handlers_)
        handler->Advance(time, milliseconds);
    // Still under the main lock: RemoveTask, called from another thread, returns only when no
    // worker is using the task.
    Core::Concurrency::WaitForJobs(pending);
}

uint32_t RealTimeManager::GetCurrentTime() const {
    // One copy for test and result: if the clock resumed between two reads, 0 could be returned.
    const uint32_t frozenTime = frozenTime_;
    return frozenTime != 0 ? frozenTime : std::max(clock_(), 1u);
}

void RealTimeManager::FreezeClock() {
    // At least 1, since 0 means that the clock runs.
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

void RealTimeManager::AddTask(RealTimeTask* task) {
    const CriticalSectionGuard guard(mainLock_);
    tasks_.push_back(task);
}

void RealTimeManager::RemoveTask(RealTimeTask* task) {
    const CriticalSectionGuard guard(mainLock_);
    std::erase(tasks_, task);
}

} // namespace Model::RealTime
