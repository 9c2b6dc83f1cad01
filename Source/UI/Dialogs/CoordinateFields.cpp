/*
 * Moves a vector in and out of three edit boxes and decides which of them can be changed. The
 * pointers must be set before the first call.
 */
#include "UI/Dialogs/CoordinateFields.h"

namespace UI::Dialogs {

using Core::Types::Composite::Vector3f;

Vector3f CoordinateFields::Evaluate() const {
    return {x->EvaluateMeasure(), y->EvaluateMeasure(), z->EvaluateMeasure()};
}

void CoordinateFields::Show(const Vector3f& values) const {
    x->SetMeasureValue(values.x);
    y->SetMeasureValue(values.y);
    z->SetMeasureValue(values.z);
}

void CoordinateFields::Release(std::optional<Axis> axis) const {
    x->Enable(axis == Axis::X);
    y->Enable(axis == Axis::Y);
    z->Enable(axis == Axis::Z);
}

void CoordinateFields::ShowOnly(std::optional<Axis> axis, const Vector3f& values) const {
    Show(values);
    Release(axis);
    for (EditBox* const field : {x, y, z}) {
        // `Release` has just set these states: for Y, x and z are emptied; without an axis, all
        // three.
        if (!field->IsEnabled())
            field->SetText({});
    }
}

} // namespace UI::Dialogs
