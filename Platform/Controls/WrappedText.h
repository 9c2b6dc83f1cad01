#pragma once

#include "Platform/Drawing/Canvas.h"

#include <string>
#include <vector>

namespace Platform::Controls {

/// Where the lines of a text begin that is edited, as Drawing::FindLines finds them. After a change only
/// those near it are wrapped anew.
class WrappedText {
public:
    void Set(const std::string& text, const Drawing::Font& font, int width);

    const std::vector<size_t>& Lines() const { return lines_; } ///< never empty; the first one is 0

private:
    std::vector<size_t> WrapChange(const std::string& text) const;
    bool BeginsAnew(const std::string& text, size_t line) const;

    std::string text_;
    Drawing::Font font_;
    int width_ = 0;
    std::vector<size_t> lines_{0};
};

} // namespace Platform::Controls
