/*
 * Defines some EGL and OpenGL functions in the program itself, which pass calls on to the real
 * ones unless pretendedCard asks for another answer. With Hidden, the device query lists one
 * made-up device, whose address later makes eglGetPlatformDisplay open a surfaceless display. With
 * Refusing, window surfaces fail. glGetString names a renderer to match. The variable is read at
 * each call, so a test sets it before it creates its device.
 */
#include "PretendedCard.h"

#include <cstring>

#include <EGL/egl.h>
#include <EGL/eglext.h>
#include <GL/gl.h>
#include <dlfcn.h>

PretendedCard pretendedCard = PretendedCard::Absent;

namespace {

int hiddenDevice = 0; // Only its address counts.
EGLDisplay hiddenDisplay = EGL_NO_DISPLAY;

// Writes without a look at the capacity, so the caller must bring room for at least one device.
EGLBoolean QueryDevices(EGLint, EGLDeviceEXT* devices, EGLint* count) {
    *devices = &hiddenDevice;
    *count = 1;
    return EGL_TRUE;
}

const char* GetDeviceText(EGLDeviceEXT, EGLint) {
    return "EGL_EXT_device_drm";
}

// The first parameter only lets the compiler deduce the type. RTLD_NEXT skips the program's own
// definition, which would otherwise call itself without end.
template <typename Function>
Function* GetReal(Function&, const char* name) {
    return reinterpret_cast<Function*>(dlsym(RTLD_NEXT, name));
}

} // namespace

// The program finds these before the libraries' own.
extern "C" {

__eglMustCastToProperFunctionPointerType eglGetProcAddress(const char* name) {
    if (pretendedCard == PretendedCard::Hidden && std::strcmp(name, "eglQueryDevicesEXT") == 0)
        return reinterpret_cast<__eglMustCastToProperFunctionPointerType>(QueryDevices);
    if (pretendedCard == PretendedCard::Hidden && std::strcmp(name, "eglQueryDeviceStringEXT") == 0)
        return reinterpret_cast<__eglMustCastToProperFunctionPointerType>(GetDeviceText);
    return GetReal(eglGetProcAddress, "eglGetProcAddress")(name);
}

EGLDisplay eglGetPlatformDisplay(EGLenum platform, void* native, const EGLAttrib* attributes) {
    const auto getReal = GetReal(eglGetPlatformDisplay, "eglGetPlatformDisplay");
    if (native != &hiddenDevice)
        return getReal(platform, native, attributes);
    hiddenDisplay = getReal(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
    return hiddenDisplay;
}

EGLSurface eglCreateWindowSurface(EGLDisplay display, EGLConfig config, EGLNativeWindowType window,
                                  const EGLint* attributes) {
    if (pretendedCard == PretendedCard::Refusing)
        return EGL_NO_SURFACE;
    return GetReal(eglCreateWindowSurface, "eglCreateWindowSurface")(display, config, window, attributes);
}

const GLubyte* glGetString(GLenum name) {
    if (pretendedCard == PretendedCard::Absent || name != GL_RENDERER)
        return GetReal(glGetString, "glGetString")(name);
    // With Hidden, a context on any other display reports llvmpipe, so that only the surfaceless
    // one seems to belong to a card.
    const bool isCard = pretendedCard == PretendedCard::Refusing || eglGetCurrentDisplay() == hiddenDisplay;
    return reinterpret_cast<const GLubyte*>(isCard ? "Pretended card" : "llvmpipe");
}

} // extern "C"
