// The light of an LED panel: each LED has one colour of the picture. Where LEDs get narrower than two pixels they melt
// into a smooth picture: else a camera that moves would see patterns.
#include "Gx/Source/Device/AcesCg.glsl"
#include "Gx/Source/Device/Light.glsl"
#include "Gx/Source/Scene/PanelFace.glsl"

uniform sampler2D t6_s2_picture;       // the picture, texel by texel
uniform sampler2D t7_s0_mask;          // which part of an LED's place shines
uniform sampler2D t8_s1_smoothPicture; // the picture again, smooth

layout(location = 0) out vec4 color;

vec2 GetPicturePlace(vec2 place) {
    return (panel.toPicture * vec4(place, 0, 1)).xy;
}

void main() {
    vec2 led = face / panel.pitch;
    float ledsPerPixel = GetLedsPerPixel(led);
    vec2 texCoord = GetPicturePlace(face);
    // A level more: stripes of LEDs must not beat with the pixels.
    vec3 smoothly = texture(t8_s1_smoothPicture, texCoord, 1).rgb;
    vec3 sharply = textureLod(t6_s2_picture, fract(GetPicturePlace((floor(led) + 0.5) * panel.pitch)), 0).rgb;
    sharply *= ReadMask(t7_s0_mask, led, ledsPerPixel) / max(GetMeanOfMask(t7_s0_mask), 1e-4);
    vec3 light = mix(sharply, smoothly, smoothstep(0.25, 0.5, ledsPerPixel));
    if (IsBehindMirror(place))
        discard;
    color = vec4(CutLight(ToAcesCg(light) * panel.light), 1);
}
