/*
 * Opens an EGL display for an X11 connection, for no window system or for a single graphics card,
 * and makes an OpenGL 4.5 core context on it. Both factories run Initialize, which picks a config,
 * creates the context with it, makes it current without a surface and then asks for the renderer's
 * name. Surfaces for windows come later and use the same config. MakeCurrent and Swap pass their
 * results through Check, which notes a lost context in a flag that stays set.
 */
#include "Platform/Gx/Context.h"

#include "Platform/Gx/OpenGl.h"

#include <array>
#include <cstring>
#include <string_view>
#include <vector>

#include <EGL/egl.h>
#include <EGL/eglext.h>
#include <X11/Xlib.h> // last: its macros have common names
#include <X11/Xutil.h>

namespace Platform::Gx {

namespace {

// The EGL functions for devices are extensions, so they are looked up at run time, and a missing
// one gives an empty list. At most 32 devices are asked for. Mesa's software device is dropped,
// while a device without an extension string stays in the list.
std::vector<EGLDeviceEXT> GetCards() {
    const auto query = reinterpret_cast<PFNEGLQUERYDEVICESEXTPROC>(eglGetProcAddress("eglQueryDevicesEXT"));
    const auto getText =
        reinterpret_cast<PFNEGLQUERYDEVICESTRINGEXTPROC>(eglGetProcAddress("eglQueryDeviceStringEXT"));
    std::array<EGLDeviceEXT, 32> devices{};
    EGLint count = 0;
    if (!query || !getText || !query(devices.size(), devices.data(), &count))
        return {};
    std::vector<EGLDeviceEXT> cards(devices.begin(), devices.begin() + count);
    std::erase_if(cards, [&](EGLDeviceEXT device) {
        const char* extensions = getText(device, EGL_EXTENSIONS);
        return extensions && std::strstr(extensions, "EGL_MESA_device_software");
    });
    return cards;
}

/// Whether the display has it, with pixels as we paint them: if the card can't reach a window, they are
/// copied there. Drivers also list visuals that the display doesn't know.
bool SuitsWindows(_XDisplay* display, VisualID visual) {
    // The masks ask for pixels of the form 0xRRGGBB. A visual with 10 bits per channel has a wider
    // red mask and fails here, although it passes the minimum of 8 bits in ChooseConfig.
    XVisualInfo wanted{};
    wanted.visualid = visual;
    wanted.c_class = TrueColor;
    wanted.red_mask = 0xFF0000;
    wanted.blue_mask = 0xFF;
    int count = 0;
    XVisualInfo* const found = XGetVisualInfo(
        display, VisualIDMask | VisualClassMask | VisualRedMaskMask | VisualBlueMaskMask, &wanted, &count);
    if (found)
        XFree(found);
    return found;
}

} // namespace

std::unique_ptr<Context> Context::Create(_XDisplay* display, bool debug) {
    std::unique_ptr<Context> context(new Context(
        display ? eglGetPlatformDisplay(EGL_PLATFORM_X11_KHR, display, nullptr)
                : eglGetPlatformDisplay(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr)));
    return context->Initialize(display, debug) ? std::move(context) : nullptr;
}

// A context that fails or turns out to be software is destroyed at the end of its round, so its
// display is closed before the next card is tried.
std::unique_ptr<Context> Context::CreateOnCard(bool debug) {
    for (EGLDeviceEXT card : GetCards()) {
        std::unique_ptr<Context> context(
            new Context(eglGetPlatformDisplay(EGL_PLATFORM_DEVICE_EXT, card, nullptr)));
        if (context->Initialize(nullptr, debug) && !context->IsSoftware())
            return context;
    }
    return nullptr;
}

Context::~Context() {
    if (!display_)
        return;
    // A context that is current on a thread isn't really destroyed until it is released, so it is
    // taken off first.
    eglMakeCurrent(display_, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
    if (context_)
        eglDestroyContext(display_, context_);
    eglTerminate(display_);
}

// The order is fixed: the context needs the config, and glGetString answers only once
// CreateContext has made the context current. After a failure the destructor cleans up whatever
// was made.
bool Context::Initialize(_XDisplay* display, bool debug) {
    if (!display_ || !eglInitialize(display_, nullptr, nullptr) || !ChooseConfig(display) ||
        !CreateContext(debug))
        return false;
    const auto* const text = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    const std::string_view renderer = text ? text : "";
    software_ = renderer.find("llvmpipe") != renderer.npos || renderer.find("softpipe") != renderer.npos;
    // It would send each picture through the socket of the display, which takes 30 ms for a large window.
    if (software_)
        visual_ = 0;
    return true;
}

/// Windows have no depth buffer and no samples of their own. The display's usual visual is best: windows of
/// another one need a colour map, and some window managers draw them badly.
bool Context::ChooseConfig(_XDisplay* display) {
    // The sizes are minimums, not exact values. EGL sorts deeper colours first, so configs[0] may
    // well have more than 8 bits per channel.
    const EGLint wanted[] = {EGL_RENDERABLE_TYPE,
                             EGL_OPENGL_BIT,
                             EGL_SURFACE_TYPE,
                             display ? EGL_WINDOW_BIT : EGL_PBUFFER_BIT,
                             EGL_RED_SIZE,
                             8,
                             EGL_GREEN_SIZE,
                             8,
                             EGL_BLUE_SIZE,
                             8,
                             EGL_DEPTH_SIZE,
                             0,
                             EGL_SAMPLES,
                             0,
                             EGL_NONE};
    EGLint count = 0;
    if (!eglChooseConfig(display_, wanted, nullptr, 0, &count) || count == 0)
        return false;
    std::vector<EGLConfig> configs(static_cast<size_t>(count));
    eglChooseConfig(display_, wanted, configs.data(), count, &count);
    // This choice stands if no visual suits below. Then visual_ stays 0 and the context still
    // serves for drawing off-screen.
    config_ = configs[0];
    if (!display)
        return true;

    const VisualID usual = XVisualIDFromVisual(DefaultVisual(display, DefaultScreen(display)));
    for (const EGLConfig config : configs) {
        EGLint number = 0;
        eglGetConfigAttrib(display_, config, EGL_NATIVE_VISUAL_ID, &number);
        const auto visual = static_cast<VisualID>(number);
        // The first suitable visual is taken, and later ones replace it only if they are the usual
        // one. With the usual visual 0x21 and configs for 0x30, 0x28 and 0x21, the loop takes
        // 0x30, skips 0x28, then takes 0x21 and stops.
        if ((visual_ != 0 && visual != usual) || !SuitsWindows(display, visual))
            continue;
        config_ = config;
        visual_ = static_cast<uint32_t>(visual);
        if (visual == usual)
            break;
    }
    return true;
}

bool Context::CreateContext(bool debug) {
    // EGL starts out with OpenGL ES as its current API, and eglCreateContext makes a context for
    // whichever API is bound.
    eglBindAPI(EGL_OPENGL_API);
    // Some drivers refuse robust access; then a lost device shows only in its errors.
    for (const EGLint robust : {EGL_TRUE, EGL_FALSE}) {
        const EGLint strategy = robust ? EGL_LOSE_CONTEXT_ON_RESET : EGL_NO_RESET_NOTIFICATION;
        const EGLint attributes[] = {EGL_CONTEXT_MAJOR_VERSION,
                                     4,
                                     EGL_CONTEXT_MINOR_VERSION,
                                     5,
                                     EGL_CONTEXT_OPENGL_PROFILE_MASK,
                                     EGL_CONTEXT_OPENGL_CORE_PROFILE_BIT,
                                     EGL_CONTEXT_OPENGL_DEBUG,
                                     debug ? EGL_TRUE : EGL_FALSE,
                                     EGL_CONTEXT_OPENGL_ROBUST_ACCESS,
                                     robust,
                                     EGL_CONTEXT_OPENGL_RESET_NOTIFICATION_STRATEGY,
                                     strategy,
                                     EGL_NONE};
        context_ = eglCreateContext(display_, config_, EGL_NO_CONTEXT, attributes);
        if (context_)
            return MakeCurrent(nullptr);
    }
    return false;
}

// Asks the X server and waits for its answer. For a window that is gone the server sends an error,
// which passes through Xlib's error handler before the call returns 0.
bool IsWindowThere(_XDisplay* display, unsigned long window) {
    XWindowAttributes attributes;
    return XGetWindowAttributes(display, window, &attributes);
}

void* Context::CreateSurface(unsigned long window) {
    return eglCreateWindowSurface(display_, config_, window, nullptr);
}

void Context::DestroySurface(void* surface) {
    // EGL keeps a surface alive while it is current, so it is released first.
    if (current_ == surface)
        MakeCurrent(nullptr);
    eglDestroySurface(display_, surface);
}

bool Context::MakeCurrent(void* surface) {
    if (!Check(eglMakeCurrent(display_, surface, surface, context_)))
        return false;
    // The swap interval belongs to the surface that is current, so each newly chosen one needs it.
    // With 0, Swap doesn't wait for the screen's refresh.
    if (surface && surface != current_)
        eglSwapInterval(display_, 0);
    current_ = surface;
    return true;
}

bool Context::Swap(void* surface) {
    return Check(eglSwapBuffers(display_, surface));
}

bool Context::Check(uint32_t succeeded) {
    // eglGetError also resets the error, so it is read once, right after the failing call.
    if (!succeeded && eglGetError() == EGL_CONTEXT_LOST)
        lost_ = true;
    return succeeded;
}

} // namespace Platform::Gx
