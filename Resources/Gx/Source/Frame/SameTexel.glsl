// The texel under this pixel. Of a source with twice the size: always the same one of four.
layout(location = 0) in vec2 texCoord;

ivec2 GetSameTexel(ivec2 size) {
    return ivec2(texCoord * vec2(size) - 0.25);
}
