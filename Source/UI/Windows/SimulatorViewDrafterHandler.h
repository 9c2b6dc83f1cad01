#pragma once

#include "Model/Base/Cameras/CameraPose.h"
#include "UI/Support/View/Drafter.h"

#include <functional>

namespace UI::Windows {

class SimulatorViewWindow;

/// Lets the user measure in a view. The drafter takes the place of the navigator, and afterwards the camera
/// stands where it stood before.
class SimulatorViewDrafterHandler : public Support::DrafterHandler, public Support::EditorHandler {
public:
    using Snap = Support::SnapOrchestrator::Snap;
    using Vector3f = Support::SnapOrchestrator::Vector3f;

    explicit SimulatorViewDrafterHandler(SimulatorViewWindow& window) : window_(window) {}

    /// In views without perspective that show something from straight ahead.
    bool CanOpen() const;
    void Open();
    /// If it is open.
    void Close();
    /// Null when it isn't.
    Support::Drafter* GetDrafter() const { return drafter_.Get(); }

    Snap SnapPoint(const Vector3f& point, std::span<const Vector3f> drawnPoints) override;
    /// What the user drags.
    Snap SnapObjects(Model::Base::FilterMode moving);
    float GetPixelSize() const override;

    void ShowEditorOptions(Support::GxUiButton& button) override;
    void EditorClosed() override;

private:
    using Search = std::function<Snap(Model::Base::Project& project, const Support::SnapOrchestrator::View&)>;

    /// Among what the view shows.
    Snap FindSnap(const Search& search) const;

    SimulatorViewWindow& window_;
    Core::Types::Ref<Support::Drafter> drafter_;
    Model::Base::CameraPose before_; ///< That of the camera.
};

} // namespace UI::Windows
