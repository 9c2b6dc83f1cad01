// What lies behind a mirror isn't in its picture.
#ifdef USE_REFLECTION_PLANE_FILTER
uniform fcb5 { vec4 plane; } mirror;
bool IsBehindMirror(vec3 place) { return dot(mirror.plane, vec4(place, 1)) < 0; }
#else
bool IsBehindMirror(vec3 place) { return false; }
#endif
