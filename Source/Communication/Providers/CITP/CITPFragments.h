#pragma once

#include <cstdint>
#include <optional>
#include <set>
#include <span>
#include <vector>

namespace Communication::Providers {

/// Puts pictures together that are too long for one message. Their fragments may come in any order, and some
/// never: such a picture is given up when the next one begins.
class CITPFragments {
public:
    /// The whole picture, when this was the last fragment that it lacked. Valid until the next call.
    std::span<const uint8_t> Add(std::span<const uint8_t> fragment);

private:
    std::optional<uint32_t> picture_;
    std::vector<uint8_t> data_; ///< It only grows.
    std::set<uint32_t> offsets_;
    size_t receivedLength_ = 0;
    size_t end_ = 0; ///< of the fragment that lies furthest back
};

} // namespace Communication::Providers
