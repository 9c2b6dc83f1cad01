/*
 * Keeps a whole number within its limits, also when it is typed into the inline editor, whose
 * callback goes through the same `SetValue`. The constructor's first value is not limited.
 */
#include "Core/Types/IntProperty.h"

namespace Core::Types {

using Windows::Controls::EditBox;

IntProperty::IntProperty(String name, int32_t value, int32_t minimum, int32_t maximum,
                         PropertyHandler* handler, bool isReadOnly)
    : NumberProperty(std::move(name), value, handler, isReadOnly), minimum_(minimum), maximum_(maximum),
      editor_(*this, [this](const EditBox& box) {
          SetValue(box.GetIntValue());
          return true;
      }) {}

void IntProperty::SetValue(int32_t value, bool isSilent) {
    // With limits 1 and 65535, 70000 is stored as 65535 and 0 as 1.
    NumberProperty::SetValue(Limit(value, minimum_, maximum_), isSilent);
}

String IntProperty::GetShownText() const {
    return String::FromUtf8(std::to_string(GetValue()));
}

bool IntProperty::BeginEdit(InlineEditingHost& host, const Rectangle& cell) {
    EditBox* const box = editor_.Open(host, cell, EditBox::CreateInteger);
    if (box)
        box->SetText(GetText());
    return box;
}

} // namespace Core::Types
