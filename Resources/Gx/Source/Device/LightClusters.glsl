// Which lights may reach a pixel. The picture has 16 x 8 tiles, and each of them 24 slices, which get deeper with the
// distance: these are the clusters. Every light that reaches a pixel stands in the list of its cluster, and in that of
// its tile.
//
//     for (LightRange lights = GetClusterLights(place, depth); lights.first < lights.end; ++lights.first) {
//         int i = GetLight(lights.first); // beams.lights[i], omnis.lights[i]
//     }
uniform usamplerBuffer t23_lists;   // first entry and length of each list
uniform usamplerBuffer t24_entries; // the entries of all lists

struct LightRange { int first, end; };

LightRange ReadLightRange(int list) {
    int first = int(texelFetch(t23_lists, list * 2).r);
    return LightRange(first, first + int(texelFetch(t23_lists, list * 2 + 1).r));
}

// Tiles count from the lower left corner. `place` is gl_FragCoord.xy / view.viewport: from 0 to 1, from the upper left.
int GetTile(vec2 place) {
    ivec2 tile = clamp(ivec2(place * vec2(16, 8)), ivec2(0), ivec2(15, 7));
    return (7 - tile.y) * 16 + tile.x;
}

// For surfaces. The depth is the distance from the plane through the eye.
LightRange GetClusterLights(vec2 place, float depth) {
    int slice = clamp(int(log(max(depth, 0.1) * 10) * 2.423379), 0, 23); // 24 / log(20000)
    return ReadLightRange(slice * 128 + GetTile(place));
}

// For what lies along the whole ray.
LightRange GetTileLights(vec2 place) { return ReadLightRange(24 * 128 + GetTile(place)); }

int GetLight(int entry) { return int(texelFetch(t24_entries, entry).r); }
