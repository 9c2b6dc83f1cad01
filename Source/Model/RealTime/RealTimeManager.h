#pragma once

#include "Core/Clock.h"
#include "Core/CriticalSection.h"
#include "Core/Destructable.h"
#include "Core/Types/Collections/PtrList.h"
#include "Model/RealTime/MechanicalColorimetries.h"

#include <atomic>
#include <functional>
#include <memory>
#include <vector>

namespace Model::RealTime {

class MechanicalHandler;
class RealTimeRenderer;
class RealTimeTask;
class VideoMediaServer;

/// The clock of everything that moves by itself, and the frame that moves and draws it. There is one in the
/// running program; `Services` knows it.
///
/// Locks are taken in this order: the one of the renderers, the main one, then that of one handler at a time.
class RealTimeManager : public Core::Destructable {
public:
    /// Gives milliseconds, from any thread.
    using Clock = std::function<uint32_t()>;

    explicit RealTimeManager(Clock clock = Core::GetMilliseconds);
    ~RealTimeManager() override;

    /// Once in each step of the main loop and of modal loops: everything moves on, and every renderer draws.
    /// A renderer that opens a dialog gets here again.
    void RunFrame();

    /// Milliseconds, never 0. Compare two times by their difference only.
    uint32_t GetCurrentTime() const;
    /// Stops everything for a still image. Afterwards the first frame covers the whole time in between.
    void FreezeClock();
    void ResumeClock() { frozenTime_ = 0; }
    bool IsClockFrozen() const { return frozenTime_ != 0; }

    /// From any thread; it waits for the end of a running frame.
    void AddRealTimeRenderer(RealTimeRenderer* renderer);
    void RemoveRealTimeRenderer(RealTimeRenderer* renderer);

    void AddMechanicalHandler(MechanicalHandler* handler);
    void RemoveMechanicalHandler(MechanicalHandler* handler);

    void AddTask(RealTimeTask* task);
    void RemoveTask(RealTimeTask* task);

    MechanicalColorimetries& GetColorimetries() { return colorimetries_; }
    /// Null without live links.
    VideoMediaServer* GetVideoServer() const { return videoServer_.get(); }

private:
    void StartMechanics();
    /// The tick.
    void Update();

    const Clock clock_;
    std::atomic<uint32_t> frozenTime_ = 0; ///< 0: the clock runs.
    uint32_t previousTime_ = 0;            ///< Of the last tick with mechanics; 0: there was none.

    Core::CriticalSection rendererLock_;
    Core::Types::Collections::PtrList<RealTimeRenderer> renderers_;
    Core::CriticalSection mainLock_;
    Core::Types::Collections::PtrList<MechanicalHandler> handlers_;
    std::vector<RealTimeTask*> tasks_;
    MechanicalColorimetries colorimetries_;
    const std::unique_ptr<VideoMediaServer> videoServer_;
};

} // namespace Model::RealTime
