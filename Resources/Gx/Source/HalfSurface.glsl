// Depth and normals in half the size.
#include "Gx/Source/View.glsl"
#include "Gx/Source/Surface.glsl"

uniform fcb0 { View view; } fragment;
uniform sampler2D t6; // depth
uniform sampler2D t7; // normals, as in the G-buffer

vec3 ReadNormal(ivec2 pixel) {
    return UnfoldNormal(vec2(ToCodes(texelFetch(t7, pixel, 0).rgb).xy) / MaxCodes.xy * 2 - 1);
}

// In the space of the view.
vec3 ReadPoint(ivec2 pixel) {
    vec2 place = (vec2(pixel) + 0.5) / fragment.view.viewport * vec2(2, -2) + vec2(-1, 1);
    vec4 point = fragment.view.inverseProjection * vec4(place, texelFetch(t6, pixel, 0).r, 1);
    return point.xyz / point.w;
}
