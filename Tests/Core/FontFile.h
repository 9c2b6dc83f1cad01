#pragma once

#include <cstdint>
#include <fstream>
#include <iterator>
#include <map>
#include <string>

/// Numbers as font files hold them, the highest byte first.
inline std::string Number(uint32_t value, int bytes) {
    std::string text;
    while (bytes-- > 0)
        text += static_cast<char>(value >> 8 * bytes);
    return text;
}

inline std::string U16(uint32_t value) {
    return Number(value, 2);
}

inline std::string U32(uint32_t value) {
    return Number(value, 4);
}

/// The tables of a font, for tests that replace some. Checksums are left out: nobody looks at them.
///
///   u32 version | u16 count | 6 bytes | { tag | u32 checksum | u32 offset | u32 length } ... | tables
class FontFile {
public:
    explicit FontFile(const std::string& path) {
        std::ifstream file(path, std::ios::binary);
        const std::string bytes{std::istreambuf_iterator<char>(file), {}};
        const auto read = [&](size_t offset, int size) {
            uint32_t value = 0;
            while (size-- > 0)
                value = value << 8 | static_cast<uint8_t>(bytes.at(offset++));
            return value;
        };
        for (uint32_t i = 0; i < read(4, 2); ++i) {
            const size_t record = 12 + 16 * i;
            tables[bytes.substr(record, 4)] = bytes.substr(read(record + 8, 4), read(record + 12, 4));
        }
    }

    std::string GetBytes() const {
        std::string directory =
            U32(0x00010000) + U16(static_cast<uint32_t>(tables.size())) + std::string(6, '\0');
        std::string data;
        const size_t begin = 12 + 16 * tables.size();
        for (const auto& [tag, table] : tables) {
            directory += tag + U32(0) + U32(static_cast<uint32_t>(begin + data.size())) +
                         U32(static_cast<uint32_t>(table.size()));
            data += table;
            data.resize((data.size() + 3) / 4 * 4);
        }
        return directory + data;
    }

    /// Unicode characters, `groups` of { u32 first | u32 last | u32 first glyph } ... Format 13 has one glyph
    /// for all characters of a group.
    void SetCharacters(const std::string& groups, int format = 12) {
        const auto count = static_cast<uint32_t>(groups.size() / 12);
        tables["cmap"] = U16(0) + U16(1) + U16(3) + U16(10) + U32(12) + U16(static_cast<uint32_t>(format)) +
                         U16(0) + U32(16 + 12 * count) + U32(0) + U32(count) + groups;
    }

    std::map<std::string, std::string> tables;
};
