#include "Gx/Source/Device/Screenspace.glsl"
