// No lux yet. An alpha of 0 marks the plane.
layout(location = 0) out vec4 color;

void main() { color = vec4(0); }
