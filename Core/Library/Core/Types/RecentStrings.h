#pragma once

#include "Core/Types/String.h"

#include <array>

namespace Core::Types {

/// Remembers short texts, and gives equal ones the same block: large files say the same few names thousands
/// of times.
class RecentStrings {
public:
    /// As `String::FromUtf8` does.
    String FromUtf8(std::string_view text);

private:
    std::array<String, 1024> strings_; ///< Each has one place, which the next one takes over.
};

} // namespace Core::Types
