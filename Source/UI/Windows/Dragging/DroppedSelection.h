#pragma once

#include "UI/Support/View/SelectablesDragAndDrop.h"
#include "UI/Support/View/SnapOrchestrator.h"

namespace UI::Windows {

class SimulatorViewWindow;

/// Copies of dragged objects, which follow the pointer until they are kept or go again. All that belongs to
/// them is one group of undo, which stays open in between.
class DroppedSelection {
public:
    using Vector2i = Core::Types::Composite::Vector2i;
    using Vector3f = Core::Types::Composite::Vector3f;

    DroppedSelection(SimulatorViewWindow& window, const Support::SelectablesDragAndDrop& drag,
                     Vector2i point);
    DroppedSelection(const DroppedSelection&) = delete;
    DroppedSelection& operator=(const DroppedSelection&) = delete;
    /// Leaves nothing behind, unless they were kept.
    ~DroppedSelection();

    void MoveTo(Vector2i point, bool snaps);
    /// Where they would be joined to something.
    const Support::SnapOrchestrator::Snap& GetSnap() const { return snap_; }

    enum class Place {
        Here,
        Original, ///< where they stood in their own project
    };
    /// They are selected then.
    void Keep(Place place);

private:
    /// So far as one step of the group.
    template <typename Function>
    void Change(Function function);
    Vector3f GetPlace(Vector2i point) const;

    SimulatorViewWindow& window_;
    const bool isFromHere_; ///< and not from another project
    const bool isNew_;      ///< They haven't stood anywhere yet.
    const Vector3f centre_; ///< of the objects, where they come from
    Vector3f place_;        ///< of that centre now
    bool isOpen_ = false;
    Support::SnapOrchestrator::Snap snap_;
};

} // namespace UI::Windows
