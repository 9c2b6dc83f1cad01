// Marks the objects that have a part inside a rectangle, and those that have one outside. Each object has a texel for
// either, and fragments that are hidden count as well.
uniform fcb3 {
    int x, y;     // the object's texel for the inside
    int outsideY; // and the row of the other one
} object;
uniform fcb5 { vec4 rectangle; } selection; // left, top, right, bottom in pixels

layout(r8ui) writeonly uniform uimage2D u0_marks;

void main() {
    bool inside = all(greaterThanEqual(gl_FragCoord.xy, selection.rectangle.xy)) &&
                  all(lessThanEqual(gl_FragCoord.xy, selection.rectangle.zw));
    imageStore(u0_marks, ivec2(object.x, inside ? object.y : object.outsideY), uvec4(1));
}
