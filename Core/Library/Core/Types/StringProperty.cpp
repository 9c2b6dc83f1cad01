#include "Core/Types/StringProperty.h"

namespace Core::Types {

using Windows::Controls::EditBox;

StringProperty::StringProperty(String name, String text, PropertyHandler* handler, bool isReadOnly)
    : TextProperty(std::move(name), handler, isReadOnly), text_(std::move(text)),
      editor_(*this, [this](const EditBox& box) {
          SetValue(box.GetText());
          return true;
      }) {}

void StringProperty::SetValue(String text, bool isSilent) {
    text_ = std::move(text);
    if (!isSilent)
        TellChanged();
}

int StringProperty::Compare(const Property& other) const {
    return text_.Compare(static_cast<const StringProperty&>(other).text_);
}

bool StringProperty::BeginEdit(InlineEditingHost& host, const Rectangle& cell) {
    EditBox* const box = editor_.Open(host, cell, EditBox::Create);
    if (box)
        box->SetText(text_);
    return box;
}

bool StringProperty::SaveTo(Preferences& preferences, const String& key) const {
    return preferences.WriteString(key, text_);
}

bool StringProperty::LoadFrom(const Preferences& preferences, const String& key) {
    String text;
    if (!preferences.ReadString(key, text))
        return false;
    SetValue(std::move(text), true);
    return true;
}

} // namespace Core::Types
