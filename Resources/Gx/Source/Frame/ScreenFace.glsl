// The face of a screen in a picture with finer silhouettes than its light. Only texels count that lie on the face.
#include "Gx/Source/Frame/FineTexels.glsl"

layout(location = 0) in vec2 face;
layout(location = 0, index = 0) out vec4 color; // alpha: how bright, for those who smooth edges
layout(location = 0, index = 1) out vec4 cover; // how much of what is there it hides

void main() {
    vec2 right = dFdx(face);
    vec2 down = dFdy(face);
    vec2 pixel = sqrt(right * right + down * down);
    vec2 covered = clamp((min(face + pixel / 2, 1) - max(face - pixel / 2, 0)) / pixel, 0, 1);

    // Pixels whose middle lies beyond the edge look back to it.
    vec2 back = clamp(face, 0, 1) - face;
    vec2 move = vec2(back.x * down.y - back.y * down.x, right.x * back.y - right.y * back.x) /
                (right.x * down.y - right.y * down.x);
    float here = 1 - gl_FragCoord.z;
    Texels texels = ReadTexels(clamp(move, -1, 1), here, -vec2(dFdx(gl_FragCoord.z), dFdy(gl_FragCoord.z)));
    vec4 weights = texels.weights * (texels.own + 1e-3) * vec4(texels.isScreen);
    float total = dot(weights, vec4(1));
    if (total == 0 || 1 - texelFetch(t7_silhouetteDepth, ivec2(gl_FragCoord.xy), 0).r > here * 1.0003 + 2e-7)
        discard;
    cover = vec4(covered.x * covered.y);
    color.rgb = (texels.colors * weights).rgb * (cover.a / total);
    color.a = GetBrightness(color.rgb);
}
