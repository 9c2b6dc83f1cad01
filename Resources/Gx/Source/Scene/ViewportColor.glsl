// Faces of drawings. On paper they have their colour. On the screen they are dark, so that outlines stand out, and
// darkest where they are seen at a slant.
#include "Gx/Source/Device/FragmentView.glsl"
#include "Gx/Source/Scene/Drafting.glsl"

layout(location = 0) in vec3 place;
layout(location = 0) out vec4 color;

void main() {
    vec3 normal = normalize(cross(dFdx(place), dFdy(place)));
    bool isPerspective = fragment.view.projection[2][3] != 0;
    vec3 toEye = isPerspective ? normalize(place) : vec3(0, 0, 1);
    bool isPaper = draft.colorMode == 1;
    float shade = isPaper ? 1 : mix(0.005, 0.05, abs(dot(normal, toEye)));
    color = Output(draft.color * shade, draft.alpha);
}
