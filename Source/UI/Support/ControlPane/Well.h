#pragma once

#include "Model/Base/Universes/DmxUniverseFeedbackBuffer.h"
#include "UI/Support/ControlPane/CommonValue.h"
#include "UI/Support/ControlPane/FixtureWindow.h"
#include "UI/Support/ControlPane/IconWindow.h"
#include "UI/Support/Widgets/GxUiLabel.h"
#include "UI/Support/Widgets/GxUiLayout.h"

#include <functional>
#include <optional>
#include <span>

namespace UI::Support::ControlPane {

/// A framed box in a column of the pane: what sets one feature of all its fixtures.
///
/// Nothing that is set here changes the document. It becomes levels, as a console would send them, and the
/// fixtures follow those. The column calls `Update` once all its wells are there, and `Refresh` whenever
/// levels have changed.
class Well : public GxUiWindow {
public:
    using Fixture = Model::Base::Fixture;
    using String = Core::Types::String;

    /// A child of the column, which must keep it: `FixtureWindow::Add`.
    explicit Well(FixtureWindow& column);

    /// The column has other fixtures, or they have other properties.
    virtual void Update() { Refresh(); }
    /// Shows the fixtures' values.
    virtual void Refresh() = 0;
    /// Whether the user may set anything. Some wells don't follow it.
    virtual void EnableSliders(bool /*areEnabled*/) {}

    void Draw(const GxUiRenderContext& context, const DrawingState& state) override;
    /// Fills the widget, and draws its edges. What is drawn next lies above it.
    static void DrawFrame(const GxUiWindow& window, const GxUiRenderContext& context, DrawingState& state,
                          const PaneStyle& style);

protected:
    FixtureWindow& GetColumn() const { return column_; }
    const PaneStyle& GetStyle() const { return column_.GetState().style; }
    /// A column with the margin and the spacing of wells.
    GxUiLayout& GetLayout() const { return *layout_; }

    // The rows of a well. Add what shows the value at the right; `stretch` is the title's share of the room.

    Ref<GxUiLayout> AddTitle(const PaneStyle::Image& icon, const String& title, int32_t stretch = 3);
    Ref<GxUiLayout> AddRow(const String& title, int32_t stretch = 3);
    /// Dims icon and titles, so that a well that can't be used doesn't look alive.
    void EnableTitles(bool areEnabled);

    /// Of all fixtures that have the feature, at all these indexes. Nothing when they differ.
    std::optional<float> Read(uint32_t feature, std::span<const uint32_t> indexes) const;
    /// The way of everything that the user sets: the function lets the fixtures write into the buffer, which
    /// goes to the console and to the universes. For a second, arriving levels don't move the sliders. Ends
    /// with `UpdateTexts`.
    void Send(const std::function<void(Model::Base::DmxUniverseFeedbackBuffer&)>& request);
    /// Writes the values, as the sliders stand.
    virtual void UpdateTexts() {}

private:
    void AddText(GxUiLayout& row, const String& text, int32_t stretch);

    FixtureWindow& column_;
    const Ref<GxUiLayout> layout_;
    Ref<IconWindow> icon_;
    std::vector<Ref<GxUiLabel>> titles_;
};

} // namespace UI::Support::ControlPane
