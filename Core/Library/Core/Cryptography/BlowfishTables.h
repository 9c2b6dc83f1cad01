#pragma once

#include <cstdint>

namespace Core::Cryptography {

struct BlowfishTables {
    uint32_t p[18];
    uint32_t s[4][256];
};

/// The fraction of pi in words of 32 bits: the state of every cipher before its key.
extern const BlowfishTables InitialBlowfishTables;

} // namespace Core::Cryptography
