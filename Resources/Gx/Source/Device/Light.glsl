// Light in the targets of a frame: luminance in cd/m2, linear, in ACEScg.
const float MaxLight = 60000;

// Light as it may be stored, and as it is read from where broken texels may be. It keeps its hue. What is no number
// becomes 0, so that one bad pixel can't spread through blur and exposure.
vec3 CutLight(vec3 light) {
    const float Infinity = 1e30;
    vec3 sound = mix(clamp(light, 0, Infinity), vec3(0), isnan(light));
    return sound * (MaxLight / max(max(sound.r, sound.g), max(sound.b, MaxLight)));
}

float GetLuminance(vec3 light) {
    return dot(light, vec3(0.2722287, 0.6740818, 0.0536895));
}
