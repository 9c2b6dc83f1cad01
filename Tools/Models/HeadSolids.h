#pragma once

#include "Models/Solid.h"

// What the head is made of, in millimetres. The right side is at negative x.

constexpr float Millimetre = 0.001f; ///< Finished parts are in metres.

const Vector EyeCentre{-32, 108, 42.2f};
constexpr float EyeRadius = 16;
const Vector HeadCentre{0, 90, -10};

/// Without ears.
const Solid& GetScalp();
/// With closed eyes.
const Solid& GetBlindHead();
