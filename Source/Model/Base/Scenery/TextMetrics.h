#pragma once

#include "Core/ReferenceCounted.h"
#include "Core/Types/String.h"

namespace Model::Base {

/// Measures the texts of labels. Without one, texts have no width.
class TextMetrics : public Core::ReferenceCounted {
public:
    /// How far the text advances at text height 1.
    virtual float MeasureText(const Core::Types::String& text) const = 0;
};

} // namespace Model::Base
