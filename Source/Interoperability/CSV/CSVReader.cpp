/*
 * Splits text into a line of column names and lines of cells. Read guesses the separator from the
 * first line and uses it for all rows; callers then look up a column with Find, and pass its index
 * to the getters of each row.
 */
#include "Interoperability/CSV/CSVReader.h"

#include "Core/IO/TextFileReader.h"

#include <algorithm>

namespace Interoperability::CSV {

using Core::IO::TextFileReader;
using Core::Types::String;

namespace {

/// A tie gives the tab.
String FindSeparator(const String& firstLine) {
    // A separator must be strictly more frequent than both others: "a;b;c,d" gives the semicolon,
    // "a;b,c" the tab.
    const std::u32string_view text = firstLine.GetView();
    const auto count = [text](char32_t separator) { return std::ranges::count(text, separator); };
    const auto semicolons = count(U';');
    const auto commas = count(U',');
    const auto tabs = count(U'\t');
    if (semicolons > std::max(commas, tabs))
        return U";";
    return commas > std::max(semicolons, tabs) ? U"," : U"\t";
}

} // namespace

CSVReader::Line::Line(const String& text, const String& separator)
    : cells_(text.Split(separator, true, true)) {
    // Find compares exactly, so blanks left around a name would hide its column.
    for (String& cell : cells_)
        cell = cell.Trim();
}

String CSVReader::Line::GetText(uint32_t index) const {
    return index < cells_.GetCount() ? cells_[index] : String();
}

std::optional<uint32_t> CSVReader::Line::GetUInt32(uint32_t index) const {
    if (index >= cells_.GetCount())
        return {};
    const int64_t number = cells_[index].ParseInteger();
    // Compared in 64 bits, before the cast could cut anything off: -1 and 5000000000 both give
    // 0xFFFFFFFF. Only a missing cell gives no value.
    return number < 0 || number > UINT32_MAX ? UINT32_MAX : static_cast<uint32_t>(number);
}

std::optional<uint32_t> CSVReader::Line::Find(const String& text) const {
    // Counts one above the index, so that the unsigned counter can stop at 0.
    for (uint32_t i = cells_.GetCount(); i > 0; --i) {
        if (cells_[i - 1] == text)
            return i - 1;
    }
    return {};
}

std::optional<CSVReader::Table> CSVReader::Read(Core::IO::File& file) {
    TextFileReader reader(file);
    if (reader.DetectEncoding() == TextFileReader::Encoding::Unsupported)
        return {};
    const String firstLine = reader.ReadTextLine();
    const String separator = FindSeparator(firstLine);
    Table table{Line(firstLine, separator), {}};
    // A null line is the end of the file, an empty one just a blank line to skip.
    for (String line = reader.ReadTextLine(); !line.IsNull(); line = reader.ReadTextLine()) {
        if (!line.IsNullOrEmpty())
            table.rows.emplace_back(line, separator);
    }
    return table;
}

} // namespace Interoperability::CSV
