#pragma once

#include "UI/Dialogs/Form.h"

namespace Model::Base {
class SimulatorView;
}

namespace UI::Dialogs {

/// Moves the selected objects as far as the insertion point of the project is moved. An aligned view lets the
/// user choose how far away from the eye that is; where it is seen there, it can be put by hand.
class InsertionPointDialog : public Form {
public:
    /// True when the user has confirmed.
    static bool Run(const WindowHandle& owner, const Model::Base::SimulatorView& view);

    explicit InsertionPointDialog(const Model::Base::SimulatorView& view) : view_(view) {}

private:
    void Build(FormGroup& column) override;
    void Confirm() override;

    const Model::Base::SimulatorView& view_;
    CoordinateFields place_;
    CheckBox* remember_ = nullptr;
};

} // namespace UI::Dialogs
