/*
 * Draws what a lamp is doing on top of a view: an arrow for its orientation, and an overlay with
 * its number, level and small signs. DrawLamp decides which of them appear, from the view's style,
 * the selection and the lamp's layer. The arrow is made of lines in the lamp's own frame, while
 * the overlay hangs on one projected point and is laid out in pixels around it. Values are read
 * from the lamp at each draw, and a feature that it lacks mostly counts as zero.
 */
#include "UI/Gx/Scene/LampBillboard.h"

#include "Core/Types/StringFormatter.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Project/Layer.h"
#include "Model/RealTime/MechanicalState.h"
#include "UI/Gx/Device/RenderResources.h"
#include "UI/Gx/Scene/BillboardCanvas.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace UI::Gx {

using Core::Types::Color;
using Core::Types::Format;
using Core::Types::String;
using Core::Types::Composite::Extent;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;
using Model::Base::Fixture;
using Model::Base::LightingFixture;

namespace {

constexpr Color White = 0xFFFFFFFF;
constexpr Color Red = 0xFFFF0000;

/// An arrow beyond the lamp, out of what carries it, and a line to its front.
void DrawOrientation(const BillboardCanvas& canvas, const LightingFixture& lamp) {
    const Extent bounds = lamp.GetBodyBounds({});
    if (!bounds.valid)
        return;
    // Never above the lamp's origin, so the arrow always points down its y axis. Bounds that reach
    // to -0.4 put the tip at -0.7 and the ends of its barbs at -0.5.
    const float end = std::min(bounds.minimum.y, 0.0f);
    const float side = std::min(bounds.minimum.z, 0.0f);
    const Vector3f tip{0, end - 0.3f, 0};
    Support::DrawingState state = canvas.GetWorldState(canvas.GetMarkingColor());
    state.transform = canvas.GetFrame(lamp);
    // Points are taken in pairs: the shaft, two barbs, and the line from the origin past the
    // front.
    canvas.world.AddLines(
        state,
        std::array<Vector3f, 8>{
            {{}, tip, tip, {0.2f, end - 0.1f, 0}, tip, {-0.2f, end - 0.1f, 0}, {}, {0, 0, side - 0.1f}}});
}

/// What the lamp is doing, in unscaled pixels around the middle of its number.
class Overlay {
public:
    Overlay(const BillboardCanvas& canvas, const LightingFixture& lamp) : canvas_(canvas), lamp_(lamp) {
        place_ = canvas.GetFrame(lamp).GetTranslation();
        // Half a unit towards the eye, or the body would cover the text. Other views need no such
        // shift.
        if (canvas.view.direction == Model::Base::ViewDirection::Perspective) // out of its body
            place_ += (canvas.view.eye - place_).GetNormalized() * 0.5f;
    }

    void Draw() const {
        DrawNumber();
        DrawIntensity();
        DrawSigns();
    }

private:
    /// Cells of the picture, from its left upper corner.
    enum Sign { Blades = 0, Iris = 8, Colors = 16, Frost = 24, LeftFlag = 88, RightFlag = 96 };

    float GetValue(uint32_t feature, uint32_t index = 0) const {
        return lamp_.GetFeatureValue(feature, index).value_or(0);
    }
    // Looks at the indices from 0 up to, but without, count. Only values above zero count.
    bool HasAny(std::initializer_list<uint32_t> features, uint32_t count = 1) const {
        for (const uint32_t feature : features)
            for (uint32_t i = 0; i < count; ++i)
                if (GetValue(feature, i) > 0)
                    return true;
        return false;
    }

    void DrawNumber() const {
        // Without a number this stays 0, and the flags move together around the middle. With a
        // number 20 wide, the left flag starts at -20 and ends 2 pixels before the text, and the
        // right one starts at 11.
        float width = 0;
        if (lamp_.channel.Get() != 0) {
            const String number = Format(U"{0}", lamp_.channel.Get());
            canvas_.DrawText(number, place_, {}, canvas_.GetMarkingColor());
            width =
                canvas_.resources.regularFont
                    ? canvas_.resources.regularFont->MeasureText(number, RenderResources::DefaultTextScale)
                    : 0;
        }
        if (lamp_.consoleStatus1.Get() != 0)
            DrawSign(LeftFlag, {-width / 2 - 10, -4}, canvas_.GetMarkingColor());
        if (lamp_.consoleStatus2.Get() != 0)
            DrawSign(RightFlag, {width / 2 + 1, -3}, canvas_.GetMarkingColor());
    }

