/*
 * Queues work from other threads under a lock until Run, on the device's thread, takes both queues
 * and empties them. Make queues on any thread, while DeleteObject acts at once on the device's
 * own.
 */
#include "Platform/Gx/Backlog.h"

namespace Platform::Gx {

void Backlog::Make(std::function<void()> make) {
    std::lock_guard guard(lock_);
    if (closed_)
        return;
    toMake_.push_back(std::move(make));
    waiting_ = true;
}

void Backlog::DeleteObject(ObjectKind kind, uint32_t name) {
    if (IsDeviceThread()) {
        if (delete_)
            delete_(kind, name);
        return;
    }
    std::lock_guard guard(lock_);
    if (closed_)
        return;
    toDelete_.push_back({kind, name});
    waiting_ = true;
}

void Backlog::Run() {
    if (!waiting_)
        return;
    std::vector<std::function<void()>> toMake;
    std::vector<Object> toDelete;
    {
        // Swapped out so that the work runs without the lock; a maker may then call Make itself.
        std::lock_guard guard(lock_);
        toMake.swap(toMake_);
        toDelete.swap(toDelete_);
        waiting_ = false;
    }
    for (const Object& object : toDelete)
        delete_(object.kind, object.name);
    for (const auto& make : toMake)
        make();
}

void Backlog::Close() {
    // Must come while `delete_` is still set.
    Run();
    delete_ = nullptr;
    std::lock_guard guard(lock_);
    closed_ = true;
    toMake_.clear();
}

} // namespace Platform::Gx
