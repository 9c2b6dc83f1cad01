#pragma once

#include <cstdint>
#include <memory>

struct _XDisplay;

namespace Platform::Gx {

/// Another program may take a window away at any time. Drivers crash when they are given one that is gone.
bool IsWindowThere(_XDisplay* display, unsigned long window);

/// The one context, current on the thread that made it from start to end. With a display it lives on the
/// window system's own connection; without one it draws off-screen only.
class Context {
public:
    /// None when the machine has no OpenGL 4.5.
    static std::unique_ptr<Context> Create(_XDisplay* display, bool debug);
    ~Context();
    Context(const Context&) = delete;
    Context& operator=(const Context&) = delete;

    /// Whether the processor draws in place of a graphics card.
    bool IsSoftware() const { return software_; }
    /// The visual that windows need to be drawn into; 0 without a display.
    uint32_t GetVisual() const { return visual_; }

    /// The surface of an X11 window; none when the system refuses it.
    void* CreateSurface(unsigned long window);
    /// To be called before the window itself goes.
    void DestroySurface(void* surface);
    /// From here on framebuffer 0 is the surface's.
    bool MakeCurrent(void* surface);
    bool Swap(void* surface);
    /// Whether the last failure means that the context is gone for good.
    bool IsLost() const { return lost_; }

private:
    Context() = default;
    bool Open(_XDisplay* display);
    bool ChooseConfig(_XDisplay* display);
    bool CreateContext(bool debug);
    void AskWhatDraws();
    bool Check(uint32_t succeeded);

    void* display_ = nullptr;
    void* config_ = nullptr;
    void* context_ = nullptr;
    void* current_ = nullptr;
    uint32_t visual_ = 0;
    bool software_ = false;
    bool lost_ = false;
};

} // namespace Platform::Gx
