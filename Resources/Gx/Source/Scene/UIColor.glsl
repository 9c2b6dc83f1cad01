#include "Gx/Source/Scene/Drafting.glsl"

layout(location = 0) out vec4 color;

void main() {
    color = Output(draft.color, draft.alpha);
}
