// The opening of a lamp with a gobo in it: one draw where the second of two would have to read what the first has drawn.
#include "Gx/Source/ApertureGobo.glsl"
#include "Gx/Source/ApertureOpening.glsl"
#include "Gx/Source/AperturePicture.glsl"

uniform fcb4 { mat4 matrix; } gobo; // from the picture, which reaches from -1 to 1 with y down, to texture coordinates

layout(location = 0) in vec2 place;
layout(location = 0) out vec4 color;

void main() {
    vec2 p = gl_FragCoord.xy * opening.texel - 1;
    color = RoundLight(GetGobo((gobo.matrix * vec4(p, 0, 1)).xy) * GetOpening(place));
}
