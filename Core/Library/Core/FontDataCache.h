#pragma once

#include "Core/FreeTypeFace.h"

#include <memory>
#include <string>
#include <vector>

namespace Core {

/// Font files in memory, so that faces in several lists share the bytes. Faces keep what they use; the cache
/// itself may go when the lists are built.
class FontDataCache {
public:
    /// Null when the file can't be read. Another file of the same bytes gives the same blob.
    hb_blob_t* Load(const std::string& path);

private:
    std::vector<std::unique_ptr<hb_blob_t, HarfBuzzDeleter>> files_;
};

bool HaveSameBytes(hb_blob_t* a, hb_blob_t* b);

} // namespace Core
