#pragma once

#include "Model/Base/Scenery/Annotation.h"

namespace Model::Base {

/// The label of scenery: the number of the object in a box. Without a number there is no label.
class UnitAnnotation : public Annotation {
public:
    UnitAnnotation(uint32_t typeValue, Object& annotated) : Annotation(typeValue, annotated, {.index = 1}) {}

    Core::Types::Composite::Extent
    GetLabelBounds(const BoundsRequest& request,
                   const Core::Types::Composite::Matrix4f& label) const override;
};

} // namespace Model::Base
