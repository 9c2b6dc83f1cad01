#pragma once

#include "UI/Dialogs/Form.h"

namespace UI::Dialogs {

/// Asks how many universes to add, and which number the first one has as its name.
class AddUniversesDialog : public Form {
public:
    struct Request {
        int32_t count = 1;
        int32_t firstNumber = 1;
    };
    /// True when the user has confirmed.
    static bool Run(const WindowHandle& owner, Request& request);

    explicit AddUniversesDialog(Request& request) : request_(request) {}

private:
    void Build(FormGroup& column) override;
    void OnTextChanged(EditBox& box) override;
    void Confirm() override;

    Request& request_;
    EditBox* count_ = nullptr;
    EditBox* firstNumber_ = nullptr;
};

} // namespace UI::Dialogs
