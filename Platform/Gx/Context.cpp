#include "Platform/Gx/Context.h"

#include <cstring>
#include <vector>

#include <EGL/egl.h>
#include <EGL/eglext.h>
#include <X11/Xlib.h>

namespace Platform::Gx {

namespace {

/// The first device of the machine, for systems without the surfaceless platform.
EGLDisplay OpenFirstDevice() {
    const auto query = reinterpret_cast<PFNEGLQUERYDEVICESEXTPROC>(eglGetProcAddress("eglQueryDevicesEXT"));
    EGLDeviceEXT device = nullptr;
    EGLint count = 0;
    if (!query || !query(1, &device, &count) || count == 0)
        return EGL_NO_DISPLAY;
    return eglGetPlatformDisplay(EGL_PLATFORM_DEVICE_EXT, device, nullptr);
}

bool Initialize(EGLDisplay display) {
    return display != EGL_NO_DISPLAY && eglInitialize(display, nullptr, nullptr);
}

} // namespace

std::unique_ptr<Context> Context::Create(_XDisplay* display, bool debug) {
    std::unique_ptr<Context> context(new Context);
    if (!context->Open(display) || !context->ChooseConfig(display) || !context->CreateContext(debug))
        return nullptr;
    context->AskWhatDraws();
    return context;
}

Context::~Context() {
    if (!display_)
        return;
    eglMakeCurrent(display_, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
    if (context_)
        eglDestroyContext(display_, context_);
    eglTerminate(display_);
}

bool Context::Open(_XDisplay* display) {
    if (display) {
        display_ = eglGetPlatformDisplay(EGL_PLATFORM_X11_KHR, display, nullptr);
        return Initialize(display_);
    }
    display_ = eglGetPlatformDisplay(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
    if (Initialize(display_))
        return true;
    display_ = OpenFirstDevice();
    return Initialize(display_);
}

/// Windows have no depth buffer and no samples of their own. The display's usual visual is best: windows of
/// another one need a colour map, and some window managers draw them badly.
bool Context::ChooseConfig(_XDisplay* display) {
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
    config_ = configs[0];
    if (!display)
        return true;

    const VisualID usual = XVisualIDFromVisual(DefaultVisual(display, DefaultScreen(display)));
    for (const EGLConfig config : configs) {
        EGLint visual = 0;
        eglGetConfigAttrib(display_, config, EGL_NATIVE_VISUAL_ID, &visual);
        const bool better = static_cast<VisualID>(visual) == usual;
        if (visual_ != 0 && !better)
            continue;
        config_ = config;
        visual_ = static_cast<uint32_t>(visual);
        if (better)
            break;
    }
    return visual_ != 0;
}

bool Context::CreateContext(bool debug) {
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

void Context::AskWhatDraws() {
    const auto attribute =
        reinterpret_cast<PFNEGLQUERYDISPLAYATTRIBEXTPROC>(eglGetProcAddress("eglQueryDisplayAttribEXT"));
    const auto text =
        reinterpret_cast<PFNEGLQUERYDEVICESTRINGEXTPROC>(eglGetProcAddress("eglQueryDeviceStringEXT"));
    EGLAttrib device = 0;
    if (!attribute || !text || !attribute(display_, EGL_DEVICE_EXT, &device))
        return;
    const char* extensions = text(reinterpret_cast<EGLDeviceEXT>(device), EGL_EXTENSIONS);
    software_ = extensions && std::strstr(extensions, "EGL_MESA_device_software");
}

bool IsWindowThere(_XDisplay* display, unsigned long window) {
    XWindowAttributes attributes;
    return XGetWindowAttributes(display, window, &attributes);
}

void* Context::CreateSurface(unsigned long window) {
    return eglCreateWindowSurface(display_, config_, window, nullptr);
}

void Context::DestroySurface(void* surface) {
    if (current_ == surface)
        MakeCurrent(nullptr);
    eglDestroySurface(display_, surface);
}

bool Context::MakeCurrent(void* surface) {
    if (!Check(eglMakeCurrent(display_, surface, surface, context_)))
        return false;
    if (surface && surface != current_)
        eglSwapInterval(display_, 0);
    current_ = surface;
    return true;
}

bool Context::Swap(void* surface) {
    return Check(eglSwapBuffers(display_, surface));
}

bool Context::Check(uint32_t succeeded) {
    if (!succeeded && eglGetError() == EGL_CONTEXT_LOST)
        lost_ = true;
    return succeeded;
}

} // namespace Platform::Gx
