// Draws the face of a cube, and asks what lies in the direction of each texel.
vec3 GetDirection(vec2 place, int face) {
    vec2 p = place * 2 - 1;
    switch (face) {
    case 0:
        return normalize(vec3(1, -p.y, -p.x));
    case 1:
        return normalize(vec3(-1, -p.y, p.x));
    case 2:
        return normalize(vec3(p.x, 1, p.y));
    case 3:
        return normalize(vec3(p.x, -1, -p.y));
    case 4:
        return normalize(vec3(p.x, -p.y, 1));
    default:
        return normalize(vec3(-p.x, -p.y, -1));
    }
}
