/*
 * Declares a table property that holds a reference to a document's text and owns the edit box for
 * it. The referenced value has to outlive the property, which reads it anew for each display and
 * comparison.
 */
#pragma once

#include "Core/Windows/Controls/InlineEditBox.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "UI/Support/Tables/UIProperty.h"

namespace UI::Support {

/// Free text, in natural order: "Universe 2" before "Universe 10".
class StringUIProperty : public UIProperty {
public:
    using Value = Model::Base::DocumentProperty<String>;

    StringUIProperty(const WindowHandle& table, String name, Value& value);

    int Compare(const Property& other) const override;
    bool BeginEdit(InlineEditingHost& host, const Rectangle& cell) override;
    void EndEdit() override { editor_.Close(); }

    bool EqualsValue(const UIProperty& other) const override;
    void CopyValueFrom(const UIProperty& other) override;

protected:
    String FormatValue() const override { return value_.Get(); }
    bool IsEdited() const override { return editor_.IsOpen(); }

private:
    // Bound for life: copying from another property transfers the text, not the reference.
    Value& value_;
    Core::Windows::Controls::InlineEditBox editor_;
};

} // namespace UI::Support
