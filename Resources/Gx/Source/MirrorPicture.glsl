// Keeps what a mirror shows, together with its number.
uniform fcb3 { int number; } mirror;
uniform sampler2D t6_picture;

layout(location = 0) out vec4 color;

void main() { color = vec4(texelFetch(t6_picture, ivec2(gl_FragCoord.xy), 0).rgb, mirror.number); }
