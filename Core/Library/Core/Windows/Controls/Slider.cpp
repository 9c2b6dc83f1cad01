/*
 * Maps a float between minimum and maximum onto the whole positions of a native track bar, and
 * back. value_ keeps the number as it was set, so the thumb can be placed again when the range of
 * positions changes; moving the thumb replaces it. Until SetSteps is called, the range follows the
 * bar's width.
 */
#include "Core/Windows/Controls/Slider.h"

#include "Core/Windows/SubClassWindow.h"
#include "Platform/Controls/TrackBar.h"

#include <algorithm>

namespace Core::Windows::Controls {

namespace Native = Platform::Controls::TrackBar;

Slider* Slider::Create(const WindowHandle& parent, SliderHandler* handler) {
    return Window::Create(std::make_unique<Slider>(handler), parent, U"",
                          WindowFlags::Child | WindowFlags::Plain);
}

WindowHandle Slider::MakeControl() {
    const Platform::Windows::Handle bar = Native::Create(handle_);
    SubClassWindow::Wrap(std::make_unique<SubClassWindow>(), bar); // tells of the focus
    return bar;
}

void Slider::SetSteps(uint32_t count, bool hasTicks) {
    hasSteps_ = true;
    // Positions start at 0, so a count of 4 gives five places.
    Native::SetRange(GetControl().GetHandle(), 0, static_cast<int>(std::min<uint32_t>(count, 0xFFFF)));
    Native::SetTicks(GetControl().GetHandle(), hasTicks);
    MoveThumb();
}

void Slider::SetValue(float value) {
    value_ = value;
    MoveThumb();
}

void Slider::MoveThumb() {
    const auto last = static_cast<float>(Native::GetMaximum(GetControl().GetHandle()));
    // The added half makes the cast round to the nearest position: from 0 to 1 with last 10, 0.26
    // becomes 3.1 and then 3. GetValue reads that back as 0.3.
    const float position = maximum == minimum ? 0 : (value_ - minimum) * last / (maximum - minimum) + 0.5f;
    Native::SetPosition(GetControl().GetHandle(), static_cast<int>(std::clamp(position, 0.0f, last)));
}

float Slider::GetValue() const {
    const int last = Native::GetMaximum(GetControl().GetHandle());
    const auto position = static_cast<float>(Native::GetPosition(GetControl().GetHandle()));
    // A bar without travel has last 0, which can't be divided by.
    return last == 0 ? minimum : (maximum - minimum) * position / static_cast<float>(last) + minimum;
}

void Slider::OnSize(Event& event, uint32_t width, uint32_t height) {
    ControlHost::OnSize(event, width, height);
    if (hasSteps_)
        return;
    const WindowHandle& bar = GetControl();
    const int travel =
        Native::GetChannelPlace(bar.GetHandle()).Width() - Native::GetThumbPlace(bar.GetHandle()).Width();
    // One position for each pixel that the thumb can travel, measured once the base class has
    // handled the new size.
    Native::SetRange(bar.GetHandle(), 0, std::max(travel, 0));
    MoveThumb();
}

void Slider::OnCommand(Event&, const WindowHandle&, uint32_t, uint32_t) {
    // Stored before the handler is told, so a SetValue from the handler stays.
    value_ = GetValue();
    if (handler_)
        handler_->OnSliderMoved(*this);
}

} // namespace Core::Windows::Controls
