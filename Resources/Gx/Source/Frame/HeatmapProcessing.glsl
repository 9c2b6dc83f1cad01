// The colours of a heatmap, from blue over green and yellow to red, where lux were measured.
#include "Gx/Source/Device/Light.glsl"

uniform fcb3 {
    vec2 usedPart; // of the measured picture
    float least, most;
} lux;
uniform sampler2D t6_s2_illuminance;

layout(location = 0) in vec2 texCoord;
layout(location = 0) out vec4 color;

void main() {
    vec4 measured = textureLod(t6_s2_illuminance, texCoord * lux.usedPart, 0);
    if (measured.a > 0.5)
        discard;
    const vec3 colors[] = vec3[](vec3(0, 0.05, 0.6), vec3(0, 0.5, 0.1), vec3(0.9, 0.8, 0), vec3(0.8, 0.02, 0));
    float place = clamp((GetLuminance(measured.rgb) - lux.least) / (lux.most - lux.least), 0, 1) * 3;
    int below = min(int(place), 2);
    color = vec4(mix(colors[below], colors[below + 1], place - float(below)), 1);
}
