#pragma once

#include "Model/Base/Resources/Services.h"
#include "Model/RealTime/MechanicalHandler.h"
#include "Model/RealTime/RealTimeManager.h"

#include <algorithm>
#include <atomic>

namespace Model::RealTime {

/// A manager whose time stands still between frames. It makes itself known, so make it before the handlers.
class TestManager : public RealTimeManager {
public:
    TestManager() : RealTimeManager([this] { return time.load(); }) {
        Base::GetServices().realTimeManager = this;
    }
    ~TestManager() override { Base::GetServices().realTimeManager = nullptr; }

    void Run(uint32_t milliseconds, uint32_t tick = 1000) {
        for (const uint32_t end = time + milliseconds; time != end;) {
            time += std::min(tick, end - time);
            RunFrame();
        }
    }

    std::atomic<uint32_t> time = 100'000;
};

/// Reset, registered, and after its first frame.
class TestHandler final : public MechanicalHandler {
public:
    explicit TestHandler(TestManager& manager, const MechanicalDefinition& definition = {}) {
        SetDefinition(definition);
        Reset();
        RegisterWithManager();
        manager.Run(1);
    }

    void Update() override {
        ++updates;
        ComputeCellOutputs(false, outputs);
    }

    int updates = 0;
    MechanicalState outputs;
};

} // namespace Model::RealTime
