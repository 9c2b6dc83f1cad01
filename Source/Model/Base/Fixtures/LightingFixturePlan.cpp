/*
 * Works out what a plan shows at the symbol of a fixture: the data for its labels, the texts
 * inside the symbol, the angle to which it snaps and the place of the power bolt. Describe adds
 * the lighting values to data that the caller has begun, and GetSymbolTexts takes its texts from
 * the fixture's annotation data. Nothing here changes the fixture. A missing style counts as one
 * that shows everything.
 */
#include "Model/Base/Fixtures/LightingFixturePlan.h"

#include "Core/Types/Composite/Angles.h"
#include "Core/Types/Expression.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Resources/ModelResources.h"
#include "Model/Base/Resources/Services.h"
#include "Model/Plots/PlotStyle.h"

#include <algorithm>
#include <cmath>

namespace Model::Base {

using Core::Types::String;
using Core::Types::Composite::Degree;
using Core::Types::Composite::Extent;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;
using Plots::PlotStyle;

namespace {

/// Of a filter or gobo: the first text that it has.
template <typename Item>
String GetLabel(const Item& item) {
    // The order is the preference: an item with a code and a make but no name is labelled with its
    // code.
    for (const auto text : {&Item::name, &Item::code, &Item::make}) {
        if (!(item.*text).Get().IsNullOrEmpty())
            return (item.*text).Get();
    }
    return U"";
}

} // namespace

Fixture::AnnotationData LightingFixturePlan::Describe(Fixture::AnnotationData data) const {
    if (fixture_.host.Get() && fixture_.host.Get()->channel.Get() == fixture_.channel.Get())
        data.channel = nullptr; // The host says it.
    data.plotSymbolUse = fixture_.plotSymbolUse.Get();
    data.focus = fixture_.plotSymbolFocus.Get();
    if (fixture_.slotFrames.Get()) {
        for (const FrameList::Frame* const frame : fixture_.slotFrames->frames) {
            // One frame gives at most one label. If it holds both a filter and a gobo, only the
            // filter is listed.
            if (frame->filter.Get())
                data.filters.push_back(GetLabel(*frame->filter.Get()));
            else if (frame->gobo.Get())
                data.gobos.push_back(GetLabel(*frame->gobo.Get()));
        }
    }
    // May be null. The optics text then stays as it came, and the wattage below counts the fixture
    // alone.
    const LightingFixtureOptics* const optics = fixture_.GetActiveOptics();
    if (fixture_.plotSymbolShowOptics.Get() && optics)
        data.optics = optics->GetDescription(
            {.asRatio = fixture_.GetMainLightSource()->kind == LightingFixtureLightSource::Kind::Video});
    // The optics add their own rating: a fixture of 575 with optics of 25 is shown as 600.
    if (fixture_.plotSymbolShowWattage.Get())
        data.wattage = Core::Types::Expression::FormatValue(
            fixture_.rating.Get() + static_cast<float>(optics ? optics->rating : 0),
            Core::Types::Expression::Kind::Power, false, false);
    return data;
}

LabelDrawing LightingFixturePlan::GetSymbolTexts(const Object::BoundsRequest& request) const {
    // Written as a negated comparison, the test below also turns away a scale that is not a
    // number. The division by the scale further down depends on it.
    const float size = fixture_.GetSymbolScale(request.style);
    if (!(size > 0))
        return {};
    const auto isShown = [&request](const PlotStyle::Property<bool> PlotStyle::*flag) {
        return !request.style || (request.style->*flag).Get();
    };
    // They keep their height when the symbol grows.
    LabelDrawing drawing{
        .textHeight =
            (request.style ? request.style->smallTextSize.Get() : PlotStyle::DefaultSmallTextSize) / size};
    const Fixture::AnnotationData data = fixture_.GetAnnotationData();
    // A text needs three things: the style allows it, the symbol has room for it by its own flag,
    // and there is something to say.
    if (isShown(&PlotStyle::lightingFixtureOptics) && fixture_.plotSymbol->fixtureShowOptics.Get() &&
        !data.optics.IsNullOrEmpty())
        drawing.AddText(request.metrics, data.optics,
                        {0, fixture_.plotSymbol->GetLowestPoint() + drawing.textHeight / 2});
    if (isShown(&PlotStyle::lightingFixtureWattage) && fixture_.plotSymbol->fixtureShowWattage.Get() &&
        !data.wattage.IsNullOrEmpty())
        drawing.AddText(request.metrics, data.wattage, {0, -fixture_.plotSymbol->fixtureWattageY.Get()});
    return drawing;
}

// Converts to degrees, adds the shift and half a step, cuts to whole steps and takes the shift off
// again. In steps of 30, an angle of 50 gives (50 + 15) / 30 = 2.17, so 2 steps or 60 degrees.
float LightingFixturePlan::SnapAngle(float angle) const {
    using Snaps = LightingFixture::PlotSymbolSnaps;
    struct Grid {
        float step;
        float shift;
    };
    const auto snap = [angle](const Grid& grid) {
        const float steps = (angle / Degree + grid.shift + grid.step / 2) / grid.step;
        return (std::trunc(steps) * grid.step - grid.shift) * Degree;
    };
    switch (fixture_.plotSymbolSnap.Get()) {
    case Snaps::By30:
        return snap({30, 0});
    case Snaps::By45:
        return snap({45, 0});
    case Snaps::By90:
        return snap({90, 0});
    case Snaps::By90Shifted:
        // The shift moves the grid to 45, 135 and so on: 100 degrees give (100 + 45 + 45) / 90 =
        // 2.11, and 2 * 90 - 45 = 135.
        return snap({90, 45});
    case Snaps::By180:
        return snap({180, 0});
    case Snaps::By180Shifted:
        return snap({180, 90});
    // The remaining settings still round, to a tenth of a degree.
    default:
        return snap({0.1f, 0});
    }
}

std::optional<Matrix4f> LightingFixturePlan::GetPowerBoltMatrix(const PlotStyle* style) const {
    // Outwards from the symbol, by the side of the connector.
    constexpr Vector2f Sides[] = {{0, -1}, {1, 0}, {0, 1}, {-1, 0}};
    // Locations count from 1. Zero, for no connector, wraps to a huge number and fails the range
    // check below, as does a location above 4.
    const uint32_t side = fixture_.definition.powerConnectorLocation - 1;
    const ModelResources* const resources = GetServices().modelResources;
    if (side >= std::size(Sides) || !resources || (style && !style->lightingFixturePowerLocation.Get()))
        return std::nullopt;
    const Extent symbol = fixture_.plotSymbol->GetBounds(0, {});
    const Extent bolt = resources->GetPowerBolt().GetBounds(0, {});
    const Vector3f middle = (symbol.minimum + symbol.maximum) * 0.5f;
    const Vector3f half = (symbol.maximum - symbol.minimum) * 0.5f;
    const Vector3f boltSize = bolt.maximum - bolt.minimum;
    const float distance = 0.65f * std::max(boltSize.x, boltSize.y);
    // Connectors are near a corner, and labels in the middle of a side.
    const auto [x, y] = Sides[side];
    // Along the side's direction the bolt goes beyond the edge by the distance, and across it
    // three quarters of the way to a corner. With the middle at 0, halves of 100 and 50 and a
    // distance of 13, side 0 gives (-75, -63) and side 1 gives (113, -37.5).
    const Vector3f place{middle.x + x * (half.x + distance) + 0.75f * y * half.x,
                         middle.y + y * (half.y + distance) - 0.75f * x * half.y, 0};
    // A quarter turn for each side: 20, -70, -160 and -250 degrees. The rotation comes before the
    // translation, so the bolt turns about its own origin and not about that of the symbol.
    const float angle = (20 - 90 * static_cast<float>(side)) * Degree;
    return Matrix4f::CreateRotation({0, 0, 1}, angle) * Matrix4f::CreateTranslation(place);
}

} // namespace Model::Base
