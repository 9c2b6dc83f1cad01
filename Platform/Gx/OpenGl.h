#pragma once

/// The graphics library, for the sources of this folder alone: no header that others read may include this
/// one. Every function of OpenGL 4.5 is exported by the library itself, so nothing has to be loaded.
#define GL_GLEXT_PROTOTYPES
#include "Platform/Gx/Types.h"

#include <GL/glcorearb.h>

namespace Platform::Gx {

/// How a format is stored, and how its texels travel. `transfer` is 0 for formats that are never uploaded.
struct GlFormat {
    GLenum internal = 0;
    GLenum transfer = 0;
    GLenum type = 0;
};

const GlFormat& ToGl(Format format);

inline bool IsInteger(Format format) {
    return format == Format::R32UI || format == Format::R8UI;
}

/// So that the next error belongs to what follows. A lost device may repeat its error for ever.
inline void ForgetErrors() {
    for (GLenum error = glGetError(); error != GL_NO_ERROR && error != GL_CONTEXT_LOST;)
        error = glGetError();
}

} // namespace Platform::Gx
