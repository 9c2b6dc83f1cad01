// The luminance of the whole picture, within limits: a blackout stays dark.
#include "Gx/Source/LuminanceCells.glsl"

layout(location = 0) out float luminance;

void main() {
    luminance = clamp(JoinCells(), 10, 1000);
}
