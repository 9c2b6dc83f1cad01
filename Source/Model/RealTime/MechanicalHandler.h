#pragma once

#include "Model/RealTime/ControlRequest.h"
#include "Model/RealTime/MechanicalChannels.h"
#include "Model/RealTime/MechanicalColorimetries.h"
#include "Model/RealTime/MechanicalState.h"

#include <atomic>
#include <mutex>
#include <vector>

namespace Model::RealTime {

class RealTimeManager;

/// The mechanics of a fixture or camera, which derives from this class. Requests set where its features shall
/// go; in each frame they move on, and the owner shows where they are.
///
/// Any thread may send requests. Where several functions belong together, `MechanicalHandlerLock` holds the
/// handler meanwhile.
class MechanicalHandler {
public:
    /// An object outside a project stays unregistered for ever, as does everything while no manager is there.
    explicit MechanicalHandler(bool canRegister = true);
    MechanicalHandler(const MechanicalHandler&) = delete;
    MechanicalHandler& operator=(const MechanicalHandler&) = delete;

    /// Something has moved, or an update was requested: take the outputs, also those of other handlers. On
    /// the main thread, which holds no handler meanwhile.
    virtual void Update() = 0;
    /// The next frame calls `Update` also when nothing moves.
    void RequestUpdate() { isUpdateRequested_ = true; }

    /// From now on the frames move the mechanics. Owners do so while they belong to a project. Both wait for
    /// the end of a running frame's moves, so hold no lock that an `Update` wants.
    void RegisterWithManager();
    void UnregisterFromManager();
    /// Calls `Start` when the next frame comes, or somebody asks for the mechanics before.
    void StartLater() { isStartDue_ = true; }

    /// On the main thread. What the owner had before stays where it is; the rest waits for `Reset`.
    void SetDefinition(MechanicalDefinition definition);
    const MechanicalDefinition& GetDefinition() const;
    /// Of each emitter definition, in their order.
    const std::vector<MechanicalColorimetries::Handle>& GetColorimetries() const;

    /// Everything to where it is before the first request.
    void Reset();
    /// The time is that of the lock, so that all requests of one moment share it.
    ControlResult ApplyControl(const ControlRequest& request, float value, uint32_t time);
    ControlResult ApplyControlNow(const ControlRequest& request, float value);
    /// What such a request has held follows others again.
    void ReleaseHolds(const ControlRequest& request);
    /// Lets an extra channel, counted from 0, run from 0 to 1. A speed of 0 takes no time.
    void StartMove(uint32_t extraChannel, float speed, float acceleration);

    /// Inverted levels of emitters take their colour away, where requests drive them.
    void ComputeCellOutputs(bool invertColorMix, MechanicalState& outputs) const;
    /// Hold the handler while you read them.
    const MechanicalChannels& GetChannels() const { return channels_; }

protected:
    ~MechanicalHandler();

    /// Sets the definition, and makes all requests that count from the beginning. On the main thread.
    virtual void Start() {}

private:
    friend class MechanicalHandlerLock;
    friend class RealTimeManager;

    /// Before anything else is locked or read.
    void StartIfDue() const;
    uint32_t GetCurrentTime() const;
    /// One tick.
    void Advance(uint32_t time, int32_t milliseconds);
    MechanicalState::Cell ComputeCell(size_t index, bool invertColorMix) const;

    RealTimeManager* const manager_; ///< None in tests and tools.
    const bool canRegister_;
    bool isRegistered_ = false;
    std::atomic<bool> isUpdateRequested_ = false;
    mutable std::atomic<bool> isStartDue_ = false;

    mutable std::recursive_mutex lock_; ///< Guards what follows.
    MechanicalDefinition definition_;
    std::vector<MechanicalColorimetries::Handle> colorimetries_;
    MechanicalChannels channels_;
    bool isResting_ = false; ///< Nothing moves before the next request.
};

} // namespace Model::RealTime
