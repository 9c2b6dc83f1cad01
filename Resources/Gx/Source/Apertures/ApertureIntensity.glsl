// How a beam falls off, between both ends of its zoom. Textures hold the roots of the levels.
uniform sampler2D t6_s0_narrow;
uniform sampler2D t7_s0_wide;
uniform fcb3 { vec2 parts; } mixture;

layout(location = 0) in vec2 texCoord;
layout(location = 0) out vec4 color;

void main() {
    vec2 roots = vec2(texture(t6_s0_narrow, texCoord).r, texture(t7_s0_wide, texCoord).r);
    color = vec4(sqrt(dot(roots * roots, mixture.parts)));
}
