/*
 * Adds smoke: for the demo one volume that sizes itself, for the collection a plain one and one
 * with a width and a patch.
 */
#include "DemoProject/Builder.h"
#include "DemoProject/Theme.h"
#include "Model/Base/Scenery/Smoke.h"

using namespace Model::Base;

namespace {

/// Beams are seen everywhere, whatever a console does.
void AddHaze(Builder& builder) {
    builder.AddObject<Smoke>().autoSize.Set(true, false);
}

void AddVolumes(Builder& builder) {
    builder.AddObject<Smoke>();
    Smoke& patched = builder.AddObject<Smoke>();
    patched.width.Set(4, false);
    // The first universe, which must exist before this runs.
    patched.patch.universe.Set(builder.project->universes.At(0), false);
    patched.patch.channel.Set(500, false);
}

} // namespace

const Theme Haze{
    .addToDemo = AddHaze,
    .rows = {{"haze", {230000022}, AddVolumes}},
};
