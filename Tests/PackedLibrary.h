/*
 * Packs test items into a library in memory and writes it to a temporary folder. Add compresses an
 * item onto the end of the buffer and records its place in the table; Save then writes the buffer
 * to the table's path. The table itself is not written, so a test uses it from here.
 */
#pragma once

#include "Core/IO/DeflateStreamWriter.h"
#include "Core/IO/File.h"
#include "Core/IO/MemoryStreamWriter.h"
#include "Core/Types/StringFormatter.h"
#include "Library/Table.h"
#include "Library/TableEntry.h"
#include "Model/Base/Project/ProjectStream.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "TemporaryFolder.h"

#include <gtest/gtest.h>

/// A library that a test packs: add its items, and save it.
struct PackedLibrary {
    using String = Core::Types::String;
    using Bytes = Core::Types::Collections::ValBuffer<uint8_t>;

    PackedLibrary() { table.path = String::FromUtf8(folder / "library"); }

    template <typename T>
    Library::TableEntry& Add(Library::TableEntry::Kind kind, const T& item) {
        using Model::Base::ProjectSerializationContext;
        Bytes record;
        Core::IO::MemoryStreamWriter recordWriter(record);
        ProjectSerializationContext context(Model::Base::ProjectStream::NewestVersion);
        item.Serialize(context, recordWriter);
        // The eight extra bytes are the size and the version written ahead of the record, so a
        // record of 100 bytes gives 108. It is the size before packing.
        const uint32_t size = record.GetCount() + 8;

        // Taken before anything is written, as this is where the packed item will begin.
        const uint32_t offset = file.GetCount();
        Core::IO::MemoryStreamWriter writer(file);
        Core::IO::DeflateStreamWriter packed(writer, 6);
        packed.Write<uint32_t>(size);
        packed.Write<uint32_t>(context.version);
        packed.Write(record.GetData(), record.GetCount());
        // Writes out what the packer still holds back. Without it the item would be cut short, and
        // the next offset would be wrong.
        packed.Finish();

        // Numbered before the entry is added, so the first is Item 0. The directory and the item
        // path have to use the same name.
        const String name = Core::Types::Format(U"Item {0}", table.entries.size());
        if (table.directory.empty())
            table.directory.push_back({U"Items"});
        table.directory[0].children.push_back({name, true, offset, size});
        // The table holds entries by pointer, so this reference survives later calls of Add.
        Library::TableEntry& entry =
            *table.entries.emplace_back(std::make_unique<Library::TableEntry>(table));
        entry.kind = kind;
        entry.itemPath = U"Items/" + name;
        return entry;
    }
    void Save() const { Save(file.GetCount()); }
    /// Only the first bytes.
    void Save(uint32_t count) const {
        // The count must not exceed the size of the buffer, since it isn't checked here.
        Core::IO::File target(table.path);
        EXPECT_TRUE(target.OpenWrite() && target.Write(file.GetData(), count) && target.Close());
    }

    const TemporaryFolder folder;
    Bytes file;
    Library::Table table;
};
