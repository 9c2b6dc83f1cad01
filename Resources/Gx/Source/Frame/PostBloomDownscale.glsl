// The light that will glare, in a quarter of the size: the plain mean of 4 x 4 pixels, or else small bright lamps would
// hardly count.
#include "Gx/Source/Device/Light.glsl"

uniform fcb3 {
    ivec2 corner; // of the picture in its target
    float strength;
} bloom;
uniform sampler2D t6_picture;

layout(location = 0) out vec4 color;

void main() {
    ivec2 first = (ivec2(gl_FragCoord.xy) - bloom.corner) * 4;
    vec3 sum = vec3(0);
    vec3 infinite = vec3(0);
    for (int y = 0; y < 4; ++y)
        for (int x = 0; x < 4; ++x) {
            vec3 light = texelFetch(t6_picture, first + ivec2(x, y), 0).rgb;
            sum += CutLight(light);
            infinite += vec3(isinf(light));
        }
    // Several infinite pixels are a lamp that is too bright for the target. A single one is broken.
    sum -= MaxLight * vec3(equal(infinite, vec3(1)));
    color = vec4(sum * bloom.strength / 16, 1);
}
