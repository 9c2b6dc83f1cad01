// The openings of a lamp on their way to the picture: six vertices for each, without buffers. Each program has the
// matrix of the lamp's face from somewhere else: it reaches from 0 to 1, and z points outwards.
#include "Gx/Source/Device/View.glsl"
#include "Gx/Source/Device/LightsVertex.glsl"

uniform vcb0 { View view; } vertex;

layout(location = 0) out vec3 place;
layout(location = 1) out vec2 inCell;    // from -1 to 1
layout(location = 2) flat out ivec4 lamp; // slot, opening, shape, and the bits of the area of all openings
layout(location = 3) flat out vec3 outwards;

void PlaceOpening(mat4 face, uvec4 data) {
    const vec2 corners[] = vec2[](vec2(-1, -1), vec2(1, -1), vec2(1, 1), vec2(1, 1), vec2(-1, 1), vec2(-1, -1));
    int opening = int(data.y) + gl_VertexID / 6;
    vec4 cell = texelFetch(vt3_cells, opening);
    inCell = corners[gl_VertexID % 6];
    lamp = ivec4(data.x, opening, data.zw);
    outwards = normalize(face[2].xyz);
    place = (face * vec4(cell.xy + inCell * cell.zw / 2, 0, 1)).xyz + outwards * 0.002;
    bool isSeen = dot(vertex.view.camera - (face * vec4(0.5, 0.5, 0, 1)).xyz, outwards) > 0; // not from behind
    gl_Position = isSeen ? vertex.view.projection * (vertex.view.view * vec4(place, 1)) : vec4(0, 0, -2, 1);
}
