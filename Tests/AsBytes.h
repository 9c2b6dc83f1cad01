/*
 * Views the characters as bytes without copying them, so the text must outlive the span.
 */
#pragma once

#include <cstdint>
#include <span>
#include <string_view>

inline std::span<const uint8_t> AsBytes(std::string_view text) {
    return {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
}
