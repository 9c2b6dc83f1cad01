#include "Gx/Source/Screenspace.glsl"
