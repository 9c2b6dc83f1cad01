// The same over one layer of the target. The draw's data say which.
#define CHOOSES_LAYER
#include "Gx/Source/Device/Screenspace.glsl"
