/*
 * Shows an IPv4 address as text and edits it in place. The callback given to `editor_` parses what
 * was typed, and only an address reaches `SetValue`.
 */
#include "Core/Types/IPAddressProperty.h"

#include "Core/Networking/IPv4Address.h"

namespace Core::Types {

using Windows::Controls::EditBox;

IPAddressProperty::IPAddressProperty(String name, uint32_t address, PropertyHandler* handler, bool isReadOnly)
    : NumberProperty(std::move(name), address, handler, isReadOnly),
      editor_(*this, [this](const EditBox& box) {
          uint32_t typed = 0;
          // The value and its handlers are left alone when parsing fails: `SetValue` comes after
          // this check.
          if (!Networking::ParseIPv4Address(box.GetText(), typed))
              return false;
          SetValue(typed);
          return true;
      }) {}

String IPAddressProperty::GetShownText() const {
    return Networking::FormatIPv4Address(GetValue());
}

bool IPAddressProperty::BeginEdit(InlineEditingHost& host, const Rectangle& cell) {
    EditBox* const box = editor_.Open(host, cell, EditBox::Create);
    if (box)
        box->SetText(GetText());
    return box;
}

} // namespace Core::Types
