// What the programs of an LED panel share.
#include "Gx/Source/Device/MirrorPlane.glsl"

uniform fcb3 {
    mat4 toPicture; // from metres on the face
    vec2 pitch;     // from one LED to the next, in metres
    vec3 light;     // of white, in cd/m2
} panel;

layout(location = 0) in vec2 face;
layout(location = 1) in vec3 place;

// A mask repeats with each LED. From afar only its mean is left. It is softer than pixels are, or else both make patterns.
float ReadMask(sampler2D mask, vec2 place, float ledsPerPixel) {
    const float Levels = 7.7; // 128 texels
    return textureLod(mask, fract(place), Levels + log2(max(ledsPerPixel, 1e-3))).a;
}

float GetMeanOfMask(sampler2D mask) {
    return textureLod(mask, vec2(0.5), 7).a;
}

float GetLedsPerPixel(vec2 place) {
    return max(length(dFdx(place)), length(dFdy(place)));
}
