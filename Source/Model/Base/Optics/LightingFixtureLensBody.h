#pragma once

#include "Model/Base/Bodies/Body.h"

namespace Model::Base {

/// The glowing front of tubes and battens. Other parts of fixtures have none: the body stays empty.
class LightingFixtureLensBody : public Body {
public:
    struct Shape {
        float offset = 0;   ///< Along the y axis of the part's body.
        float diameter = 1; ///< The length of the lens along x.
        float thickness = 0.1f;
        float angle = 180; ///< In degrees: 0 is flat, 360 a whole tube.
    };

    explicit LightingFixtureLensBody(Project* project) : Body(project) {}

    const Shape& GetShape() const { return shape_; }
    /// Finds or generates the mesh.
    void SetShape(const Shape& shape);

private:
    Shape shape_;
};

} // namespace Model::Base
