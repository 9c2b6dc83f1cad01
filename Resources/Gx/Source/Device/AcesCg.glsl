// Pictures have the primaries of Rec. 709, light has those of ACEScg. What a picture is multiplied with brings
// the white: here it stays 1.
vec3 ToAcesCg(vec3 color) {
    return mat3(0.61701, 0.06985, 0.02052, //
                0.33385, 0.91742, 0.10756, //
                0.04914, 0.01273, 0.87191) * color;
}

// Of light, which brings its own white.
const mat3 ToRec709 = mat3(1.730978, -0.131622, -0.024574, //
                           -0.603947, 1.134868, -0.125781, //
                           -0.080095, -0.008680, 1.065893);
