#pragma once

#include "Core/Types/String.h"

#include <cstdint>

/// Addresses are numbers in the byte order of this machine: 127.0.0.1 is 0x7F000001.
namespace Core::Networking {

Types::String FormatIPv4Address(uint32_t address);

/// Four numbers below 256 between full stops; a repeated full stop counts once. A part without digits in
/// front reads 0.
bool ParseIPv4Address(const Types::String& text, uint32_t& address);

} // namespace Core::Networking
