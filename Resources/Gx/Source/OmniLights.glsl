// The lights of a light list that shine to all sides, for fragment programs.
#include "Gx/Source/LightRecords.glsl"
#include "Gx/Source/LightClusters.glsl"

uniform fcb8 { OmniLight lights[MaxLights]; } omnis;
uniform samplerBuffer t3;        // cells, from firstCell on: centre and size
uniform samplerBuffer t4;        // their colours
uniform usamplerBuffer t25;      // by slot: the place in `lights`, or NoLight
uniform samplerCubeArray t26_s0; // shadow maps, by slot
