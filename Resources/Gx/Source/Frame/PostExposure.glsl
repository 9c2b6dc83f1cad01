// From the light of a scene to the picture: white balance, exposure and the film curve.
#include "Gx/Source/Device/AcesCg.glsl"
#include "Gx/Source/Device/Light.glsl"
#include "Gx/Source/Frame/PixelNoise.glsl"

uniform fcb3 {
    float exposure; // EV
    int isAutomatic;
    int outputMode; // 0 a display, 2 one with a high range, 3 a file with a high range
    float hueClamp;
    mat4 whiteBalance;
    float minimumLogX, minimumLogY, minimumY, minimumSlope;
    float middleLogX;
    float maximumLogX, maximumLogY, maximumY, maximumSlope;
    vec4 coefficients[6]; // low, high
} film;
uniform sampler2D t6_picture;
uniform sampler2D t7_luminance; // the luminance that the eye is used to
#ifdef WITH_DEPTH
uniform sampler2D t8_depth;
#endif

// Linear light, and for those who smooth edges how bright it looks. Or codes for a display, and how near it is.
layout(location = 0) out vec4 color;

const mat3 ToRec2020 = mat3(1.041706, -0.001683, -0.005211, -0.010741, 1.000379, -0.022646, -0.006961, -0.001408, 0.952507);
const float PaperWhite = 203; // cd/m2, in files with a high range

// One half of the curve: a quadratic spline of three pieces. `place` goes from 0 to 1.
float GetSpline(float place, int side) {
    float t = place * 3;
    float a = film.coefficients[0][side];
    float b = film.coefficients[1][side];
    float c = film.coefficients[2][side];
    // Not by an index: where it differs from pixel to pixel, graphics cards fetch each of the three anew.
    for (int next = 3; next < 5; ++next) {
        if (t >= 1) {
            t -= 1;
            a = b;
            b = c;
            c = film.coefficients[next][side];
        }
    }
    return ((0.5 * a - b + 0.5 * c) * t + b - a) * t + 0.5 * (a + b);
}

// The luminance on the display, in cd/m2.
float ApplyCurve(float light) {
    float x = log2(max(light, 1e-10)) * 0.30103;
    if (x <= film.minimumLogX)
        return film.minimumY;
    if (x >= film.maximumLogX)
        return film.maximumY;
    return pow(10, x < film.middleLogX ? GetSpline((x - film.minimumLogX) / (film.middleLogX - film.minimumLogX), 0)
                                       : GetSpline((x - film.middleLogX) / (film.maximumLogX - film.middleLogX), 1));
}

float GetMean(vec3 value) {
    return (value.r + value.g + value.b) / 3;
}

vec3 Develop(vec3 light) {
    vec3 c = max(film.outputMode == 3 ? ToRec2020 * light : ToRec709 * light, 0);
    c = mix(c, vec3(GetMean(c)), 0.04); // what is deeply coloured still gets brighter than its channel can
    float strongest = max(c.r, max(c.g, c.b));
    vec3 curved = vec3(ApplyCurve(c.r), ApplyCurve(c.g), ApplyCurve(c.b));
    vec3 sameHue = c * (max(curved.r, max(curved.g, curved.b)) / max(strongest, 1e-10));
    vec3 p = mix(curved, sameHue, film.hueClamp);
    return (p - 0.02 * GetMean(p)) / 0.98;
}

// The codes of a display, half a step of 8 bits up or down, so that dark gradients have no bands.
vec3 GetCodes(vec3 linear) {
    vec3 codes = mix(1.055 * pow(linear, vec3(1 / 2.4)) - 0.055, linear * 12.92, lessThan(linear, vec3(0.0031308)));
    return clamp(floor(codes * 255 + GetPixelNoise()) / 255, 0, 1);
}

vec3 Decode(vec3 codes) {
    return mix(pow((codes + 0.055) / 1.055, vec3(2.4)), codes / 12.92, lessThan(codes, vec3(0.04045)));
}

void main() {
    vec3 light = CutLight(texelFetch(t6_picture, ivec2(gl_FragCoord.xy), 0).rgb);
    float exposure = film.isAutomatic != 0 ? 0.3 / texelFetch(t7_luminance, ivec2(0), 0).r : 0.01;
    vec3 shown = Develop(mat3(film.whiteBalance) * light * (exposure * exp2(film.exposure)));
    shown = clamp(shown, 0, film.maximumY);
#ifdef WITH_DEPTH
    color = vec4(GetCodes(shown / film.maximumY), 1 - texelFetch(t8_depth, ivec2(gl_FragCoord.xy), 0).r);
#else
    if (film.outputMode == 0)
        color.rgb = Decode(GetCodes(shown / film.maximumY));
    else
        color.rgb = shown / (film.outputMode == 3 ? PaperWhite : 100);
    color.a = sqrt(dot(color.rgb, vec3(0.2126, 0.7152, 0.0722)));
#endif
}
