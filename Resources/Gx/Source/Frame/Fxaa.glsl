// Smooths edges in a finished picture: follows each edge to both of its ends, and shifts the pixels next to it by as much
// as the true edge would cover of them.
//
// Software renderers run both sides of every branch, and loops of a known length without leaving them early. So the number
// of steps comes from outside.
uniform fcb3 {
    float white;
    int steps;       // along an edge
    int singleSteps; // The first ones go on by a single texel. Later ones may miss small things at its end.
    float softness;  // from 0 to 1, of single pixels that stand out
    ivec2 last;      // pixel of the part that is used
} edge;
uniform sampler2D t6_picture; // with the brightness in alpha, about as the eye sees it

layout(location = 0) in vec2 texCoord;
layout(location = 0) out vec4 color;

vec4 Read(ivec2 texel) { return texelFetch(t6_picture, clamp(texel, ivec2(0), edge.last), 0); }

// How far the edge goes on in this direction, in texels; and how bright it is there, compared with its middle.
vec2 FollowEdge(ivec2 place, ivec2 across, ivec2 next, float middle, float limit) {
    int distance = 0;
    float difference = 0;
    int i = 0;
    do {
        distance += i < edge.singleSteps ? 1 : i < 8 ? 2 : 4;
        ivec2 there = place + next * distance;
        difference = (Read(there).a + Read(there + across).a) / 2 - middle;
    } while (++i < edge.steps && abs(difference) < limit);
    return vec2(distance, difference);
}

void main() {
    ivec2 place = ivec2(gl_FragCoord.xy);
    vec4 here = Read(place);
    color = vec4(here.rgb, 1);
    float m = here.a;
    float n = Read(place + ivec2(0, -1)).a;
    float s = Read(place + ivec2(0, 1)).a;
    float w = Read(place + ivec2(-1, 0)).a;
    float e = Read(place + ivec2(1, 0)).a;
    float brightest = max(m, max(max(n, s), max(w, e)));
    float contrast = brightest - min(m, min(min(n, s), min(w, e)));
    if (contrast < max(0.04 * sqrt(edge.white), brightest * 0.125))
        return;

    float nw = Read(place + ivec2(-1, -1)).a;
    float se = Read(place + ivec2(1, 1)).a;
    float ne = Read(place + ivec2(1, -1)).a;
    float sw = Read(place + ivec2(-1, 1)).a;
    float acrossRows = abs(nw + sw - 2 * w) + 2 * abs(n + s - 2 * m) + abs(ne + se - 2 * e);
    float acrossColumns = abs(nw + ne - 2 * n) + 2 * abs(w + e - 2 * m) + abs(sw + se - 2 * s);
    bool isHorizontal = acrossRows >= acrossColumns;

    // The side of the pixel on which the edge lies.
    float before = isHorizontal ? n : w;
    float after = isHorizontal ? s : e;
    bool isBefore = abs(before - m) >= abs(after - m);
    float other = isBefore ? before : after;
    ivec2 along = isHorizontal ? ivec2(1, 0) : ivec2(0, 1);
    ivec2 across = isBefore ? -along.yx : along.yx;

    float middle = (m + other) / 2;
    float limit = abs(other - m) / 4;
    vec2 back = FollowEdge(place, across, -along, middle, limit);
    vec2 forth = FollowEdge(place, across, along, middle, limit);
    vec2 end = back.x < forth.x ? back : forth;
    bool isCovered = (m < middle) != (end.y < 0); // the nearer end belongs to the other side
    float shift = isCovered ? 0.5 - end.x / (back.x + forth.x) : 0;

    // Single pixels that stand out are softened, too.
    float mean = (2 * (n + s + w + e) + nw + ne + sw + se) / 12;
    float alone = smoothstep(0, 1, clamp(abs(mean - m) / contrast, 0, 1));
    color.rgb = mix(here.rgb, Read(place + across).rgb, max(shift, alone * alone * edge.softness));
}
