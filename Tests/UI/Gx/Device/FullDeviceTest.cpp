/*
 * Stands in for the OpenGL calls that give textures their storage, so that a test can act as if
 * the graphics card were full. Each storage call is held against a limit; a refused one makes no
 * storage and leaves a flag that the next glGetError reports as lack of memory. The test opens a
 * view under a tight limit, lifts it, then refuses all storage while an object is added.
 */
#include "DefaultConfiguration.h"
#include "DemoProject/DemoProjects.h"
#include "Model/Base/Fixtures/EffectFixture.h"
#include "UI/Support/WidgetFixture.h"
#include "UI/Windows/SimulatorViewWindow.h"

#include <climits>
#include <utility>

#include <dlfcn.h>

#define GL_GLEXT_PROTOTYPES
#include <GL/gl.h>
#include <GL/glext.h>

namespace {

/// A full device has no room for textures of more texels.
int mostTexels = INT_MAX;
bool isRefused = false;
int refusedCount = 0;

// Each call sets the flag anew, so a later request that fits clears a refusal that nobody has
// asked about.
bool Refuses(int texels) {
    isRefused = texels > mostTexels;
    refusedCount += isRefused;
    return isRefused;
}

template <typename Function>
Function* Find(const char* name) {
    // RTLD_NEXT looks behind the definitions below; otherwise a wrapper could find itself and call
    // itself without end.
    return reinterpret_cast<Function*>(dlsym(RTLD_NEXT, name));
}

} // namespace

// These stand before the library's own functions.

extern "C" void glTextureStorage2D(GLuint texture, GLsizei levels, GLenum format, GLsizei width,
                                   GLsizei height) {
    static auto* const make = Find<decltype(glTextureStorage2D)>("glTextureStorage2D");
    if (!Refuses(width * height))
        make(texture, levels, format, width, height);
}

extern "C" void glTextureStorage3D(GLuint texture, GLsizei levels, GLenum format, GLsizei width,
                                   GLsizei height, GLsizei depth) {
    static auto* const make = Find<decltype(glTextureStorage3D)>("glTextureStorage3D");
    if (!Refuses(width * height * depth))
        make(texture, levels, format, width, height, depth);
}

extern "C" GLenum glGetError() {
    static auto* const get = Find<decltype(glGetError)>("glGetError");
    // A refusal is reported once. The library isn't asked then, so an error of its own waits for
    // the next call.
    return std::exchange(isRefused, false) ? GL_OUT_OF_MEMORY : get();
}

namespace {

using GxFullDevice = WidgetFixture;

/// Large shows may need more memory than the graphics card has.
TEST_F(GxFullDevice, ShowsWhatItHasRoomFor) {
    using Model::Base::EffectFixture;
    using UI::Windows::SimulatorViewWindow;
    const DefaultConfiguration configuration;
    const auto project = DemoProjects::CreateDemo();
    UI::Support::UserActionRegistry actions;
    UI::Support::ProjectCoordinator coordinator;
    // Ten times the 100 * 75 = 7,500 texels of the view: one layer of that size fits, eleven
    // (82,500) don't.
    mostTexels = 75'000;
    auto* const view = Core::Windows::Window::Create(
        std::make_unique<SimulatorViewWindow>(configuration, *resources, actions, coordinator,
                                              *project->views.At(0), UI::Windows::EditingLevel::Presentation),
        top, U"", SimulatorViewWindow::Flags, 0, 0, 100, 75);
    Settle();
    RunFrames(3);
    EXPECT_GT(refusedCount, 10);
    mostTexels = INT_MAX;
    RunFrames();

    // What comes later may find no room at all.
    mostTexels = 0;
    project->objects.Append(std::make_unique<EffectFixture>(project.get(), EffectFixture::EffectKind::Water));
    RunFrames();
    mostTexels = INT_MAX;
    RunFrames();
    view->Destroy();
}

} // namespace
