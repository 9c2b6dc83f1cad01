#pragma once

#include "Core/Types/Composite/Extent.h"
#include "UI/Gx/View/InstanceList.h"
#include "UI/Gx/View/ViewState.h"

#include <optional>
#include <span>
#include <vector>

namespace UI::Gx {

/// What stands on a plan, and so whose labels are shown there. All places are along the axes of the view: z
/// runs towards the eye.
class PlanScenery {
public:
    using Vector3f = Core::Types::Composite::Vector3f;

    PlanScenery();
    ~PlanScenery();

    /// Unless it is there already. It goes when it leaves the document.
    void Add(Model::Base::Object& object);
    /// Takes over what the view shows, for the questions that follow.
    void Update(const ViewState& view, uint32_t styleVersion);
    /// How near to the eye the object comes. Nothing when too little of it is seen for a label with this
    /// middle, or a nearer lamp lies there.
    std::optional<float> FindFront(const Model::Base::Object& object, const Vector3f& middle) const;

private:
    using Extent = Core::Types::Composite::Extent;

    class Piece;

    /// Of a piece that may hide others.
    struct Body {
        Extent bounds;
        const Piece* piece;
    };

    static constexpr size_t Few = 8;

    /// Halves the bodies again and again, until few neighbours are left in each part. The halves of part n
    /// are 2 n + 1 and 2 n + 2.
    void Divide(size_t part, std::span<Body> bodies);
    /// What stands before a place on the object: a lamp, or anything. Null when the place is seen.
    const Piece* FindHider(const Vector3f& place, const Model::Base::Object& object, bool isLamp, size_t part,
                           std::span<const Body> bodies) const;

    InstanceList<Piece> pieces_;
    std::vector<Body> bodies_;
    std::vector<Extent> parts_;
};

} // namespace UI::Gx
