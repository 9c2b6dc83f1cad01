// How a beam falls off, as a filter for its picture.
uniform sampler2DArray t6_s5_profiles; // the roots of the levels
uniform fcb3 { int layer; } profile;

layout(location = 0) in vec2 place;
layout(location = 0) out vec4 color;

// The square is twice as large as the beam, so that nothing stays unfiltered.
void main() {
    float root = texture(t6_s5_profiles, vec3(vec2(0.5) + vec2(1, -1) * place, profile.layer)).r;
    color = vec4(root * root);
}
