// Interleaved gradient noise from 0 to 1: neighbours differ as much as they can, and it is the same in every frame.
float GetPixelNoise() {
    return fract(52.9829189 * fract(dot(floor(gl_FragCoord.xy), vec2(0.06711056, 0.00583715))));
}
