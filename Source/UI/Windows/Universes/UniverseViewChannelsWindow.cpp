/*
 * Draws a universe as a grid of numbered cells and lays strips beneath them for the patched
 * devices. Arrange turns the groups in the shared view state into spans, lets UniverseGrid work
 * out cells and strips, and makes one child window for each strip. Draw and FindChannel then work
 * on the stored cells, where the index of a cell is its channel counted from 0. The strips handle
 * selection and dragging themselves, while Draw reads the levels afresh from the universe, so a
 * new level needs a redraw but no new arrangement.
 */
#include "UI/Windows/Universes/UniverseViewChannelsWindow.h"

#include "Core/Types/StringFormatter.h"
#include "UI/Support/View/SelectablesDragAndDrop.h"
#include "UI/Windows/Universes/UniverseGrid.h"
#include "UI/Windows/Universes/UniverseViewText.h"

namespace UI::Windows {

using namespace Support;
using Core::Types::Format;

namespace {

/// The part of a device that stands in one row. A click selects the device, and from here it can be dragged.
class ChannelPatchableWindow : public GxUiWindow {
public:
    using Group = UniversePatchables::Group;

    ChannelPatchableWindow(GxUiWindow& parent, UniverseViewState& state, const Group& group, int32_t offset)
        : GxUiWindow(parent, Plain), state_(state), group_(group), offset_(offset) {}

    bool OnMouse(MouseKind kind, Vector2i point, Vector2f, uint32_t modifiers) override {
        switch (kind) {
        case MouseKind::LeftDown:
        case MouseKind::LeftDoubleClick:
            // The point is kept only if SelectByClick agrees; without it, later moves can't begin
            // a drag. The press counts as handled either way.
            if (state_.SelectByClick(group_, modifiers))
                pressed_ = point;
            return true;
        case MouseKind::LeftUp:
            pressed_.reset();
            return true;
        case MouseKind::Move:
            if (pressed_ && Platform::Windows::IsDrag({pressed_->x, pressed_->y}, {point.x, point.y}))
                BeginDrag();
            return true;
        default:
            return false;
        }
    }
    void OnMouseLost() override { pressed_.reset(); }

    /// One line less, which parts it from the next strip.
    void Draw(const GxUiRenderContext& context, const DrawingState& state) override {
        const UniverseViewMetrics& metrics = state_.metrics;
        DrawingState content = state;
        DrawRectangle(context, content, Rectangle::FromSize({0, 0}, {GetWidth(), GetHeight() - metrics.line}),
                      group_.HasSelected() ? metrics.SelectedColor : metrics.UnselectedColor);
        const UniverseViewText text(context, content, metrics);
        const int32_t inset = metrics.cellPadding;
        const int32_t width = GetWidth() - 2 * inset;
        Core::Types::String label = group_.GetLabel(group_.name);
        if (text.Measure(label) > width)
            label = group_.GetLabel(group_.model);
        if (text.Measure(label) > offset_)
            text.DrawLeft(label, Rectangle::FromSize({inset, 0}, {width, GetHeight()}));
    }

private:
    void BeginDrag() {
        auto* const view = Core::Windows::GetWindowObject(GetSpace().GetWindow());
        // The drag is given the project and not this group, so it starts only while something in
        // the group is selected. A click with modifiers may have left it unselected.
        if (view && group_.HasSelected())
            view->StartDrag(std::make_unique<SelectablesDragAndDrop>(state_.project, DragPurpose, false));
    }

    static constexpr uint32_t DragPurpose = 2;

    UniverseViewState& state_;
    // Refers into the groups of state_.patchables, so the strips have to be arranged anew when
    // those are replaced.
    const Group& group_;
    const int32_t offset_;            ///< How much of the device stands in rows above.
    std::optional<Vector2i> pressed_; ///< Where a drag would begin.
};

} // namespace

// Old cells and strips go first, so without a universe nothing remains to be drawn or found, and
// the height is 0.
int32_t UniverseView::ChannelsWindow::Arrange(int32_t width) {
    cells_.clear();
    parts_.clear();
    if (!state_.GetUniverse())
        return 0;
    const std::vector<UniversePatchables::Group>& groups = state_.patchables.GetGroups();
    // One span for each group, in the same order, because strip.span is used below as an index
    // into groups.
    std::vector<UniverseGrid::Span> spans;
    for (const UniversePatchables::Group& group : groups)
        spans.push_back({group.channel, static_cast<uint32_t>(group.channels.size())});
    UniverseGrid grid(state_.metrics, width, spans);
    for (const UniverseGrid::Strip& strip : grid.strips) {
        parts_.push_back(
            Core::Types::MakeRef<ChannelPatchableWindow>(*this, state_, groups[strip.span], strip.offset));
        parts_.back()->SetBounds(strip.bounds);
    }
    cells_ = std::move(grid.cells);
    return grid.height;
}

std::optional<uint32_t> UniverseView::ChannelsWindow::FindChannel(Vector2i point) const {
    // A strip is a window of its own, so a point on it finds that window instead of this one and
    // gives no channel.
    if (GetSpace().FindWindowAt(point) != this)
        return std::nullopt;
    // From the space to this window, in which the cells are measured: y 50 with the window's top
    // at -200 becomes 250.
    const Vector2i place{point.x - GetBounds().left, point.y - GetBounds().top};
    const auto found =
        std::ranges::find_if(cells_, [place](const Rectangle& cell) { return cell.Contains(place); });
    if (found == cells_.end())
        return std::nullopt;
    return static_cast<uint32_t>(found - cells_.begin());
}

void UniverseView::ChannelsWindow::Draw(const GxUiRenderContext& context, const DrawingState& state) {
    const DmxUniverse* const universe = state_.GetUniverse();
    if (!universe)
        return;
    const UniverseViewMetrics& metrics = state_.metrics;
    DrawingState above = state;
    // Numbers and levels have to lie above both the cell and its rule.
    above.layer += 2;
    const UniverseViewText text(context, above, metrics);
    for (uint32_t channel = 0; channel < cells_.size(); ++channel) {
        const Rectangle& cell = cells_[channel];
        if (!IsInSight(cell))
            continue;
        // One unsigned comparison checks both ends. With channel 10 and count 4, 10 to 13 give 0
        // to 3 and match, while 9 wraps round to 4294967295 and doesn't. A count of 0 matches
        // nothing.
        const bool isDropPlace = channel - dropPlace.channel < dropPlace.count;
        DrawingState content = state;
        DrawRectangle(context, content, cell, isDropPlace ? metrics.DropColor : metrics.CellColor);
        const int32_t width = cell.GetWidth();
        const auto rule = static_cast<int32_t>(static_cast<float>(width) * metrics.RuleFraction);
        const int32_t numberTop = cell.top + metrics.cellPadding;
        const int32_t levelTop = numberTop + metrics.numberHeight;
        DrawRectangle(context, content,
                      Rectangle::FromSize({cell.left + (width - rule) / 2, levelTop}, {rule, metrics.line}),
                      metrics.TextColor);
        text.DrawCentred(Format(U"{0}", channel + 1),
                         Rectangle::FromSize({cell.left, numberTop}, {width, metrics.numberHeight}));
        // A level of 0 leaves the lower half of the cell empty, so channels in use stand out.
        if (const uint8_t level = universe->GetOutput()[channel])
            text.DrawCentred(state_.FormatLevel(level, 255),
                             Rectangle::FromSize({cell.left, levelTop}, {width, metrics.levelHeight}));
    }
}

} // namespace UI::Windows
