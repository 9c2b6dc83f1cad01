#pragma once

namespace Model::Base {
class EffectFixture;
class MotionFixture;
} // namespace Model::Base

namespace UI::Gx {

class BillboardCanvas;

// Diagrams of what fixtures without a body do. On plots they give way to the fixture's symbol.

/// Where it takes what rides on it.
void DrawMotionFixture(BillboardCanvas& canvas, Model::Base::MotionFixture& fixture);
/// Where its jet goes at full.
void DrawEffectFixture(BillboardCanvas& canvas, Model::Base::EffectFixture& fixture);

} // namespace UI::Gx
