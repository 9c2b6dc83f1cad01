// A gobo alone: a filter for what is there.
#include "Gx/Source/Apertures/ApertureGobo.glsl"
#include "Gx/Source/Apertures/AperturePicture.glsl"

layout(location = 0) in vec2 texCoord;
layout(location = 0) out vec4 color;

void main() {
    color = RoundLight(GetGobo(texCoord));
}
