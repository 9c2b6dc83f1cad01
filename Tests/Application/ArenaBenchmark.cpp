// What a frame of a large show costs the program itself: nothing is painted, or else the work of the software
// renderer would count, too. The argument is the number of lamps, and "CPU" is the main thread's time.
//
//     ./ApplicationBenchmarks --benchmark_filter=ArenaFrames/1000/
//
// On a busy machine count instructions, not time. This writes a file for each thread, the main one's first.
// Its line "totals" has the sum of 10 frames.
//
//     valgrind --tool=callgrind --separate-threads=yes --instr-atstart=no
//         ./ApplicationBenchmarks --benchmark_filter=ArenaFrames/1000/
//
// ArenaOpening does the same from the start of the program to the first picture, and counts it once.
//
// Begin it where the program was built: the clip of the screens lies there. To see the arena, let
// "DemoProject quelmar.bin arena/1000" write it beside a copy of the program.
#include "DemoProject/Arena.h"

#include "Core/Concurrency/WorkerPool.h"
#include "LiveSources.h"
#include "Model/Base/Cameras/Camera.h"
#include "Model/Base/Cameras/SimulatorView.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/ProjectFile.h"
#include "Model/Base/Resources/ModelResources.h"
#include "Model/RealTime/TestMechanics.h"
#include "Platform/Gx/OpenGl.h"
#include "ProjectFileWriter.h"
#include "TemporaryFolder.h"
#include "UI/Gx/Frame/ViewportRenderer.h"
#include "UI/Gx/ProductRenderer.h"
#include "UI/Gx/View/CameraViewParameters.h"
#include "UI/Gx/View/ViewState.h"

#include <benchmark/benchmark.h>

#include <functional>
#include <map>

#include <dlfcn.h>

#if __has_include(<valgrind/callgrind.h>)
#include <valgrind/callgrind.h>
#else
#define CALLGRIND_START_INSTRUMENTATION
#define CALLGRIND_STOP_INSTRUMENTATION
#endif

using namespace UI::Gx;

// These stand before the library's own functions.

namespace {

/// As long as there is an arena: other benchmarks paint.
bool isPainting = true;
std::map<GLuint, double> textureSizes; ///< in bytes

template <typename Function>
Function FindNext(const char* name) {
    return reinterpret_cast<Function>(dlsym(RTLD_NEXT, name));
}

void CountTexture(GLuint texture, GLsizei levels, double texels) {
    double bits = 0;
    for (const GLenum part : {GL_TEXTURE_RED_SIZE, GL_TEXTURE_GREEN_SIZE, GL_TEXTURE_BLUE_SIZE,
                              GL_TEXTURE_ALPHA_SIZE, GL_TEXTURE_DEPTH_SIZE, GL_TEXTURE_STENCIL_SIZE}) {
        GLint size = 0;
        glGetTextureLevelParameteriv(texture, 0, part, &size);
        bits += size;
    }
    textureSizes[texture] = texels * bits / 8 * (levels > 1 ? 4.0 / 3 : 1);
}

} // namespace

extern "C" {

void glDrawArraysInstanced(GLenum mode, GLint first, GLsizei count, GLsizei instances) {
    static const auto draw = FindNext<PFNGLDRAWARRAYSINSTANCEDPROC>("glDrawArraysInstanced");
    if (isPainting)
        draw(mode, first, count, instances);
}

void glDrawElementsInstancedBaseVertex(GLenum mode, GLsizei count, GLenum type, const void* indices,
                                       GLsizei instances, GLint baseVertex) {
    static const auto draw =
        FindNext<PFNGLDRAWELEMENTSINSTANCEDBASEVERTEXPROC>("glDrawElementsInstancedBaseVertex");
    if (isPainting)
        draw(mode, count, type, indices, instances, baseVertex);
}

void glDispatchCompute(GLuint x, GLuint y, GLuint z) {
    static const auto dispatch = FindNext<PFNGLDISPATCHCOMPUTEPROC>("glDispatchCompute");
    if (isPainting)
        dispatch(x, y, z);
}

void glTextureStorage2D(GLuint texture, GLsizei levels, GLenum format, GLsizei width, GLsizei height) {
    static const auto make = FindNext<PFNGLTEXTURESTORAGE2DPROC>("glTextureStorage2D");
    make(texture, levels, format, width, height);
    CountTexture(texture, levels, 1.0 * width * height);
}

void glTextureStorage3D(GLuint texture, GLsizei levels, GLenum format, GLsizei width, GLsizei height,
                        GLsizei depth) {
    static const auto make = FindNext<PFNGLTEXTURESTORAGE3DPROC>("glTextureStorage3D");
    make(texture, levels, format, width, height, depth);
    CountTexture(texture, levels, 1.0 * width * height * depth);
}

void glDeleteTextures(GLsizei count, const GLuint* textures) {
    static const auto remove = FindNext<decltype(&glDeleteTextures)>("glDeleteTextures");
    for (GLsizei i = 0; i < count; ++i)
        textureSizes.erase(textures[i]);
    remove(count, textures);
}

} // extern "C"

