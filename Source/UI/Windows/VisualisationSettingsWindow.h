/*
 * Declares a form that stays open while the user works and writes to the rendering settings as its
 * controls change. Open is the way in, since it also registers the window; the constructor alone
 * doesn't. Build then creates the controls, and the handlers for clicks, selections and slider
 * moves pass their values on to the settings.
 */
#pragma once

#include "Core/Windows/Controls/Slider.h"
#include "UI/Dialogs/Form.h"
#include "UI/Support/Commands/ModelViewRegistry.h"
#include "UI/Support/Console/ProjectCoordinator.h"

namespace Model::Base {
class RenderingSettings;
}

namespace UI::Windows {

/// Where the project's pictures stand between detail and frame rate. It stays open beside the views, which
/// follow at once.
class VisualisationSettingsWindow : public Dialogs::Form,
                                    private Support::ProjectCoordinatorHandler,
                                    private Core::Windows::Controls::SliderHandler {
public:
    using RenderingSettings = Model::Base::RenderingSettings;

    /// Brings the one for these settings to the top, if there is one.
    static void Open(const Core::Windows::WindowHandle& owner, RenderingSettings& settings,
                     Support::ModelViewRegistry& registry, Support::ProjectCoordinator& coordinator);

    // Only stores the references. The controls don't exist until Build has run.
    VisualisationSettingsWindow(RenderingSettings& settings, Support::ProjectCoordinator& coordinator)
        : settings_(settings), coordinator_(coordinator) {}

    void OnCommand(Event& event, const Core::Windows::WindowHandle& sender, uint32_t notification,
                   uint32_t id) override;
    void OnDestroy(Event& event) override;

private:
    void Build(Dialogs::FormGroup& column) override;
    void AddLimits();
    void SelectLimit(uint32_t lines);
    void OnClicked(uint32_t id) override;
    void OnSelectionChanged(Core::Windows::Controls::ComboBox& box) override;
    void OnSliderMoved(Core::Windows::Controls::Slider& slider) override;
    // Ends the window in time if the closing project is the one that the settings belong to.
    void HandleNodeClosing(const Model::Base::DocumentNode* project) override;

    void SetAdapting(bool isAdapting);
    bool AskToStopAdapting();

    // Not owned, so it must stay valid until the window is destroyed.
    RenderingSettings& settings_;
    Support::ProjectCoordinator& coordinator_;
    // Build sets this pointer and the two below; SetAdapting and OnClicked use them without a null
    // check.
    Core::Windows::Controls::CheckBox* adaptiveQuality_ = nullptr;
    Core::Windows::Controls::ComboBox* resolutionLimit_ = nullptr;
    Core::Windows::Controls::CheckBox* showPerformance_ = nullptr;
};

} // namespace UI::Windows
