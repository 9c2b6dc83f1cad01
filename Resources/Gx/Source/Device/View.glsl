// What all draws of a list share. Fragment programs include FragmentView.glsl. Vertex programs declare their block; cube
// maps have six views:
//
//     uniform vcb0 { View view; } vertex;
//
// Members of a block without a name of its own are global to both stages, so blocks have one.
//
// Matrices multiply from the left: view * position.
struct View {
    mat4 view, projection, inverseProjection, inverseViewProjection;
    vec3 camera;
    float one;
    float near, far;
    vec2 viewport;         // pixels
    vec2 viewportToTarget; // the part of the target that the viewport covers
    uint frame;
};
