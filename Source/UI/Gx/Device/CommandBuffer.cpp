#include "UI/Gx/Device/CommandBuffer.h"

#include "UI/Gx/Device/Renderer.h"

namespace UI::Gx {

void CommandBuffer::Reset() {
    completion = nullptr;
    presentTarget = nullptr;
    flush = false;
}

void CommandBuffer::Clear() {
    commands.clear();
    for (std::unique_ptr<ConstantBlock>& block : constantBlocks_)
        renderer_.ReturnConstantBlock(std::move(block));
    constantBlocks_.clear();
}

DrawListCommand& CommandBuffer::NewDrawList() {
    DrawListCommand& list =
        std::get<DrawListCommand>(commands.emplace_back(std::in_place_type<DrawListCommand>));
    list.records = renderer_.TakeRecords();
    return list;
}

ConstantBlock& CommandBuffer::AllocateConstantBlock() {
    return *constantBlocks_.emplace_back(renderer_.TakeConstantBlock());
}

void CommandBuffer::Commit() {
    renderer_.Execute(*this);
    Clear();
    renderer_.ReturnCommandBuffer(*this);
}

} // namespace UI::Gx
