// The mean of a lamp's picture, for the soft light that it leaves in the room.
#include "Gx/Source/Device/Light.glsl"

uniform fcb3 { vec3 light; int slot; } lamp;
uniform sampler2DArray t6_s0_pictures;

layout(location = 0) out vec4 color;

const float Smallest = 99; // There is a level with four texels.

void main() {
    color = vec4(CutLight(lamp.light * textureLod(t6_s0_pictures, vec3(0.5, 0.5, lamp.slot), Smallest).rgb), 1);
}
