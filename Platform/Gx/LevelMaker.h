#pragma once

#include "Platform/Gx/Texture.h"

#include <cstdint>

namespace Platform::Gx {

/// Makes the smaller levels of a picture in one go. To draw them one after the other costs a pass each, and
/// on a processor a pass takes longer than their texels.
class LevelMaker {
public:
    LevelMaker();
    ~LevelMaker();
    LevelMaker(const LevelMaker&) = delete;
    LevelMaker& operator=(const LevelMaker&) = delete;

    /// All levels of one layer of an array but the largest. The edges are powers of two.
    void Make(Texture& texture, uint32_t layer);

private:
    uint32_t program_ = 0;
};

} // namespace Platform::Gx
