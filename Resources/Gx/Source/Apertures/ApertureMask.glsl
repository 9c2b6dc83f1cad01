// Which part of its quad an opening fills. Lighting fixtures number the shapes.
#include "Gx/Source/Device/MirrorPlane.glsl"

layout(location = 0) in vec3 place;
layout(location = 1) in vec2 inCell;
layout(location = 2) flat in ivec4 lamp;
layout(location = 3) flat in vec3 outwards;

const int Round = 1;
const int Ribbed = 3; // round, with a pattern in the glass
const int Rectangle = 4;
const int Ring = 5;

// From 0 to 1. `ring` has its hole, where it starts, and how far it goes.
float GetMask(vec4 ring) {
    int shape = lamp.z;
    vec2 beside = abs(inCell);
    float reach = shape == Rectangle ? max(beside.x, beside.y) : length(inCell);
    float softness = max(fwidth(reach), 0.005);
    float mask = clamp((1 - reach) / softness + 0.5, 0, 1);
    if (shape == Ring) {
        const float fullTurn = 6.2831853;
        float turn = mod(atan(inCell.y, inCell.x) - ring.y, fullTurn);
        mask *= clamp((reach - ring.x) / softness + 0.5, 0, 1) * (turn <= ring.z || ring.z >= fullTurn - 0.001 ? 1 : 0);
    }
    if (shape == Ribbed) {
        vec2 ribs = 0.5 + 0.5 * cos(inCell * 15 * 3.14159265);
        mask *= 0.6 + 0.4 * ribs.x * ribs.y;
    }
    return IsBehindMirror(place) ? 0 : mask;
}
