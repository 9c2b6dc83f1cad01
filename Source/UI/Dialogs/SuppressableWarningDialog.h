#pragma once

#include "UI/Dialogs/Form.h"

namespace UI::Dialogs {

/// A warning that the user may not want to see again. It needs no other window, and stores nothing.
class SuppressableWarningDialog : public Form {
public:
    /// True: never again.
    static bool Run(const String& title, const String& message);

    SuppressableWarningDialog(String message, bool& isSuppressed)
        : message_(std::move(message)), isSuppressed_(isSuppressed) {}

private:
    void Build(FormGroup& column) override;
    void Confirm() override { isSuppressed_ = checkBox_->IsChecked(); }

    String message_;
    bool& isSuppressed_;
    CheckBox* checkBox_ = nullptr;
};

} // namespace UI::Dialogs
