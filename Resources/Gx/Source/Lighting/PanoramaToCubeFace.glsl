// Takes a panorama to the face of a cube. Its middle lies at -z, its upper edge at +y.
#include "Gx/Source/Device/AcesCg.glsl"
#include "Gx/Source/Lighting/CubeFace.glsl"
#include "Gx/Source/Device/Light.glsl"

uniform fcb3 { int face; } cube;
uniform sampler2D t6_s1_panorama;

layout(location = 0) in vec2 texCoord;
layout(location = 0) out vec4 color;

void main() {
    vec3 direction = GetDirection(texCoord, cube.face);
    vec2 size = vec2(textureSize(t6_s1_panorama, 0));
    vec2 place = vec2(atan(direction.x, -direction.z) / 6.2831853 + 0.5, acos(clamp(direction.y, -1, 1)) / 3.14159265);
    place.y = clamp(place.y, 0.5 / size.y, 1 - 0.5 / size.y);
    // The level is chosen here: where the panorama closes, neighbours are far apart in it.
    float level = max(log2(size.x / 4 * length(dFdx(texCoord))), 0);
    color = vec4(CutLight(ToAcesCg(textureLod(t6_s1_panorama, place, level).rgb)), 1);
}
