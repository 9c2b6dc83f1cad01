// Soft light that a lit room throws back. It comes from a few places, each of which stands for several lamps.
uniform fcb3 {
    int count;
    float strength;
    vec3 ambient; // the light that comes from everywhere, on surfaces
    vec4 centres[16];
    vec4 lights[16];
    vec4 fronts[16]; // times a point (x, y, z, 1): 0 and less where an LED wall lights nothing
} fill;
