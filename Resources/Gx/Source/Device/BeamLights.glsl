// The beams of a light list, for fragment programs.
#include "Gx/Source/Device/LightRecords.glsl"
#include "Gx/Source/Device/LightClusters.glsl"

uniform fcb8 { BeamLight lights[MaxLights]; } beams;
uniform sampler2DArray t1_s5_pictures;    // by `picture`; black outside
uniform sampler2DArray t2_s0_profiles;    // by slot: the roots of their levels
uniform samplerBuffer t3_cells;           // cells, from firstCell on: centre and size
uniform samplerBuffer t4_cellColors;      // their colours and phases
uniform samplerBuffer t5_rings;           // of rings: hole, start, sweep
uniform usamplerBuffer t25_lightOfSlot;   // by slot: the place in `lights`, or NoLight
uniform sampler2DArray t26_s0_shadowMaps; // by slot
