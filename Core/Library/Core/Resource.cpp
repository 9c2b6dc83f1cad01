#include "Core/Resource.h"

#include "Core/FailAssertion.h"

#include <cstring>
#include <memory>
#include <string_view>
#include <unordered_map>

namespace Core::Resource {
namespace {

struct NameHash {
    size_t operator()(std::string_view name) const {
        uint64_t hash = 0xcbf29ce484222325;
        for (const char character : name)
            hash = (hash ^ static_cast<uint8_t>(character)) * 0x100000001b3;
        return hash;
    }
};

/// Names and items lie in the pack itself.
using Index = std::unordered_map<std::string_view, Item, NameHash>;

std::unique_ptr<Index> rawResources;

constexpr size_t TrailerSize = 12;

uint32_t ReadNumber(const uint8_t* bytes) {
    return bytes[0] | bytes[1] << 8 | bytes[2] << 16 | static_cast<uint32_t>(bytes[3]) << 24;
}

/// The entries between the items and the trailer; empty when the trailer is wrong.
bool FindDirectory(std::span<const uint8_t> pack, std::span<const uint8_t>& directory) {
    if (pack.size() < TrailerSize)
        return false;
    const uint8_t* trailer = pack.data() + pack.size() - TrailerSize;
    const uint32_t size = ReadNumber(trailer);
    if (ReadNumber(trailer + 4) != PackMagic || size > pack.size() - TrailerSize)
        return false;
    directory = {trailer - size, size};
    return true;
}

bool IndexPack(std::span<const uint8_t> pack, Index& map) {
    std::span<const uint8_t> directory;
    if (!FindDirectory(pack, directory))
        return false;
    while (!directory.empty()) {
        const char* name = reinterpret_cast<const char*>(directory.data());
        const size_t length = strnlen(name, directory.size());
        if (directory.size() - length < 9)
            return false;
        const uint32_t offset = ReadNumber(directory.data() + length + 1);
        const uint32_t size = ReadNumber(directory.data() + length + 5);
        if (offset > pack.size() || size > pack.size() - offset)
            return false;
        const std::string_view nameString(name, length);
        CORE_ASSERT(map.count(nameString) == 0);
        map.emplace(nameString, Item{size, pack.data() + offset});
        directory = directory.subspan(length + 9);
    }
    return true;
}

} // namespace

bool Initialize(std::span<const uint8_t> pack) {
    CORE_ASSERT(!rawResources);
    auto index = std::make_unique<Index>();
    if (!IndexPack(pack, *index))
        return false;
    rawResources = std::move(index);
    return true;
}

const Item* Find(const char* name) {
    if (!rawResources)
        return nullptr;
    const auto found = rawResources->find(name);
    return found == rawResources->end() ? nullptr : &found->second;
}

void Shutdown() {
    rawResources.reset();
}

} // namespace Core::Resource
