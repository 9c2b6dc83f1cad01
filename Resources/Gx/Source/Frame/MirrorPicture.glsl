// Keeps what a mirror shows. In alpha stands the number of the mirror, and a half more where a body is seen.
uniform fcb3 { int number; } mirror;
uniform sampler2D t6_picture;
uniform sampler2D t7_depth;

layout(location = 0) out vec4 color;

void main() {
    ivec2 pixel = ivec2(gl_FragCoord.xy);
    bool isBody = texelFetch(t7_depth, pixel, 0).r < 0.999999; // the mirror itself lies at 1, but for rounding
    color = vec4(texelFetch(t6_picture, pixel, 0).rgb, float(mirror.number) + (isBody ? 0.5 : 0));
}
