#pragma once

#include "Core/Types/Composite/Vector3f.h"
#include "Core/Windows/Controls/EditBox.h"
#include "Model/Operations/Placement/ViewAxes.h"

#include <optional>

namespace UI::Dialogs {

/// Fields for X, Y and Z.
struct CoordinateFields {
    using Axis = Model::Operations::Axis;
    using EditBox = Core::Windows::Controls::EditBox;
    using Vector3f = Core::Types::Composite::Vector3f;

    /// 0 for an empty field.
    Vector3f Evaluate() const;
    void Show(const Vector3f& values) const;
    /// The user can change this one alone. The others keep their values.
    void Release(std::optional<Axis> axis) const;
    /// The same, but the others are emptied.
    void ShowOnly(std::optional<Axis> axis, const Vector3f& values) const;

    EditBox* x = nullptr;
    EditBox* y = nullptr;
    EditBox* z = nullptr;
};

} // namespace UI::Dialogs
