// Light that haze scatters towards the eye. It takes nothing away, neither from a beam nor from what stands behind.
// Volumes of haze may overlap; then they add up.
#include "Gx/Source/Device/FragmentView.glsl"
#include "Gx/Source/Device/Light.glsl"
#include "Gx/Source/Lighting/Dealt.glsl"

struct Haze {
    float time;        // of the swirls: they are back where they were after 30,000
    float farDistance; // from the eye to the end of all haze
    int boxCount;      // with haze in them
    int fillSamples;
    int beamSamples; // along a ray, for each lamp; beams are looked at twice for each
    int omniSamples;
    int leastSamples; // -1 in stills
    int unused;
    DealtPicture picture;
    vec2 depthTexels; // for each pixel,
    vec2 paneTexels;  // and of the nearest panes
    mat4 toBox[4];    // from the world to a box from -1 to 1
    vec4 boxes[4];    // density, calmness, softness of the edge
    mat4 toObject[4]; // from the world to a box of its own size,
    vec4 halfSizes[4];
};

uniform fcb4 { Haze haze; } air;
uniform sampler2D t6_depth;
uniform sampler3D t7_s1_swirls;
uniform sampler2D t8_paneDepth; // depth of the nearest pane
uniform sampler2D t9_noise;     // blue noise, 64 x 64

#ifdef SMOKE_BOX_COUNT_1
const int MostBoxes = 1;
#elif defined(SMOKE_BOX_COUNT_2)
const int MostBoxes = 2;
#elif defined(SMOKE_BOX_COUNT_3)
const int MostBoxes = 3;
#else
const int MostBoxes = 4;
#endif

// The part of a view ray that may hold light: from `first` to `end`, in metres.
struct ViewRay {
    ivec2 pixel;
    vec3 eye;
    vec3 direction;
    float first, end;
    float pane; // where the nearest pane of glass stands
    float width; // of the pixel, 1 m away
    float depth; // of what ends it: the distance from the plane through the eye
};

// The distance from the plane through the eye.
float GetDepth(float depth) {
    mat4 p = fragment.view.projection;
    return (depth * p[3][3] - p[3][2]) / (depth * p[2][3] - p[2][2]);
}

// Where the ray gets so deep.
float GetWay(ViewRay ray, float depth) {
    vec3 forwards = vec3(fragment.view.view[0][2], fragment.view.view[1][2], fragment.view.view[2][2]);
    float start = dot(forwards, ray.eye) + fragment.view.view[3][2];
    return -(depth + start) / dot(forwards, ray.direction);
}

// Cut by a plane that faces the inside.
void CutRay(inout ViewRay ray, vec4 plane) {
    float slope = dot(plane.xyz, ray.direction);
    slope = abs(slope) < 1e-7 ? 1e-7 : slope;
    float way = -(dot(plane.xyz, ray.eye) + plane.w) / slope;
    if (slope > 0)
        ray.first = max(ray.first, way);
    else
        ray.end = min(ray.end, way);
}

// Cut by the boxes with haze. Nothing is left where there are none.
void CutRayByHaze(inout ViewRay ray) {
    float first = 1e9;
    float end = -1e9;
    for (int i = 0; i < MostBoxes; ++i) {
        vec3 origin = (air.haze.toBox[i] * vec4(ray.eye, 1)).xyz;
        vec3 direction = mat3(air.haze.toBox[i]) * ray.direction;
        direction = mix(direction, vec3(1e-7), lessThan(abs(direction), vec3(1e-7))); // along a face
        vec3 a = (-1 - origin) / direction;
        vec3 b = (1 - origin) / direction;
        vec3 near = min(a, b);
        vec3 far = max(a, b);
        float enter = max(max(near.x, near.y), near.z);
        float leave = min(min(far.x, far.y), far.z);
        if (i < air.haze.boxCount && enter < leave) {
            first = min(first, enter);
            end = max(end, leave);
        }
    }
    ray.first = max(ray.first, first);
    ray.end = min(ray.end, end);
}

// What stands behind a pixel: in turns, like the squares of a chessboard, the nearest and the farthest of four texels. So
// both sides of an edge are there for those who enlarge the picture.
float ReadDepth(ivec2 pixel) {
    ivec2 last = textureSize(t6_depth, 0) - 1;
    vec4 depths;
    for (int i = 0; i < 4; ++i) {
        vec2 place = (vec2(pixel) + vec2(i & 1, i >> 1) * 0.5 + 0.25) * air.haze.depthTexels;
        depths[i] = texelFetch(t6_depth, clamp(ivec2(place), ivec2(0), last), 0).r;
    }
    vec2 nearest = min(depths.xy, depths.zw);
    vec2 farthest = max(depths.xy, depths.zw);
    return (pixel.x + pixel.y) % 2 == 0 ? min(nearest.x, nearest.y) : max(farthest.x, farthest.y);
}

