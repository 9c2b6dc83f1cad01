#pragma once

#include "Platform/Drawing/Canvas.h"

#include <cstdint>
#include <span>

using PangoContext = struct _PangoContext;

namespace Platform::Drawing {

/// Gives all canvases their faces, as the bytes of two font files; an empty one is left out. Until then the
/// system's sans-serif serves, and always where the faces lack a letter. False, and nothing changes: no font
/// was found in them.
bool SetFonts(std::span<const uint8_t> regular, std::span<const uint8_t> bold);

/// A font ready for text layout. Valid until the next call of SetFonts.
struct LoadedFont {
    PangoContext* context = nullptr;
    int ascent = 0; ///< of a line, in whole pixels
    int descent = 0;
};

const LoadedFont& Load(const Font& font);

} // namespace Platform::Drawing
