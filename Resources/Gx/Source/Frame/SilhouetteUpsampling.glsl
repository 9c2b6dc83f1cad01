// Enlarges a picture to one with finer silhouettes: those texels count that lie on the pixel's own surface. The faces of
// screens are painted afterwards, and count for nothing elsewhere.
#include "Gx/Source/Frame/FineTexels.glsl"

layout(location = 0) out vec4 color; // alpha: how bright, for those who smooth edges

float GetNearness(ivec2 offset) {
    ivec2 pixel = clamp(ivec2(gl_FragCoord.xy) + offset, ivec2(0), ivec2(source.size / source.ratio - 0.5));
    return 1 - texelFetch(t7_silhouetteDepth, pixel, 0).r;
}

// From one pixel to the next. Where two faces meet, a pixel lies on the one that goes on straight.
float FindSlope(float here, ivec2 next) {
    float before = GetNearness(-next);
    float after = GetNearness(next);
    float bendBefore = abs(here - 2 * before + GetNearness(-2 * next));
    float bendAfter = abs(here - 2 * after + GetNearness(2 * next));
    float limit = 1e-3 * here + 1e-7;
    return mix(here - before, after - here, (bendBefore + limit) / (bendBefore + bendAfter + 2 * limit));
}

void main() {
    float here = GetNearness(ivec2(0));
    Texels texels = ReadTexels(vec2(0), here, vec2(FindSlope(here, ivec2(1, 0)), FindSlope(here, ivec2(0, 1))));
    // A little of the others keeps edges calm that move. What is behind a screen shows through at its edges.
    vec4 weights = texels.weights * mix(texels.own + 0.1, (1 - texels.own) * 1e-4 + 1e-7, texels.isScreen);
    color.rgb = (texels.colors * weights).rgb / dot(weights, vec4(1));
    color.a = GetBrightness(color.rgb);
}
