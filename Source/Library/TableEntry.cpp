/*
 * Loads the object or plot symbol behind an entry on first use and keeps it. Both ways go through
 * Load, which opens the item, checks its size, lets the type read its record and accepts the
 * result only if the stream is intact to its end.
 */
#include "Library/TableEntry.h"

#include "Library/Table.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Resources/PlotSymbol.h"
#include "Model/Base/Scenery/Object.h"

namespace Library {

using Model::Base::Object;
using Model::Base::PlotSymbol;
using Model::Base::ProjectDeserializationContext;

namespace {

/// An item is `u32 size | u32 version | record`. Null unless all of it is sound.
template <typename T, typename Read>
std::unique_ptr<T> Load(const Table& table, const TableEntry& entry, Read read) {
    const std::unique_ptr<FileReader> item = table.OpenItem(entry.itemPath);
    if (!item)
        return nullptr;
    Core::IO::StreamReader& stream = item->GetStream();
    // The item repeats the size that the directory gives; a mismatch ends the attempt before a
    // record is read.
    if (stream.Read<uint32_t>() != item->GetSize())
        return nullptr;
    ProjectDeserializationContext context;
    // The version comes before the record and has to be in the context when the record is read.
    context.version = stream.Read<uint32_t>();
    context.imageSource = [&table](const Core::Types::Uuid& image) { return table.LoadImage(image); };
    std::unique_ptr<T> loaded = read(context, stream);
    // Without reading to the end, the check at the end of the packed data would not take place,
    // and damage could go unnoticed.
    stream.ReadSome(nullptr, 0xFFFFFFFF); // The checksum comes last.
    return stream.IsFailed() ? nullptr : std::move(loaded);
}

} // namespace

TableEntry::TableEntry(const Table& table) : table_(table) {}
TableEntry::~TableEntry() = default;

const Object* TableEntry::LoadObject() {
    // A failed attempt leaves null, so the next call tries again.
    if (!object_ && kind == Kind::Object)
        object_ = Load<Object>(table_, *this, [this](auto& context, auto& stream) {
            return Object::Deserialize(context, stream, table_.GetProject());
        });
    return object_.get();
}

const PlotSymbol* TableEntry::LoadPlotSymbol() {
    if (!symbol_ && kind == Kind::PlotSymbol)
        symbol_ = Load<PlotSymbol>(table_, *this, [this](auto& context, auto& stream) {
            return PlotSymbol::Deserialize(context, stream, &table_.GetProject());
        });
    return symbol_.get();
}

} // namespace Library