    /// Of its brightest cell, whatever colour that has.
    float GetLevel() const {
        float level = 0;
        const uint32_t lastCell = lamp_.GetFeatureMaxIndex(Fixture::DimmerFeature);
        // Colour, intensity and cell level are multiplied: red at 0.5 and blue at 0.8 with an
        // intensity of 0.5 and a full cell give 0.4. The search stops at a full cell, as no other
        // could change the result.
        for (uint32_t cell = 0; cell <= lastCell && level < 1; ++cell)
            level = std::max(level, GetStrongestColor(cell) * GetValue(Fixture::IntensityFeature, cell) *
                                        GetValue(Fixture::CellLevelFeature, cell));
        return level;
    }
    float GetStrongestColor(uint32_t cell) const {
        if (GetValue(Fixture::ColorTemperatureFeature, cell) > 0)
            return 1;
        float strongest = 0;
        // Relies on the order of the feature numbers: all from the dimmer to blue count, and
        // beyond them only the two brightness values named here. The rest in between, such as a
        // hue, say nothing about the level.
        for (uint32_t feature = Fixture::DimmerFeature; feature <= Fixture::XyBrightnessFeature; ++feature)
            if (feature <= Fixture::BlueFeature || feature == Fixture::HsiIntensityFeature ||
                feature == Fixture::XyBrightnessFeature)
                strongest = std::max(strongest, GetValue(feature, cell));
        return strongest;
    }

    void DrawIntensity() const {
        using Cell = Model::RealTime::MechanicalState::Cell;
        const float level = GetLevel();
        // The dash and the F stand for exactly 0 and 1. A level of 0.003 shows as 0 and one of
        // 0.996 as 100, so that a lamp that is almost dark or almost full can be told from one
        // that is.
        const String text = level == 0   ? String(U"-")
                            : level == 1 ? String(U"F")
                                         : Format(U"{0}", static_cast<int>(level * 100 + 0.499f));
        // A lamp without a shutter counts as open. Any other state turns the level red.
        const bool isOpen =
            lamp_.GetFeatureValue(Fixture::ShutterFeature, 0).value_or(Cell::Open) == Cell::Open;
        canvas_.DrawText(text, place_, {0, 9}, isOpen ? White : Red);
    }

    void DrawSigns() const {
        // Every sign has its own place in a row from -16 to 16. One that is absent leaves a gap,
        // so the others don't move.
        constexpr float Top = 14;
        if (HasAny({Fixture::BladeInsertionFeature, Fixture::BladeEndBFeature, Fixture::BladeEndAFeature}, 4))
            DrawSign(Blades, {-16, Top}, White);
        const float iris = GetValue(Fixture::IrisFeature);
        if (iris != 0)
            DrawSign(Iris, {-8, Top}, iris > 0.95f ? Red : White);
        if (HasAny({Fixture::CyanFlagFeature, Fixture::MagentaFlagFeature, Fixture::YellowFlagFeature,
                    Fixture::WarmFlagFeature, Fixture::ColdFlagFeature}))
            DrawSign(Colors, {0, Top}, White);
        if (GetValue(Fixture::FrostFeature) != 0)
            DrawSign(Frost, {8, Top}, White);
    }

    void DrawSign(Sign sign, const Vector2f& corner, Color color) const {
        constexpr int32_t Side = 8;
        const std::optional<Vector3f> middle = canvas_.Project(place_);
        const Core::Imaging::Image* const picture = canvas_.resources.images.liveInformationIcons.Get();
        if (!middle || !picture)
            return;
        // Whole pixels of the picture fall on whole ones of the screen.
        Support::DrawingState state =
            canvas_.GetScreenState(color, {std::round(middle->x), std::round(middle->y), middle->z});
        state.transform.m[0] = state.transform.m[5] = canvas_.view.lineScale;
        // The ground is one pixel larger on each side than the sign, and is drawn first so that it
        // lies beneath.
        canvas_.DrawGround(state, corner - Vector2f{1, 1}, {Side + 2, Side + 2});
        state.texture = picture;
        state.layer = 1;
        // The x of a flag depends on the width of the number and may be a fraction: -17.5 becomes
        // -18. Flags are taken from the second row of the picture, 8 pixels down, the other signs
        // from the first.
        canvas_.screen.AddTexturedRectangle(
            state, {static_cast<int32_t>(std::round(corner.x)), static_cast<int32_t>(corner.y), Side, Side},
            {sign, sign >= LeftFlag ? Side : 0, Side, Side});
    }

    const BillboardCanvas& canvas_;
    const LightingFixture& lamp_;
    Vector3f place_;
};

} // namespace

void DrawLamp(BillboardCanvas& canvas, LightingFixture& lamp) {
    if (canvas.view.style == RenderStyle::Wireframe && canvas.IsSelected())
        DrawOrientation(canvas, lamp);
    const Model::Base::Layer* const layer = lamp.layer.Get();
    // A lamp without a layer shows its information whenever the view does; a layer can turn it off
    // for its own lamps.
    if (canvas.view.fixtureInformation && (!layer || layer->fixtureInformation.Get()))
        Overlay(canvas, lamp).Draw();
}

} // namespace UI::Gx
