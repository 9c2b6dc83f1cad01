// The lights of a light list that shine to all sides, for fragment programs.
#include "Gx/Source/Device/LightRecords.glsl"
#include "Gx/Source/Device/LightClusters.glsl"

uniform fcb8 { OmniLight lights[MaxLights]; } omnis;
uniform samplerBuffer t3_cells;             // cells, from firstCell on: centre and size
uniform samplerBuffer t4_cellColors;        // their colours
uniform usamplerBuffer t25_lightOfSlot;     // by slot: the place in `lights`, or NoLight
uniform samplerCubeArray t26_s0_shadowMaps; // by slot
