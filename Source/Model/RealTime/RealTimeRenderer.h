#pragma once

namespace Model::RealTime {

/// Draws in each frame of the running program. All calls come from the main thread, one renderer after the
/// other, in the order in which `RealTimeManager` got to know them. A renderer may come or go at any time.
class RealTimeRenderer {
public:
    /// The time stands still while a still image is made.
    virtual void BeginRealTimeFrame(bool /*isAdvancing*/) {}
    /// Everything has moved to where it is in this frame.
    virtual void RenderRealTimeFrame() {}
    /// Every renderer has drawn.
    virtual void EndRealTimeFrame() {}

protected:
    ~RealTimeRenderer() = default;
};

} // namespace Model::RealTime