namespace {

/// What the program has before it opens a project.
struct Services {
    Services() {
        Core::Concurrency::StartWorkers();
        Model::Base::GetServices().modelResources = resources.get();
    }
    ~Services() {
        Model::Base::GetServices().modelResources = nullptr;
        Core::Concurrency::StopWorkers();
    }
    std::unique_ptr<const Model::Base::ModelResources> resources = Model::Base::ModelResources::Create();
};

class Stage {
public:
    using CreateProject = std::function<std::unique_ptr<Model::Base::Project>()>;

    explicit Stage(const CreateProject& createProject) : project_(createProject()) {
        project_->StartMediaPlayers();
        GetViewSettings(*project_->views.At(0), view_);
        view_.options = {.quality = 2, .adaptive = false};
    }

    void Draw() {
        Arena::SetLevels(*project_, ++frame_);
        manager_.Run(16, 16);
        viewport_.Render(target_, view_, GetCameraViewParameters(*project_->views.At(0)->camera.Get()));
    }

private:
    const ProductRenderer product_;
    const Services services_;
    const LiveManager live_;
    Model::RealTime::TestManager manager_;
    const std::unique_ptr<Model::Base::Project> project_;
    ViewportRenderer viewport_{*project_, *product_.resources};
    ViewState view_{live_.GetConfiguration(), {0, 0, 1280, 720}};
    const Ref<TextureHandle> target_ =
        product_.renderer->CreateTexture({.flags = TextureFlags::Target | TextureFlags::ShaderReadable,
                                          .format = TextureFormat::Bgra8Srgb,
                                          .width = 1280,
                                          .height = 720},
                                         {});
    uint32_t frame_ = 0;
};

void ArenaFrames(benchmark::State& state) {
    isPainting = false;
    Stage stage([&state] { return Arena::Create(static_cast<uint32_t>(state.range(0))); });
    for (int i = 0; i < 3; ++i) // Until everything has its textures
        stage.Draw();
    CALLGRIND_START_INSTRUMENTATION;
    for ([[maybe_unused]] auto _ : state)
        stage.Draw();
    CALLGRIND_STOP_INSTRUMENTATION;
    double bytes = 0;
    for (const auto& [texture, size] : textureSizes)
        bytes += size;
    state.counters["textures_MB"] = bytes / 1e6;
    isPainting = true;
}

/// From the start of the program to the first picture.
void ArenaOpening(benchmark::State& state) {
    isPainting = false;
    const TemporaryFolder folder;
    const auto path = Core::Types::String::FromUtf8(folder / "arena.bin");
    {
        const ProductRenderer product;
        const Services services;
        const auto project = Arena::Create(static_cast<uint32_t>(state.range(0)));
        Model::Base::ProjectSerializationContext context(Model::Base::ProjectStream::NewestVersion);
        ProjectFileWriter::Save(path, ProjectFileWriter::GetBytes(*project, context));
    }
    CALLGRIND_START_INSTRUMENTATION;
    for ([[maybe_unused]] auto _ : state) {
        Model::Base::ProjectError error;
        Stage([&] { return Model::Base::ProjectFile::Load(path, error); }).Draw();
    }
    CALLGRIND_STOP_INSTRUMENTATION;
    isPainting = true;
}

} // namespace

BENCHMARK(ArenaOpening)->Arg(1000)->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK(ArenaFrames)->Arg(300)->Arg(1000)->Arg(3000)->Iterations(10)->Unit(benchmark::kMillisecond);
