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

    /// Its rings have equally many points. Plans show the lines in front, behind and on both sides from this
    /// ring on, for they are the contour there.
    void AddTube(const std::vector<Ring>& rings, size_t firstDrawn = 0);

    void Build(Base::BodyModelBuilder& builder) const;

private:
    using TexturedTriangle = Base::BodyModel::TexturedTriangle;

    void AddCap(const Ring& ring, bool isEnd);

    std::vector<TexturedTriangle> skin_; ///< without normals
    std::vector<TexturedTriangle> caps_;
    std::vector<std::vector<Vector3f>> lines_; ///< Plans show these.
};

} // namespace Model::Wizards
