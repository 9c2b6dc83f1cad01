#pragma once

#include "Platform/Controls/Control.h"

/// A push button with a picture, centred above the caption or alone.
namespace Platform::Controls::ImageButton {

Handle Create(Handle parent, std::string caption, uint32_t id);

/// Copies it; shown pixel by pixel. With alpha, the colours are not multiplied by it yet.
void SetPicture(Handle button, const Drawing::Pixels& picture, bool alpha);

/// In pixels, for picture and caption. Without a caption nothing is asked for: {0, 0}.
Size GetIdealSize(Handle button);

} // namespace Platform::Controls::ImageButton
