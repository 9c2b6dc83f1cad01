#pragma once

#include "Model/Base/Bodies/BodyModelBuilder.h"

#include <cstdint>
#include <vector>

namespace Model::Wizards {

/// The skin of a garment, in millimetres: tubes around limbs. Where two of them touch in the middle of the
/// body, they are one.
class Cloth {
public:
    using Vector3f = Core::Types::Composite::Vector3f;

    static constexpr float Unit = 0.001f; ///< in metres, for textures

    /// Counter-clockwise, as seen by somebody to whom the tube leads.
    struct Ring {
        std::vector<Vector3f> points;
        bool isDrawn = false; ///< on plans
    };

    /// Its rings have equally many points. One that begins on other cloth leaves no edge to see there.
    void AddTube(const std::vector<Ring>& rings, bool beginsOnCloth = false);

    void Build(Base::BodyModelBuilder& builder) const;

private:
    using TexturedTriangle = Base::BodyModel::TexturedTriangle;

    void AddCap(const Ring& ring, bool isEnd);

    std::vector<TexturedTriangle> skin_;  ///< smooth, and still without normals
    std::vector<TexturedTriangle> edges_; ///< Where they have no normals, they take those of the skin.
};

} // namespace Model::Wizards
