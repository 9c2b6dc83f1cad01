#pragma once

#include "Core/IO/StreamingContext.h"
#include "Core/Process.h"
#include "Core/Types/Ref.h"
#include "Core/Types/String.h"
#include "Core/Types/Uuid.h"

#include <cstdint>
#include <functional>
#include <set>

namespace Core::Imaging {
class ImageData;
}

namespace Model::Base {

/// What the writers of one project share while it is saved.
class ProjectSerializationContext : public Core::IO::StreamingContext {
public:
    explicit ProjectSerializationContext(uint32_t targetVersion) : version(targetVersion) {}

    const uint32_t version; ///< The stream is written so that this version reads it.

    /// The computer that writes. Readers on others leave out what is about this one.
    uint32_t machine = Core::Process::GetSystemVolumeSerialNumber();

    Core::Types::String tag;
    uint8_t tagRequired = 0;

    // Each image and each mesh is written once, and referred to afterwards.

    std::set<Core::Types::Uuid> writtenImages;
    std::set<uint32_t> writtenMeshes; ///< By their hashes.

    /// Takes images that are to be stored elsewhere; false when it could not.
    std::function<bool(const Core::Types::Ref<Core::Imaging::ImageData>&)> imageSink;
};

} // namespace Model::Base
