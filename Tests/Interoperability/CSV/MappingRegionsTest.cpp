/*
 * Checks that tables of mapping regions survive export and import, that tables as spreadsheets
 * write them are understood, and that unusable ones give the right result. The tests put a table
 * into a temporary folder, import it into the fixture's regions and compare whole records. The
 * importer appends to these regions, so what one call has read is still there at the next, unless
 * the fixture's own Import clears it.
 */
#include "Interoperability/CSV/MappingRegions.h"

#include "TemporaryFolder.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

using namespace Interoperability::CSV;
using Core::Types::String;
using Regions = std::vector<MappingRegionRecord>;

namespace Interoperability::CSV {

// Has to stand in the namespace of the records: std::vector compares its elements inside the
// standard library, which finds this operator only through the type of its arguments.
static bool operator==(const MappingRegionRecord& a, const MappingRegionRecord& b) {
    const auto tie = [](const MappingRegionRecord& region) {
        return std::tie(region.name, region.resolutionWidth, region.resolutionHeight, region.xOffset,
                        region.yOffset, region.width, region.height);
    };
    return tie(a) == tie(b);
}

} // namespace Interoperability::CSV

namespace {

const std::string Columns = "Name,Resolution Width,Resolution Height,X Offset,Y Offset,Width,Height";

class MappingRegions : public testing::Test {
protected:
    ImportResult Import(const std::string& content) {
        regions.clear();
        return ImportMappingRegions(String::FromUtf8(folder.Write("table", content)), regions, missing);
    }

    const TemporaryFolder folder;
    Regions regions;
    String missing;
};

} // namespace

TEST_F(MappingRegions, ComeBackFromTheirTable) {
    const Regions written = {{U"a,\"b\"", 1920, 1080, 0, 10, 4294967295, 6},
                             {U"Gr\u00FC\u00DFe;\ttab", 1, 2, 3, 4, 5, 6}};
    const String path = String::FromUtf8(folder / "table");

    ASSERT_TRUE(ExportMappingRegions(path, TableFormat::Commas, written));
    // The comma and the quotes force the first name into quotes, with its own quotes doubled. The
    // second name needs none here. Its literal is split before the "e", which would otherwise be
    // read as a further digit of \x9F.
    EXPECT_EQ(folder.Read("table"), Columns + "\r\n\"a,\"\"b\"\"\",1920,1080,0,10,4294967295,6\r\n"
                                              "Gr\xC3\xBC\xC3\x9F"
                                              "e;\ttab,1,2,3,4,5,6\r\n");
    EXPECT_EQ(ImportMappingRegions(path, regions, missing), ImportResult::Complete);
    EXPECT_EQ(regions, written);

    ASSERT_TRUE(ExportMappingRegions(path, TableFormat::Tabs, written));
    // Now the tab is the separator, so the second name is the one that ends in a quote.
    EXPECT_NE(folder.Read("table").find("e;\ttab\"\t1\t2"), std::string::npos);
    EXPECT_EQ(ImportMappingRegions(path, regions, missing), ImportResult::Complete);
    // Two records from the first import and two from this one.
    EXPECT_EQ(regions.size(), 4u);
    EXPECT_EQ(regions[3], written[1]);

    EXPECT_FALSE(ExportMappingRegions(U"/none/table.csv", TableFormat::Commas, written));
}

TEST_F(MappingRegions, ComeFromSpreadsheets) {
    const std::u16string table =
        u"\uFEFFHeight;Width;Resolution Height;Resolution Width; Name ;Y Offset;X Offset;Notes\r\n"
        u"-1;12px;1080;1920;\"B\u00FChne; links\";;7\r\n"
        u"\r\n"
        u"9\r\n";
    // The table is UTF-16, two bytes for each unit, with a byte order mark in front.
    EXPECT_EQ(Import({reinterpret_cast<const char*>(table.data()), table.size() * 2}),
              ImportResult::Complete);
    // Columns are found by name in whatever order, "Notes" is ignored and the blank line makes no
    // record. "12px" counts as 12, an empty offset as 0, and -1 wraps to 4294967295. The short row
    // fills only its first column, the height.
    EXPECT_EQ(regions, (Regions{{U"B\u00FChne; links", 1920, 1080, 7, 0, 12, 4294967295},
                                {nullptr, 0, 0, 0, 0, 0, 9}}));
    EXPECT_TRUE(regions[1].name.IsNull());
}

TEST_F(MappingRegions, NeedTheirColumns) {
    // Cutting seven characters removes ",Height". The second header lacks "Width" too, but "Name"
    // is what gets reported, as the lower-case "name" doesn't count.
    const std::pair<std::string, String> cases[] = {
        {Columns.substr(0, Columns.size() - 7), U"Height"},
        {"name,Resolution Width,Resolution Height,X Offset,Y Offset,Height", U"Name"},
        {"", U"Name"},
    };
    for (const auto& [header, column] : cases) {
        EXPECT_EQ(Import(header + "\n1,2,3,4,5,6,7"), ImportResult::MissingColumn);
        EXPECT_EQ(missing, column);
        EXPECT_TRUE(regions.empty());
    }
    EXPECT_EQ(Import("\xFE\xFF"), ImportResult::UnknownEncoding);
    EXPECT_EQ(ImportMappingRegions(U"/none/table.csv", regions, missing), ImportResult::NoAccess);
}
