#pragma once

#include "UI/Dialogs/Form.h"

namespace Model::Base {
class SimulatorView;
}

namespace UI::Dialogs {

/// Mirrors the selected objects, or copies of them, sideways or upside down as the view shows them. The
/// project remembers the choices.
class MirrorDialog : public Form {
public:
    /// The mirror goes through the point at first.
    static void Run(const WindowHandle& owner, const Model::Base::SimulatorView& view, const Vector3f& point,
                    bool canCopy);

    MirrorDialog(const Model::Base::SimulatorView& view, const Vector3f& point, bool canCopy)
        : view_(view), point_(point), canCopy_(canCopy) {}

private:
    void Build(FormGroup& column) override;
    void Confirm() override;
    void OnSelectionChanged(ComboBox& box) override;

    bool IsHorizontal() const;
    /// Only the place that the mirror would move to can be changed.
    void ReleasePlace() const;
    Vector3f GetNormal() const;

    const Model::Base::SimulatorView& view_;
    const Vector3f point_;
    const bool canCopy_;
    ComboBox* direction_ = nullptr;
    CoordinateFields place_;
    CheckBox* copy_ = nullptr;
};

} // namespace UI::Dialogs
