#include "Gx/Source/LuminanceCells.glsl"

layout(location = 0) out float luminance;

void main() {
    luminance = JoinCells();
}
