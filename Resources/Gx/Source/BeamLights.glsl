// The beams of a light list, for fragment programs.
#include "Gx/Source/LightRecords.glsl"
#include "Gx/Source/LightClusters.glsl"

uniform fcb8 { BeamLight lights[MaxLights]; } beams;
uniform sampler2DArray t1_s5;  // pictures, by slot; black outside
uniform sampler2DArray t2_s0;  // profiles, by slot: the roots of their levels
uniform samplerBuffer t3;      // cells, from firstCell on: centre and size
uniform samplerBuffer t4;      // their colours and phases
uniform samplerBuffer t5;      // of rings: hole, start, sweep
uniform usamplerBuffer t25;    // by slot: the place in `lights`, or NoLight
uniform sampler2DArray t26_s0; // shadow maps, by slot
