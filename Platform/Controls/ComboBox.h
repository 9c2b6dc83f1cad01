#pragma once

#include "Platform/Controls/Control.h"

/// One choice of a list that opens below the field. Items keep the order in which they were put.
///
/// While the list is closed, keys and wheel change the choice at once: Notice::SelectionChanged. Open, the
/// order is ListOpens, SelectionChanged (when the choice changed), ListClosed. A choice by program notifies
/// nobody.
namespace Platform::Controls::ComboBox {

Handle Create(Handle parent, uint32_t id = 0);

/// Gives the place in the list; -1 when it is not from 0 to the number of items.
int InsertItem(Handle box, int index, std::string text);
int AddItem(Handle box, std::string text);
void RemoveAllItems(Handle box);
int CountItems(Handle box);

void Select(Handle box, int index); ///< -1: nothing
int GetSelection(Handle box);       ///< -1: nothing

/// In pixels. The list is never narrower than the field, and never than its own longest text.
void SetListWidth(Handle box, int width);
void ShowList(Handle box, bool shown); ///< hiding it keeps what is chosen in it
bool IsListShown(Handle box);

/// For 96 DPI.
constexpr int Height = 25;

} // namespace Platform::Controls::ComboBox
