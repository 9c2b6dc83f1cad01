// One triangle over the whole viewport, without buffers.
#include "Gx/Source/Device/View.glsl"

uniform vcb0 { View view; } vertex;
#ifdef CHOOSES_LAYER
uniform vcb6 { int layer; } draw;
#endif

// Of a source that is laid out like the target: it covers the same part of it.
layout(location = 0) out vec2 texCoord;

#ifdef FILL_LIGHT
// Of lamps with a picture. Read here, it is read three times, and not for each pixel.
uniform sampler2D vt6_pictureLights;
layout(location = 1) flat out vec3 pictureLights[16];
#endif

void main() {
    vec2 position = vec2(gl_VertexID == 1 ? 3 : -1, gl_VertexID == 2 ? -3 : 1);
    texCoord = vec2(position.x + 1, 1 - position.y) * 0.5 * vertex.view.viewportToTarget;
    gl_Position = vec4(position, 0, 1);
#ifdef CHOOSES_LAYER
    gl_Layer = draw.layer;
#endif
#ifdef FILL_LIGHT
    for (int i = 0; i < 16; ++i)
        pictureLights[i] = texelFetch(vt6_pictureLights, ivec2(i, 0), 0).rgb;
#endif
}
