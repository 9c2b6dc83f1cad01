#include "Gx/Source/Device/AcesCg.glsl"
#include "Gx/Source/Apertures/AperturePicture.glsl"

layout(location = 0) in vec4 vertexColor;
layout(location = 0) out vec4 color;

void main() {
    color = vec4(RoundLight(ToAcesCg(vertexColor.rgb)).rgb, vertexColor.a);
}
