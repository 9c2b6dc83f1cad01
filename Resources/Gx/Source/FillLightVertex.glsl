#define FILL_LIGHT
#include "Gx/Source/Screenspace.glsl"
