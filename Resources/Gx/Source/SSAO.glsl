// How much of the light from all around reaches a surface, judged by what stands near it in the picture.
#include "Gx/Source/HalfSurface.glsl"
#include "Gx/Source/PixelNoise.glsl"

layout(location = 0) out float occlusion;

const int Samples = 12;
const float Radius = 0.5;         // metres
const float LargestRadius = 0.15; // of the picture's height
const float Strength = 2.2;

// In pixels.
float GetRadius(vec3 point) {
    mat4 projection = fragment.view.projection;
    float distance = (projection * vec4(point, 1)).w;
    return fragment.view.viewport.y * min(0.5 * Radius * projection[1][1] / distance, LargestRadius);
}

void main() {
    ivec2 pixel = ivec2(gl_FragCoord.xy);
    vec3 point = ReadPoint(pixel);
    vec3 normal = mat3(fragment.view.view) * ReadNormal(pixel);
    float radius = GetRadius(point);
    float turn = GetPixelNoise() * 6.2831853;
    ivec2 last = ivec2(fragment.view.viewport) - 1;
    float sum = 0;
    for (int i = 0; i < Samples; ++i) {
        float angle = turn + float(i) * 2.3999632; // the golden angle
        vec2 offset = vec2(cos(angle), sin(angle)) * radius * (float(i) + 0.5) / float(Samples);
        vec3 way = ReadPoint(clamp(ivec2(gl_FragCoord.xy + offset), ivec2(0), last)) - point;
        float size = max(length(way), 1e-5);
        float near = max(1 - size * size / (Radius * Radius), 0);
        sum += max(dot(way, normal) - 0.002 * length(point), 0) / size * near;
    }
    occlusion = clamp(1 - Strength * sum / float(Samples), 0, 1);
}
