// The picture of a beam, blurred in one direction, or multiplied by a prism.
#include "Gx/Source/AperturePicture.glsl"

uniform sampler2DArray t6_s5; // one layer

struct Facet {
    float offset; // from the axis
    float angle;  // about the axis
    float scale;
};
uniform fcb3 {
    float size; // of the picture, in texels
    layout(offset = 8) vec2 reach; // of the blur to each side, as a part of the picture
    float spread;   // how much wider the prism makes the beam
    float rotation; // of the prism
    int facets;     // 0 for a blur
    float lensRatio;
    Facet facet[72];
} effect;

layout(location = 0) in vec2 place;
layout(location = 0) out vec4 color;

// Of a Gaussian, on each side of its middle
const int Taps = 7;

// Taps stand several texels apart. Texels of the level that is as coarse leave nothing out between them.
vec3 Blur(vec2 texCoord) {
    vec2 tap = effect.reach / Taps;
    float level = log2(max(max(tap.x, tap.y) * effect.size, 1));
    vec3 sum = vec3(0);
    float weights = 0;
    for (int i = -Taps; i <= Taps; ++i) {
        float distance = float(i) / Taps * 2.5;
        float weight = exp(-0.5 * distance * distance);
        sum += textureLod(t6_s5, vec3(texCoord + tap * i, 0), level).rgb * weight;
        weights += weight;
    }
    return sum / weights;
}

// Each facet shows the whole beam.
vec3 Multiply() {
    vec3 sum = vec3(0);
    for (int i = 0; i < effect.facets; ++i) {
        float angle = effect.facet[i].angle + effect.rotation;
        vec2 offset = 2 * effect.lensRatio * effect.facet[i].offset * vec2(cos(angle), sin(angle));
        vec2 source = (effect.spread * place - offset) / effect.facet[i].scale;
        vec2 texCoord = vec2(0.5 + source.x * 0.5, 0.5 - source.y * 0.5);
        sum += textureLod(t6_s5, vec3(texCoord, 0), 0).rgb;
    }
    return sum / effect.facets;
}

void main() {
    color = RoundLight(effect.facets > 0 ? Multiply() : Blur(vec2(0.5 + place.x * 0.5, 0.5 - place.y * 0.5)));
}
