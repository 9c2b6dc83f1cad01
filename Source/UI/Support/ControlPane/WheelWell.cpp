/*
 * Shows the frames of a colour or gobo wheel as a ring of discs and sends the one that is clicked.
 * Find looks the wheel up in the column's first fixture whenever it is needed, so count, geometry
 * and drawing follow the present selection. Refresh stores the common wheel position in the
 * picture, a press overwrites it and sends it through the well, and Draw marks the nearest frame.
 * Mouse and drawing share GetCentre and GetFrameRadius, so what is seen is what is hit.
 */
#include "UI/Support/ControlPane/WheelWell.h"

#include "Core/Types/Composite/Angles.h"
#include "Core/Types/PackedColor.h"
#include "Model/Base/Fixtures/LightingFixture.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace UI::Support::ControlPane {

using Core::Types::Color;
using Core::Types::MakeRef;
using Model::Base::LightingFixture;
using Model::Base::LightingFixtureWheel;
using Frame = Model::Base::FrameList::Frame;

/// The frames are discs that touch each other: the first one at the top, the others follow clockwise.
class WheelWell::Picture : public GxUiWindow {
public:
    explicit Picture(WheelWell& well) : GxUiWindow(well, Plain), well_(well) {}

    Vector2i GetPreferredSize() const override {
        return {0, GetSpace().Scale(well_.GetStyle().pictureHeight)};
    }
    bool OnMouse(MouseKind kind, Vector2i point, Vector2f wheel, uint32_t modifiers) override;
    void OnMouseLost() override { pressed_.reset(); }
    void Draw(const GxUiRenderContext& context, const DrawingState& state) override;

    bool isEnabled = true;
    std::optional<float> position; ///< In frames; none when the fixtures differ.

private:
    uint32_t GetFrameCount() const;
    float GetFrameRadius() const;
    Vector2f GetCentre(uint32_t frame) const;
    bool IsOnFrame(Vector2i point, uint32_t frame) const;
    void DrawFrame(const GxUiRenderContext& context, const DrawingState& state, const Frame& frame,
                   Vector2f centre, float radius);

    WheelWell& well_;
    // Set by a press on a frame and cleared by the release or the loss of the mouse. While it is
    // set, the ring of that frame has the active intensity.
    std::optional<uint32_t> pressed_;
    std::vector<Ref<Core::Imaging::Image>> gobos_; ///< Those that the last frame was drawn with.
};

namespace {

// The state is taken by value, so colour, blending and texture don't reach the caller's next
// drawing.
void DrawDisc(const GxUiRenderContext& context, DrawingState state, const PaneStyle& style, Vector2f centre,
              float radius, Color color) {
    state.color = color;
    state.blending = PrimitiveBlending::Alpha;
    state.texture = style.disc.Get();
    // A radius of 31 makes a square of 64, in which the disc itself takes 62.
    const float half = radius * 64 / 62; // The disc has a rim around it, which keeps its edge whole.
    context.buffer.AddRectangle(state, centre.x - half, centre.y - half, 2 * half, 2 * half);
}

/// The picture without its corners.
void DrawRoundPicture(const GxUiRenderContext& context, DrawingState state, Vector2f centre, float radius,
                      const Core::Imaging::Image& picture) {
    // The corners are 7.5 degrees apart. At a radius of 50 the straight edges leave the circle by
    // about 0.1 pixels.
    constexpr size_t CornerCount = 48;
    std::array<Vector3f, CornerCount> corners;
    std::array<Vector2f, CornerCount> coordinates;
    for (size_t i = 0; i < CornerCount; ++i) {
        const float angle = static_cast<float>(i) * 360 / CornerCount * Core::Types::Composite::Degree;
        const Vector2f way{std::cos(angle), std::sin(angle)};
        corners[i] = {centre.x + radius * way.x, centre.y + radius * way.y, 0};
        // Turns -1 to 1 into the 0 to 1 of the texture. The first corner, at the right, takes its
        // colour from (1, 0.5), the middle of the picture's right edge.
        coordinates[i] = {(1 + way.x) / 2, (1 + way.y) / 2};
    }
    state.blending = PrimitiveBlending::Alpha;
    state.texture = &picture;
    context.buffer.AddTexturedTriangleFan(state, corners, coordinates);
}

} // namespace

