// What vertex programs know of a light list.
#include "Gx/Source/Device/LightRecords.glsl"

uniform vcb8 { BeamLight lights[MaxLights]; } vertexBeams; // only of lists of beams
uniform samplerBuffer vt3_cells;         // cells, from firstCell on: centre and size
uniform usamplerBuffer vt25_lightOfSlot; // by slot: the place in `lights`, or NoLight
