// The view, for fragment programs.
#include "Gx/Source/Device/View.glsl"

uniform fcb0 { View view; } fragment;

// From this place. In orthographic views it is the same everywhere.
vec3 GetDirectionToEye(vec3 place) {
    bool isPerspective = fragment.view.projection[2][3] != 0;
    vec3 backwards = vec3(fragment.view.view[0][2], fragment.view.view[1][2], fragment.view.view[2][2]);
    return normalize(isPerspective ? fragment.view.camera - place : backwards);
}
