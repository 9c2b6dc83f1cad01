/*
 * Counts the layers a texture stores, six to a cube: a cube array with an arraySize of 2 has 12.
 */
#include "Platform/Gx/Texture.h"

namespace Platform::Gx {

uint32_t Texture::GetLayers() const {
    switch (descriptor_.kind) {
    case TextureKind::FlatArray:
        return descriptor_.arraySize;
    case TextureKind::Cube:
        return 6;
    case TextureKind::CubeArray:
        return descriptor_.arraySize * 6;
    default:
        return 1;
    }
}

} // namespace Platform::Gx
