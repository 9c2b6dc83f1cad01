#pragma once

#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Model/Base/Document/DocumentNodeList.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"

#include <algorithm>
#include <cstdint>
#include <memory>
#include <utility>

// Lists of nodes in records: u32 count, and the records of the items, as their class writes and reads them:
//
//     void Layer::Serialize(ProjectSerializationContext&, Core::IO::StreamWriter&) const;
//     static std::unique_ptr<Layer> Layer::Deserialize(ProjectDeserializationContext&,
//     Core::IO::StreamReader&,
//                                                      Project*);
//
// Null from `Deserialize` means that the item is left out; the context has failed when nothing more can be
// read. A class that older versions don't know has a `CanSerialize`.
namespace Model::Base {

/// Without undo. The owner is what the items are made for: mostly the project.
template <typename T, typename Owner>
void ReadItems(ProjectDeserializationContext& context, Core::IO::StreamReader& reader, Owner& owner,
               DocumentNodeList<T>& list) {
    const auto count = reader.Read<uint32_t>();
    for (uint32_t i = 0; i < count && !context.IsFailed() && !reader.IsFailed(); ++i) {
        std::unique_ptr<T> item;
        if constexpr (requires { T::Deserialize(context, reader, &owner); })
            item = T::Deserialize(context, reader, &owner);
        else
            item = T::Deserialize(context, reader, owner);
        if (item)
            list.AppendWithoutUndo(std::move(item));
    }
}

/// Only those that the predicate lets pass.
template <typename T, typename Predicate>
void WriteItems(ProjectSerializationContext& context, Core::IO::StreamWriter& writer,
                const DocumentNodeList<T>& list, Predicate canWrite) {
    writer.Write<uint32_t>(static_cast<uint32_t>(
        std::ranges::count_if(list, [&canWrite](const T* item) { return canWrite(*item); })));
    for (const T* const item : list) {
        if (canWrite(*item))
            item->Serialize(context, writer);
    }
}

template <typename T>
void WriteItems(ProjectSerializationContext& context, Core::IO::StreamWriter& writer,
                const DocumentNodeList<T>& list) {
    WriteItems(context, writer, list, [&]([[maybe_unused]] const T& item) {
        if constexpr (requires { item.CanSerialize(context); })
            return item.CanSerialize(context);
        else
            return true;
    });
}

} // namespace Model::Base
