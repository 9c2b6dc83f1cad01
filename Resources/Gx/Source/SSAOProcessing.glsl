// One direction of a blur that stays on the surface.
#include "Gx/Source/HalfSurface.glsl"

uniform fcb3 { vec2 texel; } blur; // from one texel to the next, in texture coordinates
uniform sampler2D t8;              // occlusion

layout(location = 0) out float occlusion;

void main() {
    ivec2 pixel = ivec2(gl_FragCoord.xy);
    ivec2 last = ivec2(fragment.view.viewport) - 1;
    ivec2 next = ivec2(round(blur.texel * vec2(textureSize(t8, 0))));
    float depth = ReadPoint(pixel).z;
    vec3 normal = ReadNormal(pixel);
    vec2 sum = vec2(0);
    for (int i = -4; i <= 4; ++i) {
        ivec2 other = clamp(pixel + i * next, ivec2(0), last);
        if (i == 0 || (abs(ReadPoint(other).z - depth) <= 0.03 * abs(depth) && dot(ReadNormal(other), normal) >= 0.8))
            sum += vec2(texelFetch(t8, other, 0).r, 1);
    }
    occlusion = sum.x / sum.y;
}
