#pragma once

#include "Platform/Controls/Control.h"

/// Rows of which one can be selected, drawn by the parent (ControlCode::DrawRow), which also sees each key
/// first (KeyInList). Scroll bars appear when they are needed; every scrolling by the user comes as
/// Code::Scrolled.
namespace Platform::Controls::ListBox {

Handle Create(Handle parent, uint32_t id = 0);

int AddRow(Handle list, void* row); ///< gives its index
void RemoveAllRows(Handle list);
int CountRows(Handle list);
void* GetRow(Handle list, int index); ///< null when there is none

void Select(Handle list, int index); ///< -1: none. Brings it into view, notifies nobody
int GetSelection(Handle list);       ///< -1: none

void SetRowHeight(Handle list, int height);   ///< in pixels
void SetContentWidth(Handle list, int width); ///< in pixels: where it is wider than the list, it scrolls

/// In the client area, as wide as the content or the list; outside it when it is scrolled away.
Rect GetRowPlace(Handle list, int index);
void Scroll(Handle list, Point by); ///< in pixels

} // namespace Platform::Controls::ListBox
