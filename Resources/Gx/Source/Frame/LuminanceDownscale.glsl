#include "Gx/Source/Frame/LuminanceCells.glsl"

layout(location = 0) out float luminance;

void main() {
    luminance = JoinCells(ivec2(gl_FragCoord.x, 0) * 8, ivec2(8));
}
