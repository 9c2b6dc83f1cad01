// Takes positions to the target. The model matrix of labels, icons and widgets holds their projection.
#include "Gx/Source/Device/View.glsl"

uniform vcb0 { View view; } vertex;
uniform vcb1 { mat4 matrix; } model;

invariant gl_Position; // Later passes find the depth of earlier ones, whatever else their programs compute.

vec4 Transform(vec3 position) {
    return vertex.view.projection * (vertex.view.view * (model.matrix * vec4(position, 1)));
}
