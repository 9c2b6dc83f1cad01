#include "Platform/Gx/RingBuffer.h"

#include "Platform/Gx/OpenGl.h"

#include <cassert>
#include <cstring>

namespace Platform::Gx {

RingBuffer::RingBuffer(uint32_t alignment) : alignment_(alignment) {
    constexpr GLbitfield access = GL_MAP_WRITE_BIT | GL_MAP_PERSISTENT_BIT | GL_MAP_COHERENT_BIT;
    glCreateBuffers(1, &name_);
    glNamedBufferStorage(name_, GLsizeiptr{Parts} * PartSize, nullptr, access);
    memory_ = static_cast<uint8_t*>(glMapNamedBufferRange(name_, 0, GLsizeiptr{Parts} * PartSize, access));
}

RingBuffer::~RingBuffer() {
    for (void* fence : fences_)
        glDeleteSync(static_cast<GLsync>(fence));
    glDeleteBuffers(1, &name_);
}

RingBuffer::Range RingBuffer::Allocate(uint32_t size) {
    assert(size > 0 && size <= PartSize);
    position_ = (position_ + alignment_ - 1) / alignment_ * alignment_;
    if (position_ % PartSize == 0 || position_ % PartSize + size > PartSize)
        EnterNextPart();
    const auto offset = static_cast<uint32_t>(position_ % (uint64_t{Parts} * PartSize));
    const Range range{position_, offset, size, memory_ + offset};
    position_ += size;
    return range;
}

/// A range is looked at again for two parts after its own, and the draw that uses it may enter one more. So
/// every draw that read the part of eight entries ago was issued before the entry of four ago.
void RingBuffer::EnterNextPart() {
    const uint64_t part = (position_ + PartSize - 1) / PartSize;
    position_ = part * PartSize;
    void*& last = fences_[(part + Parts - 4) % Parts];
    if (last) {
        while (glClientWaitSync(static_cast<GLsync>(last), GL_SYNC_FLUSH_COMMANDS_BIT, 1'000'000'000) ==
               GL_TIMEOUT_EXPIRED) {
        }
    }
    void*& fence = fences_[part % Parts];
    glDeleteSync(static_cast<GLsync>(fence));
    fence = glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0);
}

RingBuffer::Range RingBuffer::Write(const void* data, uint32_t bytes, uint32_t size) {
    const Range range = Allocate(size);
    std::memcpy(range.data, data, bytes);
    std::memset(range.data + bytes, 0, size - bytes);
    return range;
}

} // namespace Platform::Gx
