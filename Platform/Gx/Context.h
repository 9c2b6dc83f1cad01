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
    /// None when what the display knows has no OpenGL 4.5.
    static std::unique_ptr<Context> Create(_XDisplay* display, bool debug);
    /// Off-screen, on the first graphics card that has OpenGL 4.5, whether the display knows it or not. Takes
    /// other contexts off the thread, also when there is no such card.
    static std::unique_ptr<Context> CreateOnCard(bool debug);
    ~Context();
    Context(const Context&) = delete;
    Context& operator=(const Context&) = delete;

    /// Whether the processor draws in place of a graphics card.
    bool IsSoftware() const { return software_; }
    /// The visual that windows need to be drawn into; 0 when none can be.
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
    explicit Context(void* display) : display_(display) {}
    bool Initialize(_XDisplay* display, bool debug);
    bool ChooseConfig(_XDisplay* display);
    bool CreateContext(bool debug);
    bool Check(uint32_t succeeded);

    void* const display_;
    void* config_ = nullptr;
    void* context_ = nullptr;
    void* current_ = nullptr;
    uint32_t visual_ = 0;
    bool software_ = false;
    bool lost_ = false;
};

} // namespace Platform::Gx
