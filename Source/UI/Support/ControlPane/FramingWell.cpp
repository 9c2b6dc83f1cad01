/*
 * Shows framing shutters as blades around a beam, which the user drags by their handles, and a
 * slider for the rotation of the whole frame where there is one. The well and its picture share
 * `blades_`: `Refresh` fills it from the fixtures, a drag changes it and has `SendBlades` pass it
 * on, and drawing reads it. While a blade is dragged, `Refresh` leaves it alone, so the fixtures'
 * values can't pull it from the pointer. Blades are kept as insertion and angle, and converted on
 * reading and sending for fixtures that want the depths of both ends.
 */
#include "UI/Support/ControlPane/FramingWell.h"

#include "Core/Phrases.h"
#include "Core/Types/Composite/Angles.h"
#include "Core/Types/StringFormatter.h"
#include "Model/RealTime/MechanicalState.h"

#include <algorithm>
#include <cmath>

namespace UI::Support::ControlPane {

using Core::Types::Color;
using Core::Types::MakeRef;
using Core::Types::Composite::Degree;
using Model::RealTime::MechanicalState;

namespace {

constexpr float HandleOnBlade = 0.75f; ///< From the edge that cuts.

/// A blade with its edge in the middle, in radii of the beam.
constexpr Vector2f Outline[] = {{0.3f, 1}, {0.8f, 0.6f}, {1, 0}, {-1, 0}, {-0.8f, 0.6f}, {-0.3f, 1}};

// In the picture y points down, so positive angles turn clockwise: (1, 0) by 90 degrees becomes
// (0, 1), below the middle.
Vector2f Turn(Vector2f point, float degrees) {
    const float sine = std::sin(degrees * Degree);
    const float cosine = std::cos(degrees * Degree);
    return {point.x * cosine - point.y * sine, point.x * sine + point.y * cosine};
}

} // namespace

/// The beam from the front. Each blade has a handle.
class FramingWell::Picture : public GxUiWindow {
public:
    explicit Picture(FramingWell& well) : GxUiWindow(well, Plain), well_(well) {}

    Vector2i GetPreferredSize() const override {
        return {0, GetSpace().Scale(well_.GetStyle().pictureHeight)};
    }
    bool OnMouse(MouseKind kind, Vector2i point, Vector2f wheel, uint32_t modifiers) override;
    // The button may come up elsewhere once the mouse is lost, so the drag can't wait for it.
    void OnMouseLost() override { EndDrag(); }
    void Draw(const GxUiRenderContext& context, const DrawingState& state) override;

    bool IsDragged(uint32_t blade) const { return drag_ && drag_->blade == blade; }

    bool isEnabled = true;

private:
    struct Drag {
        uint32_t blade = 0;
        Vector2i grip; ///< Where the handle is held, from its middle.
        Vector2i last; ///< Of the pointer.
    };

    // The radius of the beam in pixels. A blade that is fully out reaches from 1 to 2 radii, and 2
    // * 0.2375 = 0.475 just fits into half of the picture. A side of 201 gives 47.5.
    float GetUnit() const { return 0.2375f * static_cast<float>(std::min(GetWidth(), GetHeight()) - 1); }
    /// From the middle of the beam.
    Vector2f GetPlace(Vector2f point) const;
    /// Of a point on a blade, from the middle of its edge.
    Vector2f GetPlaceOnBlade(uint32_t blade, Vector2f point) const;
    Vector2i GetHandle(uint32_t blade) const;
    bool IsNearHandle(Vector2i point, uint32_t blade) const;
    void Press(Vector2i point);
    void Move(Vector2i point, uint32_t modifiers);
    void EndDrag();
    void DrawBeam(const GxUiRenderContext& context, const DrawingState& state) const;
    void DrawBlade(const GxUiRenderContext& context, const DrawingState& state, uint32_t blade) const;

