#pragma once

#include "Core/Imaging/Image.h"

namespace Core::Imaging {

/// The picture with the colour of the nearest visible pixel in those that are wholly transparent. They stay
/// transparent, but smoothing mixes their colour into the rim: a white icon would get a dark one. The same
/// image when nothing has to change.
Types::Ref<const Image> FillTransparentPixels(Types::Ref<const Image> image);

} // namespace Core::Imaging
