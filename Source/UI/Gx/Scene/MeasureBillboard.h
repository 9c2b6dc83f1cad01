#pragma once

namespace Model::Base {
class Measure;
}

namespace UI::Gx {

class BillboardCanvas;

/// Its lines, and the handles by which it is moved. On plots the labels stand for themselves.
void DrawMeasure(BillboardCanvas& canvas, Model::Base::Measure& measure);

} // namespace UI::Gx
