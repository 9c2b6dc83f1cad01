/*
 * Checks a library table against a file that the test packs itself: searching entries by identity
 * and name, loading objects and plot symbols, finding items by path, and files that end too early.
 * The fixture's constructor adds the items and saves them; some tests save again, whole or cut, to
 * change what is on the disk.
 */
#include "Library/Table.h"

#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Resources/PlotSymbol.h"
#include "Model/Base/Resources/Services.h"
#include "PackedLibrary.h"

namespace Library {
namespace {

using Core::Types::String;
using Core::Types::Uuid;
using Model::Base::LightingFixture;
using Model::Base::PlotSymbol;

/// A library that the test has packed: three revisions of a lamp, and a symbol.
class TableTest : public testing::Test {
protected:
    TableTest() {
        // The newest revision stands in the middle, so taking the first or the last entry would be
        // wrong. It becomes Item 1.
        for (const uint32_t revision : {3U, 7U, 5U}) {
            const auto lamp =
                LightingFixture::Create(project_.get(), LightingFixture::FixtureTypes::MovingHead);
            lamp->note.Store(Core::Types::Format(U"Revision {0}", revision));
            TableEntry& entry = library_.Add(TableEntry::Kind::Object, *lamp);
            entry.libraryIdentity = identity_;
            entry.revision = revision;
            entry.firstName = U"Maker";
            entry.secondName = entry.itemPath;
        }
        PlotSymbol symbol(project_.get(), 4500);
        symbol.name.Store(U"Symbol");
        library_.Add(TableEntry::Kind::PlotSymbol, symbol).symbolNumber = 4500;
        library_.Save();
    }

    PackedLibrary library_;
    Table& table_ = library_.table;
    const std::unique_ptr<Model::Base::Project> project_ = Model::Base::Project::Create();
    const Uuid identity_ = Uuid::Create();
};

TEST_F(TableTest, FindsTheNewestRevisionAndLoadsItOnce) {
    TableEntry* const newest = table_.FindNewestEntry(identity_);
    ASSERT_TRUE(newest && newest->revision == 7);
    const Model::Base::Object* const lamp = newest->LoadObject();
    ASSERT_TRUE(lamp);
    EXPECT_EQ(lamp->note.Get(), U"Revision 7");
    EXPECT_FALSE(newest->LoadPlotSymbol());
    // The entry keeps the lamp that it has loaded, so the same pointer comes back even without a
    // file.
    EXPECT_TRUE(Core::IO::File::Delete(table_.path));
    EXPECT_EQ(newest->LoadObject(), lamp);
    EXPECT_FALSE(table_.entries[0]->LoadObject()); // Once there is a file again, it can be read.
    library_.Save();
    EXPECT_TRUE(table_.entries[0]->LoadObject());
    EXPECT_EQ(table_.FindEntryByName(U"Maker", U"Items/Item 1"), newest);
    EXPECT_FALSE(table_.FindEntryByName(U"maker", U"Items/Item 1"));
    EXPECT_FALSE(table_.FindNewestEntry(Uuid::Create()));
}

TEST_F(TableTest, FindsPlotSymbolsByOldNumbers) {
    EXPECT_FALSE(PlotSymbol::GetLibrarySymbol(4500));
    Model::Base::GetServices().library = &table_;
    const PlotSymbol* const symbol = PlotSymbol::GetLibrarySymbol(22003);
    // The services are global: the table is taken out before an ASSERT can leave the test, since
    // it goes away with the fixture.
    Model::Base::GetServices().library = nullptr;
    ASSERT_TRUE(symbol);
    EXPECT_EQ(symbol->name.Get(), U"Symbol");
}

TEST_F(TableTest, LooksForItemsInFolders) {
    for (const auto* const name : {U"Items/Item 0", U"\\Items\\\\Item 0"})
        EXPECT_TRUE(table_.OpenItem(String::FromUtf32(name))) << String::FromUtf32(name).ToStdString();
    // A name has to lead to an item: a folder, an item taken as a folder or another case gives
    // nothing.
    for (const auto* const name :
         {U"", U"/", U"Items", U"Item 0", U"Items/", U"Items/Item 0/Item 0", U"items/Item 0"})
        EXPECT_FALSE(table_.OpenItem(String::FromUtf32(name))) << String::FromUtf32(name).ToStdString();
    // Appending an empty name gives the prefix a separator at its end. A path that begins with the
    // prefix is opened from the disk, here the library file itself.
    table_.looseFilePrefix = String::FromUtf8(library_.folder / "");
    ASSERT_TRUE(table_.OpenItem(table_.path));
    EXPECT_EQ(table_.OpenItem(table_.path)->GetSize(), library_.file.GetCount());
}

TEST_F(TableTest, GivesNothingOfCutItems) {
    const auto& items = table_.directory[0].children;
    for (uint32_t count = items[0].offset; count < items[1].offset; count += 5) { // Lamps are long.
        library_.Save(count);
        ASSERT_FALSE(table_.entries[0]->LoadObject()) << count;
    }
    // Cuts the symbol, the last item, at each byte. The bound is read on each pass, so Save(count)
    // has to leave library_.file whole.
    for (uint32_t count = items.back().offset; count < library_.file.GetCount(); ++count) {
        library_.Save(count);
        ASSERT_FALSE(table_.entries.back()->LoadPlotSymbol()) << count;
    }
    // With the whole file both load, so the failures above come from the cut.
    library_.Save();
    EXPECT_TRUE(table_.entries[0]->LoadObject() && table_.entries.back()->LoadPlotSymbol());
}

} // namespace
} // namespace Library
