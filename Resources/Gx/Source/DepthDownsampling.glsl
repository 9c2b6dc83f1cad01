// Depth at a smaller size: in turns, like the squares of a chessboard, the nearest and the farthest of four texels. So both
// sides of an edge are there for those who enlarge the picture again.
uniform fcb3 { vec2 ratio; } source; // its texels for each pixel
uniform sampler2D t6;

void main() {
    ivec2 pixel = ivec2(gl_FragCoord.xy);
    ivec2 last = textureSize(t6, 0) - 1;
    vec4 depths;
    for (int i = 0; i < 4; ++i) {
        vec2 place = (vec2(pixel) + vec2(i & 1, i >> 1) * 0.5 + 0.25) * source.ratio;
        depths[i] = texelFetch(t6, min(ivec2(place), last), 0).r;
    }
    vec2 nearest = min(depths.xy, depths.zw);
    vec2 farthest = max(depths.xy, depths.zw);
    gl_FragDepth = (pixel.x + pixel.y) % 2 == 0 ? min(nearest.x, nearest.y) : max(farthest.x, farthest.y);
}
