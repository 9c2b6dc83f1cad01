// Faces of drawings.
#include "Gx/Source/Scene/Body.glsl"
#include "Gx/Source/Scene/Transform.glsl"

layout(location = 0) out vec3 place; // as the eye sees it

void main() {
    vec3 point = GetBodyPoint();
    place = (vertex.view.view * (model.matrix * vec4(point, 1))).xyz;
    gl_Position = Transform(point);
}
