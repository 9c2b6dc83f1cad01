// The mean of a lamp's picture, for the soft light that it leaves in the room.
#include "Gx/Source/Light.glsl"

uniform fcb3 { vec3 light; int slot; } lamp;
uniform sampler2DArray t6_s0_pictures;

layout(location = 0) out vec4 color;

void main() {
    int level = textureQueryLevels(t6_s0_pictures) - 1; // It still has several texels. Four are read at once.
    ivec2 looks = max(textureSize(t6_s0_pictures, level).xy / 2, ivec2(1));
    vec3 sum = vec3(0);
    for (int y = 0; y < looks.y; ++y)
        for (int x = 0; x < looks.x; ++x)
            sum += textureLod(t6_s0_pictures, vec3((vec2(x, y) + 0.5) / vec2(looks), lamp.slot), float(level)).rgb;
    color = vec4(CutLight(lamp.light * sum / float(looks.x * looks.y)), 1);
}
