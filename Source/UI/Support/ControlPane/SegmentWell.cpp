/*
 * Shows the part of the media that the lamps use as a rectangle within a frame, and lets a dialog
 * change it. Refresh reads offset and scale from the fixtures into two members, which the picture
 * draws from. A click on the picture runs the dialog with the same members; its answer replaces
 * them, goes to the fixtures as levels, and leaves the media size in the project, from which the
 * frame takes its shape.
 */
#include "UI/Support/ControlPane/SegmentWell.h"

#include "Core/Phrases.h"
#include "UI/Dialogs/MediaSegmentDialog.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <tuple>
#include <utility>

namespace UI::Support::ControlPane {

using Core::Types::MakeRef;
using Model::Base::Project;

/// The frame of the media, with the segment in it.
class SegmentWell::Picture : public GxUiWindow {
public:
    explicit Picture(SegmentWell& well) : GxUiWindow(well, Plain), well_(well) {}

    Vector2i GetPreferredSize() const override { return {0, GetSpace().Scale(well_.GetStyle().mediaHeight)}; }
    bool OnMouse(MouseKind kind, Vector2i point, Vector2f wheel, uint32_t modifiers) override;
    // Without this, a release after the mouse was taken away could still count as a click.
    void OnMouseLost() override { isPressed_ = false; }
    void Draw(const GxUiRenderContext& context, const DrawingState& state) override;

private:
    /// In the shape of the media, as large as there is room.
    Rectangle GetFrame() const;

