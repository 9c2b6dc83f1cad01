#include "Core/Types/ColorMatrix.h"
#include "Gallery/Darkroom.h"
#include "UI/Gx/Frame/FullScreenDraw.h"

namespace Gallery {
namespace {

using Core::Types::XyColor;

constexpr XyColor Colors[] = {
    {0.3127f, 0.3290f}, // grey
    {0.3127f, 0.3290f}, // and between its steps
    {0.700f, 0.300f},   {0.570f, 0.430f}, {0.410f, 0.550f},
    {0.170f, 0.700f},                                       // LEDs: red, amber, lime, green,
    {0.080f, 0.400f},   {0.140f, 0.045f}, {0.160f, 0.020f}, // cyan, blue, indigo
    {0.240f, 0.240f},   {0.450f, 0.410f}, {0.420f, 0.250f},
    {0.300f, 0.200f},                     // gels: pale blue, orange, pink,
    {0.270f, 0.320f},   {0.330f, 0.400f}, // lavender, steel, pale green
};
constexpr float Levels[] = {0.02f, 0.18f, 1, 5, 25}; ///< after exposure

/// From dark, above, to bright: hues hold, and then go to white.
void DrawColors(const DrawnPage& page) {
    Darkroom darkroom(page);
    darkroom.camera.automaticExposure = false;
    darkroom.camera.bloom = 0;
    const auto [width, height] = darkroom.GetTargets().GetFrameSize();
    std::vector<Darkroom::Texel> light;
    for (uint32_t y = 0; y < height; ++y)
        for (uint32_t x = 0; x < width; ++x) {
            const size_t color = x * std::size(Colors) / width;
            const float luminance = 100 * Levels[y * std::size(Levels) / height] * (color == 1 ? 2.2f : 1);
            const auto [r, g, b] = Core::Types::ConvertXyzToAp1(
                Core::Types::XyyColor(Colors[color].x, Colors[color].y, luminance).ToXyz());
            light.push_back({r, g, b, 1});
        }
    UI::Gx::DrawFullScreen(page.commands, page.resources,
                           {.target = darkroom.GetTargets()[UI::Gx::Target::Main],
                            .program = page.resources.programs.pointInterpolationFS,
                            .textures = {darkroom.MakePicture(width, height, light)}});
    darkroom.Develop();
}

const AddPage colors{{.name = "colours", .size = {1200, 720}, .draw = DrawColors}};

} // namespace
} // namespace Gallery
