/*
 * Writes mapping regions to a table and reads them back. Both directions run over the same list of
 * number columns, each pairing a heading with a field of the record, so a column added there is
 * exported and imported alike. The import finds columns by their headings, the export writes them
 * in the order of the list.
 */
#include "Interoperability/CSV/MappingRegions.h"

#include "Interoperability/CSV/CSVReader.h"
#include "Interoperability/CSV/CSVWriter.h"

namespace Interoperability::CSV {

using Core::IO::File;
using Core::Types::String;

namespace {

const String NameColumn = U"Name";

// Ties a heading to the field that it fills, by a pointer to member.
struct NumberColumn {
    String name;
    uint32_t MappingRegionRecord::*value;
};

/// In the order of exported tables, behind the name.
const NumberColumn NumberColumns[] = {
    {U"Resolution Width", &MappingRegionRecord::resolutionWidth},
    {U"Resolution Height", &MappingRegionRecord::resolutionHeight},
    {U"X Offset", &MappingRegionRecord::xOffset},
    {U"Y Offset", &MappingRegionRecord::yOffset},
    {U"Width", &MappingRegionRecord::width},
    {U"Height", &MappingRegionRecord::height},
};

} // namespace

bool ExportMappingRegions(const String& path, TableFormat format,
                          const std::vector<MappingRegionRecord>& regions) {
    return File::Rewrite(path, [&](File& file) {
        CSVWriter writer(file, format == TableFormat::Tabs ? '\t' : ',');
        writer.WriteCell(NameColumn);
        for (const NumberColumn& column : NumberColumns)
            writer.WriteCell(column.name);
        writer.EndRow();
        for (const MappingRegionRecord& region : regions) {
            writer.WriteCell(region.name);
            for (const NumberColumn& column : NumberColumns)
                writer.WriteNumber(region.*column.value);
            writer.EndRow();
        }
        // Must come before the check, so that a failure while finishing counts too.
        writer.Finish();
        return !writer.IsFailed();
    });
}

ImportResult ImportMappingRegions(const String& path, std::vector<MappingRegionRecord>& regions,
                                  String& missingColumn) {
    File file(path);
    if (!file.OpenRead())
        return ImportResult::NoAccess;
    const auto table = CSVReader::Read(file);
    if (!table)
        return ImportResult::UnknownEncoding;

    // All columns are located before the first row is appended, so a missing one leaves the
    // regions as they were. The first one missing is reported, beginning with the name.
    const auto nameIndex = table->columns.Find(NameColumn);
    if (!nameIndex) {
        missingColumn = NameColumn;
        return ImportResult::MissingColumn;
    }
    // Where each entry of NumberColumns stands in this file, in the order of that list.
    uint32_t indices[std::size(NumberColumns)];
    for (size_t i = 0; i < std::size(NumberColumns); ++i) {
        const auto index = table->columns.Find(NumberColumns[i].name);
        if (!index) {
            missingColumn = NumberColumns[i].name;
            return ImportResult::MissingColumn;
        }
        indices[i] = *index;
    }
    for (const CSVReader::Line& row : table->rows) {
        MappingRegionRecord& region = regions.emplace_back();
        region.name = row.GetText(*nameIndex);
        // A row that ends early gets 0 for its missing cells: in exported order, "Left,1920" gives
        // a resolution width of 1920 and zeros behind it. A negative number becomes 0xFFFFFFFF.
        for (size_t i = 0; i < std::size(NumberColumns); ++i)
            region.*NumberColumns[i].value = row.GetUInt32(indices[i]).value_or(0);
    }
    return ImportResult::Complete;
}

} // namespace Interoperability::CSV
