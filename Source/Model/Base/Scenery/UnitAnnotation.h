#pragma once

#include "Model/Base/Scenery/Annotation.h"

namespace Model::Base {

/// The label of scenery: one line of text in a box. Without a text there is no label.
class UnitAnnotation : public Annotation {
public:
    UnitAnnotation(uint32_t typeValue, Object& annotated, const Layout& layout = {.index = 1})
        : Annotation(typeValue, annotated, layout) {}

    /// The number of the object, unless the class says more.
    virtual Core::Types::String GetText() const;
    /// Whether plots of this style have such labels.
    virtual bool IsInStyle(const Plots::PlotStyle& style) const;

    LabelDrawing GetDrawing(const BoundsRequest& request) const override;
};

} // namespace Model::Base
