#pragma once

#include "Model/Base/Scenery/Handle.h"

namespace Model::Base {

class Snapper;

/// An end of a line that objects snap to.
class SnapperHandle : public Handle {
public:
    explicit SnapperHandle(const Snapper& snapper);

    /// The point itself, or the marker around it. Empty when the snapper is no line.
    Core::Types::Composite::Extent GetBounds(const BoundsRequest& request) const override;

    /// Of the marker that views draw at such a place.
    static Core::Types::Composite::Extent GetMarkerBounds(const Core::Types::Composite::Matrix4f& place,
                                                          const Plots::PlotStyle* style);

protected:
    void VisitSelf(ProjectVisitor& visitor) override;

private:
    const Snapper& snapper_;
};

} // namespace Model::Base
