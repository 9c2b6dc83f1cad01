/*
 * Finds items and entries of a library. OpenItem looks for a loose file first and then walks the
 * directory tree to get the offset and size for a FileReader; LoadImage builds on it. The searches
 * through the entries give pointers to objects that the table keeps owning. Searches hold the
 * lock, but reading from an opened item happens after its release.
 */
#include "Library/Table.h"

#include "Core/Imaging/ImageData.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Project/Project.h"

#include <algorithm>

namespace Library {

using Core::CriticalSectionGuard;
using Core::Types::Format;
using Core::Types::Ref;
using Core::Types::String;
using Core::Types::Uuid;
using Node = Table::DirectoryNode;

namespace {

// Takes one name off the path per call and descends: "Images/ab/x.img" passes the folders "Images"
// and "ab" and ends at the item "x.img". Repeated separators and those at either end are skipped.
const Node* FindNode(const std::vector<Node>& nodes, std::u32string_view path) {
    constexpr std::u32string_view Separators = U"/\\";
    path.remove_prefix(std::min(path.find_first_not_of(Separators), path.size()));
    const std::u32string_view name = path.substr(0, path.find_first_of(Separators));
    path.remove_prefix(name.size());
    // The last name has to be an item and the names before it folders, so a path to a folder finds
    // nothing, and a folder and an item may share a name.
    const bool isItem = path.find_first_not_of(Separators) == path.npos;
    const auto found = std::ranges::find_if(
        nodes, [&](const Node& node) { return node.isItem == isItem && node.name.GetView() == name; });
    if (found == nodes.end())
        return nullptr;
    return isItem ? &*found : FindNode(found->children, path);
}

} // namespace

Table::Table() : project_(Model::Base::Project::Create()) {}
Table::~Table() = default;

std::unique_ptr<FileReader> Table::OpenItem(const String& name) const {
    const CriticalSectionGuard guard(lock_);
    // An empty prefix turns loose files off.
    if (!looseFilePrefix.IsNullOrEmpty() && name.StartsWith(looseFilePrefix)) {
        // A size beyond 32 bits is refused, not cut off. Then, or if the file can't be opened, the
        // search goes on in the directory.
        const uint64_t size = Core::IO::File::GetSize(name);
        auto reader = size <= 0xFFFFFFFF ? FileReader::Open(name, 0, static_cast<uint32_t>(size),
                                                            FileReader::Packing::Stored)
                                         : nullptr;
        if (reader)
            return reader;
    }
    const Node* const node = FindNode(directory, name.GetView());
    return node ? FileReader::Open(path, node->offset, node->size, FileReader::Packing::Deflated) : nullptr;
}

Ref<Core::Imaging::Image> Table::LoadImage(const Uuid& identity) const {
    const String name = identity.ToString();
    // Images are spread over folders named after the first two characters of their identity:
    // "ab12..." is in "Images/ab".
    const auto reader = OpenItem(Format(U"Images/{0}/{1}.img", name.Substring(0, 2), name));
    if (!reader)
        return nullptr;
    Core::IO::StreamingContext context;
    return Core::Imaging::Image::FromImageData(
        Core::Imaging::ImageData::Deserialize(context, reader->GetStream()), Core::Imaging::KeepData::Yes);
}

TableEntry* Table::FindNewestEntry(const Uuid& libraryIdentity) const {
    const CriticalSectionGuard guard(lock_);
    TableEntry* newest = nullptr;
    for (const std::unique_ptr<TableEntry>& entry : entries) {
        // Of equal revisions the first one stays: 3, 5, 5 gives the first 5.
        if (entry->kind == TableEntry::Kind::Object && entry->libraryIdentity == libraryIdentity &&
            (!newest || entry->revision > newest->revision))
            newest = entry.get();
    }
    return newest;
}

TableEntry* Table::FindEntryByName(const String& firstName, const String& secondName) const {
    return FindIf([&](const TableEntry& entry) {
        return entry.kind == TableEntry::Kind::Object && entry.firstName == firstName &&
               entry.secondName == secondName;
    });
}

TableEntry* Table::FindIf(const std::function<bool(const TableEntry&)>& predicate) const {
    const CriticalSectionGuard guard(lock_);
    // The predicate runs while the lock is held, so a slow one keeps other searches waiting.
    const auto found = std::ranges::find_if(entries, [&](const auto& entry) { return predicate(*entry); });
    return found == entries.end() ? nullptr : found->get();
}

} // namespace Library
