/*
 * Connects a text property of the document with an edit box in the table's cell. BeginEdit fills
 * the box, and the callback given to the editor writes its text back.
 */
#include "UI/Support/Tables/StringUIProperty.h"

namespace UI::Support {

using Core::Windows::Controls::EditBox;

StringUIProperty::StringUIProperty(const WindowHandle& table, String name, Value& value)
    : UIProperty(table, std::move(name), value.GetOwner(), value.GetId()), value_(value),
      editor_(*this, [this](const EditBox& box) {
          Write([&] { value_.Set(box.GetText(), true); });
          return true;
      }) {}

// Compares the texts of the cells, so any UIProperty will do as the other; EqualsValue and
// CopyValueFrom need a StringUIProperty.
int StringUIProperty::Compare(const Property& other) const {
    return GetText().CompareNatural(static_cast<const UIProperty&>(other).GetText());
}

bool StringUIProperty::BeginEdit(InlineEditingHost& host, const Rectangle& cell) {
    EditBox* const box = HasNode() ? editor_.Open(host, cell, EditBox::Create) : nullptr;
    if (box)
        box->SetText(value_.Get());
    return box;
}

bool StringUIProperty::EqualsValue(const UIProperty& other) const {
    return value_.Get() == static_cast<const StringUIProperty&>(other).value_.Get();
}

void StringUIProperty::CopyValueFrom(const UIProperty& other) {
    value_.Set(static_cast<const StringUIProperty&>(other).value_.Get(), true);
}

} // namespace UI::Support
