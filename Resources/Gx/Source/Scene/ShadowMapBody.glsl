// A body as a lamp sees it. Each program has the body's matrix and the number of the view from somewhere else.
#include "Gx/Source/Device/View.glsl"
#include "Gx/Source/Scene/Body.glsl"

#ifdef SHADOW_CUBE
uniform vcb0 { View views[6]; } vertex;
#else
uniform vcb0 { View views[1]; } vertex;
#endif

layout(location = 0) out vec3 place; // metres from the lamp

void PlaceCaster(mat4 model, int view) {
    vec4 seen = vertex.views[view].view * (model * vec4(GetBodyPoint(), 1));
    place = seen.xyz;
    gl_Position = vertex.views[view].projection * seen;
#ifdef SHADOW_CUBE
    gl_Layer = view;
#endif
}
