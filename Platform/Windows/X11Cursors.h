#pragma once

#include "Platform/Windows/Display.h"
#include "Platform/Windows/X11Connection.h"

#include <array>
#include <deque>

namespace Platform::Windows {

/// Cursors of the user's theme, and those made from pictures.
class X11Cursors {
public:
    explicit X11Cursors(X11Connection& connection) : connection_(connection) {}

    ::Cursor Find(const Cursor& cursor);

private:
    ::Cursor Make(const CursorPicture& picture);

    X11Connection& connection_;
    std::array<::Cursor, 8> shapes_{}; ///< by kind
    std::deque<std::pair<std::shared_ptr<const CursorPicture>, ::Cursor>> pictures_;
};

} // namespace Platform::Windows
