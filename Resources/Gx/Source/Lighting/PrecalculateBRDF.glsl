// How much of light from all around a glossy surface mirrors: the mirrored part at a right angle times the first number,
// plus the second. x is the cosine between normal and eye, y the roughness.
#include "Gx/Source/Lighting/Directions.glsl"
#include "Gx/Source/Lighting/Visibility.glsl"

layout(location = 0) in vec2 texCoord;
layout(location = 0) out vec4 color;

void main() {
    float nv = texCoord.x;
    float roughness = texCoord.y;
    vec3 eye = vec3(sqrt(1 - nv * nv), 0, nv);
    vec2 sum = vec2(0);
    for (int i = 0; i < Samples; ++i) {
        vec3 facet = GetFacet(i, roughness);
        float vh = max(dot(eye, facet), 0);
        float nl = 2 * vh * facet.z - nv;
        if (nl <= 0)
            continue;
        float part = GetVisibility(nv, nl, pow(roughness, 4)) * nl * 4 * vh / facet.z;
        float slanted = pow(1 - vh, 5);
        sum += vec2(1 - slanted, slanted) * part;
    }
    color = vec4(sum / float(Samples), 0, 1);
}
