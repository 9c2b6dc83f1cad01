#include "Gx/Source/Device/View.glsl"

uniform vcb0 { View view; } vertex;
uniform vcb6 { vec3 apex; int slot; } laser;

layout(location = 0) in vec3 position;
layout(location = 1) in vec3 partner; // a place on the other edge of the sheet
layout(location = 6) in vec4 color;

layout(location = 0) out vec3 place;
layout(location = 1) out vec4 beam;
layout(location = 2) flat out int slot;
layout(location = 3) flat out vec3 side;     // of a sheet
layout(location = 4) out vec3 pixel;         // from the middle of the picture; the last number divides the others
layout(location = 5) flat out vec3 edges[2]; // times a pixel: how far it is from this edge, on the sheet's side of it

vec3 FindPixel(vec4 clip) {
    return vec3(clip.xy * vertex.view.viewport / 2, clip.w);
}

vec3 FindPixel(vec3 direction) {
    return FindPixel(vertex.view.projection * (vertex.view.view * vec4(direction, 0)));
}

vec3 FindEdge(vec3 apex, vec3 ray, vec3 otherRay) {
    vec3 edge = cross(apex, ray);
    return edge / ((dot(edge, otherRay) < 0 ? -1 : 1) * max(length(edge.xy), 1e-9));
}

void main() {
    place = position;
    beam = color;
    slot = laser.slot;
    side = cross(position - laser.apex, partner - laser.apex);
    gl_Position = vertex.view.projection * (vertex.view.view * vec4(position, 1));
    edges = vec3[2](vec3(0), vec3(0));
    if (color.a > 1) {
        vec3 apex = FindPixel(vertex.view.projection * (vertex.view.view * vec4(laser.apex, 1)));
        vec3 ray = FindPixel(normalize(position - laser.apex));
        vec3 otherRay = FindPixel(normalize(partner - laser.apex));
        edges = vec3[2](FindEdge(apex, ray, otherRay), FindEdge(apex, otherRay, ray));
        // All pixels that it touches, not only those with their middle in it.
        const float Margin = 0.6;
        gl_Position.xy -= edges[0].xy * (Margin * 2 * gl_Position.w) / vertex.view.viewport;
    }
    pixel = FindPixel(gl_Position);
}
