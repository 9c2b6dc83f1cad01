// The opening of a lamp, with iris and framing shutters. Every edge is a ramp: how much light there is at 0, and how much
// less for each step further.

uniform fcb3 {
    vec2 edge;   // of a round opening, from its middle
    vec2 iris;
    vec2 stripe; // from the middle of each of the stripes that divide the opening
    float stripes;
} opening;

layout(location = 0) in vec2 place;
layout(location = 1) in vec2 inPicture;
layout(location = 3) in vec4 besideBlades;

float GetLight(vec2 ramp, float way) {
    return clamp(ramp.x - ramp.y * way, 0, 1);
}

float GetOpening() {
    float lit = GetLight(opening.edge, length(place)) * GetLight(opening.iris, length(inPicture));
    lit *= GetLight(opening.stripe, abs(fract((place.x * 0.5 + 0.5) * opening.stripes) - 0.5));
    vec4 open = clamp(besideBlades, 0, 1);
    return lit * open.x * open.y * open.z * open.w;
}
