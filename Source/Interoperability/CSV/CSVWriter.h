#pragma once

#include "Core/IO/FileStreamWriter.h"
#include "Core/Types/String.h"

#include <cstdint>

namespace Interoperability::CSV {

/// Writes a table as UTF-8 text, cell by cell. A cell that holds the separator or double quotes stands in
/// quotes, with its own ones doubled.
class CSVWriter : public Core::IO::FileStreamWriter {
public:
    /// The separator is a comma or a tab.
    CSVWriter(Core::IO::File& file, char separator) : FileStreamWriter(file), separator_(separator) {}

    void WriteCell(const Core::Types::String& text);
    void WriteNumber(uint32_t number);
    void EndRow();

private:
    const char separator_;
    bool isRowStarted_ = false;
};

} // namespace Interoperability::CSV
