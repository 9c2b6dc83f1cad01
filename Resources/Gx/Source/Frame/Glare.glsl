// The glare for a pixel, out of both of its pictures, which lie side by side.
uniform fcb3 {
    vec2 size;                  // of the one with a quarter of the size; the other one has half of that
    vec2 corner, secondCorner; // in the target
} glare;
uniform sampler2D t6_s0_picture;

layout(location = 0) out vec4 color;

vec3 Read(vec2 corner, vec2 size, vec2 place) {
    vec2 texel = corner + clamp(place, vec2(0.5), size - 0.5);
    return textureLod(t6_s0_picture, texel / vec2(textureSize(t6_s0_picture, 0)), 0).rgb;
}

void main() {
    vec2 place = gl_FragCoord.xy;
    color = vec4(Read(glare.corner, glare.size, place / 4) + 0.9 * Read(glare.secondCorner, glare.size / 2, place / 8), 0);
}
