#pragma once

#include "Model/Base/Trusses/TrussTubes.h"

#include <vector>

namespace Model::Base {

/// The mesh of a piece where trusses meet: a box around the origin, with an arm for each truss.
class TrussJunction {
public:
    using Vector3f = BodyModel::Vector3f;

    TrussJunction(const TrussShape& shape, BodyModelBuilder& builder)
        : shape_(shape), builder_(builder), tubes_(shape, builder) {}

    /// Nothing for types without a piece.
    void Build();

private:
    enum Direction { Back, Right, Front, Left, Down, Up };

    /// By its number in the table, which is 100 * place + corner.
    Vector3f GetPoint(uint32_t point) const;
    void AddArmEnd(Direction direction);

    struct Piece;
    static const std::vector<Piece>& GetPieces();

    const TrussShape& shape_;
    BodyModelBuilder& builder_;
    TrussTubes tubes_;
};

} // namespace Model::Base
