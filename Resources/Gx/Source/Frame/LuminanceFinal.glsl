// The luminance that the eye is used to. It follows that of the whole picture, equally fast from dark to bright and back.
#include "Gx/Source/Frame/LuminanceCells.glsl"

uniform fcb3 {
    float seconds;
    int isFirst;
} frame;
uniform sampler2D t7_lastLuminance; // what the eye was used to

layout(location = 0) out float luminance;

const float TimeConstant = 0.5; // seconds

void main() {
    // Below some 100 cd/m2, darker light gives a darker picture, and a blackout stays dark.
    float seen = JoinCells(ivec2(0), ivec2(64, 1));
    float now = clamp(max(0.75 * seen, sqrt(60 * seen)), 10, 1000);
    float before = frame.isFirst != 0 ? now : texelFetch(t7_lastLuminance, ivec2(0), 0).r;
    luminance = before * pow(now / before, 1 - exp(-frame.seconds / TimeConstant));
}
