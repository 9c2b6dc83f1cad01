// One colour: that of a filter, or black.
#include "Gx/Source/Apertures/AperturePicture.glsl"

uniform fcb3 { vec3 color; } filterLight;

layout(location = 0) in vec2 place;
layout(location = 0) out vec4 color;

void main() {
    color = RoundLight(filterLight.color);
}
