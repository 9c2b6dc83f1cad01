// What a lamp sees, for Shadow.glsl, out of the depths of what stands in its light.
#include "Gx/Source/Device/View.glsl"

uniform fcb0 { View view; } fragment;
uniform fcb3 { int samples; } depths;

#ifdef MULTISAMPLED
uniform sampler2DMS t6_depths;
#else
uniform sampler2D t6_depths;
#endif

layout(location = 0) out vec4 moments;

void main() {
    vec2 place = gl_FragCoord.xy / fragment.view.viewport * vec2(2, -2) + vec2(-1, 1);
    vec4 ray = fragment.view.inverseProjection * vec4(place, 1, 1);
    float stretch = length(ray.xyz) / abs(ray.z); // the distance by the depth along the axis
    mat4 projection = fragment.view.projection;

    moments = vec4(0);
    int i = 0;
    do {
        float depth = texelFetch(t6_depths, ivec2(gl_FragCoord.xy), i).r;
        float distance = abs(projection[3][2] / (depth + projection[2][2])) * stretch;
#ifdef USE_VSM
        distance = depth < 1 ? distance / fragment.view.far : 1;
        moments += vec4(distance, distance * distance, 0, 1);
#else
        distance = depth < 1 ? distance : 1e4;
        float square = distance * distance;
        moments += vec4(distance, square, square * distance, square * square);
#endif
    } while (++i < depths.samples);
    moments /= float(depths.samples);
}
