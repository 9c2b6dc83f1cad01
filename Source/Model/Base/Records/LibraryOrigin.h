#pragma once

#include "Core/IO/BlockTree.h"
#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Core/Types/Uuid.h"

#include <cstdint>

namespace Model::Base {

/// The entry of a library that an item came from. Its record:
///
///   uuid | u32 revision | u32 scheme revision | u32 scheme revision recognised at save
///
/// The scheme tells how the item is stored in the library.
struct LibraryOrigin {
    Core::Types::Uuid identity; ///< Nil when the item came from none.
    uint32_t revision = 0;
    uint32_t schemeRevision = 0;
    uint32_t schemeRevisionRecognizedAtSave = 0; ///< The newest one that the writing program knew.

    friend bool operator==(const LibraryOrigin&, const LibraryOrigin&) = default;

    /// With the newest scheme that this program knows for the item's class.
    void Serialize(Core::IO::StreamWriter& writer, uint32_t recognizedSchemeRevision) const;
    void Deserialize(Core::IO::StreamReader& reader);
    void DeserializeBlockTree(Core::IO::StreamingContext& context, const Core::IO::BlockTree& block);
};

} // namespace Model::Base