// Find must give a wheel for this index when the well is made, since its name is read without a
// test.
WheelWell::WheelWell(FixtureWindow& column, uint32_t index)
    : Well(column), index_(index), picture_(MakeRef<Picture>(*this)) {
    AddTitle(column.GetFeatures().wheels[index].isGoboWheel ? GetStyle().goboWheel : GetStyle().colourWheel,
             Find(column, index)->name);
    GetLayout().AddWindow(*picture_);
}

// Stands here because Picture is complete only in this file.
WheelWell::~WheelWell() = default;

// The first fixture speaks for all. Null when there is no fixture, when it isn't a lighting
// fixture, or when the wheel has fewer than two frames and so leaves no choice. The kind has to be
// tested before the cast.
const LightingFixtureWheel* WheelWell::Find(const FixtureWindow& column, uint32_t index) {
    const FixtureWindow::Fixtures fixtures = column.GetFixtures();
    if (fixtures.empty() || fixtures[0]->GetFixtureKind() != Fixture::FixtureKind::Lighting)
        return nullptr;
    const LightingFixtureWheel* const wheel =
        static_cast<const LightingFixture*>(fixtures[0])->wheels.At(index);
    const bool hasChoice = wheel && wheel->frameList.Get() && wheel->frameList->frames.GetCount() > 1;
    return hasChoice ? wheel : nullptr;
}

void WheelWell::Refresh() {
    // May lie between two frames; Draw rounds it.
    picture_->position = Read(Fixture::WheelFrameFeature, std::array{index_});
}

void WheelWell::EnableSliders(bool areEnabled) {
    EnableTitles(areEnabled);
    picture_->isEnabled = areEnabled;
}

// The picture

uint32_t WheelWell::Picture::GetFrameCount() const {
    const LightingFixtureWheel* const wheel = Find(well_.GetColumn(), well_.index_);
    return wheel ? wheel->frameList->frames.GetCount() : 0;
}

float WheelWell::Picture::GetFrameRadius() const {
    // Discs of radius r touch on a circle of radius d when r = d * sin(180° / n), and they fill
    // the window when d + r = R. Together r = R * s / (1 + s): six frames have s = 0.5, so R = 60
    // gives r = 20 and d = 40. At least 2 frames are assumed, which avoids a division by zero.
    const float half =
        std::sin(180 * Core::Types::Composite::Degree / static_cast<float>(std::max(GetFrameCount(), 2u)));
    return static_cast<float>(std::min(GetWidth(), GetHeight())) / 2 * half / (1 + half);
}

Vector2f WheelWell::Picture::GetCentre(uint32_t frame) const {
    // There must be at least one frame; the loops that call this end at the count. As y grows
    // downwards, subtracting the cosine puts frame 0 at the top, and the sine leads clockwise:
    // frame 1 of 4 is at the right.
    const float angle = 360 * Core::Types::Composite::Degree * static_cast<float>(frame) /
                        static_cast<float>(GetFrameCount());
    const float distance = static_cast<float>(std::min(GetWidth(), GetHeight())) / 2 - GetFrameRadius();
    return {static_cast<float>(GetWidth()) / 2 + distance * std::sin(angle),
            static_cast<float>(GetHeight()) / 2 - distance * std::cos(angle)};
}

bool WheelWell::Picture::IsOnFrame(Vector2i point, uint32_t frame) const {
    const Vector2f centre = GetCentre(frame);
    return std::hypot(static_cast<float>(point.x) - centre.x, static_cast<float>(point.y) - centre.y) <=
           GetFrameRadius();
}

bool WheelWell::Picture::OnMouse(MouseKind kind, Vector2i point, Vector2f, uint32_t) {
    // The release merely ends the highlight. It is still reported as not handled, since the choice
    // was made at the press.
    if (kind == MouseKind::LeftUp)
        pressed_.reset();
    if (!IsLeftPress(kind))
        return false;
    pressed_.reset();
    // When disabled, no frame is found, yet the press is used up below just like one between the
    // discs.
    for (uint32_t i = 0; isEnabled && i < GetFrameCount(); ++i)
        if (IsOnFrame(point, i))
            pressed_ = i;
    if (!pressed_)
        return true;
    const auto frame = static_cast<float>(*pressed_);
    // Set before the fixtures answer, so that the ring moves with the click.
    position = frame;
    well_.Send([&](Model::Base::DmxUniverseFeedbackBuffer& levels) {
        for (Fixture* const fixture : well_.GetColumn().GetFixtures())
            fixture->RequestFeature(Fixture::WheelFrameFeature, well_.index_, frame, false, &levels);
    });
    return true;
}

