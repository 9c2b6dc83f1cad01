#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <thread>
#include <vector>

namespace Platform::Gx {

enum class ObjectKind : uint8_t { Buffer, Texture, Sampler, Shader, Query };

/// The road to the one thread that may call the graphics library. On that thread everything happens at once;
/// what other threads ask for waits until the device runs its backlog. It outlives the device, so that
/// objects may too.
class Backlog {
public:
    using Delete = std::function<void(ObjectKind, uint32_t)>;

    explicit Backlog(Delete deleteObject) : delete_(std::move(deleteObject)) {}

    bool IsDeviceThread() const { return std::this_thread::get_id() == thread_; }
    /// Makes an object later.
    void Make(std::function<void()> make);
    void DeleteObject(ObjectKind kind, uint32_t name);
    /// On the device's thread.
    void Run();
    /// The device goes, and with it everything that it made.
    void Close();

private:
    struct Object {
        ObjectKind kind;
        uint32_t name;
    };

    const std::thread::id thread_ = std::this_thread::get_id();
    Delete delete_; ///< used on the device's thread only
    std::atomic<bool> waiting_ = false;
    std::mutex lock_; ///< guards the rest
    std::vector<std::function<void()>> toMake_;
    std::vector<Object> toDelete_;
    bool closed_ = false;
};

/// Owns one object of the graphics library.
class ObjectName {
public:
    ObjectName() = default;
    ObjectName(std::shared_ptr<Backlog> backlog, ObjectKind kind, uint32_t name)
        : backlog_(std::move(backlog)), kind_(kind), name_(name) {}
    ObjectName(ObjectName&& other) noexcept { Swap(other); }
    ObjectName& operator=(ObjectName&& other) noexcept {
        Swap(other);
        return *this;
    }
    ~ObjectName() {
        if (name_ != 0)
            backlog_->DeleteObject(kind_, name_);
    }

    operator uint32_t() const { return name_; }

private:
    void Swap(ObjectName& other) {
        std::swap(backlog_, other.backlog_);
        std::swap(kind_, other.kind_);
        std::swap(name_, other.name_);
    }

    std::shared_ptr<Backlog> backlog_;
    ObjectKind kind_ = ObjectKind::Buffer;
    uint32_t name_ = 0;
};

} // namespace Platform::Gx
