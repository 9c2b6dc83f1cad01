// The mean luminance that a matt surface sees, by its normal.
#include "Gx/Source/Lighting/CubeFace.glsl"
#include "Gx/Source/Lighting/Directions.glsl"

uniform fcb3 { int face, size; } cube;
uniform samplerCube t6_s0_environment;

layout(location = 0) in vec2 texCoord;
layout(location = 0) out vec4 color;

void main() {
    mat3 frame = GetFrameAround(GetDirection(texCoord, cube.face));
    vec3 sum = vec3(0);
    for (int i = 0; i < Samples; ++i) {
        vec2 p = GetSamplePoint(i);
        float cosine = sqrt(1 - p.x);
        vec3 direction = vec3(vec2(cos(2 * Pi * p.y), sin(2 * Pi * p.y)) * sqrt(p.x), cosine);
        sum += textureLod(t6_s0_environment, frame * direction, GetLevel(cosine / Pi, cube.size)).rgb;
    }
    color = vec4(sum / float(Samples), 1);
}
