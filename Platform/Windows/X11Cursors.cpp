/*
 * Turns a Cursor into a cursor of the server and keeps it, so that later requests for the same one
 * find it again. Find looks up shapes by their kind and pictures by their pointer, and Make
 * uploads the pixels of a picture. Both caches hold plain ids, where 0 stands for no cursor.
 */
#include "Platform/Windows/X11Cursors.h"

#include <X11/Xcursor/Xcursor.h>

namespace Platform::Windows {

namespace {

constexpr size_t MostPictures = 32;

const char* ThemeName(Cursor::Kind kind) {
    switch (kind) {
    case Cursor::Kind::Wait:
        return "watch";
    case Cursor::Kind::Cross:
        return "crosshair";
    case Cursor::Kind::Text:
        return "xterm";
    case Cursor::Kind::SizeHorizontal:
        return "sb_h_double_arrow";
    case Cursor::Kind::SizeVertical:
        return "sb_v_double_arrow";
    default:
        return "left_ptr";
    }
}

const CursorPicture& EmptyPicture() {
    static const CursorPicture picture{{0}, {1, 1}, {0, 0}};
    return picture;
}

/// The server wants colours that are multiplied by their alpha.
uint32_t Multiply(uint32_t pixel) {
    const uint32_t alpha = pixel >> 24;
    uint32_t result = alpha << 24;
    // With 0x80FF0000, alpha is 128 and red becomes 255 * 128 / 255 = 128, so the result is
    // 0x80800000.
    for (const int shift : {0, 8, 16})
        result |= (pixel >> shift & 0xFF) * alpha / 255 << shift;
    return result;
}

} // namespace

::Cursor X11Cursors::Find(const Cursor& cursor) {
    // The kind Picture without a picture ends up here as well, and ThemeName gives it the arrow.
    if (cursor.kind != Cursor::Kind::Picture || !cursor.picture) {
        ::Cursor& shape = shapes_[static_cast<size_t>(cursor.kind)];
        // 0 means not made yet. A shape that couldn't be loaded stays 0 and is tried again at the
        // next call.
        if (!shape) {
            shape = cursor.kind == Cursor::Kind::Hidden
                        ? Make(EmptyPicture())
                        : XcursorLibraryLoadCursor(connection_.display, ThemeName(cursor.kind));
        }
        return shape;
    }
    // The list shares ownership of the pictures, so the address of one can't come back for another
    // while its entry exists.
    for (const auto& [picture, made] : pictures_)
        if (picture == cursor.picture)
            return made;
    if (pictures_.size() == MostPictures) { // The server keeps one that a window still shows.
        XFreeCursor(connection_.display, pictures_.front().second);
        pictures_.pop_front();
    }
    return pictures_.emplace_back(cursor.picture, Make(*cursor.picture)).second;
}

::Cursor X11Cursors::Make(const CursorPicture& picture) {
    const size_t count = static_cast<size_t>(picture.size.width) * static_cast<size_t>(picture.size.height);
    XcursorImage* image = XcursorImageCreate(picture.size.width, picture.size.height);
    if (!image || picture.pixels.size() < count) {
        XcursorImageDestroy(image);
        return NoResource; // the parent's
    }
    image->xhot = static_cast<XcursorDim>(picture.hotSpot.x);
    image->yhot = static_cast<XcursorDim>(picture.hotSpot.y);
    std::transform(picture.pixels.begin(), picture.pixels.begin() + static_cast<ptrdiff_t>(count),
                   image->pixels, Multiply);
    const ::Cursor cursor = XcursorImageLoadCursor(connection_.display, image);
    XcursorImageDestroy(image);
    return cursor;
}

} // namespace Platform::Windows
