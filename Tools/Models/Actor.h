#pragma once

#include "Models/Surface.h"

#include <string_view>

/// A part of the built-in figure, for instance "ActorHeadBase"; without triangles for an unknown name.
Surface CreateActorPart(std::string_view name);
