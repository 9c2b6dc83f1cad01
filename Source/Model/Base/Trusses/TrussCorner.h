#pragma once

#include "Model/Base/Trusses/TrussTubes.h"

namespace Model::Base {

/// The mesh of two short trusses that meet in the origin at any angle: one along +x, the other turned away
/// from it, towards +z.
class TrussCorner {
public:
    using Vector3f = BodyModel::Vector3f;

    TrussCorner(const TrussShape& shape, BodyModelBuilder& builder)
        : shape_(shape), builder_(builder), tubes_(shape, builder) {}

    /// Nothing when the angle is so sharp that no straight piece is left.
    void Build();

private:
    const TrussShape& shape_;
    BodyModelBuilder& builder_;
    TrussTubes tubes_;
};

} // namespace Model::Base
