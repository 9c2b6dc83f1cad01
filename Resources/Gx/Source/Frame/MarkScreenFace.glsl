// Marks the texels of the light that lie on the face of a screen: their nearness gets negative.
uniform sampler2D t6_depth;

layout(location = 0) out vec4 color;

void main() {
    float here = 1 - gl_FragCoord.z;
    if (1 - texelFetch(t6_depth, ivec2(gl_FragCoord.xy), 0).r > here * 1.0003 + 2e-7)
        discard;
    color = vec4(0, 0, 0, -here);
}
