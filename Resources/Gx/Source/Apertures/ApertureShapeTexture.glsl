// The opening of a lamp with a gobo in it: one draw where the second of two would have to read what the first has drawn.
#include "Gx/Source/Apertures/ApertureGobo.glsl"
#include "Gx/Source/Apertures/ApertureOpening.glsl"
#include "Gx/Source/Apertures/AperturePicture.glsl"

layout(location = 2) in vec2 texCoord;
layout(location = 0) out vec4 color;

void main() {
    color = RoundLight(GetGobo(texCoord) * GetOpening());
}
