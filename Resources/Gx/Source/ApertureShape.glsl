// The opening of a lamp, with iris and framing shutters.
#include "Gx/Source/AperturePicture.glsl"

uniform fcb3 {
    int isSoft;
    float iris; // 0 open to 1 closed
    int hasBlades;
    float softness;       // of soft edges, as a part of the picture's half
    vec4 bladeInsertions; // from the top, the left, the bottom and the right; 1 reaches the centre
    vec4 bladeAngles;     // in radians, clockwise
    float bladeRotation;  // of all together
    int isRound;
    int stripes; // into which it is divided,
    float fill;  // and how much of each is lit
    float size;  // of the picture, in texels
    float scale; // Everything is smaller by this.
    vec3 color;
} cell;

layout(location = 0) in vec2 place;
layout(location = 0) out vec4 color;

// `inside` is the distance to an edge, and `width` how far the edge is smeared. It lies in the middle of that.
float Cover(float inside, float width) {
    return clamp(inside / width + 0.5, 0, 1);
}

vec2 TurnClockwise(vec2 p, float angle) {
    return vec2(p.x * cos(angle) + p.y * sin(angle), p.y * cos(angle) - p.x * sin(angle));
}

void main() {
    vec2 p = (gl_FragCoord.xy / cell.size * 2 - 1) * vec2(1, -1) * cell.scale; // in the gate, y up
    float texel = 2 / cell.size * cell.scale;
    float soft = cell.isSoft != 0 ? max(cell.softness, texel) : texel;

    float lit = 1;
    if (cell.isRound != 0)
        lit = Cover(1 - length(place), soft / texel * fwidth(place.x));
    if (cell.stripes > 1) {
        float stripe = (place.x * 0.5 + 0.5) * cell.stripes;
        lit *= Cover(cell.fill / 2 - abs(fract(stripe) - 0.5), fwidth(place.x) * 0.5 * cell.stripes);
    }
    if (cell.iris > 0)
        lit *= cell.iris < 1 ? Cover(1 - cell.iris - length(p), min(soft, 1 - cell.iris)) : 0;
    if (cell.hasBlades != 0) {
        const vec2 outwards[4] = vec2[4](vec2(0, 1), vec2(-1, 0), vec2(0, -1), vec2(1, 0));
        for (int i = 0; i < 4; ++i) {
            if (cell.bladeInsertions[i] <= 0)
                continue;
            // A blade turns about the middle of its edge.
            vec2 outward = TurnClockwise(outwards[i], cell.bladeRotation);
            vec2 edge = outward * (1 - cell.bladeInsertions[i]);
            lit *= Cover(dot(edge - p, TurnClockwise(outward, cell.bladeAngles[i])), texel);
        }
    }
    color = RoundLight(cell.color * lit);
}
