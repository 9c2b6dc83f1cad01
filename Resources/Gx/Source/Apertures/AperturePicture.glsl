// Light as the pictures of beams hold it: with 6 bits of mantissa, 5 in blue. Devices may cut the rest off, and grey would
// turn yellow.
vec4 RoundLight(vec3 light) {
    uvec3 bits = floatBitsToUint(max(light, vec3(0)));
    return vec4(uintBitsToFloat((bits + uvec3(1u << 16, 1u << 16, 1u << 17)) & ~uvec3(0x1FFFFu, 0x1FFFFu, 0x3FFFFu)), 1);
}
