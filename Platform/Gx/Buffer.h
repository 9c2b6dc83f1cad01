#pragma once

#include "Platform/Gx/Backlog.h"
#include "Platform/Gx/Types.h"

namespace Platform::Gx {

/// A buffer of the device. Any thread may drop it.
class Buffer {
public:
    explicit Buffer(const BufferDescriptor& descriptor) : descriptor_(descriptor) {}

    const BufferDescriptor& GetDescriptor() const { return descriptor_; }

private:
    friend class Device;
    friend class DrawContext;
    friend class Transfers;

    BufferDescriptor descriptor_;
    ObjectName name_;
    ObjectName view_;         ///< its elements as texels, for buffers that shaders read
    bool isStreamed_ = false; ///< the usage that the driver was told last
};

} // namespace Platform::Gx
