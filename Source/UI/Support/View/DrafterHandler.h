#pragma once

#include "UI/Support/View/SnapOrchestrator.h"

namespace UI::Support {

/// What the drafter asks of the view that it lies over.
class DrafterHandler {
public:
    /// To the scenery, or to what has been drawn already.
    virtual SnapOrchestrator::Snap SnapPoint(const SnapOrchestrator::Vector3f& point,
                                             std::span<const SnapOrchestrator::Vector3f> drawnPoints) = 0;
    /// Of one pixel, in metres.
    virtual float GetPixelSize() const = 0;

protected:
    ~DrafterHandler() = default;
};

} // namespace UI::Support
