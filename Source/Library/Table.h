#pragma once

#include "Core/CriticalSection.h"
#include "Core/Imaging/Image.h"
#include "Library/FileReader.h"
#include "Library/TableEntry.h"

#include <functional>
#include <vector>

namespace Model::Base {
class Project;
}

namespace Library {

/// A library of fixture types, scenery and plot symbols, with their images, all in one file. This edition
/// comes without one: whoever brings it fills the fields, before others know the table.
class Table {
public:
    using String = Core::Types::String;

    /// A folder or an item. Names are compared as they are.
    struct DirectoryNode {
        String name;
        bool isItem = false;
        uint32_t offset = 0; ///< In the library's file, where the item is a zlib stream.
        uint32_t size = 0;
        std::vector<DirectoryNode> children{};
    };

    Table();
    ~Table();

    // All of these give null when there is none.

    /// By its path in the directory, "folder/name".
    std::unique_ptr<FileReader> OpenItem(const String& name) const;
    Core::Types::Ref<Core::Imaging::Image> LoadImage(const Core::Types::Uuid& identity) const;

    /// Of the revisions of a fixture type or another object.
    TableEntry* FindNewestEntry(const Core::Types::Uuid& libraryIdentity) const;
    /// By the maker's name and that of the model.
    TableEntry* FindEntryByName(const String& firstName, const String& secondName) const;
    TableEntry* FindIf(const std::function<bool(const TableEntry&)>& predicate) const;

    /// Loaded objects belong to it, and nothing else does.
    Model::Base::Project& GetProject() const { return *project_; }

    String path;
    String looseFilePrefix; ///< Items whose name begins with it are files of their own.
    std::vector<DirectoryNode> directory;
    std::vector<std::unique_ptr<TableEntry>> entries;

private:
    const std::unique_ptr<Model::Base::Project> project_;
    mutable Core::CriticalSection lock_; ///< Held while somebody searches.
};

} // namespace Library
