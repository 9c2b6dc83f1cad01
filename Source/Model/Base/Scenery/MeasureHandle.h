#pragma once

#include "Model/Base/Scenery/Handle.h"

namespace Model::Base {

class Measure;

/// A point that a measure measures from or to.
class MeasureHandle : public Handle {
public:
    explicit MeasureHandle(const Measure& measure);

    /// The point itself, or the marker that views draw beside it.
    Core::Types::Composite::Extent GetBounds(const BoundsRequest& request) const override;

protected:
    void VisitSelf(ProjectVisitor& visitor) override;

private:
    /// Where the marker has its middle. Cables and plain lines have theirs on the point.
    std::vector<Core::Types::Composite::Vector3f> GetMarkers(float distance) const;

    const Measure& measure_;
};

} // namespace Model::Base
