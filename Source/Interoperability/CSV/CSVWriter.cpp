/*
 * Writes cells with separators between them; a flag tells whether the row has a cell already, so
 * callers only end each row with EndRow.
 */
#include "Interoperability/CSV/CSVWriter.h"

#include "Core/Types/StringFormatter.h"

namespace Interoperability::CSV {

using Core::Types::Format;
using Core::Types::String;

void CSVWriter::WriteCell(const String& text) {
    if (isRowStarted_)
        Write<char>(separator_);
    isRowStarted_ = true;
    const char32_t special[] = {U'"', static_cast<char32_t>(separator_)};
    if (text.GetView().find_first_of(special, 0, std::size(special)) == std::u32string_view::npos) {
        WriteUtf8(text);
        return;
    }
    String quoted = text;
    // Doubled before the outer quotes are added, which must stay single: 5" pipe becomes "5""
    // pipe".
    quoted.ReplaceAll(U"\"", U"\"\"");
    WriteUtf8(Format(U"\"{0}\"", quoted));
}

void CSVWriter::WriteNumber(uint32_t number) {
    WriteCell(Format(U"{0}", number));
}

void CSVWriter::EndRow() {
    WriteUtf8(U"\r\n");
    isRowStarted_ = false;
}

} // namespace Interoperability::CSV
