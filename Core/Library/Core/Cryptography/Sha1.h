#pragma once

#include <array>
#include <cstdint>
#include <span>

namespace Core::Cryptography {

/// The SHA-1 digest, for identities. It protects nothing.
std::array<uint8_t, 20> ComputeSha1(std::span<const uint8_t> data);

} // namespace Core::Cryptography
