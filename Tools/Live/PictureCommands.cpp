#include "Core/Imaging/Image.h"
#include "Live/Command.h"
#include "Live/Program.h"
#include "Model/Base/Scenery/SimulatorView.h"
#include "UI/Gx/Frame/CameraViewParameters.h"
#include "UI/Gx/Frame/ViewState.h"
#include "UI/Gx/Frame/ViewportRenderer.h"

#include <algorithm>
#include <array>
#include <stdexcept>

namespace Live {

using Core::Imaging::Image;
using Core::Types::Ref;
using UI::Gx::RenderStyle;

namespace {

uint32_t ReadNumber(const std::string& text, uint32_t maximum) {
    const unsigned long number = std::stoul(text);
    if (number == 0 || number > maximum)
        throw std::runtime_error(text + " is not from 1 to " + std::to_string(maximum));
    return static_cast<uint32_t>(number);
}

RenderStyle ReadStyle(const std::string& name) {
    static const std::array<std::string, 3> names{"wireframe", "plot", "live"};
    const auto found = std::ranges::find(names, name);
    if (found == names.end())
        throw std::runtime_error("styles are wireframe, plot and live");
    return static_cast<RenderStyle>(found - names.begin());
}

Ref<Image> ReadPicture(UI::Gx::Renderer& renderer, const UI::Gx::TextureHandle& texture) {
    const UI::Gx::TextureDescriptor& size = texture.GetDescriptor();
    const Ref<Image> picture = Image::Create({}, size.width, size.height, Core::Imaging::Alpha::Opaque,
                                             Core::Imaging::PixelFormat::Bgra8);
    const std::span<uint32_t> pixels = picture->GetPixels();
    if (!renderer.ReadTexture(texture, {reinterpret_cast<uint8_t*>(pixels.data()), pixels.size_bytes()}, 0, 0,
                              size.width, size.height))
        throw std::runtime_error("the picture can't be read");
    return picture;
}

/// As the main window would show it now.
void DrawPicture(Program& program, const Arguments& arguments) {
    constexpr uint32_t LargestSide = 16384;
    const uint32_t width = ReadNumber(arguments[1], LargestSide);
    const uint32_t height = ReadNumber(arguments[2], LargestSide);
    Model::Base::Project& project = program.GetProject();
    const uint32_t number = arguments.size() > 3 ? ReadNumber(arguments[3], project.views.GetCount()) : 1;

    UI::Gx::ViewState state(program.GetConfiguration(),
                            {0, 0, static_cast<int32_t>(width), static_cast<int32_t>(height)});
    GetViewSettings(*project.views.At(number - 1), state);
    state.options = {.quality = 4, .adaptive = false}; // There is time.
    if (arguments.size() > 4) {
        state.style = ReadStyle(arguments[4]);
        state.live = state.style == RenderStyle::Live;
    }

    UI::Gx::RenderResources& resources = program.GetRenderResources();
    UI::Gx::Renderer& renderer = resources.GetRenderer();
    const auto target = renderer.CreateTexture({.flags = UI::Gx::TextureFlags::Target,
                                                .format = UI::Gx::TextureFormat::Bgra8Srgb,
                                                .width = width,
                                                .height = height},
                                               {});
    if (!target)
        throw std::runtime_error("there is no memory for the picture");
    program.RunFrame();
    {
        const Core::CriticalSectionGuard guard(resources.frameLock);
        UI::Gx::ViewportRenderer(project, resources)
            .Render(target, state, UI::Gx::GetCameraViewParameters(*state.camera));
    }
    if (!ReadPicture(renderer, *target)->SaveToFile(Core::Types::String::FromUtf8(arguments[0])))
        throw std::runtime_error("the file can't be written");
}

const AddCommand picture{{"picture", "FILE WIDTH HEIGHT [VIEW [wireframe|plot|live]]", 3, DrawPicture, 2}};

} // namespace

} // namespace Live
