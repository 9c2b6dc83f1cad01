/*
 * Times two ways of drawing the same thing, one through the layer and one in plain OpenGL, and
 * reports them as benchmark counters. Compare runs them in turn on one thread, the plain one
 * inside BareContext::Run, and yields medians that Report divides by the number of things drawn.
 * Link builds the shaders for the plain way.
 */
#pragma once

#include "Platform/Clock.h"
#include "Platform/Gx/OpenGl.h"
#include "Stopwatch.h"

#include <benchmark/benchmark.h>

#include <array>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include <EGL/egl.h>
#include <EGL/eglext.h>

/// A second context, so that the straight way doesn't change what the layer remembers of the first.
class BareContext {
public:
    // A context has to be current already, as its display is used and Run returns to it.
    BareContext() : display_(eglGetCurrentDisplay()), first_(eglGetCurrentContext()) {
        const EGLint attributes[] = {EGL_CONTEXT_MAJOR_VERSION, 4, EGL_CONTEXT_MINOR_VERSION, 5, EGL_NONE};
        // Nothing is shared with the first context, so the name of a texture or buffer from one
        // means nothing in the other.
        second_ = eglCreateContext(display_, EGL_NO_CONFIG_KHR, EGL_NO_CONTEXT, attributes);
    }
    ~BareContext() { eglDestroyContext(display_, second_); }

    template <typename Function>
    auto Run(Function function) {
        // There is no surface, so the function can only draw into framebuffers of its own.
        eglMakeCurrent(display_, EGL_NO_SURFACE, EGL_NO_SURFACE, second_);
        // Serves as a guard: its deleter switches back once the function is done, even if that
        // throws.
        const auto result =
            std::unique_ptr<BareContext, void (*)(BareContext*)>(this, [](BareContext* context) {
                eglMakeCurrent(context->display_, EGL_NO_SURFACE, EGL_NO_SURFACE, context->first_);
            });
        return function();
    }

private:
    EGLDisplay display_;
    EGLContext first_;
    EGLContext second_;
};

struct Times {
    double layer;
    double straight;
    double layerThread; ///< of the calling thread alone: less disturbed by what else the machine does
    double straightThread;
};

/// Median nanoseconds of 15 runs each, after 3 to warm up.
inline Times Compare(const std::function<void()>& layer, const std::function<void()>& straight,
                     BareContext& bare) {
    const auto getThreadTime = [] { return GetSeconds(CLOCK_THREAD_CPUTIME_ID) * 1e9; };
    // Elapsed time of the layer and the straight way at 0 and 1, thread time of the same at 2 and
    // 3.
    std::array<std::vector<double>, 4> times;
    const auto measure = [&](const std::function<void()>& draw, size_t which) {
        // Waits for earlier work, so that it isn't counted here. The second wait makes the work of
        // the GPU part of the time.
        glFinish();
        const uint64_t start = Platform::Nanoseconds();
        const double threadStart = getThreadTime();
        draw();
        glFinish();
        times[which].push_back(static_cast<double>(Platform::Nanoseconds() - start));
        times[which + 2].push_back(getThreadTime() - threadStart);
    };
    // Taking turns spreads a slow spell of the machine over both. The switch of context lies
    // outside the measured span.
    for (int run = 0; run < 18; ++run) {
        measure(layer, 0);
        bare.Run([&] { measure(straight, 1); });
    }
    for (auto& list : times)
        list.erase(list.begin(), list.begin() + 3);
    return {GetMedian(times[0]), GetMedian(times[1]), GetMedian(times[2]), GetMedian(times[3])};
}

inline GLuint Link(const std::string& vertex, const std::string& fragment) {
    const GLuint program = glCreateProgram();
    for (const auto& [stage, text] : {std::pair{GL_VERTEX_SHADER, vertex}, {GL_FRAGMENT_SHADER, fragment}}) {
        // The version has to be the first thing in a shader, so the texts passed in mustn't have
        // their own.
        const std::string whole = "#version 450 core\n" + text;
        const char* source = whole.c_str();
        const GLuint shader = glCreateShader(static_cast<GLenum>(stage));
        glShaderSource(shader, 1, &source, nullptr);
        glCompileShader(shader);
        glAttachShader(program, shader);
    }
    glLinkProgram(program);
    return program;
}

/// Most is what the layer may take, in parts of the straight way.
inline void Report(benchmark::State& state, const Times& times, double count, double most) {
    state.counters["layer_ns"] = times.layer / count;
    state.counters["straight_ns"] = times.straight / count;
    state.counters["difference_ns"] = (times.layer - times.straight) / count;
    state.counters["ratio"] = times.layer / times.straight;
    state.counters["ratio_allowed"] = most;
    state.counters["ratio_of_thread"] = times.layerThread / times.straightThread;
}
