// The panorama as one sees it.
#include "Gx/Source/Device/Light.glsl"

uniform fcb3 { float level, brightness; } background;
uniform samplerCube t6_s0_environment;

layout(location = 0) in vec3 direction;
layout(location = 0) out vec4 color;

void main() {
    color = vec4(CutLight(textureLod(t6_s0_environment, direction, background.level).rgb * background.brightness), 1);
}
