#pragma once

#include "Platform/Controls/Control.h"

/// A line of tabs, or several where the width needs them. The first one that is added is the current one.
/// What the user chooses comes as Notice::SelectionChanged.
namespace Platform::Controls::Tabs {

Handle Create(Handle parent, uint32_t id = 0);

int Insert(Handle tabs, int index, std::string title); ///< gives the index; -1 when it is out of range
int Count(Handle tabs);
void Select(Handle tabs, int index); ///< notifies nobody
int GetSelection(Handle tabs);       ///< -1: there are none

/// What the tabs leave of a place, for the page. Both have the same origin.
Rect GetPagePlace(Handle tabs, const Rect& place);

} // namespace Platform::Controls::Tabs
