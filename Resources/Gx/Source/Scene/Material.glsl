// The looks of a surface. Each stage has a block of its own: vcb2 and fcb1.
struct Material {
    vec3 baseColor;
    float opacity;
    vec3 luminance;
    float unused;
    vec3 tint;
    float fluorescence;
    float metallic;
    uint doubleSided;
    uint hasBaseColorTexture;
    uint hasMetallicTexture;
    uint flipsNormalMap;
    uint hasRoughnessTexture;
    uint hasNormalMap;
    uint hasOcclusionTexture;
    uint hasLuminanceTexture;
    uint hasFluorescenceTexture;
    float alphaCutoff; // 1 cuts nothing
    float backprojection;
    float roughness;
    float occlusionStrength;
    float normalScale;
    float frost;
    mat4 matrix; // from texture coordinates, or from places on the object, to the pictures
};
