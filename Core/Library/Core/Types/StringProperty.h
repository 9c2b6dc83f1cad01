/*
 * Holds a text as an editable property. The text kept here is the value and also what the base
 * class measures and draws.
 */
#pragma once

#include "Core/Types/TextProperty.h"
#include "Core/Windows/Controls/InlineEditBox.h"

namespace Core::Types {

/// Free text.
class StringProperty : public TextProperty {
public:
    StringProperty(String name, String text, PropertyHandler* handler = nullptr, bool isReadOnly = false);

    const String& GetValue() const { return text_; }
    /// Tells the handlers, also of an equal text.
    void SetValue(String text, bool isSilent = false);

    int Compare(const Property& other) const override;
    bool BeginEdit(InlineEditingHost& host, const Rectangle& cell) override;
    // Only the edit box is closed here; text_ stays as it is.
    void EndEdit() override { editor_.Close(); }
    bool SaveTo(Preferences& preferences, const String& key) const override;
    bool LoadFrom(const Preferences& preferences, const String& key) override;

protected:
    String GetShownText() const override { return text_; }

private:
    String text_;
    // A member rather than a window made for each edit, so it exists as long as the property does.
    Windows::Controls::InlineEditBox editor_;
};

} // namespace Core::Types
