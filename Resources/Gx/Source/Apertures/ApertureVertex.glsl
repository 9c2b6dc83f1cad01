#include "Gx/Source/Apertures/ApertureCell.glsl"

uniform vcb1 { mat4 matrix; } model;
uniform vcb6 { uvec4 data; } draw; // slot, first opening, shape, area

void main() {
    PlaceOpening(model.matrix, draw.data);
}
