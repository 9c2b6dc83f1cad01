// The light of lasers on surfaces. Their pictures have no profile, and no barn doors stand before them.
#define USE_SINGLE_MASKED_APERTURE
#include "Gx/Source/Lighting/DeferredBeam.glsl"
