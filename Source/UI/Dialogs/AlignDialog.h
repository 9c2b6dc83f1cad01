#pragma once

#include "UI/Dialogs/EditedView.h"
#include "UI/Dialogs/Form.h"

namespace UI::Dialogs {

/// Six buttons that line up the selected objects, as the view shows them. A click ends the dialog.
class AlignDialog : public Form {
public:
    static void Run(const WindowHandle& owner, const EditedView& view);

    explicit AlignDialog(const EditedView& view) : view_(view) {}

private:
    void Build(FormGroup& column) override;
    void OnClicked(uint32_t id) override;

    const EditedView view_;
};

} // namespace UI::Dialogs
