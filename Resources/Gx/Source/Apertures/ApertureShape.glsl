// The opening of a lamp alone.
#include "Gx/Source/Apertures/ApertureOpening.glsl"
#include "Gx/Source/Apertures/AperturePicture.glsl"

layout(location = 0) out vec4 color;

void main() {
    color = RoundLight(vec3(GetOpening()));
}
