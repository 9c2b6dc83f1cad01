/*
 * Adds two commands that draw a view of the open project without a window: one saves a single
 * picture, the other draws for some seconds and prints how fast that went. Both read size, view
 * and style through the same helper, run a frame of the program, and then draw under the frame
 * lock. The single picture is drawn to a texture and read back into an image, while the timed
 * frames go to a window surface whose presenter reads them back. A step that fails throws, and its
 * message is for the user.
 */
#include "Core/Imaging/Image.h"
#include "Core/Windows/Direct3D11/Adapter.h"
#include "Live/Command.h"
#include "Live/Program.h"
#include "Model/Base/Cameras/RenderingSettings.h"
#include "Model/Base/Cameras/SimulatorView.h"
#include "Platform/Clock.h"
#include "Platform/Gx/Device.h"
#include "Platform/Gx/WindowPresenter.h"
#include "Platform/Gx/WindowSurface.h"
#include "UI/Gx/Frame/ViewportRenderer.h"
#include "UI/Gx/View/CameraViewParameters.h"
#include "UI/Gx/View/PictureSize.h"
#include "UI/Gx/View/ViewState.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <ctime>
#include <stdexcept>

namespace Live {

using Core::Imaging::Image;
using Core::Types::Ref;
using UI::Gx::RenderStyle;

namespace {

constexpr uint32_t LargestSide = 16384;

uint32_t ReadNumber(const std::string& text, uint32_t maximum) {
    const unsigned long number = std::stoul(text);
    // The check is made on the wide number, before the cast, so nothing is cut off unseen. It also
    // turns away "-1", which std::stoul reads as a huge number.
    if (number == 0 || number > maximum)
        throw std::runtime_error(text + " is not from 1 to " + std::to_string(maximum));
    return static_cast<uint32_t>(number);
}

RenderStyle ReadStyle(const std::string& name) {
    // The position of a name is cast to the style, so the order must be that of the values of
    // RenderStyle: "plot" is found at 1 and becomes the style with the value 1.
    static const std::array<std::string, 3> names{"wireframe", "plot", "live"};
    const auto found = std::ranges::find(names, name);
    if (found == names.end())
        throw std::runtime_error("styles are wireframe, plot and live");
    return static_cast<RenderStyle>(found - names.begin());
}

Ref<Image> MakePicture(uint32_t width, uint32_t height) {
    return Image::Create({}, width, height, Core::Imaging::Alpha::Opaque, Core::Imaging::PixelFormat::Bgra8);
}

void ReadPicture(UI::Gx::Renderer& renderer, const UI::Gx::TextureHandle& texture, Image& picture) {
    // The picture's own memory is filled directly, seen as bytes, so the texture must have four
    // bytes a pixel in the same order.
    const std::span<uint32_t> pixels = picture.GetPixels();
    if (!renderer.ReadTexture(texture, {reinterpret_cast<uint8_t*>(pixels.data()), pixels.size_bytes()}, 0, 0,
                              picture.GetWidth(), picture.GetHeight()))
        throw std::runtime_error("the picture can't be read");
}

Ref<UI::Gx::TextureHandle> MakeTarget(UI::Gx::Renderer& renderer, uint32_t width, uint32_t height) {
    // The channels lie in the same order as in the Bgra8 picture, so the bytes can be taken over
    // without conversion.
    const auto target = renderer.CreateTexture({.flags = UI::Gx::TextureFlags::Target,
                                                .format = UI::Gx::TextureFormat::Bgra8Srgb,
                                                .width = width,
                                                .height = height},
                                               {});
    if (!target)
        throw std::runtime_error("there is no memory for the picture");
    return target;
}

/// WIDTH HEIGHT [VIEW [STYLE]], which both commands end with. The main window shows the first view.
UI::Gx::ViewState ReadView(Program& program, std::span<const std::string> arguments) {
    const uint32_t width = ReadNumber(arguments[0], LargestSide);
    const uint32_t height = ReadNumber(arguments[1], LargestSide);
    Model::Base::Project& project = program.GetProject();
    // People count views from 1, so "2" is the view at index 1. Without this argument it is the
    // first one.
    const uint32_t number = arguments.size() > 2 ? ReadNumber(arguments[2], project.views.GetCount()) : 1;
    UI::Gx::ViewState state(program.GetConfiguration(),
                            {0, 0, static_cast<int32_t>(width), static_cast<int32_t>(height)});
    // The settings of the view come first, so that a style among the arguments can replace theirs.
    GetViewSettings(*project.views.At(number - 1), state);
    if (arguments.size() > 3) {
        state.style = ReadStyle(arguments[3]);
        // Both flags repeat what the style says and must change with it.
        state.live = state.style == RenderStyle::Live;
        state.isWireframe = state.style == RenderStyle::Wireframe;
    }
    return state;
}

/// As the main window would show it now.
void DrawPicture(Program& program, const Arguments& arguments) {
    // The file name is skipped, because ReadView expects the width as its first argument.
    UI::Gx::ViewState state = ReadView(program, std::span(arguments).subspan(1));
    state.options = {.quality = 4, .adaptive = false}; // There is time.
    const uint32_t width = state.pixels.width;
    const uint32_t height = state.pixels.height;

    UI::Gx::RenderResources& resources = program.GetRenderResources();
    UI::Gx::Renderer& renderer = resources.GetRenderer();
    const auto target = MakeTarget(renderer, width, height);
    // Brings the project up to date before it is drawn, and runs before the lock is taken.
    program.RunFrame();
    {
        // Held only for the drawing; reading the picture back and writing the file happen after it
        // is released.
        const Core::CriticalSectionGuard guard(resources.frameLock);
        UI::Gx::ViewportRenderer(program.GetProject(), resources)
            .Render(target, state, UI::Gx::GetCameraViewParameters(*state.camera));
    }
    const Ref<Image> picture = MakePicture(width, height);
    ReadPicture(renderer, *target, *picture);
    if (!picture->SaveToFile(Core::Types::String::FromUtf8(arguments[0])))
        throw std::runtime_error("the file can't be written");
}

/// Stands for a display: reads pictures into the same memory each time.
class PictureReader : public Platform::Gx::WindowPresenter {
public:
    explicit PictureReader(Platform::Gx::Device& device) : device_(device) {}

