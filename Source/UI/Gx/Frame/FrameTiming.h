#pragma once

#include "UI/Gx/Device/Renderer.h"

#include <array>
#include <cstdint>

namespace UI::Gx {

/// How long the device has worked on the last frames of a view. The results of a frame are read two frames
/// later, so nobody waits for them.
class FrameTiming {
public:
    explicit FrameTiming(Renderer& renderer);

    /// Before the first command of a frame. False: no frame can be drawn now.
    [[nodiscard]] bool Begin() { return renderer_.BeginTimer(timers_[current_]); }
    /// After the frame was committed. `modalEnds` counts the dialogs and menus that have gone: the frames
    /// after one say nothing.
    void End(uint32_t modalEnds);

    /// The longest of the last eight frames, in seconds, from mark 1 to mark 6.
    double GetLongestTime() const;

private:
    Renderer& renderer_;
    std::array<Ref<TimerHandle>, 3> timers_;
    size_t current_ = 0;
    std::array<double, 8> times_{};
    size_t next_ = 0;
    uint32_t modalEnds_ = 0;
    int skipped_ = 0; ///< so many more frames don't count
};

} // namespace UI::Gx
