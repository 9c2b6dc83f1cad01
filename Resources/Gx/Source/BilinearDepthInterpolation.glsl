// Depth in another size. The farthest of four texels counts: so a line along an edge isn't hidden in pieces.
uniform fcb3 { vec2 scale; } part;
uniform sampler2D t6_s0_depth;

layout(location = 0) in vec2 texCoord;

void main() {
    vec2 last = part.scale - 0.55 / vec2(textureSize(t6_s0_depth, 0)); // beyond it nothing was drawn
    vec4 depths = textureGather(t6_s0_depth, min(texCoord * part.scale, last));
    gl_FragDepth = max(max(depths.x, depths.y), max(depths.z, depths.w));
}
