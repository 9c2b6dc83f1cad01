#pragma once

#include "Model/Base/Cameras/CameraPose.h"
#include "Model/Base/Scenery/Object.h"
#include "UI/Support/View/SelectionDragHandler.h"

#include <map>

namespace UI::Windows {

class SimulatorViewWindow;

/// Changes the selected objects as the user drags them, or how the pictures lie on them.
class SimulatorViewDragHandler : public Support::SelectionDragHandler {
public:
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using Plane = Core::Types::Composite::Plane;
    using SelectionFrame = Support::SelectionFrame;
    using Vector2f = Core::Types::Composite::Vector2f;
    using Vector2i = Core::Types::Composite::Vector2i;
    using Vector3f = Core::Types::Composite::Vector3f;

    explicit SimulatorViewDragHandler(SimulatorViewWindow& window) : window_(window) {}

    void BeginDrag() override;
    void EndDrag() override;
    void RevertDrag() override;
    bool MoveSelectionOnPlane(Vector2i from, Vector2i to, const Plane& plane, SelectionFrame& frame) override;
    void MoveSelectionInView(Vector2i way, SelectionFrame& frame) override;
    void MovePivot(Vector2i way, SelectionFrame& frame) override;
    void Rotate(float angle, bool eachAboutItself, SelectionFrame& frame) override;
    void Scale(Support::SelectionBox::Corner corner, Vector2f factors, SelectionFrame& frame) override;
    void SlideView(Vector2i way) override;
    Snap SnapMoveSelection() override;
    Snap SnapPivot(const Vector3f& pivot) override;
    void CommitMoveSnap(const Matrix4f& correction, SelectionFrame& frame) override;

    // Around undo and redo: a pivot that was placed by hand goes where the selection does.

    void RememberPivot();
    void RestorePivot();

private:
    using TransformMode = Model::Base::Object::TransformMode;

    std::optional<Vector3f> FindOnPlane(Vector2i point, const Plane& plane) const;
    void Move(const Vector3f& way, SelectionFrame& frame);
    void Transform(const Matrix4f& matrix, TransformMode mode);

    SimulatorViewWindow& window_;
    Model::Base::CameraPose pose_; ///< while the view slides
    Vector3f way_;                 ///< since the drag began
    bool hasChanged_ = false;
    size_t groupsBefore_ = 0; ///< in the history
    /// Of this selection, by the groups that the history had then.
    std::map<size_t, Vector3f> placedPivots_;
    size_t rememberedGroups_ = 0; ///< by the last call
};

} // namespace UI::Windows
