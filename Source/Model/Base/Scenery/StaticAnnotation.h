#pragma once

#include "Model/Base/Records/TypeValue.h"
#include "Model/Base/Scenery/UnitAnnotation.h"

namespace Model::Base {

class Static;

/// The label of a static. It lies over the middle of the mesh, for drawings have their origin anywhere.
class StaticAnnotation : public UnitAnnotation {
public:
    explicit StaticAnnotation(Static& annotated);

    Core::Types::Composite::Matrix4f GetPlotPlacement(PlotView view,
                                                      const Scene* scene = nullptr) const override;

private:
    const Static& static_;
};

} // namespace Model::Base
