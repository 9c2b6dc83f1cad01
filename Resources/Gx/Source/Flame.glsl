// One particle of a flame. Many of them shine through each other.
#ifdef USE_REFLECTION_PLANE_FILTER
uniform fcb5 { vec4 plane; } mirror;
#endif
uniform sampler2D t15_s7;

layout(location = 0) in vec3 place;
layout(location = 1) in vec2 texCoord;
layout(location = 2) in float opacity;
layout(location = 0) out vec4 color;

const float Luminance = 250; // cd/m2

void main() {
#ifdef USE_REFLECTION_PLANE_FILTER
    if (dot(mirror.plane, vec4(place, 1)) < 0)
        discard;
#endif
    vec4 texel = texture(t15_s7, texCoord);
    color = vec4(texel.rgb * (texel.a * opacity * Luminance), 1);
}
