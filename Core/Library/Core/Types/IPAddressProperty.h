#pragma once

#include "Core/Types/NumberProperty.h"
#include "Core/Windows/Controls/InlineEditBox.h"

namespace Core::Types {

/// An IPv4 address, 0xEED20A01 for 238.210.10.1.
class IPAddressProperty : public NumberProperty<uint32_t> {
public:
    IPAddressProperty(String name, uint32_t address, PropertyHandler* handler = nullptr,
                      bool isReadOnly = false);

    String GetText() const { return GetShownText(); }

    /// A text that is no address keeps the editor open on Enter.
    bool BeginEdit(InlineEditingHost& host, const Rectangle& cell) override;
    void EndEdit() override { editor_.Close(); }

protected:
    String GetShownText() const override;

private:
    Windows::Controls::InlineEditBox editor_;
};

} // namespace Core::Types
