#include "DemoProject/Builder.h"
#include "DemoProject/Theme.h"
#include "Model/Base/Scenery/Smoke.h"

using namespace Model::Base;

namespace {

void Patch(Builder& builder, Smoke& haze, uint16_t address) {
    haze.patch.universe.Set(builder.project->universes.At(0), false);
    haze.patch.channel.Set(static_cast<uint16_t>(address - 1), false);
}

/// Beams are seen everywhere.
void AddHaze(Builder& builder) {
    builder.SetLevels(101, {38, 102, 191, 255}); // As much haze as a new volume has.
    auto& haze = builder.AddObject<Smoke>();
    haze.autoSize.Set(true, false);
    Patch(builder, haze, 101);
}

void AddVolumes(Builder& builder) {
    builder.AddObject<Smoke>();
    Smoke& patched = builder.AddObject<Smoke>();
    patched.width.Set(4, false);
    Patch(builder, patched, 501);
}

} // namespace

const Theme Haze{
    .addToDemo = AddHaze,
    .rows = {{"haze", {230000022}, AddVolumes}},
};
