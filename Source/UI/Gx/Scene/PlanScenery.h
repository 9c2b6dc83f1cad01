#pragma once

#include "Core/Types/Composite/Extent.h"
#include "UI/Gx/Scene/Silhouette.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace UI::Gx {

/// What may hide the labels of a plan. All places are along the axes of the view: z runs towards the eye.
class PlanScenery {
public:
    using Extent = Core::Types::Composite::Extent;

    /// How far before its object a label may lie, in metres. Symbols of lamps come farther forward.
    static constexpr float LabelSpace = 1.2f;

    /// How near to the eye a label lies: where it is hidden, and where nothing is in its way.
    struct Range {
        float least;
        float wanted;
    };

    void Clear();
    /// The silhouette is made when it is first needed, and stays with the caller.
    void Add(const Model::Base::Object& object, const Extent& bounds,
             std::unique_ptr<Silhouette>& silhouette);
    /// When everything is there.
    void Sort();

    /// Where a label lies: before all that would cut it, but behind what covers most of it. Layers that are
    /// drawn over or under its own don't count.
    float FindDepth(const Extent& label, const Model::Base::Layer* layer, const Range& range,
                    const ViewState& view) const;

private:
    struct Piece {
        const Model::Base::Object* object;
        Extent bounds;
        std::unique_ptr<Silhouette>* silhouette;
    };

    /// Pieces that are neighbours in the picture. The parts of a node follow it.
    struct Node {
        Extent bounds;
        uint32_t first;
        uint32_t count; ///< 0 when it has parts
        uint32_t next;  ///< behind them
    };

    void Divide(uint32_t first, uint32_t end);
    /// What lies before the box, nearer to the eye than `depth`. False when a visit has returned false, which
    /// is the last one then.
    template <typename Visitor>
    bool VisitPiecesBefore(const Extent& box, float depth, Visitor visit) const;

    std::vector<Piece> pieces_;
    std::vector<Node> nodes_;
};

} // namespace UI::Gx
