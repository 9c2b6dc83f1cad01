// What vertex programs know of a light list.
#include "Gx/Source/LightRecords.glsl"

uniform vcb8 { BeamLight lights[MaxLights]; } vertexBeams; // only of lists of beams
uniform samplerBuffer vt3;                                 // cells, from firstCell on: centre and size
uniform usamplerBuffer vt25;                               // by slot: the place in `lights`, or NoLight