void WheelWell::Picture::Draw(const GxUiRenderContext& context, const DrawingState& state) {
    // The images of the last drawing are let go here and not earlier, because the render buffer
    // was given plain pointers to them.
    gobos_.clear();
    const LightingFixtureWheel* const wheel = Find(well_.GetColumn(), well_.index_);
    if (!wheel)
        return;
    const GxUiStyle& style = GetSpace().style;
    const uint32_t count = GetFrameCount();
    const auto line = static_cast<float>(GetSpace().GetLineWidth());
    const float radius = GetFrameRadius();
    std::optional<uint32_t> current;
    // Rounds to the nearest frame and wraps round: of 6 frames, 5.6 becomes 6 and then 0. Negative
    // positions count as 0. The count is at least 2 here, as Find sees to it.
    if (position)
        current = static_cast<uint32_t>(std::max(*position, 0.0f) + 0.5f) % count;

    for (uint32_t i = 0; i < count; ++i) {
        const Vector2f centre = GetCentre(i);
        // An optional without a value equals no index, so neither test needs a check of its own.
        const bool hasRing = i == current || i == pressed_;
        const bool isHovered = isEnabled && IsOnFrame(GetMousePosition(), i);
        DrawingState disc = state;
        // The ring is a full disc, of which the next one, smaller by a line, covers all but the
        // rim.
        if (hasRing)
            DrawDisc(context, disc, well_.GetStyle(), centre, radius,
                     style.Dim(style.foregroundColor,
                               i == pressed_ ? style.activeIntensity : style.normalIntensity));
        // The layer rises whether or not a disc was drawn, so the frames of all discs start on the
        // same one.
        ++disc.layer;
        if (hasRing || isHovered)
            DrawDisc(context, disc, well_.GetStyle(), centre, hasRing ? radius - line : radius,
                     style.trackColor);
        ++disc.layer;
        if (isHovered)
            DrawDisc(context, disc, well_.GetStyle(), centre, hasRing ? radius - line : radius,
                     style.hoverColor);
        ++disc.layer;
        // Two lines smaller than the disc, so that the ring and a gap inside it stay visible.
        DrawFrame(context, disc, *wheel->frameList->frames.At(i), centre, radius - 2 * line);
    }
}

/// A gobo is metal with holes: through them one sees the light behind it.
void WheelWell::Picture::DrawFrame(const GxUiRenderContext& context, const DrawingState& state,
                                   const Frame& frame, Vector2f centre, float radius) {
    const GxUiStyle& style = GetSpace().style;
    const float intensity = isEnabled ? style.normalIntensity : style.disabledIntensity;
    const auto* const filter = frame.filter.Get();
    // A filter takes precedence: a frame that has one shows its colour, and its gobo isn't looked
    // at.
    const auto* const gobo = filter ? nullptr : frame.gobo.Get();
    const auto image = gobo && gobo->image.Get() ? gobo->image.Get()->GetImage() : nullptr;
    const Color color = filter ? filter->color.Get().GetDisplayColor() : Color(0xFFFFFFFF);
    const Color light = style.Dim(MakeOpaque(color), intensity);
    // Filters, open frames and gobos without an image end here as a plain disc, white where there
    // is no filter.
    if (!image)
        return DrawDisc(context, state, well_.GetStyle(), centre, radius, light);
    // Held until the next Draw, since the state below passes on a mere pointer to the image.
    gobos_.push_back(image);
    const auto rim = static_cast<float>(GetSpace().GetLineWidth());
    DrawingState layer = state;
    DrawDisc(context, layer, well_.GetStyle(), centre, radius, style.trackColor);
    ++layer.layer;
    // Three layers make the gobo: a dark disc, the light a rim smaller, and the picture halfway
    // between. With radius 20 and a rim of 1 these are 20, 19 and 19.5, so the picture covers the
    // edge of the light.
    DrawDisc(context, layer, well_.GetStyle(), centre, radius - rim, light);
    ++layer.layer;
    layer.color = light;
    DrawRoundPicture(context, layer, centre, radius - rim / 2, *image);
}

} // namespace UI::Support::ControlPane
