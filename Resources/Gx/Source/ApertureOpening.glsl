// The opening of a lamp, with iris and framing shutters. Every edge is a ramp: how much light there is at 0, and how much
// less for each step further.

uniform fcb3 {
    vec4 blades[4]; // how much less to the right and down, and what there is in the middle
    vec2 edge;      // of a round opening, from its middle
    vec2 iris;
    vec2 stripe; // from the middle of each of the stripes that divide the opening
    float stripes;
    float texel; // in the picture, which reaches from -1 to 1
} opening;

float GetLight(vec2 ramp, float way) {
    return clamp(ramp.x - ramp.y * way, 0, 1);
}

// For the fragment's place in the square around the opening.
float GetOpening(vec2 place) {
    vec2 p = gl_FragCoord.xy * opening.texel - 1; // y down
    float lit = GetLight(opening.edge, length(place)) * GetLight(opening.iris, length(p));
    lit *= GetLight(opening.stripe, abs(fract((place.x * 0.5 + 0.5) * opening.stripes) - 0.5));
    for (int i = 0; i < 4; ++i)
        lit *= clamp(opening.blades[i].z - dot(opening.blades[i].xy, p), 0, 1);
    return lit;
}
