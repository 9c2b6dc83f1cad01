#pragma once

#include "Core/Types/NumberProperty.h"
#include "Core/Windows/Controls/InlineEditBox.h"

namespace Core::Types {

/// A whole number. Beyond its limits it becomes the nearest one; equal limits are none.
class IntProperty : public NumberProperty<int32_t> {
public:
    IntProperty(String name, int32_t value, int32_t minimum, int32_t maximum,
                PropertyHandler* handler = nullptr, bool isReadOnly = false);

    void SetValue(int32_t value, bool isSilent = false) override;
    String GetText() const { return GetShownText(); }

    bool BeginEdit(InlineEditingHost& host, const Rectangle& cell) override;
    void EndEdit() override { editor_.Close(); }

protected:
    String GetShownText() const override;

private:
    int32_t minimum_;
    int32_t maximum_;
    Windows::Controls::InlineEditBox editor_;
};

} // namespace Core::Types
