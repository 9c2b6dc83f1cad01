// Corners of a video in the picture of a beam.
layout(location = 0) in vec2 position;
layout(location = 5) in vec4 texCoord; // divided by w, it stays straight in a keystone

layout(location = 0) out vec4 outTexCoord;

void main() {
    outTexCoord = texCoord;
    gl_Position = vec4(position, 0, 1);
}
