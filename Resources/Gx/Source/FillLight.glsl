// Soft light that a lit room throws back. It comes from a few places, each of which stands for several lamps.
uniform fcb3 {
    int count;
    float strength;
    vec4 centres[16];
    vec4 lights[16];
} fill;
uniform sampler2D t11; // by place: the light of lamps with a picture

vec3 GetFillLight(int place) { return fill.strength * (fill.lights[place].rgb + texelFetch(t11, ivec2(place, 0), 0).rgb); }
