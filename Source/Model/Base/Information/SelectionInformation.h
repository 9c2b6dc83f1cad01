#pragma once

#include "Core/Types/String.h"

#include <cstdint>
#include <set>
#include <utility>
#include <vector>

namespace Model::Base {
class Filter;
class Layer;
} // namespace Model::Base

/// What users ask about a project.
namespace Model::Base::Information {

/// The sum of all that is selected.
struct SelectionInformation {
    using String = Core::Types::String;

    struct FilterCount {
        const Filter* filter;
        uint32_t count = 1;
    };

    /// Filters of one code count as one.
    void AddFilter(const Filter& filter);
    /// Some lines to read, without a line break at the end.
    String ToText() const;

    uint32_t fixtureCount = 0;
    std::set<uint32_t> channels;                     ///< On the console.
    std::set<std::pair<uint32_t, uint16_t>> patches; ///< The number of the universe, and a channel from 0 on.
    std::set<const Layer*> layers;
    std::vector<FilterCount> filters;
    float weight = 0; ///< In kilograms.
    float rating = 0; ///< In watts.

private:
    String FormatChannels() const;
    String FormatPatches() const;
    String FormatLayers() const;
    String FormatFilters() const;
};

} // namespace Model::Base::Information
