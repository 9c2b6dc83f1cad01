#pragma once

#include "UI/Gx/Device/Commands.h"

#include <functional>
#include <memory>
#include <span>
#include <vector>

namespace UI::Gx {

class Renderer;

/// Memory for parameter blocks.
struct ConstantBlock {
    static constexpr uint32_t Size = 16384;

    alignas(16) std::array<uint8_t, Size> bytes;
    uint32_t used = 0;
};

/// Work for the device, in order. Renderers record it through encoders; Commit runs it. The buffer comes from
/// `Renderer::AcquireCommandBuffer` and goes back there with its memory, so frames like the last one allocate
/// nothing.
class CommandBuffer {
public:
    explicit CommandBuffer(Renderer& renderer) : renderer_(renderer) {}
    ~CommandBuffer() { Clear(); }
    CommandBuffer(const CommandBuffer&) = delete;
    CommandBuffer& operator=(const CommandBuffer&) = delete;

    template <typename T>
    T& Add(T command) {
        return NewCommand().emplace<T>(std::move(command));
    }
    /// A new list with one view and no draws. Its address stays.
    DrawListCommand& NewDrawList();
    /// With old values, for a list that isn't full. It moves when the next one comes.
    DrawRecord& AddRecord(DrawListCommand& list);
    ConstantBlock& AllocateConstantBlock();
    /// Copies the bytes, and writes them into the buffer when it is the command's turn.
    void SetBufferData(const Ref<BufferHandle>& buffer, std::span<const uint8_t> bytes);
    /// Takes back all commands from this one on, unless something is drawn by those from `firstDraw` on.
    void DropUndrawn(size_t first, size_t firstDraw);
    /// Shows that window when the commands have run. A picture that can wait may be shown only by
    /// `Renderer::ShowWaitingPictures`.
    void SetPresentTarget(std::shared_ptr<Platform::Gx::WindowSurface> window, bool canWait = false) {
        presentTarget = std::move(window);
        canPresentLater = canWait;
    }

    // After either one the buffer is empty and no longer the caller's.

    /// Runs everything.
    void Commit();
    /// Runs nothing, nor what is to happen after the commands.
    void Discard();

    /// In the order of running.
    std::span<const std::unique_ptr<Command>> GetCommands() const { return {commands_.data(), count_}; }
    std::span<const uint8_t> GetData(const SetBufferDataCommand& command) const {
        return std::span(data_).subspan(command.offset, command.size);
    }

    std::function<void()> completion; ///< runs once, after the commands, also when the device has failed
    std::shared_ptr<Platform::Gx::WindowSurface> presentTarget;
    bool canPresentLater = false;
    bool flush = false;

private:
    Command& NewCommand();
    /// Drops the commands and what they hold.
    void Clear();
    void DropFrom(size_t first);

    Renderer& renderer_;
    std::vector<std::unique_ptr<Command>> commands_; ///< the later ones are unused memory
    size_t count_ = 0;
    std::vector<uint8_t> data_; ///< for buffers
    std::vector<std::unique_ptr<ConstantBlock>> constantBlocks_;
};

} // namespace UI::Gx
