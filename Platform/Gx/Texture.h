#pragma once

#include "Platform/Gx/Backlog.h"
#include "Platform/Gx/Types.h"

#include <vector>

namespace Platform::Gx {

/// A texture of the device, with immutable storage. Any thread may drop it.
class Texture {
public:
    explicit Texture(TextureDescriptor descriptor) : descriptor_(std::move(descriptor)) {}

    /// With the real count of levels.
    const TextureDescriptor& GetDescriptor() const { return descriptor_; }
    /// Layers of the storage: a cube has six.
    uint32_t GetLayers() const;

private:
    friend class Device;
    friend class DrawContext;
    friend class LevelMaker;
    friend class Transfers;

    TextureDescriptor descriptor_;
    uint32_t target_ = 0; ///< the graphics library's word for the kind
    ObjectName name_;
    /// Of a cube array: each cube as an array of six layers, made when it is first drawn into as a whole.
    std::vector<ObjectName> cubes_;
};

} // namespace Platform::Gx
