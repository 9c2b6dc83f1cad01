#pragma once

#include "UI/Gx/Device/Commands.h"

#include <deque>
#include <functional>
#include <memory>

namespace UI::Gx {

class Renderer;

/// Memory for parameter blocks.
struct ConstantBlock {
    static constexpr uint32_t Size = 16384;

    alignas(16) std::array<uint8_t, Size> bytes;
    uint32_t used = 0;
};

/// Work for the device, in order. Renderers record it through encoders; Commit runs it. The buffer comes from
/// `Renderer::AcquireCommandBuffer` and goes back there when it has run.
class CommandBuffer {
public:
    explicit CommandBuffer(Renderer& renderer) : renderer_(renderer) {}
    ~CommandBuffer() { Clear(); }
    CommandBuffer(const CommandBuffer&) = delete;
    CommandBuffer& operator=(const CommandBuffer&) = delete;

    /// Forgets what is to happen after the commands.
    void Reset();
    /// Drops the commands and what they hold.
    void Clear();

    template <typename T>
    T& Add(T command) {
        return std::get<T>(commands.emplace_back(std::move(command)));
    }
    /// A new list with one view and no draws. Its address stays.
    DrawListCommand& NewDrawList();
    ConstantBlock& AllocateConstantBlock();
    /// Shows that window when the commands have run.
    void SetPresentTarget(std::shared_ptr<Platform::Gx::WindowSurface> window) {
        presentTarget = std::move(window);
    }

    /// Runs everything. The buffer is empty afterwards and no longer the caller's.
    void Commit();

    std::deque<Command> commands;
    std::function<void()> completion; ///< runs once, after the commands, also when the device has failed
    std::shared_ptr<Platform::Gx::WindowSurface> presentTarget;
    bool flush = false;

private:
    Renderer& renderer_;
    std::vector<std::unique_ptr<ConstantBlock>> constantBlocks_;
};

} // namespace UI::Gx
