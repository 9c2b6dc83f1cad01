#pragma once

#include "Platform/Controls/Control.h"
#include "Platform/Drawing/TextBreaks.h"

/// A field for text, of one line or of several.
///
/// The text is that of its window. Setting it puts the caret at the start, selects nothing and notifies
/// nobody. Every change that the user makes comes as ControlCode::TextEdited, after it was made. Typed
/// characters, and Ctrl with A, C, X, V and Z, come as Character messages: who keeps one back stops it.
namespace Platform::Controls::EditBox {

/// Any together.
enum Style : uint32_t {
    HasEdge = 1, ///< else only the focus shows one, as in-place editors like it
    IsReadOnly = 2,
    HasLines = 4 ///< Enter makes a line; the text wraps at the width and scrolls
};

Handle Create(Handle parent, uint32_t style, uint32_t id = 0);

void SetReadOnly(Handle box, bool readOnly);

/// Places are bytes in the UTF-8 text; past its end counts as the end. The caret stands at `to`.
void Select(Handle box, size_t from, size_t to);
void SelectAll(Handle box);

Drawing::TextRange GetSelection(Handle box);

/// Fields are so high for 96 DPI.
constexpr int Height = 24;

} // namespace Platform::Controls::EditBox
