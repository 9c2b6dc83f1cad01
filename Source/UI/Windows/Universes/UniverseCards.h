#pragma once

#include "Core/Types/Composite/Rectangle.h"
#include "UI/Windows/Universes/UniverseViewMetrics.h"

#include <span>
#include <vector>

namespace UI::Windows {

/// One card for each device, in rows.
struct UniverseCards {
    UniverseCards(const UniverseViewMetrics& metrics, int32_t width, std::span<const int32_t> heights);

    std::vector<Core::Types::Composite::Rectangle> places;
    int32_t height = 0; ///< 0 without cards.
};

} // namespace UI::Windows
