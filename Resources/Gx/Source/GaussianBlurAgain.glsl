#define HAS_DISTANCE
#include "Gx/Source/GaussianBlur.glsl"
