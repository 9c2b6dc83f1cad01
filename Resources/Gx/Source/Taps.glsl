// The texels that a blur adds up. Fragment parameters A, as SetGaussianBlurParameters writes them:
struct Tap {
    float offset; // texels
    float weight;
};
uniform fcb3 {
    int count;
    layout(offset = 16) vec2 texel; // from one texel to the next, in texture coordinates
    Tap taps[63];
} blur;

uniform sampler2D t6_s0;

layout(location = 0) in vec2 texCoord;

vec4 GetTap(int index) {
    return textureLod(t6_s0, texCoord + blur.texel * blur.taps[index].offset, 0);
}
