// One direction of a blur that stays on the surface.
uniform fcb3 { ivec2 next, last; } blur; // from one texel to the next; the last one
uniform sampler2D t6_occlusion; // occlusion, and normals as long as the surface is far away

layout(location = 0) out vec4 color;

void main() {
    ivec2 pixel = min(ivec2(gl_FragCoord.xy), blur.last);
    vec4 here = texelFetch(t6_occlusion, pixel, 0);
    float distance = length(here.yzw);
    vec2 sum = vec2(here.r, 1);
    for (int i = -4; i <= 4; ++i) {
        vec4 other = texelFetch(t6_occlusion, clamp(pixel + i * blur.next, ivec2(0), blur.last), 0);
        float otherDistance = length(other.yzw);
        bool isSame = i != 0 && abs(otherDistance - distance) <= 0.03 * distance &&
                      dot(other.yzw, here.yzw) >= 0.8 * distance * otherDistance;
        sum += isSame ? vec2(other.r, 1) : vec2(0);
    }
    color = vec4(sum.x / sum.y, here.yzw);
}
