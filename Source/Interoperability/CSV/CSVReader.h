#pragma once

#include "Core/IO/File.h"
#include "Core/Types/Collections/ValBuffer.h"
#include "Core/Types/String.h"

#include <cstdint>
#include <optional>
#include <vector>

namespace Interoperability::CSV {

/// A table as spreadsheets write it: the names of the columns, and a line for each row. Most frequent in the
/// first line, the separator may be a semicolon, a comma or a tab; cells may stand in double quotes.
class CSVReader {
public:
    class Line {
    public:
        explicit Line(const Core::Types::String& text, const Core::Types::String& separator);

        /// The null String beyond the end of the line.
        Core::Types::String GetText(uint32_t index) const;
        /// The number that the cell begins with, at most 0xFFFFFFFF, which also stands for negative ones.
        std::optional<uint32_t> GetUInt32(uint32_t index) const;
        /// The last cell of exactly this text.
        std::optional<uint32_t> Find(const Core::Types::String& text) const;

    private:
        Core::Types::Collections::ValBuffer<Core::Types::String> cells_;
    };

    struct Table {
        Line columns;
        std::vector<Line> rows;
    };

    /// None when the encoding of the text is not supported.
    static std::optional<Table> Read(Core::IO::File& file);
};

} // namespace Interoperability::CSV
