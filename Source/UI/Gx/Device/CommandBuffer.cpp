/*
 * Records commands in order, with the draw records, constant blocks and bytes they need, until the
 * renderer executes them. Records and constant blocks are borrowed from the renderer and go back
 * to it in Clear, while the buffer keeps its command slots for the next use. Commit and Discard
 * both end by returning the buffer itself.
 */
#include "UI/Gx/Device/CommandBuffer.h"

#include "UI/Gx/Device/Renderer.h"

#include <algorithm>

namespace UI::Gx {

namespace {

/// One frame that loads a whole project shouldn't hold on to the memory for it.
constexpr size_t MaximumKeptData = 64 * 1024 * 1024;

} // namespace

// The destructor comes here too, so the renderer must outlive the buffer.
void CommandBuffer::Clear() {
    completion = nullptr;
    presentTarget = nullptr;
    canPresentLater = false;
    flush = false;
    DropFrom(0);
    data_.clear();
    // Clearing keeps the capacity. After 10 MiB of data it stays for the next frame; after 100 MiB
    // it is given up.
    if (data_.capacity() > MaximumKeptData)
        data_.shrink_to_fit();
    for (std::unique_ptr<ConstantBlock>& block : constantBlocks_)
        renderer_.ReturnConstantBlock(std::move(block));
    constantBlocks_.clear();
}

void CommandBuffer::DropFrom(size_t first) {
    for (const std::unique_ptr<Command>& command : GetCommands().subspan(first)) {
        // The records must be moved out before the emplace below destroys the list.
        if (auto* const list = std::get_if<DrawListCommand>(command.get()))
            renderer_.ReturnRecords(std::move(list->records), list->count);
        // The slot stays allocated, but whatever the old command held is released now and not when
        // the slot is used again.
        command->emplace<InsertTimestampCommand>();
    }
    count_ = first;
}

void CommandBuffer::DropUndrawn(size_t first, size_t firstDraw) {
    const auto draws = [](const std::unique_ptr<Command>& command) {
        const auto* const list = std::get_if<DrawListCommand>(command.get());
        return list && list->count != 0;
    };
    // Commands between `first` and `firstDraw` aren't looked at, yet they go as well. Their bytes
    // in data_ stay until Clear.
    if (std::ranges::none_of(GetCommands().subspan(firstDraw), draws))
        DropFrom(first);
}

Command& CommandBuffer::NewCommand() {
    // Slots left from earlier use are taken first. Each command has its own allocation, so
    // references stay valid when the vector grows.
    if (count_ == commands_.size())
        commands_.push_back(std::make_unique<Command>());
    return *commands_[count_++];
}

DrawListCommand& CommandBuffer::NewDrawList() {
    return NewCommand().emplace<DrawListCommand>();
}

DrawRecord& CommandBuffer::AddRecord(DrawListCommand& list) {
    // The size of `records` is the room there is, and `count` the part in use.
    if (list.count == list.records.size())
        renderer_.GrowRecords(list.records);
    return list.records[list.count++];
}

ConstantBlock& CommandBuffer::AllocateConstantBlock() {
    return *constantBlocks_.emplace_back(renderer_.TakeConstantBlock());
}

void CommandBuffer::SetBufferData(const Ref<BufferHandle>& buffer, std::span<const uint8_t> bytes) {
    // The offset is the size before the bytes are added. A pointer wouldn't do, as data_ may move
    // when it grows.
    Add(SetBufferDataCommand{buffer, data_.size(), bytes.size()});
    data_.insert(data_.end(), bytes.begin(), bytes.end());
}

void CommandBuffer::Commit() {
    renderer_.Execute(*this);
    Discard();
}

void CommandBuffer::Discard() {
    // Must come first: once returned, the buffer may be handed out again.
    Clear();
    renderer_.ReturnCommandBuffer(*this);
}

} // namespace UI::Gx