ViewRay GetViewRay() {
    ivec2 pixel = GetDealtPixel(air.haze.picture, ivec2(gl_FragCoord.xy));
    ivec2 size = air.haze.picture.size;
    vec2 place = (vec2(pixel) + 0.5) / vec2(size) * vec2(2, -2) + vec2(-1, 1);
    // From afar, the inverse of the whole matrix is too coarse.
    mat4 projection = fragment.view.projection;
    bool isPerspective = projection[2][3] != 0;
    vec2 slope = (place + projection[2].xy) / vec2(projection[0][0], projection[1][1]);
    vec3 direction = normalize(vec3(isPerspective ? slope : vec2(0), -1) * mat3(fragment.view.view));
    vec4 near = fragment.view.inverseViewProjection * vec4(place, 0, 1);
    vec3 eye = isPerspective ? fragment.view.camera : near.xyz / near.w;
    ViewRay ray = ViewRay(pixel, eye, direction, 0, 1e9, 1e9, 0, GetDepth(ReadDepth(pixel)));
    ray.end = any(greaterThanEqual(pixel, size)) ? -1 : GetWay(ray, ray.depth);
#ifdef TRANSP
    float pane = texelFetch(t8_paneDepth, ivec2((vec2(pixel) + 0.5) * air.haze.paneTexels), 0).r;
    ray.pane = pane < 1 ? GetWay(ray, GetDepth(pane)) : 1e9;
#endif
    ray.width = 2 / (fragment.view.projection[1][1] * float(size.y));
    CutRayByHaze(ray);
    return ray;
}

// How dense the haze is at a point.
float GetDensity(vec3 point) {
    const vec3 drift = vec3(500, -120, 160) / 30000; // in repetitions of the swirls, which are 8 m long
    vec3 place = fract(point / 8 + air.haze.time * drift);
    vec3 evenness = place * place + (1 - place) * (1 - place);
    float swirl = textureLod(t7_s1_swirls, place, 0).r - 0.5;
    swirl = clamp(0.5 + swirl * inversesqrt(evenness.x * evenness.y * evenness.z), 0, 1);
    float density = 0;
    for (int i = 0; i < MostBoxes; ++i) {
        if (i < air.haze.boxCount) {
            vec4 box = air.haze.boxes[i];
            vec3 inBox = (air.haze.toBox[i] * vec4(point, 1)).xyz;
            vec3 inside = smoothstep(0, 1, (1 - abs(inBox)) / box.z);
            density += box.x * inside.x * inside.y * inside.z * mix(2 * swirl, 1, box.y);
        }
    }
    return density;
}

// The part of the light that a metre of haze of density 1 sends into all directions together: how bright all haze is.
const float HazeStrength = 0.3;

// The part that it sends into one direction: more of it onwards than back. The cosine is that of the angle by which
// light turns.
float GetScattering(float cosine) {
    const float g = 0.3;
    float way = 1 + g * g - 2 * g * cosine;
    return HazeStrength * (1 - g * g) / (4 * 3.14159265 * way * sqrt(way));
}

// Samples along a ray, evenly spread over the angle under which the lamp sees them. So each counts the same, near the
// lamp and far from it.
struct Samples {
    int next, end;
    float middle; // where the ray is nearest to the lamp,
    float gap;    // and how near that is
    float angle;  // from one sample to the next
    vec2 turn;    // the same as cosine and sine,
    vec2 now;     // and where the next one lies, from the middle
    float fadeIn; // Light right before the eye would lie over the whole picture.
    float shift;  // of all samples, as a part of a step
};

// All samples of a pixel are moved within their steps by the same part. Stills have enough of them.
float GetShift(ViewRay ray) { return air.haze.leastSamples < 0 ? 0.5 : texelFetch(t9_noise, ray.pixel & 63, 0).r; }

// `count` is for rays that cross all of the lamp's light, which is so wide; live pictures have fewer on shorter ways, but
// not less than `least`. `steps` says which samples to take: the first, and how many.
Samples PlaceSamples(ViewRay ray, vec3 lamp, float width, int count, int least, ivec2 steps) {
    float middle = dot(lamp - ray.eye, ray.direction);
    float gap = max(length(ray.eye + ray.direction * middle - lamp), 1e-3);
    float firstAngle = atan((ray.first - middle) / gap);
    float angle = atan((ray.end - middle) / gap) - firstAngle;
    if (least > 0 && least < count)
        count = int(mix(float(least), float(count), min(angle / width, 1)) + 0.5);
    angle /= float(count);
    float shift = GetShift(ray);
    float now = firstAngle + angle * (float(steps.x) + shift);
    return Samples(steps.x, min(steps.x + steps.y, count), middle, gap, angle, vec2(cos(angle), sin(angle)),
                   vec2(cos(now), sin(now)), length(lamp - ray.eye) / 3, shift);
}

struct Sample {
    float way;      // from the eye
    float distance; // from the lamp
    float cosine;   // of the angle by which light has to turn towards the eye
};

// There is at least one, and another one until `next` is `end`.
Sample TakeSample(inout Samples samples) {
    vec2 now = samples.now;
    float distance = samples.gap / now.x;
    ++samples.next;
    samples.now = vec2(now.x * samples.turn.x - now.y * samples.turn.y, now.y * samples.turn.x + now.x * samples.turn.y);
    return Sample(samples.middle + distance * now.y, distance, -now.y);
}

// Live, each pixel looks at one level of a picture only. The blur makes them even.
float ChooseLevel(Samples samples, float level) {
    return air.haze.leastSamples < 0 ? level : floor(level + samples.shift);
}

// What reaches the eye from behind the nearest pane of glass, and from before it.
struct Scattered {
    vec3 behind, before;
};

// Adds the light that haze of density 1 sends towards the eye, in candela.
void AddLight(inout Scattered scattered, ViewRay ray, Samples samples, float way, vec3 light) {
    light *= samples.angle / samples.gap * smoothstep(0, samples.fadeIn, way);
    light *= GetDensity(ray.eye + ray.direction * way);
    if (way < ray.pane)
        scattered.before += light;
    else
        scattered.behind += light;
}
