#define FILL_LIGHT
#include "Gx/Source/Device/Screenspace.glsl"
