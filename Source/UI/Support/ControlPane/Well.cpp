/*
 * Gives wells their frame, their rows of titles, and their way to and from the fixtures. Read
 * reduces the values of all fixtures to a common one; Send collects new levels in a buffer, hands
 * it to the column and has the texts rewritten. The icon and the title labels are remembered when
 * rows are added, so that they can be dimmed together later.
 */
#include "UI/Support/ControlPane/Well.h"

namespace UI::Support::ControlPane {

using Core::Types::MakeRef;

// The column is kept by reference and must outlive the well. GetStyle goes through it, so it has
// to be set before the margins are read.
Well::Well(FixtureWindow& column)
    : GxUiWindow(column, Plain), column_(column),
      layout_(MakeRef<GxUiLayout>(GetSpace(), Orientation::Vertical)) {
    layout_->margin = GetStyle().margin;
    layout_->spacing = GetStyle().spacing;
    SetLayout(layout_);
}

// Must be called before EnableTitles, which uses the icon without a test.
Ref<GxUiLayout> Well::AddTitle(const PaneStyle::Image& icon, const String& title, int32_t stretch) {
    icon_ = MakeRef<IconWindow>(*this, icon, GetStyle().iconSize);
    const Ref<GxUiLayout> row = MakeRef<GxUiLayout>(GetSpace(), Orientation::Horizontal);
    row->spacing = 3;
    row->AddWindow(*icon_);
    AddText(*row, title, stretch);
    layout_->AddLayout(row, 1);
    return row;
}

Ref<GxUiLayout> Well::AddRow(const String& title, int32_t stretch) {
    const Ref<GxUiLayout> row = MakeRef<GxUiLayout>(GetSpace(), Orientation::Horizontal);
    row->spacing = 3;
    AddText(*row, title, stretch);
    layout_->AddLayout(row);
    return row;
}

void Well::AddText(GxUiLayout& row, const String& text, int32_t stretch) {
    const auto label = MakeRef<GxUiLabel>(*this, text);
    // Labels that a well adds to the row itself, such as its value, aren't in this list and keep
    // their intensity.
    titles_.push_back(label);
    row.AddWindow(*label, stretch);
}

void Well::EnableTitles(bool areEnabled) {
    const float intensity = areEnabled ? 1 : 0.5f;
    icon_->intensity = intensity;
    for (const Ref<GxUiLabel>& title : titles_)
        title->intensity = intensity;
}

// Fixtures and indexes count alike: one cell at 0.7 among others at 0.5 is enough for no result.
std::optional<float> Well::Read(uint32_t feature, std::span<const uint32_t> indexes) const {
    CommonValue<float> common;
    for (const Fixture* const fixture : column_.GetFixtures())
        for (const uint32_t index : indexes)
            common.Add(fixture->GetFeatureValue(feature, index));
    return common.Get();
}

// The function runs before this returns, so callers may capture their locals by reference. The
// buffer is delivered once, after all requests have been written.
void Well::Send(const std::function<void(Model::Base::DmxUniverseFeedbackBuffer&)>& request) {
    Model::Base::DmxUniverseFeedbackBuffer levels;
    request(levels);
    column_.Deliver(levels);
    UpdateTexts();
}

// Drawing

void Well::Draw(const GxUiRenderContext& context, const DrawingState& state) {
    // A copy, because DrawFrame raises the layer of the state that it gets.
    DrawingState frame = state;
    DrawFrame(*this, context, frame, GetStyle());
}

// The caller's state comes back two layers higher, above background and edges: from layer 5, the
// background is on 5, the edges on 6, and what follows on 7.
void Well::DrawFrame(const GxUiWindow& window, const GxUiRenderContext& context, DrawingState& state,
                     const PaneStyle& style) {
    const auto width = static_cast<float>(window.GetWidth());
    const auto height = static_cast<float>(window.GetHeight());
    const auto line = static_cast<float>(window.GetSpace().GetLineWidth());
    DrawingState faded = state;
    faded.blending = PrimitiveBlending::Alpha;
    const auto fill = [&](PaneStyle::Color color, float x, float y, float w, float h) {
        faded.color = style.Fade(color);
        context.buffer.AddRectangle(faded, x, y, w, h);
    };
    fill(style.backgroundColor, 0, 0, width, height);
    ++faded.layer;
    fill(style.lightEdgeColor, 0, 0, width, line);
    fill(style.lightEdgeColor, width - line, 0, line, height);
    fill(style.darkEdgeColor, 0, 0, line, height);
    fill(style.darkEdgeColor, 0, height - line, width, line);
    state.layer += 2;
}

} // namespace UI::Support::ControlPane
