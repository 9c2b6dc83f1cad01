#pragma once

#include "Core/Types/Composite/Rectangle.h"
#include "UI/Windows/Universes/UniverseViewMetrics.h"

#include <span>
#include <vector>

namespace UI::Windows {

/// The channels of a universe in rows, with strips below them for what is patched there.
struct UniverseGrid {
    using Rectangle = Core::Types::Composite::Rectangle;

    static constexpr uint32_t ChannelCount = 512;

    /// Channels of one device, from 0 on. Without any, it counts as one.
    struct Span {
        uint32_t first = 0;
        uint32_t count = 1;
    };
    /// The part of a device's channels that stands in one row.
    struct Strip {
        size_t span = 0;
        int32_t offset = 0; ///< How much of the device stands in rows above.
        Rectangle bounds;
    };

    /// For a view of this width. The spans are in ascending order. Without room for a cell, there are none.
    UniverseGrid(const UniverseViewMetrics& metrics, int32_t width, std::span<const Span> spans);

    std::vector<Rectangle> cells; ///< Of all channels.
    std::vector<Strip> strips;
    int32_t height = 0;
};

} // namespace UI::Windows
