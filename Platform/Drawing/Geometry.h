#pragma once

#include <cstdint>
#include <vector>

/// The plain values of windows and drawing. Everything is in real pixels of the display.
namespace Platform::Drawing {

struct Point {
    int x = 0;
    int y = 0;

    bool operator==(const Point&) const = default;
    Point operator+(Point other) const { return {x + other.x, y + other.y}; }
    Point operator-(Point other) const { return {x - other.x, y - other.y}; }
};

struct Size {
    int width = 0;
    int height = 0;

    bool operator==(const Size&) const = default;
};

/// Right and bottom are exclusive.
struct Rect {
    int left = 0;
    int top = 0;
    int right = 0;
    int bottom = 0;

    static Rect At(Point corner, Size size) {
        return {corner.x, corner.y, corner.x + size.width, corner.y + size.height};
    }

    int Width() const { return right - left; }
    int Height() const { return bottom - top; }
    Point Corner() const { return {left, top}; }
    Point Centre() const { return {left + Width() / 2, top + Height() / 2}; }
    Drawing::Size Size() const { return {Width(), Height()}; }
    bool IsEmpty() const { return right <= left || bottom <= top; }
    bool Contains(Point point) const {
        return point.x >= left && point.x < right && point.y >= top && point.y < bottom;
    }

    Rect Moved(Point by) const { return {left + by.x, top + by.y, right + by.x, bottom + by.y}; }
    Rect Shrunk(int by) const { return {left + by, top + by, right - by, bottom - by}; }
    Rect Cut(const Rect& other) const; ///< what both cover; empty when they don't meet
    bool operator==(const Rect&) const = default;
};

/// A set of pixels, kept as rectangles that don't overlap.
class Region {
public:
    Region() = default;
    explicit Region(const Rect& rect) { Add(rect); }

    void Add(const Rect& rect);
    void Remove(const Rect& rect);
    void Clear() { rects_.clear(); }

    bool IsEmpty() const { return rects_.empty(); }
    Rect Bounds() const;
    const std::vector<Rect>& Rects() const { return rects_; }

private:
    std::vector<Rect> rects_;
};

/// 0xRRGGBB
using Color = uint32_t;

/// A picture that somebody else owns: 32 bits a pixel, in memory blue, green, red, alpha; the top row first.
struct Pixels {
    uint32_t* data = nullptr;
    int width = 0;
    int height = 0;
    int stride = 0; ///< from row to row, in pixels
};

} // namespace Platform::Drawing
