#pragma once

#include "Platform/Controls/Control.h"

/// A box to tick, with its text. It changes by itself before it notifies; a change by program notifies
/// nobody.
namespace Platform::Controls::CheckBox {

Handle Create(Handle parent, std::string caption, uint32_t id);

void SetChecked(Handle box, bool checked);
bool IsChecked(Handle box);

Size GetIdealSize(Handle box); ///< in pixels

} // namespace Platform::Controls::CheckBox
