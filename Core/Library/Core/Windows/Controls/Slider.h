#pragma once

#include "Core/Windows/Controls/ControlHost.h"

namespace Core::Windows::Controls {

class Slider;

class SliderHandler {
public:
    virtual void OnSliderMoved(Slider& slider) = 0; ///< by the user

protected:
    ~SliderHandler() = default;
};

/// Chooses a number between two others. The thumb stands at whole pixels, or at the steps that are set.
class Slider : public ControlHost {
public:
    static Slider* Create(const WindowHandle& parent, SliderHandler* handler);

    explicit Slider(SliderHandler* handler) : handler_(handler) {}

    /// So many steps from the minimum to the maximum, at any size of the slider.
    void SetSteps(uint32_t count, bool hasTicks);
    void SetValue(float value);
    float GetValue() const; ///< of the thumb's position

    void OnSize(Event& event, uint32_t width, uint32_t height) override;
    void OnCommand(Event& event, const WindowHandle& sender, uint32_t notification, uint32_t id) override;

    // Set them before the value.
    float minimum = 0;
    float maximum = 1;

protected:
    WindowHandle MakeControl() override;

private:
    void MoveThumb();

    SliderHandler* handler_;
    bool hasSteps_ = false;
    float value_ = 0; ///< as it was set, or as the user has moved it: it outlasts resizing
};

} // namespace Core::Windows::Controls