    FramingWell& well_;
    std::optional<Drag> drag_;
    std::optional<PointerHold> pointer_; ///< In a drag.
};

FramingWell::FramingWell(FixtureWindow& column) : Well(column), picture_(MakeRef<Picture>(*this)) {
    const FixtureFeatures& features = column.GetFeatures();
    AddTitle(features.hasFramingShutterAngles ? GetStyle().framingShutters : GetStyle().barndoors,
             Core::GetPhrase(U"Control", U"FramingShutters"));
    GetLayout().AddWindow(*picture_);
    // `rotation_` and `rotationText_` stay null from here on, which the other methods check.
    if (!features.hasFramingShutterRotation)
        return;
    rotationText_ = MakeRef<GxUiLabel>(*this, U"-", GxUiLabel::Alignment::Right);
    rotation_ = Ref<GxUiSlider>(new GxUiSlider(*this, *this));
    AddRow(Core::GetPhrase(U"Control", U"Rotation"))->AddWindow(*rotationText_, 2);
    GetLayout().AddWindow(*rotation_);
}

// Defined here, where `Picture` is complete and can be released.
FramingWell::~FramingWell() = default;

void FramingWell::EnableSliders(bool areEnabled) {
    // Where the shutters can't be controlled, the enabled state of the column has no effect on
    // this well.
    if (!GetColumn().GetFeatures().areFramingShuttersControllable)
        return;
    EnableTitles(areEnabled);
    picture_->isEnabled = areEnabled;
    if (rotation_)
        rotation_->isEnabled = areEnabled;
}

// Values

FramingWell::Blade FramingWell::ReadBlade(uint32_t index) const {
    const std::array indexes{index};
    // Some fixtures take the depths of a blade's two ends, others its insertion and angle. Either
    // way both values are needed; with one missing the blade is unknown.
    if (GetColumn().GetFeatures().type.framingShuttersByDepths) {
        const std::optional<float> first = Read(Fixture::BladeEndBFeature, indexes);
        const std::optional<float> second = Read(Fixture::BladeEndAFeature, indexes);
        if (!first || !second)
            return {};
        // The ends go in as A, then B, the reverse of the order in which they were read.
        // `SendBlades` takes them out as A, B, too.
        const auto [insertion, angle] = MechanicalState::Blade::FromEnds({*second, *first});
        return {true, insertion, angle};
    }
    const std::optional<float> insertion = Read(Fixture::BladeInsertionFeature, indexes);
    const std::optional<float> angle = Read(Fixture::BladeAngleFeature, indexes);
    return insertion && angle ? Blade{true, *insertion, *angle} : Blade();
}

void FramingWell::Refresh() {
    for (uint32_t i = 0; i < blades_.size(); ++i)
        if (!picture_->IsDragged(i))
            blades_[i] = ReadBlade(i);
    if (!rotation_)
        return;
    const FixtureFeatures& features = GetColumn().GetFeatures();
    const float range = features.framingShutterRotationMax - features.framingShutterRotationMin;
    // The frame turns as a whole, so there is just index 0.
    const std::optional<float> angle = Read(Fixture::FramingRotationFeature, std::array{0u});
    // From -45 to 45 degrees, an angle of 0 gives 45 / 90 = 0.5. The check of the range prevents a
    // division by zero.
    if (angle && range > 0)
        rotation_->SetValue(std::clamp((*angle - features.framingShutterRotationMin) / range, 0.0f, 1.0f));
    else
        rotation_->Clear();
    // Comes last, as the text is made from the slider's new value.
    UpdateTexts();
}

void FramingWell::UpdateTexts() {
    if (!rotation_)
        return;
    const FixtureFeatures& features = GetColumn().GetFeatures();
    // The reverse of the calculation in `Refresh`: 0.25 between -45 and 45 is -22.5, which
    // `lround` takes away from zero to -23.
    const float angle = std::lerp(features.framingShutterRotationMin, features.framingShutterRotationMax,
                                  rotation_->GetRange().low);
    rotationText_->text = rotation_->HasValue()
                              ? Core::Types::Format(U"{0}\u00B0", static_cast<int32_t>(std::lround(angle)))
                              : String(U"-");
}

void FramingWell::SendBlades() {
    const FixtureFeatures& features = GetColumn().GetFeatures();
    Send([&](Model::Base::DmxUniverseFeedbackBuffer& levels) {
        // All known blades go to all fixtures, not just the one that was dragged, and everything
        // is collected in one buffer.
        for (Fixture* const fixture : GetColumn().GetFixtures())
            for (uint32_t i = 0; i < blades_.size(); ++i) {
                const Blade& blade = blades_[i];
                const auto request = [&](uint32_t feature, float value) {
                    fixture->RequestFeature(feature, i, value, false, &levels);
                };
                // Sending an unknown blade would overwrite the fixtures' own positions with values
                // that nobody chose.
                if (!blade.isKnown)
                    continue;
                // Both depths depend on insertion and angle together, so a change of either
                // requires sending both.
                if (features.type.framingShuttersByDepths) {
                    const auto [a, b] = MechanicalState::Blade{blade.insertion, blade.angle}.GetEnds();
                    request(Fixture::BladeEndBFeature, b);
                    request(Fixture::BladeEndAFeature, a);
                } else {
                    request(Fixture::BladeInsertionFeature, blade.insertion);
                    if (features.hasFramingShutterAngles)
                        request(Fixture::BladeAngleFeature, blade.angle);
                }
            }
    });
}

void FramingWell::OnSliderValueChanged(GxUiSlider& slider, float value, bool) {
    const FixtureFeatures& features = GetColumn().GetFeatures();
    // Without a range every position would mean the same angle, so the slider shows no value and
    // nothing is sent.
    if (features.framingShutterRotationMin == features.framingShutterRotationMax)
        return slider.Clear();
    const float angle =
        std::lerp(features.framingShutterRotationMin, features.framingShutterRotationMax, value);
    Send([&](Model::Base::DmxUniverseFeedbackBuffer& levels) {
        for (Fixture* const fixture : GetColumn().GetFixtures())
            fixture->RequestFeature(Fixture::FramingRotationFeature, 0, angle, false, &levels);
    });
}

// Places in the picture

Vector2f FramingWell::Picture::GetPlace(Vector2f point) const {
    return {static_cast<float>(GetWidth()) / 2 + GetUnit() * point.x,
            static_cast<float>(GetHeight()) / 2 + GetUnit() * point.y};
}

Vector2f FramingWell::Picture::GetPlaceOnBlade(uint32_t index, Vector2f point) const {
    const Blade& blade = well_.blades_[index];
    // The edge lies on the rim of the beam at insertion 0 and in its middle at 1.
    const Vector2f edge{0, 1 - blade.insertion};
    // Decides which comes first, turning or moving. At insertion 0.25 and 90 degrees, the middle
    // of the edge goes from (0, 0.75) to (-0.75, 0) if blades turn about the beam. Otherwise they
    // turn about that point, and it stays where it is.
    const bool turnsAboutBeam = well_.GetColumn().GetFeatures().type.doBladesTurnAboutBeam;
    const Vector2f turned =
        turnsAboutBeam ? Turn(point + edge, blade.angle) : Turn(point, blade.angle) + edge;
    // Up to here every blade lies below the beam. This turns it to its side: 0 is at the top, 1 on
    // the left, 2 at the bottom and 3 on the right. `Move` relies on the same order.
    return GetPlace(Turn(turned, 180 - 90 * static_cast<float>(index)));
}

Vector2i FramingWell::Picture::GetHandle(uint32_t blade) const {
    const Vector2f place = GetPlaceOnBlade(blade, {0, HandleOnBlade});
    return {static_cast<int32_t>(place.x), static_cast<int32_t>(place.y)};
}

bool FramingWell::Picture::IsNearHandle(Vector2i point, uint32_t blade) const {
    const Vector2i handle = GetHandle(blade);
    // The handle is drawn 8 units wide, so it can be caught a little outside of its square, too.
    return std::hypot(static_cast<float>(point.x - handle.x), static_cast<float>(point.y - handle.y)) <
           9 * GetSpace().GetScale();
}

// Dragging

bool FramingWell::Picture::OnMouse(MouseKind kind, Vector2i point, Vector2f, uint32_t modifiers) {
    if (IsLeftPress(kind)) {
        // A left press counts as handled even if it hits no handle. Other events are taken only
        // during a drag.
        Press(point);
        return true;
    }
    if (!drag_)
        return false;
    if (kind == MouseKind::Move)
        Move(point, modifiers);
    else if (kind == MouseKind::LeftUp)
        EndDrag();
    return true;
}

void FramingWell::Picture::Press(Vector2i point) {
    // A disabled picture starts no drag. Where handles overlap, the lowest index wins.
    for (uint32_t i = 0; isEnabled && i < well_.blades_.size(); ++i) {
        if (!IsNearHandle(point, i))
            continue;
        const Vector2i handle = GetHandle(i);
        drag_ = {i, {point.x - handle.x, point.y - handle.y}, point};
        pointer_.emplace(*this);
        // Dragging gives an unknown blade a position, so from now on it is drawn and sent like the
        // others.
        well_.blades_[i].isKnown = true;
        return;
    }
}

/// Into the beam and out of it moves the blade, to the side turns it.
void FramingWell::Picture::Move(Vector2i point, uint32_t modifiers) {
    // Shift makes the blade ten times slower. Dividing by the scale makes a drag of the same
    // apparent length do the same on any display.
    const float step = (modifiers & Platform::Windows::ModifierShift ? 0.1f : 1) / GetSpace().GetScale();
    const float x = step * static_cast<float>(point.x - drag_->last.x);
    const float y = step * static_cast<float>(point.y - drag_->last.y);
    // Each call uses only the way since the last one. A blade that has reached its limit therefore
    // reacts at once when the pointer turns back.
    drag_->last = point;
    // By blade, from the top anticlockwise: the top one goes in when the pointer moves down, the
    // left one when it moves to the right.
    const float inwards[] = {y, x, -y, -x};
    const float sideways[] = {x, -y, -x, y};
    Blade& blade = well_.blades_[drag_->blade];
    // The full way takes 80 units, so 20 units change the insertion by 0.25.
    blade.insertion = std::clamp(blade.insertion + inwards[drag_->blade] / 80, 0.0f, 1.0f);
    const FixtureFeatures& features = well_.GetColumn().GetFeatures();
    float largestAngle = features.largestFramingShutterAngle;
    // The tangent of the angle may not exceed the distance to the nearer limit. At insertion 0.25
    // that allows about 14 degrees, at 0 or 1 none.
    if (features.type.framingShuttersByDepths) // Both ends stay between 0 and 1.
        largestAngle = std::atan(std::min(blade.insertion, 1 - blade.insertion)) / Degree;
    // Five units turn the blade by one degree. This runs for movement inwards and outwards as
    // well, since the new insertion may allow less angle than before.
    if (features.hasFramingShutterAngles)
        blade.angle = std::clamp(blade.angle + sideways[drag_->blade] / 5, -largestAngle, largestAngle);
    well_.SendBlades();
}

/// The pointer comes back on the handle.
void FramingWell::Picture::EndDrag() {
    // A drag can end by the button or by the loss of the mouse, so a second call has to do
    // nothing.
    if (!drag_)
        return;
    // Taken before the reset below, which discards the blade and the grip. The handle may be far
    // from the pointer by now, because of limits or Shift.
    const Vector2i handle = GetHandle(drag_->blade);
    const Vector2i grip = drag_->grip;
    // Reset before the pointer is let go: should that lead to `OnMouseLost`, the nested call
    // returns at the check above.
    drag_.reset();
    pointer_.reset();
    SetMousePosition({handle.x + grip.x, handle.y + grip.y});
}

// Drawing

void FramingWell::Picture::Draw(const GxUiRenderContext& context, const DrawingState& state) {
    DrawingState content = state;
    content.blending = PrimitiveBlending::Alpha;
    DrawBeam(context, content);
    for (uint32_t i = 0; i < well_.blades_.size(); ++i) {
        // `DrawBlade` uses up to three layers, for highlight, area and outline, so each blade
        // begins above the one before.
        content.layer += 3;
        DrawBlade(context, content, i);
    }
    const GxUiStyle& style = GetSpace().style;
    const int32_t size = GetSpace().Scale(8);
    content.layer += 3;
    // A loop of its own, after all blades, so that no blade covers a handle.
    for (uint32_t i = 0; i < well_.blades_.size(); ++i) {
        const float intensity = !isEnabled     ? style.disabledIntensity
                                : IsDragged(i) ? style.activeIntensity
                                               : style.normalIntensity;
        const Vector2i middle = GetHandle(i);
        const Rectangle handle =
            Rectangle::FromSize({middle.x - size / 2, middle.y - size / 2}, {size, size});
        DrawingState layers = content;
        // The second rectangle is smaller by the width of a line, which leaves a border of the
        // first.
        DrawRectangle(context, layers, handle, style.Dim(style.trackColor, intensity));
        DrawRectangle(context, layers, handle.GetInner(GetSpace().GetLineWidth()),
                      style.Dim(style.foregroundColor, intensity));
    }
}

void FramingWell::Picture::DrawBeam(const GxUiRenderContext& context, const DrawingState& state) const {
    const GxUiStyle& style = GetSpace().style;
    const auto width = static_cast<float>(GetSpace().GetLineWidth());
    DrawingState line = state;
    line.color =
        style.Dim(style.foregroundColor, isEnabled ? style.normalIntensity : style.disabledIntensity);
    // A dashed circle just inside the rim: 360 / 15 = 24 dashes of 4.5 degrees each.
    for (float angle = 0; angle < 360; angle += 15)
        context.buffer.AddThickLine(line, GetPlace(Turn({0.95f, 0}, angle)),
                                    GetPlace(Turn({0.95f, 0}, angle + 4.5f)), width);
}

void FramingWell::Picture::DrawBlade(const GxUiRenderContext& context, const DrawingState& state,
                                     uint32_t index) const {
    const GxUiStyle& style = GetSpace().style;
    DrawingState layer = state;
    // The outline is convex, so a fan of triangles fills it. Each call moves on by one layer, and
    // what is drawn next lies above it.
    const auto fill = [&](float scale, float shift, Color color) {
        std::array<Vector3f, std::size(Outline)> corners;
        for (size_t i = 0; i < corners.size(); ++i) {
            const Vector2f place =
                GetPlaceOnBlade(index, {scale * Outline[i].x, scale * Outline[i].y - shift});
            corners[i] = {place.x, place.y, 0};
        }
        layer.color = color;
        context.buffer.AddTriangleFan(layer, corners);
        ++layer.layer;
    };
    // Comes before the check for unknown blades, so that these, too, show that they can be
    // grabbed. The scale of 1.2 and shift of 0.1 take the depth from 0..1 to -0.1..1.1, the same
    // margin at both ends.
    if (IsDragged(index) || (isEnabled && IsNearHandle(GetMousePosition(), index)))
        fill(1.2f, 0.1f, style.hoverColor);
    if (!well_.blades_[index].isKnown)
        return;
    const float intensity = !isEnabled         ? style.disabledIntensity
                            : IsDragged(index) ? style.activeIntensity
                                               : style.normalIntensity;
    fill(1, 0, style.Dim(style.fillColor, intensity));
    layer.color = style.Dim(style.trackColor, intensity);
    // The remainder closes the outline: after corner 5 comes corner 0.
    for (size_t i = 0; i < std::size(Outline); ++i)
        context.buffer.AddThickLine(layer, GetPlaceOnBlade(index, Outline[i]),
                                    GetPlaceOnBlade(index, Outline[(i + 1) % std::size(Outline)]),
                                    static_cast<float>(GetSpace().GetLineWidth()));
}

} // namespace UI::Support::ControlPane
