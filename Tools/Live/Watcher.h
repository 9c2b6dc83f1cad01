#pragma once

#include "Communication/Base/CommunicationManager.h"

#include <atomic>
#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace Live {

/// Prints what comes and goes, what the universes deliver, and how constructs move.
class Watcher final : private Communication::Base::CommunicationManagerHandler {
public:
    using Manager = Communication::Base::CommunicationManager;
    using Uuid = Core::Types::Uuid;

    explicit Watcher(Manager& manager);
    Watcher(const Watcher&) = delete;
    Watcher& operator=(const Watcher&) = delete;
    ~Watcher();

    /// On the main thread. False when nothing has come or gone.
    bool PrintChanges();

    /// For measurements: changes of levels are counted from now on, and no longer printed.
    void CountLevels() { isCounting_ = true; }
    uint64_t GetLevelCount() const { return levelCount_; }

private:
    class UniversePrinter;
    class MotionPrinter;
    using Names = std::vector<std::pair<Uuid, std::string>>;

    void HandleUserSessionsChanged() override { isChanged_ = true; }
    void HandleUniversesChanged() override { isChanged_ = true; }
    void HandleMediaStreamsChanged() override { isChanged_ = true; }
    void HandleMotionConstructsChanged() override { isChanged_ = true; }

    Names ListSources() const;
    void FollowUniverses();
    void FollowConstructs();

    Manager& manager_;
    std::atomic<bool> isChanged_ = true;
    std::atomic<bool> isCounting_ = false;
    std::atomic<uint64_t> levelCount_ = 0;
    Names shown_;
    std::map<Uuid, std::unique_ptr<UniversePrinter>> universes_;
    std::map<Uuid, std::unique_ptr<MotionPrinter>> constructs_;
};

} // namespace Live
