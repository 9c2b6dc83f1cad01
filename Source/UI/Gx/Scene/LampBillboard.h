#pragma once

namespace Model::Base {
class LightingFixture;
}

namespace UI::Gx {

class BillboardCanvas;

/// Where a selected lamp is mounted, and what the console makes of each lamp: its channel, how bright it is,
/// and signs for blades, iris, colours and frost.
void DrawLamp(BillboardCanvas& canvas, Model::Base::LightingFixture& lamp);

} // namespace UI::Gx
