#pragma once

#include "Platform/Drawing/Canvas.h"

#include <string>
#include <vector>

namespace Platform::Controls {

/// A line of text that is edited. It is laid out in parts, and after a change only where it was made. All
/// answers are those that a canvas gives for the whole line.
class LongLine {
public:
    void Set(const std::string& text, Drawing::Canvas& canvas); ///< which has the font, here and later

    int Width() const { return parts_.back().left + parts_.back().width; }
    int OffsetOf(size_t index, Drawing::Canvas& canvas) const;
    size_t IndexAt(int offset, Drawing::Canvas& canvas) const;
    void Paint(Drawing::Canvas& canvas) const; ///< from the origin, as far as the clip shows it

private:
    struct Part {
        size_t from = 0;
        int width = 0;
        int left = 0;
    };

    size_t EndOf(size_t part) const;
    std::string_view TextOf(const Part& part) const;
    void AddParts(std::vector<Part>& parts, size_t from, size_t to, Drawing::Canvas& canvas) const;

    std::string text_;
    Drawing::Font font_;
    std::vector<Part> parts_{{}}; ///< never empty
};

} // namespace Platform::Controls
