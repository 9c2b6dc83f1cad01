#pragma once

#include "UI/Support/View/SnapCandidates.h"

#include <span>
#include <vector>

namespace UI::Support {

/// Finds what is meant when somebody points at the scenery or drags objects, and is a few pixels off.
class SnapOrchestrator {
public:
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using Vector3f = Core::Types::Composite::Vector3f;
    using View = SnapCandidates::View;

    /// Right across the view, at the depth of what has snapped.
    struct GuideLine {
        Vector3f start;
        Vector3f end;
    };
    struct Snap {
        Matrix4f correction;               ///< Takes it to where it belongs, in the world.
        std::vector<GuideLine> guideLines; ///< It lies on them then: none, one, or two that cross there.
        std::optional<Vector3f> joint;     ///< where it is joined to something, if it is

        bool HasTarget() const { return joint || !guideLines.empty(); }
    };

    /// To the nearest corner or centre of an object, else to where two of their lines cross, else to a line.
    /// The other points count as objects. Under the document's read lock.
    static Snap SnapPoint(Model::Base::Project& project, const View& view, const Vector3f& point,
                          std::span<const Vector3f> otherPoints);
    /// Those that match the filter mode, as one. Hooks of lamps, ends of trusses and snappers are joined to
    /// what fits them. Else the box around all snaps to lines, with its centre or its corners.
    static Snap SnapObjects(Model::Base::Project& project, const View& view, Model::Base::FilterMode moving);
};

} // namespace UI::Support
