// What surfaces mirror of a panorama.
uniform fcb4 {
    float strength;
    float levels; // of the specular map
    layout(offset = 16) mat3 rotation; // row by row
} panorama;
uniform samplerCube t11_s0_environment; // as it is
uniform samplerCube t12_s0_specular;    // by glossy ones, a level for each roughness
uniform sampler2D t13_s0_mirroredPart;  // how much of it is mirrored

// Polished surfaces mirror the panorama itself: the specular map is too coarse for them.
vec3 GetMirrored(vec3 direction, float roughness) {
    vec3 soft = textureLod(t12_s0_specular, direction, roughness * (panorama.levels - 1)).rgb;
    return mix(textureLod(t11_s0_environment, direction, 0).rgb, soft, min(roughness * 10, 1));
}

vec3 MirrorPanorama(Surface surface, vec3 toEye) {
    float nv = clamp(dot(surface.normal, toEye), 0, 1);
    vec3 light = GetMirrored(reflect(-toEye, surface.normal) * panorama.rotation, surface.roughness);
    vec2 part = textureLod(t13_s0_mirroredPart, vec2(nv, surface.roughness), 0).rg;
    return Tint(GetMirroredPart(surface) * part.x + part.y, light) * (surface.occlusion * panorama.strength);
}