    bool Present(Platform::Gx::Texture& texture) override {
        const Platform::Gx::TextureDescriptor& size = texture.GetDescriptor();
        // Four bytes a pixel: 1920 by 1080 makes 8,294,400. The product is computed as size_t from
        // its first factor on. At an unchanged size, the memory is used again.
        pixels_.resize(size_t{size.width} * size.height * 4);
        return device_.GetTransfers().Read(texture, {0, 0, size.width, size.height}, pixels_);
    }
    bool IsReading() const override { return true; }

private:
    Platform::Gx::Device& device_;
    std::vector<uint8_t> pixels_;
};

/// As fast as the main window could show them. The first half finds the size, and doesn't count.
void DrawFrames(Program& program, const Arguments& arguments) {
    const uint32_t seconds = ReadNumber(arguments[0], 3600);
    Model::Base::Project& project = program.GetProject();
    UI::Gx::ViewState state = ReadView(program, std::span(arguments).subspan(1));
    const uint32_t width = state.pixels.width;
    const uint32_t height = state.pixels.height;
    // Here the project's own settings decide the quality, unlike for a single picture, as the
    // speed is to be that of normal use.
    state.options = UI::Gx::GetRenderOptions(*project.renderingSettings.Get());

    UI::Gx::RenderResources& resources = program.GetRenderResources();
    UI::Gx::Renderer& renderer = resources.GetRenderer();
    Platform::Gx::Device& device = renderer.GetAdapter().GetDevice();
    const auto window =
        std::make_shared<Platform::Gx::WindowSurface>(device, std::make_unique<PictureReader>(device));
    if (!window->Resize(width, height))
        throw std::runtime_error("there is no memory for the picture");
    const auto target = renderer.CreateWindowColorTexture(window);
    UI::Gx::ViewportRenderer viewport(project, resources);
    // Returns how many frames were drawn. The time is checked before each frame, so the last one
    // may end a little late.
    const auto drawFor = [&](double time) {
        const auto end = Platform::Nanoseconds() + static_cast<uint64_t>(time * 1e9);
        uint32_t count = 0;
        for (; Platform::Nanoseconds() < end; ++count) {
            program.RunFrame();
            // Taken anew for each frame and held until the buffer is committed, but not while the
            // program runs its own frame.
            const Core::CriticalSectionGuard guard(resources.frameLock);
            viewport.Render(target, state, UI::Gx::GetCameraViewParameters(*state.camera));
            UI::Gx::CommandBuffer& buffer = renderer.AcquireCommandBuffer();
            buffer.SetPresentTarget(window, true);
            buffer.Commit();
        }
        return count;
    };
    // The count is dropped, but viewport and state go on into the second half, with whatever size
    // they have settled on.
    drawFor(seconds / 2.0);
    // This is the processor time of the whole process, not time passed. With several busy threads
    // it can exceed the duration of a frame.
    const std::clock_t work = std::clock();
    const uint32_t count = drawFor(seconds / 2.0);
    const double workPerFrame = static_cast<double>(std::clock() - work) / CLOCKS_PER_SEC / count;
    // The number of lines printed is never above the height of the picture.
    const float lines = std::min(UI::Gx::GetLines(state.resolutionScale), static_cast<float>(height));
    char line[128];
    // With 10 seconds, 600 frames in the second half are 600 / 5 = 120.0 a second, and 3 seconds
    // of processor time make 3 / 600, which is 5 ms a frame.
    std::snprintf(line, sizeof(line),
                  "%.1f frames a second of %.0f lines; passes of %.1f ms, %.0f ms of processor time",
                  count / (seconds / 2.0), static_cast<double>(lines),
                  viewport.GetTiming().GetLongestTime() * 1000, workPerFrame * 1000);
    Print(line);
}

const AddCommand frames{{"frames", "SECONDS WIDTH HEIGHT [VIEW [wireframe|plot|live]]", 3, DrawFrames, 2}};
const AddCommand picture{{"picture", "FILE WIDTH HEIGHT [VIEW [wireframe|plot|live]]", 3, DrawPicture, 2}};

} // namespace

} // namespace Live
