#pragma once

#include "Platform/Controls/Control.h"

/// A thumb in a level channel. It stands at whole positions, from 0 to 65535 at most.
/// The user's moves come as Notice::Moved.
namespace Platform::Controls::TrackBar {

Handle Create(Handle parent, uint32_t id = 0);

void SetRange(Handle bar, int minimum, int maximum);
int GetMaximum(Handle bar);
void SetPosition(Handle bar, int position); ///< the nearest one in the range
int GetPosition(Handle bar);
void SetTicks(Handle bar, bool shown); ///< one mark for each position

Rect GetChannelPlace(Handle bar); ///< where the thumb can be, whole
Rect GetThumbPlace(Handle bar);

/// For 96 DPI.
constexpr int Height = 24;
constexpr int HeightWithTicks = 30;

} // namespace Platform::Controls::TrackBar
