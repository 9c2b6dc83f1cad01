#pragma once

#include "Platform/Drawing/Geometry.h"

/// The one look of all windows, controls and menus. Whoever paints takes colours and measures from here.
namespace Platform::Drawing::Theme {

constexpr Color Face = 0xEBEEF2; ///< dialogs
constexpr Color SelectionWithoutFocus = 0xCFD8E3;
constexpr Color Window = 0xFFFFFF; ///< fields, lists, menus
constexpr Color Text = 0x1F2329;
constexpr Color GreyText = 0x505A65;  ///< read-only values, key names, headers
constexpr Color Highlight = 0x18539E; ///< selection, focus, default button
constexpr Color HighlightText = 0xFFFFFF;
constexpr Color Workspace = 0xC9CFD8;
constexpr Color Border = 0xA7B0BB; ///< edges of fields and buttons
constexpr Color Line = 0xD8DDE4;   ///< separators, disabled edges
constexpr Color Hover = 0xDFE5ED;
constexpr Color Pressed = 0xCAD3DE;
constexpr Color DisabledFace = 0xF3F5F7;
constexpr Color DisabledText = 0x9AA3AE;

/// A length that is given for 96 DPI, in pixels; rounded half away from zero.
constexpr int Scale(int length, int dpi) {
    const int product = length * dpi;
    return (product + (product < 0 ? -48 : 48)) / 96;
}

constexpr int LineWidth(int dpi) {
    return dpi < 192 ? 1 : dpi / 96;
}

constexpr int FocusWidth(int dpi) {
    return 2 * LineWidth(dpi);
}

/// Corners: buttons and check boxes 3, edit boxes 2, lists and popups 0 (for 96 DPI).
constexpr int ButtonRadius = 3;
constexpr int FieldRadius = 2;

} // namespace Platform::Drawing::Theme
