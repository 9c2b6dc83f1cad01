#pragma once

#include "Core/Types/String.h"

#include <cstdint>
#include <vector>

namespace Interoperability::CSV {

/// One row of the table of video mapping regions. Its columns have these names, with blanks.
struct MappingRegionRecord {
    Core::Types::String name;
    uint32_t resolutionWidth = 0;
    uint32_t resolutionHeight = 0;
    uint32_t xOffset = 0;
    uint32_t yOffset = 0;
    uint32_t width = 0;
    uint32_t height = 0;
};

enum class TableFormat { Commas, Tabs };

/// False when the file can't be written, or not completely.
bool ExportMappingRegions(const Core::Types::String& path, TableFormat format,
                          const std::vector<MappingRegionRecord>& regions);

enum class ImportResult { Complete, NoAccess, UnknownEncoding, MissingColumn };

/// Appends the rows of a table, whatever the order of its columns, and whether commas, semicolons or tabs
/// separate them. What is no number becomes 0.
ImportResult ImportMappingRegions(const Core::Types::String& path, std::vector<MappingRegionRecord>& regions,
                                  Core::Types::String& missingColumn);

} // namespace Interoperability::CSV
