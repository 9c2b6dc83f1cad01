/*
 * Sets up a project with boxes, lamps and a sky, renders it offscreen and hands back the linear
 * float values, so that tests can compare light with numbers. A test adds its objects through the
 * helpers, which all write to the one project of the builder, and sets the view and camera. Draw
 * then renders that project, and FindPixel tells which of the returned texels shows a point in
 * space.
 */
#pragma once

#include "Core/Imaging/Exr.h"
#include "Core/Imaging/HalfPixel.h"
#include "DefaultConfiguration.h"
#include "DemoProject/Builder.h"
#include "DemoProject/SampleFixtures.h"
#include "Model/Base/Optics/LightingFixtureBeams.h"
#include "Model/Base/Resources/Material.h"
#include "Model/Base/Scenery/EnvironmentImage.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Base/Universes/DmxUniverse.h"
#include "Model/RealTime/TestMechanics.h"
#include "ProductFixture.h"
#include "TemporaryFolder.h"
#include "UI/Gx/Frame/ViewportRenderer.h"
#include "UI/Gx/View/CameraViewParameters.h"
#include "UI/Gx/View/ViewState.h"

/// A whole stage, in whole frames of light: cd/m2, before anything is done for a screen.
class StageFixture : public ProductFixture {
protected:
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using Parameters = Model::Base::LightBeamRealTimeParameters;
    using Texel = std::array<float, 4>;
    using Vector3f = Core::Types::Composite::Vector3f;

    static constexpr int32_t Width = 640;
    static constexpr int32_t Height = 360;

    StageFixture() {
        builder.AddNamed(builder.project->universes, U"Stage");
        view.style = UI::Gx::RenderStyle::Live;
        view.live = true;
        view.pass = UI::Gx::PassKind::Linear;
        // A fixed quality, so that the renderer doesn't adapt it between frames and change the
        // measured values.
        view.options = {.quality = 2, .adaptive = false};
    }

    Model::Base::Static& AddBox(const Vector3f& centre, const Vector3f& size) {
        return builder.AddBox(centre, size);
    }
    /// Matt, and reflects all light.
    void MakeWhite(Model::Base::Static& box) {
        auto white = std::make_unique<Model::Base::Material>(builder.project.get());
        white->baseColor.Store(Core::Types::Color(0xFFFFFFFF));
        white->roughness.Store(1);
        // The box owns its material from here on, so each box can be changed without touching the
        // others.
        box.material.material.Set(std::move(white), false);
    }

    /// A panorama that is white and equally bright all around.
    void AddSky() {
        const Core::Imaging::PixelBuffer sky(16, 8, sizeof(Core::Imaging::HalfPixel));
        std::ranges::fill(sky.GetPixels<Core::Imaging::HalfPixel>(),
                          Core::Imaging::HalfPixel{1.0f, 1.0f, 1.0f, 1.0f});
        // The folder has to outlive the loading below, since the sky takes the way through a real
        // file.
        const TemporaryFolder folder;
        const auto path = Core::Types::String::FromUtf8(folder / "Sky.exr");
        // A failed write marks the test as failed but doesn't stop it.
        EXPECT_TRUE(Core::Imaging::EncodeExr(path, 16, 8, sky));
        builder.AddObject<Model::Base::EnvironmentImage>().image.Set(
            Model::Base::ImageStoredImageData::Create(Core::Imaging::ImageData::LoadFromFile(path), nullptr),
            false);
    }

    /// White and at full, with a cone or a pyramid of this angle. It shines along -y of its place.
    Model::Base::LightBeam& AddLamp(const Matrix4f& place, float angle, float lumen = 12'000) {
        // The project takes over the lamp, and the returned beam belongs to it, so the reference
        // is good only as long as the lamp stays in the project.
        auto lamp = SampleFixtures::CreateWashLight(builder);
        lamp->SetTransformation(place, false);
        auto& hung =
            static_cast<Model::Base::LightingFixture&>(*builder.project->objects.Append(std::move(lamp)));
        // Runs before the beam is fetched and its state is written by hand, so this run can't
        // replace the values set below.
        manager.Run(1);
        Model::Base::LightBeam& beam = *hung.GetBeams().Get()[0];
        Model::Base::LightingFixtureOptics optics(builder.project.get());
        // Both ends of the range are equal, so there is only one field, whatever the zoom.
        optics.minimumField = optics.maximumField = {angle, angle, lumen};
        beam.UpdateState([&](Model::Base::LightBeam::RealTimeState& state) {
            state.throwsLight = true;
            // The shape of the beam follows its own aperture, while the angle and the lumens come
            // from the optics above.
            state.parameters.profiles = optics.ComputeBeamProfiles(beam.GetDefinition().apertureType);
            state.parameters.intensityScale = 1;
            // A single white cell: the colour takes nothing from the light.
            state.parameters.cellColors.count = 1;
            state.parameters.cellColors[0] = {1, 1, 1};
        });
        return beam;
    }

    // Makes a new target each time, so earlier results stay as they are. The texels come row by
    // row, 640 * 360 = 230400 of them.
    std::vector<Texel> Draw() {
        const auto target = MakeTarget(UI::Gx::TextureFormat::Rgba32F, Width, Height);
        viewport->Render(target, view, camera);
        return Read<Texel>(target);
    }

    /// Where the point is in the picture.
    size_t FindPixel(const Vector3f& point) const {
        // View comes before projection, as vectors are multiplied from the left. The point has to
        // lie within the picture, for the index isn't checked. Fractions are cut off: (320.7,
        // 180.2) gives 180 * 640 + 320 = 115520.
        const Vector3f place = view.WorldToScreen(view.view * view.projection, point).value();
        return static_cast<size_t>(place.y) * Width + static_cast<size_t>(place.x);
    }

    const DefaultConfiguration configuration;
    Model::RealTime::TestManager manager;
    // Members are made in this order and destroyed in reverse: the builder has to come before the
    // viewport, which takes its project, and the configuration before the view.
    Builder builder;
    const std::unique_ptr<UI::Gx::ViewportRenderer> viewport =
        std::make_unique<UI::Gx::ViewportRenderer>(*builder.project, *resources);
    UI::Gx::ViewState view{configuration, {0, 0, Width, Height}};
    UI::Gx::CameraViewParameters camera{.fillStrength = 0, .bloom = 0};
};
