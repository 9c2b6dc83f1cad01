#include "Gx/Source/Device/AcesCg.glsl"
#include "Gx/Source/Apertures/AperturePicture.glsl"

uniform sampler2D t6_s6_video;

layout(location = 0) in vec4 texCoord;
layout(location = 0) out vec4 color;

void main() {
    color = RoundLight(ToAcesCg(texture(t6_s6_video, texCoord.xy / texCoord.w).rgb));
}
