#pragma once

#include "Core/Types/Property.h"

namespace Core::Types {

/// A property that shows itself as a line of text.
class TextProperty : public Property {
public:
    using Property::Property;

    int32_t MeasureValue(PaintContext& context) const override;
    void DrawValue(PaintContext& context, const Rectangle& cell) const override;

protected:
    virtual String GetShownText() const = 0; ///< null: nothing
};

} // namespace Core::Types
