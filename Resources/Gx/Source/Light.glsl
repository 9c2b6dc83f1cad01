// Light in the targets of a frame: luminance in cd/m2, linear, in ACEScg.
const float MaxLight = 60000;

// Light as it may be stored, and as it is read from where broken texels may be. What is no number becomes 0, so that one
// bad pixel can't spread through blur and exposure.
vec3 CutLight(vec3 light) {
    return mix(clamp(light, 0, MaxLight), vec3(0), isnan(light));
}

float GetLuminance(vec3 light) {
    return dot(light, vec3(0.2722287, 0.6740818, 0.0536895));
}
