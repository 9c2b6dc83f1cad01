// Openings of lamps that glow. What they send into the beam dazzles those who stand in it; a little goes to all sides and
// shows everybody else the colour of the light.
#include "Gx/Source/Device/FragmentView.glsl"
#include "Gx/Source/Device/Light.glsl"
#include "Gx/Source/Device/LightRecords.glsl" // each file is included once, so what both need comes first
#include "Gx/Source/Device/LightClusters.glsl"
#include "Gx/Source/Apertures/ApertureMask.glsl"
#ifdef USE_BEAM_LIGHT
#include "Gx/Source/Device/BeamLights.glsl"
#else
#define OMNI_PIXEL_TUBE 1
#include "Gx/Source/Lighting/Omni.glsl"
uniform samplerBuffer t5_rings;
#endif

layout(location = 0) out vec4 color;

const float Stray = 0.002;

#ifdef USE_BEAM_LIGHT

const float Smallest = 99; // There is a level with four texels, and their mean is that of the picture.

// What the eye sees in the opening: the part of the picture that is on its way there. On an LED panel it is the part
// that stands at this place.
vec3 GetPicture(BeamLight beam, vec2 there) {
    vec4 cell = texelFetch(t3_cells, lamp.y);
    vec2 onFace = cell.xy + inCell * cell.zw / 2;
    return textureLod(t1_s5_pictures, vec3(beam.isPanel != 0 ? onFace : there, beam.picture), 0).rgb;
}

// In candela per square metre.
vec3 GetGlow(BeamLight beam, vec3 toEye) {
    vec3 share = vec3(Stray * (1 - beam.halfAngleCosine));
    if (beam.hasPicture != 0)
        share *= textureLod(t1_s5_pictures, vec3(0.5, 0.5, beam.picture), Smallest).rgb / beam.openLevel;
    vec3 filtered = vec3(0);
    vec4 projected = beam.toPicture * vec4(beam.apex + toEye, 1);
    vec2 there = projected.xy / projected.w;
    if (projected.w > 0 && all(lessThan(abs(there - 0.5), vec2(0.5)))) {
        float profile = beam.hasProfile != 0 ? textureLod(t2_s0_profiles, vec3(there, beam.slot), 0).r : 1;
        filtered = vec3(profile * profile);
        if (beam.hasPicture != 0)
            filtered *= GetPicture(beam, there);
    }
    return beam.light * (filtered + share) / intBitsToFloat(lamp.w);
}

#endif

void main() {
    uint record = texelFetch(t25_lightOfSlot, lamp.x).r;
    float mask = GetMask(texelFetch(t5_rings, lamp.y));
    vec3 toEye = GetDirectionToEye(place);
    if (record == NoLight || mask == 0)
        discard;
#ifdef USE_BEAM_LIGHT
    vec3 glow = GetGlow(beams.lights[record], toEye);
#else
    vec3 glow = GetGlow(omnis.lights[record], toEye, intBitsToFloat(lamp.w));
#endif
    color = vec4(CutLight(glow * texelFetch(t4_cellColors, lamp.y).rgb), mask);
}
