#pragma once

#include "DefaultConfiguration.h"
#include "DemoProject/Builder.h"
#include "DemoProject/SampleFixtures.h"
#include "Model/Base/Optics/LightingFixtureBeams.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Base/Universes/DmxUniverse.h"
#include "Model/RealTime/TestMechanics.h"
#include "ProductFixture.h"
#include "UI/Gx/Device/RenderResources.h"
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

    void SetUp() override {
        ProductFixture::SetUp();
        ASSERT_TRUE(renderer);
        resources = UI::Gx::RenderResources::Create(*renderer, {});
        ASSERT_TRUE(resources);
        builder.AddNamed(builder.project->universes, U"Stage");
        viewport = std::make_unique<UI::Gx::ViewportRenderer>(*builder.project, *resources);
        view.style = UI::Gx::RenderStyle::Live;
        view.live = true;
        view.pass = UI::Gx::PassKind::Linear;
        view.options = {.quality = 2, .adaptive = false};
    }
    void TearDown() override {
        viewport = nullptr;
        builder.project->objects.Clear();
        resources = nullptr;
        ProductFixture::TearDown();
    }

    Model::Base::Static& AddBox(const Vector3f& centre, const Vector3f& size) {
        return builder.AddBox(centre, size);
    }

    /// White and at full, with a cone or a pyramid of this angle. It shines along -y of its place.
    Model::Base::LightBeam& AddLamp(const Matrix4f& place, float angle, float lumen = 12'000) {
        auto lamp = SampleFixtures::CreateWashLight(builder);
        lamp->SetTransformation(place, false);
        auto& hung =
            static_cast<Model::Base::LightingFixture&>(*builder.project->objects.Append(std::move(lamp)));
        manager.Run(1);
        Model::Base::LightBeam& beam = *hung.GetBeams().Get()[0];
        Model::Base::LightingFixtureOptics optics(builder.project.get());
        optics.minimumField = optics.maximumField = {angle, angle, lumen};
        beam.UpdateState([&](Model::Base::LightBeam::RealTimeState& state) {
            state.throwsLight = true;
            state.parameters.profiles = optics.ComputeBeamProfiles(beam.GetDefinition().apertureType);
            state.parameters.intensityScale = 1;
            state.parameters.cellColors.count = 1;
            state.parameters.cellColors[0] = {1, 1, 1};
        });
        return beam;
    }

    std::vector<Texel> Draw() {
        const auto target = MakeTarget(UI::Gx::TextureFormat::Rgba32F, Width, Height);
        viewport->Render(target, view, camera);
        return Read<Texel>(target);
    }

    /// Where the point is in the picture.
    size_t FindPixel(const Vector3f& point) const {
        const Vector3f place = view.WorldToScreen(view.view * view.projection, point).value();
        return static_cast<size_t>(place.y) * Width + static_cast<size_t>(place.x);
    }

    const DefaultConfiguration configuration;
    Model::RealTime::TestManager manager;
    Builder builder;
    std::unique_ptr<UI::Gx::RenderResources> resources;
    std::unique_ptr<UI::Gx::ViewportRenderer> viewport;
    UI::Gx::ViewState view{configuration, {0, 0, Width, Height}};
    UI::Gx::CameraViewParameters camera{.fillStrength = 0, .bloom = 0};
};
