/*
 * Draws fifteen balls in front of a painted sky, lit by that sky alone. PaintSky computes the sky
 * and passes it through an EXR file, and EnvironmentLighting prepares it in Update, which has to
 * be recorded before the passes that use it. The first pass writes the balls' surfaces and depth
 * into textures; the second draws the sky and then lights the balls from those textures. Develop
 * finishes the picture.
 */
#include "CompileFragment.h"
#include "Core/Imaging/Exr.h"
#include "Core/Imaging/HalfPixel.h"
#include "Core/Imaging/ImageData.h"
#include "Gallery/Darkroom.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/EnvironmentImage.h"
#include "UI/Gx/Lighting/EnvironmentLighting.h"

#include <cmath>
#include <filesystem>
#include <numbers>

#include <unistd.h>

namespace Gallery {
namespace {

using UI::Gx::Target;

// Twice as wide as high, for a full turn across and half a turn down: both ways a pixel is 360 /
// 1024 = 180 / 512 = 0.35 degrees.
constexpr uint32_t SkyWidth = 1024;
constexpr uint32_t SkyHeight = 512;

/// Three rows of balls, which get rougher from left to right: matt, glossy and golden.
constexpr const char* Balls = R"(
#include "Gx/Source/Device/View.glsl"
#include "Gx/Source/Lighting/Surface.glsl"

uniform fcb0 { View view; } fragment;

layout(location = 0) out vec3 target0;
layout(location = 1) out vec3 target1;
layout(location = 2) out vec4 target2;

void main() {
    vec2 place = gl_FragCoord.xy / fragment.view.viewport * vec2(2, -2) + vec2(-1, 1);
    vec4 end = fragment.view.inverseViewProjection * vec4(place, 1, 1);
    vec3 eye = fragment.view.camera;
    vec3 ray = normalize(end.xyz / end.w - eye);
    for (int i = 0; i < 15; ++i) {
        vec3 middle = vec3(float(i % 5) * 1.2 - 2.4, 1.2 - float(i / 5) * 1.2, 0);
        float way = dot(middle - eye, ray);
        vec3 aside = eye + ray * way - middle;
        float inside = 0.25 - dot(aside, aside);
        if (inside < 0)
            continue;
        vec3 point = eye + ray * (way - sqrt(inside));
        vec3 white = vec3(0.97751, 1.00279, 1.07905);
        vec3 color = i < 5 ? vec3(0.6) : i < 10 ? vec3(0.25, 0.03, 0.02) : vec3(0.9, 0.6, 0.25);
        float roughness = float(i % 5) / 4;
        PackSurface(Surface(color * white, (point - middle) * 2, i < 10 ? 0 : 1, i < 5 ? 0.6 + 0.4 * roughness : roughness, 0, 1),
                    target0, target1, target2);
        vec4 projected = fragment.view.projection * (fragment.view.view * vec4(point, 1));
        gl_FragDepth = projected.z / projected.w;
        return;
    }
    discard;
})";

/// Blue above, brown below, with a low sun at the right.
Core::Types::Ref<Core::Imaging::ImageData> PaintSky() {
    const Core::Imaging::PixelBuffer pixels(SkyWidth, SkyHeight, sizeof(Core::Imaging::HalfPixel));
    const auto sky = pixels.GetPixels<Core::Imaging::HalfPixel>();
    for (uint32_t i = 0; i < sky.size(); ++i) {
        // Taken at the middle of the row, so it runs from 0.998 in row 0 to -0.998 in row 511 and
        // is never exactly 0.
        const float height =
            1 - 2 * (static_cast<float>(i / SkyWidth) + 0.5f) / SkyHeight; // 1 is straight up
        const float turn = 2 * (static_cast<float>(i % SkyWidth) + 0.5f) / SkyWidth - 1;
        // The turn is doubled because the picture is twice as wide as high, which makes the sun
        // round in pixels: 0.03 is about 7.7 of them both ways. Its middle is at a turn of 0.3 and
        // a height of 0.35, near column 665 and row 166. A value of 400 is far above white, which
        // is why the pixels are half floats.
        const float sun = std::hypot(turn * 2 - 0.6f, height - 0.35f) < 0.03f ? 400.0f : 0;
        // Is 1 at the horizon and falls off quickly to both sides: at a height of 0.5 it is
        // exp(-3) = 0.05.
        const float haze = std::exp(-6 * std::abs(height));
        if (height < 0)
            sky[i] = {0.10f + 0.2f * haze, 0.07f + 0.2f * haze, 0.05f + 0.2f * haze, 1.0f};
        else
            sky[i] = {0.12f + 0.6f * haze + sun, 0.25f + 0.5f * haze + sun, 0.6f + 0.3f * haze + sun, 1.0f};
    }
    // The process id keeps two galleries that run at the same time from using one file.
    const auto file = std::filesystem::temp_directory_path() / ("Sky-" + std::to_string(getpid()) + ".exr");
    const Core::Types::String path = Core::Types::String::FromUtf8(file.string());
    const bool isWritten = Core::Imaging::EncodeExr(path, SkyWidth, SkyHeight, pixels);
    const auto data = isWritten ? Core::Imaging::ImageData::LoadFromFile(path) : nullptr;
    // Removing a file that doesn't exist is no error, so this line also serves when writing has
    // failed; the result is null then.
    std::filesystem::remove(file);
    return data;
}

void DrawPanorama(const DrawnPage& page) {
    using namespace UI::Gx;
    const auto project = Model::Base::Project::Create();
    Model::Base::EnvironmentImage sky(project.get());
    sky.image.Store(Model::Base::ImageStoredImageData::Create(PaintSky(), nullptr));
    EnvironmentLighting lighting(page.resources);
    lighting.AddInstance(sky);
    lighting.Update(page.commands);

    Darkroom darkroom(page);
    // From 6 away, 36 degrees cover 2 * 6 * tan(18°) = 3.9. The three rows need 3.4 of it, as the
    // outer balls reach 1.2 + 0.5 from the middle.
    darkroom.view.SetUpView({.eye = {0, 0, 6}, .target = {}, .up = {0, 1, 0}, .fieldOfView = 36});
    const RenderCommandEncoder::View eye{darkroom.view.view, darkroom.view.projection};
    const RenderTargets& targets = darkroom.GetTargets();
    {
        RenderPassDescriptor pass;
        pass.colors[0].texture = targets[Target::BaseColor];
        pass.colors[1].texture = targets[Target::Normals];
        pass.colors[1].clearColor = {0.5f, 0.5f, 0.5f, 1};
        pass.colors[2].texture = targets[Target::Surface];
        pass.depth.texture = targets[Target::Depth];
        RenderCommandEncoder encoder(page.commands, pass);
        encoder.SetViews({&eye, 1});
        // Nothing is compared, but the depth that the shader computes has to be stored for the
        // lighting.
        encoder.state.depthTest = DepthTest::Always;
        encoder.state.depthWrite = true;
        encoder.state.vertexProgram = page.resources.programs.screenspaceVS;
        // The triangle only covers the picture; the shader casts a ray through each pixel and
        // writes the depth of the hit itself. It stops at the first ball in order of number, not
        // at the nearest, so the balls must not overlap as seen from the camera. Pixels without a
        // ball are discarded and keep the cleared values.
        encoder.state.fragmentProgram = CompileFragment(page.resources.GetRenderer(), Balls);
        encoder.Draw(Primitive::TriangleList, 3, 0);
    }
    {
        // Has no depth attachment, so that the depth can be read as a texture here.
        RenderPassDescriptor pass;
        pass.colors[0].texture = targets[Target::Main];
        RenderCommandEncoder encoder(page.commands, pass);
        encoder.SetViews({&eye, 1});
        // Drawn first and without the textures of the balls, so the lighting has to come on top of
        // it.
        lighting.DrawBackground(encoder, darkroom.view);
        encoder.state.textures = {targets[Target::Depth], targets[Target::BaseColor],
                                  targets[Target::Normals], targets[Target::Surface]};
        lighting.DrawLighting(encoder, darkroom.view);
    }
    darkroom.Develop();
}

const AddPage panorama{{.name = "panorama", .size = {1280, 720}, .draw = DrawPanorama}};

} // namespace
} // namespace Gallery
