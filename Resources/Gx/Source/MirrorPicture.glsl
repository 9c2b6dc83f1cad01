// Keeps what a mirror shows, together with its number.
uniform fcb3 { int number; } mirror;
uniform sampler2D t6;

layout(location = 0) out vec4 color;

void main() { color = vec4(texelFetch(t6, ivec2(gl_FragCoord.xy), 0).rgb, mirror.number); }
