// Leaves the number of the object, for whoever asks what lies under the mouse.
uniform fcb3 { uint id; } object;

layout(location = 0) out uint id;

void main() {
    id = object.id;
}
