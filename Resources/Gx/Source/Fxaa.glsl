// Smooths edges in a finished picture: follows each edge to both of its ends, and shifts the pixels next to it by as much
// as the true edge would cover of them.
uniform fcb3 { float white; } range;
uniform sampler2D t6_s0;

layout(location = 0) in vec2 texCoord;
layout(location = 0) out vec4 color;

const int Steps = 10;

// About as the eye sees it.
float GetBrightness(vec2 place) {
    vec3 light = textureLod(t6_s0, place, 0).rgb / range.white;
    return sqrt(dot(light, vec3(0.2126, 0.7152, 0.0722)));
}

// How far the edge goes on in this direction, in texels; and how bright it is there, compared with its middle.
vec2 FollowEdge(vec2 place, vec2 next, float middle, float limit) {
    float distance = 0;
    float difference = 0;
    for (int i = 0; i < Steps; ++i) {
        distance += i < 4 ? 1.0 : i < 8 ? 2.0 : 4.0;
        difference = GetBrightness(place + next * distance) - middle;
        if (abs(difference) >= limit)
            break;
    }
    return vec2(distance, difference);
}

void main() {
    vec2 texel = 1 / vec2(textureSize(t6_s0, 0));
    vec4 here = textureLod(t6_s0, texCoord, 0);
    color = here;
    float m = GetBrightness(texCoord);
    float n = GetBrightness(texCoord - vec2(0, texel.y));
    float s = GetBrightness(texCoord + vec2(0, texel.y));
    float w = GetBrightness(texCoord - vec2(texel.x, 0));
    float e = GetBrightness(texCoord + vec2(texel.x, 0));
    float brightest = max(m, max(max(n, s), max(w, e)));
    float contrast = brightest - min(m, min(min(n, s), min(w, e)));
    if (contrast < max(0.04, brightest * 0.125))
        return;

    float nw = GetBrightness(texCoord - texel);
    float se = GetBrightness(texCoord + texel);
    float ne = GetBrightness(texCoord + vec2(texel.x, -texel.y));
    float sw = GetBrightness(texCoord + vec2(-texel.x, texel.y));
    float acrossRows = abs(nw + sw - 2 * w) + 2 * abs(n + s - 2 * m) + abs(ne + se - 2 * e);
    float acrossColumns = abs(nw + ne - 2 * n) + 2 * abs(w + e - 2 * m) + abs(sw + se - 2 * s);
    bool isHorizontal = acrossRows >= acrossColumns;

    // The side of the pixel on which the edge lies.
    float before = isHorizontal ? n : w;
    float after = isHorizontal ? s : e;
    bool isBefore = abs(before - m) >= abs(after - m);
    float other = isBefore ? before : after;
    vec2 across = (isHorizontal ? vec2(0, texel.y) : vec2(texel.x, 0)) * (isBefore ? -1 : 1);
    vec2 along = isHorizontal ? vec2(texel.x, 0) : vec2(0, texel.y);

    float middle = (m + other) / 2;
    float limit = abs(other - m) / 4;
    vec2 back = FollowEdge(texCoord + across / 2, -along, middle, limit);
    vec2 forth = FollowEdge(texCoord + across / 2, along, middle, limit);
    vec2 end = back.x < forth.x ? back : forth;
    bool isCovered = (m < middle) != (end.y < 0); // the nearer end belongs to the other side
    float shift = isCovered ? 0.5 - end.x / (back.x + forth.x) : 0;

    // Single pixels that stand out are softened, too.
    float mean = (2 * (n + s + w + e) + nw + ne + sw + se) / 12;
    float alone = smoothstep(0, 1, clamp(abs(mean - m) / contrast, 0, 1));
    color = vec4(textureLod(t6_s0, texCoord + across * max(shift, alone * alone * 0.75), 0).rgb, here.a);
}
