#include "Library/Table.h"

#include "Core/IO/DeflateStreamWriter.h"
#include "Core/IO/MemoryStreamWriter.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/ProjectStream.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Resources/PlotSymbol.h"
#include "Model/Base/Resources/Services.h"
#include "TemporaryFolder.h"

#include <gtest/gtest.h>

namespace Library {
namespace {

using Core::Types::String;
using Core::Types::Uuid;
using Model::Base::LightingFixture;
using Model::Base::PlotSymbol;
using Model::Base::ProjectSerializationContext;
using Model::Base::ProjectStream;
using Bytes = Core::Types::Collections::ValBuffer<uint8_t>;

/// A library that the test has packed: three revisions of a lamp, and a symbol.
class TableTest : public testing::Test {
protected:
    TableTest() {
        table_.path = String::FromUtf8(folder_ / "library");
        for (const uint32_t revision : {3U, 7U, 5U}) {
            const auto lamp =
                LightingFixture::Create(project_.get(), LightingFixture::FixtureTypes::MovingHead);
            lamp->note.Store(Core::Types::Format(U"Revision {0}", revision));
            TableEntry& entry = Add(TableEntry::Kind::Object, *lamp);
            entry.libraryIdentity = identity_;
            entry.revision = revision;
            entry.firstName = U"Maker";
            entry.secondName = entry.itemPath;
        }
        PlotSymbol symbol(project_.get(), 4500);
        symbol.name.Store(U"Symbol");
        Add(TableEntry::Kind::PlotSymbol, symbol).symbolNumber = 4500;
        Save();
    }

    template <typename T>
    TableEntry& Add(TableEntry::Kind kind, const T& item) {
        Bytes record;
        Core::IO::MemoryStreamWriter recordWriter(record);
        ProjectSerializationContext context(ProjectStream::NewestVersion);
        item.Serialize(context, recordWriter);
        const uint32_t size = record.GetCount() + 8;

        const uint32_t offset = file_.GetCount();
        Core::IO::MemoryStreamWriter writer(file_);
        Core::IO::DeflateStreamWriter packed(writer, 6);
        packed.Write<uint32_t>(size);
        packed.Write<uint32_t>(context.version);
        packed.Write(record.GetData(), record.GetCount());
        packed.Finish();

        const String name = Core::Types::Format(U"Item {0}", table_.entries.size());
        if (table_.directory.empty())
            table_.directory.push_back({U"Items"});
        table_.directory[0].children.push_back({name, true, offset, size});
        TableEntry& entry = *table_.entries.emplace_back(std::make_unique<TableEntry>(table_));
        entry.kind = kind;
        entry.itemPath = U"Items/" + name;
        return entry;
    }
    void Save() const { Save(file_.GetCount()); }
    /// Only the first bytes.
    void Save(uint32_t count) const {
        Core::IO::File file(table_.path);
        EXPECT_TRUE(file.OpenWrite() && file.Write(file_.GetData(), count) && file.Close());
    }

    const TemporaryFolder folder_;
    const std::unique_ptr<Model::Base::Project> project_ = Model::Base::Project::Create();
    const Uuid identity_ = Uuid::Create();
    Bytes file_;
    Table table_;
};

TEST_F(TableTest, FindsTheNewestRevisionAndLoadsItOnce) {
    TableEntry* const newest = table_.FindNewestEntry(identity_);
    ASSERT_TRUE(newest && newest->revision == 7);
    const Model::Base::Object* const lamp = newest->LoadObject();
    ASSERT_TRUE(lamp);
    EXPECT_EQ(lamp->note.Get(), U"Revision 7");
    EXPECT_FALSE(newest->LoadPlotSymbol());
    EXPECT_TRUE(Core::IO::File::Delete(table_.path));
    EXPECT_EQ(newest->LoadObject(), lamp);
    EXPECT_FALSE(table_.entries[0]->LoadObject()); // Once there is a file again, it can be read.
    Save();
    EXPECT_TRUE(table_.entries[0]->LoadObject());
    EXPECT_EQ(table_.FindEntryByName(U"Maker", U"Items/Item 1"), newest);
    EXPECT_FALSE(table_.FindEntryByName(U"maker", U"Items/Item 1"));
    EXPECT_FALSE(table_.FindNewestEntry(Uuid::Create()));
}

TEST_F(TableTest, FindsPlotSymbolsByOldNumbers) {
    EXPECT_FALSE(PlotSymbol::GetLibrarySymbol(4500));
    Model::Base::GetServices().library = &table_;
    const PlotSymbol* const symbol = PlotSymbol::GetLibrarySymbol(22003);
    Model::Base::GetServices().library = nullptr;
    ASSERT_TRUE(symbol);
    EXPECT_EQ(symbol->name.Get(), U"Symbol");
}

TEST_F(TableTest, LooksForItemsInFolders) {
    for (const auto* const name : {U"Items/Item 0", U"\\Items\\\\Item 0"})
        EXPECT_TRUE(table_.OpenItem(String::FromUtf32(name))) << String::FromUtf32(name).ToStdString();
    for (const auto* const name :
         {U"", U"/", U"Items", U"Item 0", U"Items/", U"Items/Item 0/Item 0", U"items/Item 0"})
        EXPECT_FALSE(table_.OpenItem(String::FromUtf32(name))) << String::FromUtf32(name).ToStdString();
    table_.looseFilePrefix = String::FromUtf8(folder_ / "");
    ASSERT_TRUE(table_.OpenItem(table_.path));
    EXPECT_EQ(table_.OpenItem(table_.path)->GetSize(), file_.GetCount());
}

TEST_F(TableTest, GivesNothingOfCutItems) {
    const auto& items = table_.directory[0].children;
    for (uint32_t count = items[0].offset; count < items[1].offset; count += 5) { // Lamps are long.
        Save(count);
        ASSERT_FALSE(table_.entries[0]->LoadObject()) << count;
    }
    for (uint32_t count = items.back().offset; count < file_.GetCount(); ++count) {
        Save(count);
        ASSERT_FALSE(table_.entries.back()->LoadPlotSymbol()) << count;
    }
    Save();
    EXPECT_TRUE(table_.entries[0]->LoadObject() && table_.entries.back()->LoadPlotSymbol());
}

} // namespace
} // namespace Library
