/*
 * Measures and draws a property by asking the subclass for its text anew each time, without
 * caching it.
 */
#include "Core/Types/TextProperty.h"

namespace Core::Types {

int32_t TextProperty::MeasureValue(PaintContext& context) const {
    return Windows::MeasureText(context.canvas, GetShownText()).x;
}

void TextProperty::DrawValue(PaintContext& context, const Rectangle& cell) const {
    context.DrawText(GetShownText(), cell);
}

} // namespace Core::Types
