// The mean of what an LED panel shows of its picture, for the soft light that it leaves in the room.
#include "Gx/Source/Device/AcesCg.glsl"
#include "Gx/Source/Device/Light.glsl"

uniform fcb3 {
    vec3 light;
    vec2 corner; // of the part that it shows
    vec2 across;
    vec2 up;
} panel;
uniform sampler2D t6_s1_picture;

layout(location = 0) out vec4 color;

void main() {
    const int Looks = 4; // each way; four texels are read at once
    vec2 size = vec2(textureSize(t6_s1_picture, 0));
    float texels = max(length(panel.across * size), length(panel.up * size));
    float level = ceil(max(log2(texels / float(2 * Looks)), 0));
    vec3 sum = vec3(0);
    for (int y = 0; y < Looks; ++y)
        for (int x = 0; x < Looks; ++x) {
            vec2 place = (vec2(x, y) + 0.5) / float(Looks);
            sum += textureLod(t6_s1_picture, panel.corner + panel.across * place.x + panel.up * place.y, level).rgb;
        }
    color = vec4(CutLight(panel.light * ToAcesCg(sum / float(Looks * Looks))), 1);
}
