#pragma once

#include "Core/Types/Expression.h"
#include "Model/Base/Cameras/Camera.h"
#include "UI/Support/ControlPane/PaneState.h"
#include "UI/Support/Widgets/GxUiButton.h"
#include "UI/Support/Widgets/GxUiLayout.h"
#include "UI/Support/Widgets/GxUiLinkButton.h"
#include "UI/Support/Widgets/GxUiSlider.h"

#include <optional>
#include <vector>

namespace UI::Support::ControlPane {

class PaneWindow;

/// The left column of the pane: what is about the pane itself, all its fixtures, or the whole picture. A grip
/// at its top changes the pane's height.
class OptionsWindow : public GxUiWindow,
                      private GxUiButtonHandler,
                      private GxUiLinkButtonHandler,
                      private GxUiSliderHandler {
public:
    OptionsWindow(GxUiWindow& parent, PaneWindow& pane, PaneState& state, Model::Base::Camera& camera);
    ~OptionsWindow() override;

    /// The buttons that set all fixtures.
    void EnableCommands(bool areEnabled);
    void ShowCollapseButton(bool isShown, bool isCollapsed);

    Vector2i GetPreferredSize() const override;
    bool OnMouse(MouseKind kind, Vector2i point, Vector2f wheel, uint32_t modifiers) override;
    void OnMouseLost() override { EndDrag(); }
    void Draw(const GxUiRenderContext& context, const DrawingState& state) override;

private:
    struct Drag {
        int32_t start = 0;  ///< Of the pointer in the view.
        int32_t height = 0; ///< Of the pane then.
    };

    void OnButtonClicked(GxUiButton& button) override;
    void OnLinkButtonClicked(GxUiLinkButton&) override {} ///< There are no further settings to show.
    /// Of the transparency.
    void OnSliderValueChanged(GxUiSlider&, float value, bool) override { state_.style.opacity = 1 - value; }

    // The rows, from top to bottom

    /// Makes a child that lives as long as the window.
    template <typename T, typename... Arguments>
    Ref<T> Make(Arguments&&... arguments);
    Ref<GxUiButton> MakeButton(int32_t size, const PaneStyle::Image& icon);
    Ref<GxUiLayout> AddRow(int32_t spacing);
    void AddButtons(const Core::Types::String& title, const Ref<GxUiButton>& first,
                    const Ref<GxUiButton>& second);
    void AddCameraSlider(const Core::Types::String& title, Model::Base::DocumentProperty<float>& property,
                         Core::Types::Expression::Kind kind, float minimum, float maximum);

    Rectangle GetGripRectangle() const;
    void EndDrag();

    PaneWindow& pane_;
    PaneState& state_;
    std::vector<Ref<GxUiWindow>> widgets_;
    const Ref<GxUiLayout> layout_;
    const Ref<GxUiButton> close_;
    const Ref<GxUiButton> collapse_;
    const Ref<GxUiButton> byType_;
    const Ref<GxUiButton> lightOff_;
    const Ref<GxUiButton> lightOn_;
    const Ref<GxUiButton> home_;
    const Ref<GxUiButton> homeAll_;
    std::optional<Drag> drag_;
};

} // namespace UI::Support::ControlPane
