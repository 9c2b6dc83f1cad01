// How much of the light from all around reaches a surface, judged by what stands near it in the picture. Half the size of
// the G-buffer: one texel of four counts.
#include "Gx/Source/Frame/PixelNoise.glsl"
#include "Gx/Source/Lighting/Surface.glsl"
#include "Gx/Source/Device/FragmentView.glsl"

uniform fcb3 { int texelsPerPixel; } depth;
uniform sampler2D t6_depth;
uniform sampler2D t7_normals; // normals, as in the G-buffer

layout(location = 0) out vec4 color; // and what the blur knows the surface by: its normal, as long as it is far away

const int Samples = 12;
const float Radius = 0.5;         // metres
const float LargestRadius = 0.15; // of the picture's height
const float Strength = 2.2;
const mat2 GoldenTurn = mat2(-0.7373689, 0.6754903, -0.6754903, -0.7373689);

// In the space of the view.
vec3 ReadPoint(ivec2 pixel) {
    vec2 place = (vec2(pixel) + 0.5) / fragment.view.viewport * vec2(2, -2) + vec2(-1, 1);
    float z = texelFetch(t6_depth, pixel * depth.texelsPerPixel, 0).r;
    // Views don't turn what they project, so most of the matrix is empty.
    mat4 toView = fragment.view.inverseProjection;
    vec3 point = vec3(toView[0].x * place.x, toView[1].y * place.y, 0) + toView[2].xyz * z + toView[3].xyz;
    return point / (toView[2].w * z + toView[3].w);
}

// In pixels.
float GetRadius(vec3 point) {
    mat4 projection = fragment.view.projection;
    float distance = (projection * vec4(point, 1)).w;
    return fragment.view.viewport.y * min(0.5 * Radius * projection[1][1] / distance, LargestRadius);
}

void main() {
    ivec2 pixel = ivec2(gl_FragCoord.xy);
    vec3 point = ReadPoint(pixel);
    vec2 codes = vec2(ToCodes(texelFetch(t7_normals, pixel * 2, 0).rgb).xy);
    vec3 normal = mat3(fragment.view.view) * UnfoldNormal(codes / MaxCodes.xy * 2 - 1);
    float radius = GetRadius(point);
    float turn = GetPixelNoise() * 6.2831853;
    vec2 direction = vec2(cos(turn), sin(turn)) * radius / float(Samples);
    ivec2 last = ivec2(fragment.view.viewport) - 1;
    float sum = 0;
    for (int i = 0; i < Samples; ++i) {
        vec2 offset = direction * (float(i) + 0.5);
        direction = GoldenTurn * direction;
        vec3 way = ReadPoint(clamp(ivec2(gl_FragCoord.xy + offset), ivec2(0), last)) - point;
        float size = max(length(way), 1e-5);
        float near = max(1 - size * size / (Radius * Radius), 0);
        sum += max(dot(way, normal) - 0.002 * length(point), 0) / size * near;
    }
    float occlusion = clamp(1 - Strength * sum / float(Samples), 0, 1);
    color = vec4(occlusion, normal * min(-point.z, 60000));
}
