#pragma once

#include "Models/Surface.h"

// The head of a figure of 1.75 m, in metres. The origin is 1.53 m above the floor, and the neck ends in the
// collar.

Surface CreateHead();
Surface CreateEyes();
Surface CreateLips();
/// What is dark in any light: irises, lashes, nostrils, the line between the lips, and the brows of bald
/// heads.
Surface CreateFeatures();
Surface CreateBrows(); ///< They belong to the hair.

Surface CreateShortHair();
Surface CreateLongHair();
Surface CreateMoustache();
Surface CreateBeard();
