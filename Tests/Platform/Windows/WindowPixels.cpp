/*
 * Copies a window's pixels from the X server, row by row from the top left, for tests to compare.
 */
#include "Platform/Windows/WindowPixels.h"

#include <X11/Xlib.h>
#include <X11/Xutil.h>

namespace Platform::Windows {

std::vector<uint32_t> ReadWindow(const NativeView& view, Size size) {
    XImage* image =
        XGetImage(reinterpret_cast<::Display*>(view.connection), view.window, 0, 0,
                  static_cast<unsigned>(size.width), static_cast<unsigned>(size.height), AllPlanes, ZPixmap);
    std::vector<uint32_t> pixels;
    // Without an image from the server, nothing is read and the result is empty.
    for (int y = 0; image && y < size.height; ++y)
        for (int x = 0; x < size.width; ++x)
            pixels.push_back(static_cast<uint32_t>(XGetPixel(image, x, y)));
    if (image)
        XDestroyImage(image);
    return pixels;
}

} // namespace Platform::Windows
