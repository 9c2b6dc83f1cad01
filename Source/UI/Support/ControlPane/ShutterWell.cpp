/*
 * Puts closed, open and strobing shutters on one slider: a narrow zone at each end stands for
 * closed and open, the stretch between them for the strobe frequency. Refresh turns the state of
 * each shutter cell into a position and shows the one they share. A move goes the other way, from
 * position to a feature value, and is requested from the cells that are capable of it. The text
 * follows the slider and the same two zones.
 */
#include "UI/Support/ControlPane/ShutterWell.h"

#include "Core/Phrases.h"
#include "Core/Types/StringFormatter.h"
#include "Model/RealTime/MechanicalHandlerLock.h"

#include <algorithm>
#include <cmath>

namespace UI::Support::ControlPane {

using Core::Types::MakeRef;
using Core::Types::String;
using Model::RealTime::ShutterState;
using Shutter = FixtureFeatures::ShutterCell;

// The light source is kept by reference and must outlive the well. The end zones shrink as the
// style's window width grows: a width of 200 gives 2 / 200 = 0.01, so strobing runs from 0.01 to
// 0.99.
ShutterWell::ShutterWell(FixtureWindow& column, const FixtureFeatures::LightSource& light)
    : Well(column), light_(light), end_(2 / static_cast<float>(GetStyle().fixtureWindowWidth)),
      text_(MakeRef<GxUiLabel>(*this, U"-", GxUiLabel::Alignment::Right)),
      slider_(new GxUiSlider(*this, *this)) {
    AddTitle(GetStyle().shutter, Core::GetPhrase(U"Control", U"Shutter"), 1)->AddWindow(*text_, 1);
    GetLayout().AddWindow(*slider_);
}

// Meant for positions between the end zones; others would give frequencies outside the light's
// limits. With zones of 0.01 and limits of 1 and 21 Hz, position 0.5 gives 0.49 / 0.98 = 0.5,
// which is 11 Hz.
float ShutterWell::GetFrequency(float position) const {
    const float part = (position - end_) / (1 - 2 * end_);
    return light_.minStrobeFrequency + (light_.maxStrobeFrequency - light_.minStrobeFrequency) * part;
}

float ShutterWell::GetPosition(const ShutterState& shutter) const {
    if (shutter.effect != ShutterState::Effect::None && shutter.frequency > 0) {
        const float range = light_.maxStrobeFrequency - light_.minStrobeFrequency;
        const float part = range > 0 ? (shutter.frequency - light_.minStrobeFrequency) / range : 0;
        // The inverse of GetFrequency. The slowest strobe lands exactly on the border of the
        // closed zone, which IsClosedAt excludes, so it isn't mistaken for a closed shutter; the
        // fastest does the same at the other end.
        return std::lerp(end_, 1 - end_, std::clamp(part, 0.0f, 1.0f));
    }
    if (shutter.IsPeriodic() && shutter.frequency == ShutterState::AlwaysOpen)
        return 1;
    if (shutter.IsPeriodic() && shutter.frequency == ShutterState::AlwaysClosed)
        return 0;
    // Without a strobe or a fixed periodic state the channel's target decides, turned round: 0 is
    // the open end, 1 the closed one.
    return 1 - shutter.channel.target;
}

void ShutterWell::Refresh() {
    CommonValue<float> common;
    for (const Fixture* const fixture : GetColumn().GetFixtures()) {
        // Held while the cells of this fixture are read, and released before the next fixture is
        // locked.
        const Model::RealTime::MechanicalHandlerLock lock(*fixture);
        const auto& cells = fixture->GetChannels().cells;
        for (const Shutter& shutter : light_.groups[0].shutterCells) {
            // Cells count from 1. A fixture may have fewer cells than the light source lists, and
            // those are passed over.
            if (shutter.cell < 1 || shutter.cell > cells.GetCount())
                continue;
            // Cells are compared across fixtures and within one, so a single fixture whose cells
            // differ clears the slider too.
            common.Add(GetPosition(cells[shutter.cell - 1u].groups[0].shutter));
        }
    }
    if (common.Get())
        slider_->SetValue(*common.Get());
    else
        slider_->Clear();
    UpdateTexts();
}

void ShutterWell::EnableSliders(bool areEnabled) {
    EnableTitles(areEnabled);
    slider_->isEnabled = areEnabled;
}

void ShutterWell::OnSliderValueChanged(GxUiSlider&, float position, bool) {
    using Cell = Model::RealTime::MechanicalState::Cell;
    const bool isEnd = IsClosedAt(position) || IsOpenAt(position);
    // One feature carries all three cases: a fixed value for closed, another for open, otherwise a
    // frequency.
    const float value = IsClosedAt(position) ? Cell::Closing
                        : IsOpenAt(position) ? Cell::Open
                                             : GetFrequency(position);
    // Strobing needs both capabilities, the strobe and its frequency. At the ends one of two is
    // enough: a plain state, or the strobe's own open or closed one.
    const auto canDo = [&](const Shutter& shutter) {
        constexpr uint32_t Strobe = Shutter::Strobe | Shutter::StrobeFrequency;
        if (!isEnd)
            return (shutter.capabilities & Strobe) == Strobe;
        const uint32_t any =
            IsOpenAt(position) ? Shutter::Open | Shutter::StrobeOpen : Shutter::Close | Shutter::StrobeClosed;
        return (shutter.capabilities & any) != 0;
    };
    Send([&](Model::Base::DmxUniverseFeedbackBuffer& levels) {
        for (Fixture* const fixture : GetColumn().GetFixtures())
            for (const Shutter& shutter : light_.groups[0].shutterCells)
                if (canDo(shutter))
                    fixture->RequestFeature(Fixture::ShutterFeature, shutter.cell - 1u, value, false,
                                            &levels);
    });
}

void ShutterWell::UpdateTexts() {
    const float position = slider_->GetRange().low;
    // The missing value is tested first, because the position means nothing then.
    text_->text = !slider_->HasValue()   ? String(U"-")
                  : IsClosedAt(position) ? String(U"I")
                  : IsOpenAt(position)   ? String(U"O")
                                         : Core::Types::StringFormatter(U"{0}Hz")
                                             .AppendPrintfArgument("%.1f", GetFrequency(position))
                                             .ToString();
}

} // namespace UI::Support::ControlPane
