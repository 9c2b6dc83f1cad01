#pragma once

namespace Model::Base {
class Snapper;
}

namespace UI::Gx {

class BillboardCanvas;

/// What other objects can snap to.
void DrawSnapper(BillboardCanvas& canvas, Model::Base::Snapper& snapper);

} // namespace UI::Gx
