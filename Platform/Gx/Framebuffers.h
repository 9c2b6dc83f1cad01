#pragma once

#include "Platform/Gx/Types.h"

#include <array>
#include <compare>
#include <cstdint>
#include <map>

namespace Platform::Gx {

/// Framebuffer objects by what is attached to them.
class Framebuffers {
public:
    static constexpr int32_t AllLayers = -1;

    struct Attachment {
        uint32_t texture = 0;
        uint32_t level = 0;
        int32_t layer = AllLayers; ///< also for textures that have just one

        auto operator<=>(const Attachment&) const = default;
    };
    struct Key {
        std::array<Attachment, ColorTargets> colors;
        Attachment depth;
        bool depthHasStencil = false; ///< and the pass uses it

        auto operator<=>(const Key&) const = default;
    };

    ~Framebuffers();

    /// 0 when the device refuses the combination.
    uint32_t Get(const Key& key);
    /// The texture goes: so do the framebuffers that hold it.
    void Forget(uint32_t texture);

    static void Attach(uint32_t framebuffer, uint32_t point, const Attachment& attachment);

private:
    static uint32_t Make(const Key& key);

    std::map<Key, uint32_t> framebuffers_;
};

} // namespace Platform::Gx
