#pragma once

#include "UI/Dialogs/Form.h"

namespace Model::Base {
class SimulatorView;
}

namespace UI::Dialogs {

/// Makes copies of the selected objects, each of which stands further on than the one before it, and is
/// turned more about the pivot. The project remembers the last values.
class DuplicateDialog : public Form {
public:
    static void Run(const WindowHandle& owner, const Model::Base::SimulatorView& view, const Vector3f& pivot);

    DuplicateDialog(const Model::Base::SimulatorView& view, const Vector3f& pivot)
        : view_(view), pivot_(pivot) {}

private:
    void Build(FormGroup& column) override;
    void Confirm() override;

    const Model::Base::SimulatorView& view_;
    const Vector3f pivot_;
    EditBox* count_ = nullptr;
    CoordinateFields offset_;
    CoordinateFields angles_;
};

} // namespace UI::Dialogs
