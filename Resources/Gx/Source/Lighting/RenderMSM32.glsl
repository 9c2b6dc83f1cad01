// What a lamp sees, for Shadow.glsl: the distance in metres, and its powers.
layout(location = 0) in vec3 place;
layout(location = 0) out vec4 moments;

void main() {
    float depth = length(place);
    float square = depth * depth;
    moments = vec4(depth, square, square * depth, square * square);
}
