// What a glossy surface mirrors, by the direction of the mirrored eye.
#include "Gx/Source/Lighting/CubeFace.glsl"
#include "Gx/Source/Lighting/Directions.glsl"

uniform fcb3 { int face, size; float roughness; } cube;
uniform samplerCube t6_s0_environment;

layout(location = 0) in vec2 texCoord;
layout(location = 0) out vec4 color;

void main() {
    vec3 middle = GetDirection(texCoord, cube.face);
    float level = max(log2(float(cube.size) * length(dFdx(texCoord))), 0); // of a plain copy
    if (cube.roughness == 0) {
        color = textureLod(t6_s0_environment, middle, level);
        return;
    }
    mat3 frame = GetFrameAround(middle);
    float a2 = pow(cube.roughness, 4);
    vec4 sum = vec4(0);
    for (int i = 0; i < Samples; ++i) {
        vec3 facet = GetFacet(i, cube.roughness);
        vec3 direction = 2 * facet.z * facet - vec3(0, 0, 1);
        if (direction.z <= 0)
            continue;
        float spread = facet.z * facet.z * (a2 - 1) + 1;
        float density = a2 / (Pi * spread * spread) / 4;
        vec3 light = textureLod(t6_s0_environment, frame * direction, GetLevel(density, cube.size)).rgb;
        sum += vec4(light, 1) * direction.z;
    }
    color = vec4(sum.rgb / sum.a, 1);
}
