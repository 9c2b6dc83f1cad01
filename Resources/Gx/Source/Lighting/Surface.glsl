// How a surface stands in the G-buffer.
//
//   0   base colour, as codes
//   1   normal in the world, in the first two codes; the third is 0. Where nothing was drawn, blue is 0.5
//   2   metallic, roughness or fluorescence, occlusion, flags
//   3   emitted light in cd/m2
//
// The first two have 11, 11 and 10 bits. As floats they would be too coarse, so their bits are taken as
// numbers. They are only ever fetched, never filtered.
struct Surface {
    vec3 baseColor;
    vec3 normal;
    float metallic;
    float roughness;
    float fluorescence; // of a fluorescent surface, which has the roughness 1
    float occlusion;
};

const vec3 MaxCodes = vec3(1919, 1919, 959);
const float MaxBaseColor = 1.25;
const float FluorescentFlag = 1.0 / 255;

vec3 FromCodes(uvec3 codes) {
    return uintBitsToFloat((codes + uvec3(7232, 7232, 3616)) << uvec3(17, 17, 18));
}

uvec3 ToCodes(vec3 texel) {
    return (floatBitsToUint(texel) >> uvec3(17, 17, 18)) - uvec3(7232, 7232, 3616);
}

// Octahedral: the sphere folded open into a square.
vec2 FoldNormal(vec3 normal) {
    vec2 p = normal.xy / (abs(normal.x) + abs(normal.y) + abs(normal.z));
    vec2 side = vec2(p.x < 0 ? -1 : 1, p.y < 0 ? -1 : 1);
    return normal.z < 0 ? (1 - abs(p.yx)) * side : p;
}

vec3 UnfoldNormal(vec2 p) {
    vec3 normal = vec3(p, 1 - abs(p.x) - abs(p.y));
    float under = max(-normal.z, 0);
    normal.xy -= vec2(p.x < 0 ? -under : under, p.y < 0 ? -under : under);
    return normalize(normal);
}

void PackSurface(Surface surface, out vec3 target0, out vec3 target1, out vec4 target2) {
    vec3 color = sqrt(clamp(surface.baseColor / MaxBaseColor, 0, 1));
    target0 = FromCodes(uvec3(round(color * MaxCodes)));
    target1 = FromCodes(uvec3(round((FoldNormal(surface.normal) * 0.5 + 0.5) * MaxCodes.xy), 0));
    bool isFluorescent = surface.fluorescence > 0;
    target2 = vec4(surface.metallic, isFluorescent ? surface.fluorescence : surface.roughness, surface.occlusion,
                   isFluorescent ? FluorescentFlag : 0);
}

// False where nothing was drawn.
bool UnpackSurface(vec3 target0, vec3 target1, vec4 target2, out Surface surface) {
    vec3 color = vec3(ToCodes(target0)) / MaxCodes;
    bool isFluorescent = target2.a > 0;
    surface.baseColor = color * color * MaxBaseColor;
    surface.normal = UnfoldNormal(vec2(ToCodes(target1).xy) / MaxCodes.xy * 2 - 1);
    surface.metallic = target2.r;
    surface.roughness = isFluorescent ? 1 : target2.g;
    surface.fluorescence = isFluorescent ? target2.g : 0;
    surface.occlusion = target2.b;
    return target1.b != 0.5;
}
