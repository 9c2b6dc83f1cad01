#pragma once

#include "Core/Windows/Controls/ComboBox.h"
#include "Core/Windows/Controls/InlineEditor.h"

namespace Core::Windows::Controls {

/// Edits a property in a combo box, whose list is open from the start: one choice, and all is done.
class InlineComboBox : private ComboBoxHandler {
public:
    /// Sets the property's value.
    using Take = std::function<void(const ComboBoxItem& item)>;
    /// Adds the items, and selects the present one.
    using Fill = std::function<void(ComboBox& box)>;

    InlineComboBox(Types::Property& property, Take take) : editor_(property), take_(std::move(take)) {}

    bool Open(InlineEditor::Host& host, const Rectangle& cell, bool isSorted, const Fill& fill);
    bool IsOpen() const { return editor_.IsOpen(); }
    void Close() { editor_.Close(); }

private:
    void OnSelectionChanged(ComboBox&) override {}
    void OnListClosed(ComboBox& box, bool byChoice) override;

    InlineEditor editor_;
    Take take_;
};

} // namespace Core::Windows::Controls
