// What the surfaces of a picture make of light. Every pass that lights them includes this, and brings depth and G-buffer
// as its first four textures.
#include "Gx/Source/Device/AcesCg.glsl"
#include "Gx/Source/Device/FragmentView.glsl"
#include "Gx/Source/Device/Light.glsl"
#include "Gx/Source/Lighting/Surface.glsl"
#include "Gx/Source/Lighting/Visibility.glsl"

uniform sampler2D t6_depth;
uniform sampler2D t7_gBuffer0;
uniform sampler2D t8_gBuffer1;
uniform sampler2D t9_gBuffer2;

const float Pi = 3.14159265;
// Base colours bring the white D65, and so does light. One of them is enough.
const vec3 White = vec3(0.97751, 1.00279, 1.07905);

// The surface of this pixel. False where nothing was drawn.
bool ReadSurface(out Surface surface) {
    ivec2 pixel = ivec2(gl_FragCoord.xy);
    bool isThere = UnpackSurface(texelFetch(t7_gBuffer0, pixel, 0).rgb, texelFetch(t8_gBuffer1, pixel, 0).rgb,
                                 texelFetch(t9_gBuffer2, pixel, 0), surface);
    surface.baseColor /= White;
    return isThere;
}

// Where it lies in the world.
vec3 ReadPlace() {
    vec2 place = gl_FragCoord.xy / fragment.view.viewport * vec2(2, -2) + vec2(-1, 1);
    float depth = texelFetch(t6_depth, ivec2(gl_FragCoord.xy), 0).r;
    vec4 point = fragment.view.inverseViewProjection * vec4(place, depth, 1);
    return point.xyz / point.w;
}

// How far it lies behind the plane of the eye.
float GetDepth(vec3 place) { return -(fragment.view.view * vec4(place, 1)).z; }

// The same place, but surely not behind the surface: depths are rounded, and what is far away would lie in its own shadow.
vec3 MoveBeforeSurface(vec3 place, vec3 toEye) {
    mat4 projection = fragment.view.projection;
    float w = projection[2][3] * -GetDepth(place) + projection[3][3];
    float slope = projection[2][2] * projection[3][3] - projection[3][2] * projection[2][3];
    return place + toEye * (1.2e-7 * w * w / abs(slope));
}

// The sides of what the pixel covers of the surface. Seen at a flat angle, one of them is long.
void GetPixelSides(Surface surface, vec3 place, vec3 toEye, out vec3 across, out vec3 down) {
    mat4 projection = fragment.view.projection;
    float w = projection[2][3] * -GetDepth(place) + projection[3][3];
    vec2 size = 2 * w / (vec2(projection[0][0], projection[1][1]) * fragment.view.viewport);
    across = size.x * vec3(fragment.view.view[0][0], fragment.view.view[1][0], fragment.view.view[2][0]);
    down = size.y * vec3(fragment.view.view[0][1], fragment.view.view[1][1], fragment.view.view[2][1]);
    vec3 slant = toEye / max(dot(surface.normal, toEye), 0.01);
    across -= slant * dot(surface.normal, across);
    down -= slant * dot(surface.normal, down);
}

// The light that comes back from what has this colour. In ACEScg, a lamp's blue has some red, and wood would be violet in
// it. So of the primaries of Rec. 709, those that the lamp lacks don't come back.
vec3 Tint(vec3 color, vec3 light) {
    const float Largest = 1.7; // part of a colour there, by its largest part here: white light stays as it is
    vec3 seen = color * light;
    vec3 most = max(ToRec709 * light, 0) * (Largest * max(color.r, max(color.g, color.b)));
    return max(seen - White * ToAcesCg(max(ToRec709 * seen - most, 0)), 0);
}

// The part of light that is mirrored when it falls on the surface from straight ahead.
vec3 GetMirroredPart(Surface surface) {
    return mix(vec3(0.04), surface.baseColor, surface.metallic);
}

// Fluorescent colours shine in the blue part of the light.
vec3 Fluoresce(Surface surface, vec3 light) {
    return surface.baseColor * surface.fluorescence * light.b;
}

// The luminance that the eye sees of light from one direction, which gives this illuminance (lux) where it falls straight.
vec3 ReflectLight(Surface surface, vec3 toEye, vec3 toLight, vec3 illuminance) {
    float nl = dot(surface.normal, toLight);
    if (nl <= 0)
        return vec3(0);
    vec3 middle = normalize(toEye + toLight);
    float nv = max(dot(surface.normal, toEye), 1e-3);
    float nh = clamp(dot(surface.normal, middle), 0, 1);
    float a = max(surface.roughness * surface.roughness, 2e-3); // lamps are no points
    float a2 = a * a;
    float spread = nh * nh * (a2 - 1) + 1;
    float distribution = a2 / (Pi * spread * spread);
    vec3 mirrored = GetMirroredPart(surface);
    mirrored += (1 - mirrored) * pow(1 - clamp(dot(toEye, middle), 0, 1), 5);
    vec3 matt = surface.baseColor * (1 - surface.metallic) / Pi;
    vec3 glossy = mirrored * distribution * GetVisibility(nv, nl, a2);
    return (Tint(matt + glossy, illuminance) + Fluoresce(surface, illuminance) / Pi) * nl;
}
