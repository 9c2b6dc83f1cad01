// Directions that are spread evenly over what a surface sees, for sums over all of them.
const float Pi = 3.14159265;
const int Samples = 128;

// Point i of the square from 0 to 1.
vec2 GetSamplePoint(int i) {
    return vec2((float(i) + 0.5) / float(Samples), float(bitfieldReverse(uint(i))) * 2.3283064e-10);
}

// z is the direction that they are spread around.
mat3 GetFrameAround(vec3 z) {
    vec3 x = normalize(cross(abs(z.y) < 0.9 ? vec3(0, 1, 0) : vec3(1, 0, 0), z));
    return mat3(x, cross(z, x), z);
}

// Half way between the eye and the light, as often as a surface of this roughness has such a facet.
vec3 GetFacet(int i, float roughness) {
    vec2 p = GetSamplePoint(i);
    float a2 = pow(roughness, 4);
    float cosine = sqrt((1 - p.x) / (1 + (a2 - 1) * p.x));
    float sine = sqrt(max(1 - cosine * cosine, 0));
    return vec3(cos(2 * Pi * p.y) * sine, sin(2 * Pi * p.y) * sine, cosine);
}

// The level of a cube whose texels are as large as what one sample stands for. Density: samples for a steradian.
float GetLevel(float density, int size) {
    float texel = 4 * Pi / (6 * float(size) * float(size));
    return max(0.5 * log2(1 / (float(Samples) * density * texel)) + 1, 0);
}
