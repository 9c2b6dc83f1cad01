#pragma once

#include "Core/Resource.h"

#include <cstdint>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <map>
#include <stdexcept>
#include <string>
#include <vector>

/// Every file below the folders, by its path there, in the form that Core::Resource reads. Equal files give
/// equal bytes. Throws std::runtime_error for a name that comes twice and for a file that can't be read.
inline std::string MakePack(const std::vector<std::filesystem::path>& folders) {
    std::map<std::string, std::filesystem::path> items;
    for (const auto& folder : folders) {
        for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
            if (!entry.is_regular_file())
                continue;
            const std::string name = entry.path().lexically_relative(folder).generic_string();
            if (!items.emplace(name, entry.path()).second)
                throw std::runtime_error("the name \"" + name + "\" comes twice");
        }
    }

    std::string pack;
    std::string directory;
    const auto addNumber = [](std::string& bytes, uint64_t value) {
        if (value > UINT32_MAX)
            throw std::runtime_error("the pack is larger than 4 GiB");
        for (int shift = 0; shift < 32; shift += 8)
            bytes += static_cast<char>(value >> shift);
    };
    for (const auto& [name, path] : items) {
        std::ifstream file(path, std::ios::binary);
        const std::string content(std::istreambuf_iterator<char>(file), {});
        if (!file.is_open() || file.bad())
            throw std::runtime_error("can't read " + path.string());
        pack.resize((pack.size() + 15) / 16 * 16); // fonts and models are parsed in place
        directory += name + '\0';
        addNumber(directory, pack.size());
        addNumber(directory, content.size());
        pack += content;
    }
    pack += directory;
    addNumber(pack, directory.size());
    addNumber(pack, Core::Resource::PackMagic);
    addNumber(pack, 0);
    return pack;
}
