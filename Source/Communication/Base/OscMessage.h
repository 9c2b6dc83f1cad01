#pragma once

#include "Core/IO/Buffer.h"
#include "Core/Types/String.h"

#include <functional>
#include <optional>
#include <vector>

namespace Communication::Base {

/// How packets stand in a stream. The first bytes of the peer tell it, and it stays for the whole connection.
enum class OscFraming {
    Unknown,
    LittleEndianSize,
    BigEndianSize, ///< OSC 1.0
    Slip,          ///< OSC 1.1
    Unusable,      ///< This is no OSC: all bytes are dropped.
};

struct OscArgument {
    char type = 0;       ///< 'i', 'f', 's', 'T' (true), 'F' (false), or 'b' for bytes, which are not kept
    int32_t integer = 0; ///< of 'i'
    float number = 0;    ///< of 'f'
    Core::Types::String text{}; ///< of 's'
};

/// A message of Open Sound Control, and how it goes over a stream.
struct OscMessage {
    using String = Core::Types::String;
    using Filter = std::function<bool(const String& address)>;

    /// The next message that the filter wants; nothing until it is there as a whole. Removes what it has read
    /// from the front of the buffer. Bundles are skipped.
    static std::optional<OscMessage> Decode(OscFraming& framing, Core::IO::Buffer& received,
                                            const Filter& isWanted);

    /// Adds the message to the end of the buffer. False: nothing was added, as the peer hasn't shown its
    /// framing, or as there is no memory.
    [[nodiscard]] bool Encode(OscFraming framing, Core::IO::Buffer& output) const;

    String address; ///< "/eos/newcmd"
    std::vector<OscArgument> arguments;
};

} // namespace Communication::Base
