#pragma once

#include "Communication/Base/LaserImage.h"
#include "Core/Types/Color.h"
#include "Core/Types/Ref.h"
#include "Core/Types/String.h"

namespace Interoperability::WaveFront {

class LaserImageImporter {
public:
    /// The lines of a model in the asset pack, seen from above: x and -z, each from 0 to 1. Between lines
    /// that don't follow each other the beam is off. Null when there is no such item.
    static Core::Types::Ref<Communication::Base::LaserImage> ImportLaserImage(const Core::Types::String& name,
                                                                              Core::Types::Color color);
};

} // namespace Interoperability::WaveFront
