// The mean of an LED panel's picture, for the soft light that it leaves in the room.
#include "Gx/Source/Device/AcesCg.glsl"
#include "Gx/Source/Device/Light.glsl"

uniform fcb3 { vec3 light; } panel;
uniform sampler2D t6_s0_picture;

layout(location = 0) out vec4 color;

void main() {
    int level = max(textureQueryLevels(t6_s0_picture) - 4, 0); // Live pictures have a single one.
    ivec2 looks = clamp(textureSize(t6_s0_picture, level) / 2, ivec2(1), ivec2(16)); // Four texels are read at once.
    vec3 sum = vec3(0);
    for (int y = 0; y < looks.y; ++y)
        for (int x = 0; x < looks.x; ++x)
            sum += textureLod(t6_s0_picture, (vec2(x, y) + 0.5) / vec2(looks), float(level)).rgb;
    color = vec4(CutLight(panel.light * ToAcesCg(sum / float(looks.x * looks.y))), 1);
}
