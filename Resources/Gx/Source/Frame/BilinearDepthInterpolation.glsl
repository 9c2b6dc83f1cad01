// Depth in another size. The farthest of several texels counts: so a line along an edge isn't hidden in pieces.
uniform fcb3 { vec2 scale; float reach; } part; // texels to both sides, where they are hardly larger than pixels
uniform sampler2D t6_s0_depth;

layout(location = 0) in vec2 texCoord;

float GetFarthest(vec2 place) {
    vec4 depths = textureGather(t6_s0_depth, place);
    return max(max(depths.x, depths.y), max(depths.z, depths.w));
}

void main() {
    vec2 texel = 1 / vec2(textureSize(t6_s0_depth, 0));
    vec2 last = part.scale - 0.55 * texel; // beyond it nothing was drawn
    vec2 place = texCoord * part.scale;
    gl_FragDepth = max(GetFarthest(min(place + part.reach * texel, last)), GetFarthest(min(place - part.reach * texel, last)));
}
