/*
 * Lends out command buffers, draw records and constant blocks and takes them back, so that later
 * requests can do without new memory. Only the command buffers are handed out under a lock. The
 * pools of records and constant blocks have none and must not be used from two threads at once.
 */
#include "UI/Gx/Device/Renderer.h"

#include <algorithm>
#include <utility>

namespace UI::Gx {

Renderer::Renderer() = default;
Renderer::~Renderer() = default;

Ref<TextureHandle> Renderer::CreateWindowColorTexture(std::shared_ptr<Platform::Gx::WindowSurface> window) {
    return Core::Types::MakeRef<TextureHandle>(std::move(window), false);
}

Ref<TextureHandle> Renderer::CreateWindowDepthTexture(std::shared_ptr<Platform::Gx::WindowSurface> window) {
    return Core::Types::MakeRef<TextureHandle>(std::move(window), true);
}

void Renderer::CopyTextureRegionAndWait(Ref<TextureHandle> source, Ref<TextureHandle> destination,
                                        uint32_t width, uint32_t height) {
    CommandBuffer& buffer = AcquireCommandBuffer();
    buffer.Add(CopyTextureRegionCommand{std::move(source), std::move(destination), {0, 0, width, height}});
    buffer.Commit(); // it has run when this returns
}

CommandBuffer& Renderer::AcquireCommandBuffer() {
    std::lock_guard guard(lock_);
    // buffers_ owns the command buffers through pointers, so references to them stay valid when
    // the vector grows.
    if (idle_.empty())
        return *buffers_.emplace_back(std::make_unique<CommandBuffer>(*this));
    CommandBuffer* buffer = idle_.back();
    idle_.pop_back();
    return *buffer;
}

void Renderer::ReturnCommandBuffer(CommandBuffer& buffer) {
    std::lock_guard guard(lock_);
    idle_.push_back(&buffer);
}

void Renderer::GrowRecords(DrawListCommand::Records& records) {
    constexpr size_t Few = 16;
    // Empty records get 16 places and all others go straight to Capacity; there is no step beyond
    // that.
    auto& pool = records.empty() ? fewRecords_ : allRecords_;
    DrawListCommand::Records larger;
    if (pool.empty()) {
        larger.resize(records.empty() ? Few : DrawListCommand::Capacity);
    } else {
        larger = std::move(pool.back());
        pool.pop_back();
    }
    std::ranges::move(records, larger.begin());
    // The old draws have been moved out, so a count of 0 leaves nothing to release in them.
    ReturnRecords(std::exchange(records, std::move(larger)), 0);
}

void Renderer::ReturnRecords(DrawListCommand::Records records, uint32_t count) {
    if (records.empty())
        return;
    for (DrawRecord& record : std::span(records).first(count))
        record.Release();
    // The size alone tells which pool records belong to, so GrowRecords must make the small ones
    // smaller than Capacity.
    auto& pool = records.size() < DrawListCommand::Capacity ? fewRecords_ : allRecords_;
    if (pool.size() < MaximumPooledRecords)
        pool.push_back(std::move(records));
}

std::unique_ptr<ConstantBlock> Renderer::TakeConstantBlock() {
    if (constantBlocks_.empty())
        return std::make_unique<ConstantBlock>();
    std::unique_ptr<ConstantBlock> block = std::move(constantBlocks_.back());
    constantBlocks_.pop_back();
    return block;
}

void Renderer::ReturnConstantBlock(std::unique_ptr<ConstantBlock> block) {
    // Makes the block count as empty for its next user; its memory stays.
    block->used = 0;
    constantBlocks_.push_back(std::move(block));
}

} // namespace UI::Gx
