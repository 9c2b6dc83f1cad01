// The picture of a beam, blurred in one direction, or multiplied by a prism.
#include "Gx/Source/Apertures/AperturePicture.glsl"

uniform sampler2DArray t6_s5_picture; // one layer

struct Facet {
    float offset; // from the axis
    float angle;  // about the axis
    float scale;
};
uniform fcb3 {
    float level;     // of the source
    int taps;        // texels of a blur, on each side of its middle; 0 for a prism
    float reach;     // the same with its fraction
    int isVertical;
    float spread;    // how much wider the prism makes the beam
    float rotation;  // of the prism
    int facets;
    float lensRatio;
    Facet facet[72];
} effect;

layout(location = 0) in vec2 place;
layout(location = 0) out vec4 color;

// By a Gaussian that ends at 2.5 times its deviation. Source and target have the same size.
vec3 Blur() {
    int level = int(effect.level);
    ivec2 place = ivec2(gl_FragCoord.xy);
    ivec2 last = textureSize(t6_s5_picture, level).xy - 1;
    vec3 sum = vec3(0);
    float weights = 0;
    for (int i = -effect.taps; i <= effect.taps; ++i) {
        float distance = float(i) / effect.reach;
        float weight = exp(-3.125 * distance * distance);
        ivec2 texel = place + (effect.isVertical != 0 ? ivec2(0, i) : ivec2(i, 0));
        sum += texelFetch(t6_s5_picture, ivec3(clamp(texel, ivec2(0), last), 0), level).rgb * weight;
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
        sum += textureLod(t6_s5_picture, vec3(0.5 + source.x * 0.5, 0.5 - source.y * 0.5, 0), effect.level).rgb;
    }
    return sum / effect.facets;
}

void main() {
    color = RoundLight(effect.taps > 0 ? Blur() : Multiply());
}