    SegmentWell& well_;
    // True from a left press until the release or the loss of the mouse; the outline is drawn in
    // another intensity meanwhile.
    bool isPressed_ = false;
};

SegmentWell::SegmentWell(FixtureWindow& column) : Well(column), picture_(MakeRef<Picture>(*this)) {
    AddTitle(GetStyle().segment, Core::GetPhrase(U"Control", U"MediaSegment"));
    GetLayout().AddWindow(*picture_);
}

// The header merely declares Picture. Releasing the reference to it may need the full type, so the
// destructor stands below the class.
SegmentWell::~SegmentWell() = default;

void SegmentWell::Refresh() {
    const auto read = [this](uint32_t feature) { return Read(feature, std::array{0u}); };
    const std::optional<float> x = read(Fixture::MediaOffsetXFeature);
    const std::optional<float> y = read(Fixture::MediaOffsetYFeature);
    const std::optional<float> width = read(Fixture::MediaScaleXFeature);
    const std::optional<float> height = read(Fixture::MediaScaleYFeature);
    // One feature that differs makes the whole segment unknown. The scale of 0 then tells Draw to
    // leave the rectangle out, and the dialog starts from zeros.
    const bool isKnown = x && y && width && height;
    offset_ = isKnown ? Vector2f{*x, *y} : Vector2f();
    scale_ = isKnown ? Vector2f{*width, *height} : Vector2f();
}

/// While the dialog is open, a console may select other lamps. The answer isn't for them.
void SegmentWell::ChooseSegment() {
    Project& project = GetColumn().GetState().project;
    const FixtureWindow::Fixtures fixtures = GetColumn().GetFixtures();
    Dialogs::MediaSegment segment{{project.mediaWidth.Get(), project.mediaHeight.Get()}, offset_, scale_};
    // When the dialog is cancelled or the selection has changed, the members, the levels and the
    // project all stay as they were.
    if (!Dialogs::MediaSegmentDialog::Run(GetSpace().GetWindow(), segment) ||
        GetColumn().GetFixtures() != fixtures)
        return;
    // Kept at once, so that the picture shows the answer without waiting for the next Refresh.
    offset_ = segment.offset;
    scale_ = segment.scale;
    const std::pair<uint32_t, float> requests[] = {{Fixture::MediaOffsetXFeature, offset_.x},
                                                   {Fixture::MediaOffsetYFeature, offset_.y},
                                                   {Fixture::MediaScaleXFeature, scale_.x},
                                                   {Fixture::MediaScaleYFeature, scale_.y}};
    // All four features go into one buffer, so the fixtures' new offset and scale are delivered
    // together.
    Send([&](Model::Base::DmxUniverseFeedbackBuffer& levels) {
        for (Fixture* const fixture : fixtures)
            for (const auto& [feature, value] : requests)
                fixture->RequestFeature(feature, 0, value, false, &levels);
    });
    // The media size is a property of the project and not a feature of the lamps, so it isn't
    // among the requests.
    project.mediaWidth.Set(segment.mediaSize.x, false);
    project.mediaHeight.Set(segment.mediaSize.y, false);
}

// The picture

bool SegmentWell::Picture::OnMouse(MouseKind kind, Vector2i, Vector2f, uint32_t) {
    // A click needs a press here and a release inside. The exchange stands before the test of the
    // mouse position, so a release outside clears the flag too and no old press is left over.
    if (IsLeftPress(kind))
        isPressed_ = true;
    else if (kind != MouseKind::LeftUp)
        return false;
    else if (std::exchange(isPressed_, false) && IsMouseInside())
        well_.ChooseSegment();
    return true;
}

Rectangle SegmentWell::Picture::GetFrame() const {
    const Project& project = well_.GetColumn().GetState().project;
    // At least 1, because the scale divides by these.
    const auto mediaWidth = static_cast<float>(std::max(project.mediaWidth.Get(), 1));
    const auto mediaHeight = static_cast<float>(std::max(project.mediaHeight.Get(), 1));
    // The smaller ratio makes both sides fit. Media of 1920 x 1080 in a window of 300 x 100 gets
    // the scale 100 / 1080, a frame of 178 x 100, and a left edge at (300 - 178) / 2 = 61.
    const float scale =
        std::min(static_cast<float>(GetWidth()) / mediaWidth, static_cast<float>(GetHeight()) / mediaHeight);
    // Draw takes 2 line widths off at each side, so 6 still leave 2 for the segment when the media
    // is very narrow or flat.
    const int32_t least = 6 * GetSpace().GetLineWidth();
    const Vector2i size{std::max(static_cast<int32_t>(std::lround(scale * mediaWidth)), least),
                        std::max(static_cast<int32_t>(std::lround(scale * mediaHeight)), least)};
    return Rectangle::FromSize({(GetWidth() - size.x) / 2, (GetHeight() - size.y) / 2}, size);
}

void SegmentWell::Picture::Draw(const GxUiRenderContext& context, const DrawingState& state) {
    const GxUiStyle& style = GetSpace().style;
    const Rectangle frame = GetFrame();
    DrawingState content = state;
    if (IsMouseInside())
        DrawRectangle(context, content, GetLocalRect(), style.hoverColor);
    DrawOutline(context, content, frame,
                style.Dim(style.foregroundColor, isPressed_ ? style.activeIntensity : style.normalIntensity));

    const auto& [offset, scale] = std::tie(well_.offset_, well_.scale_);
    // Scale 0 means that the lamps differ, and it would be a divisor below. Written as a negation,
    // the test turns away NaN as well.
    if (!(scale.x > 0 && scale.y > 0))
        return;
    const int32_t line = GetSpace().GetLineWidth();
    const Rectangle room = frame.GetInner(2 * line);
    // Clamped, so a segment that reaches beyond the media ends at the edge of the frame.
    const auto toPixels = [](float part, int32_t length) {
        return static_cast<int32_t>(std::lround(std::clamp(part, 0.0f, 1.0f) * static_cast<float>(length)));
    };
    // A point p of the media lies at offset + p * scale in the lamps' picture. The segment starts
    // where this is 0 and ends where it is 1, so the formulas solve for p. Scale 2 and offset -0.5
    // give 0.25 and 0.75: in a room of 100 pixels, 25 to 75.
    const Vector2i start{toPixels(-offset.x / scale.x, room.GetWidth()),
                         toPixels(-offset.y / scale.y, room.GetHeight())};
    const Vector2i end{toPixels((1 - offset.x) / scale.x, room.GetWidth()),
                       toPixels((1 - offset.y) / scale.y, room.GetHeight())};
    // A segment narrower than a line is drawn one line wide, so that it stays visible.
    DrawRectangle(context, content,
                  Rectangle::FromSize({room.left + start.x, room.top + start.y},
                                      {std::max(end.x - start.x, line), std::max(end.y - start.y, line)}),
                  style.fillColor);
}

} // namespace UI::Support::ControlPane
