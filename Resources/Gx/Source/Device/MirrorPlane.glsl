// What lies behind a mirror isn't in its picture. In other pictures the plane is 0, and nothing lies behind it.
#ifdef DONT_USE_REFLECTION_PLANE_FILTER
bool IsBehindMirror(vec3 place) { return false; }
#else
uniform fcb5 { vec4 plane; } mirror;
bool IsBehindMirror(vec3 place) { return dot(mirror.plane, vec4(place, 1)) < 0; }
#endif
