// The surface of a body, as its material has it. Whoever includes this has the block `fragment`.
#include "Gx/Source/Scene/Material.glsl"
#include "Gx/Source/Lighting/Surface.glsl"
#include "Gx/Source/Device/AcesCg.glsl"

uniform fcb1 { Material material; } looks;
uniform sampler2D t15_s7_baseColor;
uniform sampler2D t18_s7_metallic;
uniform sampler2D t16_s7_roughness;
uniform sampler2D t17_s7_normal;
uniform sampler2D t20_s7_occlusion;
uniform sampler2D t21_s7_fluorescence;
uniform sampler2D t19_s7_luminance;

layout(location = 0) in vec3 place;
layout(location = 1) in vec3 surfaceNormal;
layout(location = 2) in vec2 texCoord;
#ifdef USE_TANGENT_SPACE
layout(location = 3) in vec3 surfaceTangent;
layout(location = 4) in vec3 surfaceBitangent;
#endif

// Both sides of a face can be seen: this is the one that is. The face itself tells it, because near its outline
// the normal of a round body may already point away from the eye.
vec3 GetFacingNormal() {
    vec3 normal = normalize(surfaceNormal);
    vec3 face = cross(dFdx(place), dFdy(place));
    bool isTurned = dot(face, fragment.view.camera - place) * dot(face, normal) < 0;
    return isTurned ? -normal : normal;
}

#ifdef DONT_USE_TEXTURES

bool ReadMaterial(out Surface surface, out float alpha) {
    Material material = looks.material;
    alpha = 1;
    surface = Surface(material.baseColor * ToAcesCg(vec3(1)), GetFacingNormal(), material.metallic, material.roughness,
                      material.fluorescence, 1);
    return true;
}

vec3 GetEmission() { return clamp(looks.material.luminance, 0, 60000); }

#else

// Where the axes of the normal map point: u, then upwards.
mat3 GetFrame(vec3 normal) {
#ifdef USE_TANGENT_SPACE
    return mat3(surfaceTangent, surfaceBitangent, normal);
#else
    // From the way in which texture coordinates change on the screen.
    vec3 dx = dFdx(place);
    vec3 dy = dFdy(place);
    vec3 a = cross(dy, normal);
    vec3 b = cross(normal, dx);
    vec2 s = dFdx(texCoord);
    vec2 t = dFdy(texCoord);
    vec3 right = a * s.x + b * t.x;
    vec3 down = a * s.y + b * t.y;
    float size = sqrt(max(max(dot(right, right), dot(down, down)), 1e-30));
    if (dot(cross(dx, dy), normal) < 0)
        size = -size;
    return mat3(right / size, -down / size, normal);
#endif
}

vec3 GetNormal() {
    vec3 normal = GetFacingNormal();
    if (looks.material.hasNormalMap == 0)
        return normal;
    vec3 bump = texture(t17_s7_normal, texCoord).rgb * 2 - 1;
    bump.xy *= looks.material.normalScale;
    if (looks.material.flipsNormalMap != 0)
        bump.y = -bump.y;
    return normalize(GetFrame(normal) * bump);
}

// False where its picture has a hole. The alpha is that of the picture: where it is 0, glass has no surface. Pixels are
// discarded after this and GetEmission: both look at the neighbours.
bool ReadMaterial(out Surface surface, out float alpha) {
    Material material = looks.material;
    surface.normal = GetNormal();
    vec4 picture = material.hasBaseColorTexture != 0 ? texture(t15_s7_baseColor, texCoord) : vec4(1);
    alpha = picture.a;
    surface.baseColor = material.baseColor * ToAcesCg(picture.rgb);
    surface.metallic = material.metallic;
    if (material.hasMetallicTexture != 0)
        surface.metallic *= texture(t18_s7_metallic, texCoord).r;
    surface.roughness = material.roughness;
    if (material.hasRoughnessTexture != 0)
        surface.roughness *= texture(t16_s7_roughness, texCoord).r;
    surface.fluorescence = material.fluorescence;
    if (material.hasFluorescenceTexture != 0)
        surface.fluorescence *= texture(t21_s7_fluorescence, texCoord).r;
    surface.occlusion = 1;
    if (material.hasOcclusionTexture != 0)
        surface.occlusion = mix(1, texture(t20_s7_occlusion, texCoord).r, material.occlusionStrength);
    return material.alphaCutoff >= 1 || picture.a >= material.alphaCutoff;
}

// The light that it emits, in cd/m2.
vec3 GetEmission() {
    vec3 light = looks.material.luminance;
    if (looks.material.hasLuminanceTexture != 0)
        light *= ToAcesCg(texture(t19_s7_luminance, texCoord).rgb);
    return clamp(light, 0, 60000);
}

#endif
