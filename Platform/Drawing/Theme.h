#pragma once

#include "Platform/Drawing/Geometry.h"

/// The one look of all windows, controls and menus. Whoever paints takes colours and measures from here.
namespace Platform::Drawing::Theme {

constexpr Color Face = 0x1F2327; ///< dialogs
constexpr Color SelectionWithoutFocus = 0x3A444F;
constexpr Color Window = 0x16191C; ///< fields, lists, menus
constexpr Color Text = 0xE3E6EA;
constexpr Color GreyText = 0xA9B2BC;   ///< read-only values, key names, headers
constexpr Color AccentText = 0x8DB9F2; ///< links, and headings that stand out
constexpr Color InvalidText = 0xFF6B6B;
constexpr Color Highlight = 0x2F76CC; ///< selection, focus, default button
constexpr Color HighlightText = 0xFFFFFF;
constexpr Color Workspace = 0x101214;
constexpr Color Border = 0x646F7B; ///< edges of fields and buttons
constexpr Color Line = 0x343A41;   ///< separators, disabled edges
constexpr Color Hover = 0x2C3238;
constexpr Color Pressed = 0x3A424A;
constexpr Color DisabledFace = 0x1B1E21;
constexpr Color DisabledText = 0x6C757F; ///< and the thumbs of scroll bars
constexpr Color Amber = 0xB86E00;        ///< of warnings; their signs are in `HighlightText`
constexpr Color Red = 0xBD2C2C;          ///< of errors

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
