// The eye follows the luminance of the picture, equally fast from dark to bright and back.
uniform fcb3 { float seconds; } frame;
uniform sampler2D t6; // now
uniform sampler2D t7; // what the eye was used to

layout(location = 0) out float luminance;

const float TimeConstant = 0.5; // seconds

void main() {
    float now = texelFetch(t6, ivec2(0), 0).r;
    float before = texelFetch(t7, ivec2(0), 0).r;
    luminance = before * pow(now / before, 1 - exp(-frame.seconds / TimeConstant));
}
