#pragma once

#include "Core/Types/String.h"
#include "Core/Types/Uuid.h"

namespace Communication::Base {

/// How a project names a live source: a media stream, or something that moves.
struct LiveBinding {
    Core::Types::Uuid identity;      ///< New each time that the source appears.
    Core::Types::String pathKey;     ///< The same each time. Without one, nothing is bound.
    Core::Types::String displayName; ///< For the user.

    friend bool operator==(const LiveBinding&, const LiveBinding&) = default;
};

} // namespace Communication::Base
