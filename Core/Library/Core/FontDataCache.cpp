/*
 * Loads font files into blobs and keeps one blob for equal bytes.
 */
#include "Core/FontDataCache.h"

#include <algorithm>
#include <string_view>

#include <hb.h>

namespace Core {

static std::string_view GetView(hb_blob_t* blob) {
    unsigned size = 0;
    const char* const data = hb_blob_get_data(blob, &size);
    return {data, size};
}

hb_blob_t* FontDataCache::Load(const std::string& path) {
    std::unique_ptr<hb_blob_t, HarfBuzzDeleter> file(hb_blob_create_from_file_or_fail(path.c_str()));
    if (!file)
        return nullptr;
    const auto known = std::ranges::find_if(
        files_, [&](const auto& other) { return HaveSameBytes(other.get(), file.get()); });
    // The blob just loaded is freed on return. The caller borrows the known one and takes a
    // reference of its own to outlive the cache.
    if (known != files_.end())
        return known->get();
    files_.push_back(std::move(file));
    return files_.back().get();
}

bool HaveSameBytes(hb_blob_t* a, hb_blob_t* b) {
    return GetView(a) == GetView(b);
}

} // namespace Core
