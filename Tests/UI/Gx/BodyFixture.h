/*
 * Draws test bodies into a small G-buffer and reads it back, so that a test can look at single
 * pixels. A test adds props, calls DrawFrame and then asks GetSurface; before the first frame
 * there are no surfaces to ask for. The project owns the props, while the body renderer is given
 * pointers into them.
 */
#pragma once

#include "DefaultConfiguration.h"
#include "GBuffer.h"
#include "ProductFixture.h"
#include "UI/Gx/Scene/BodyRenderer.h"
#include "UI/Gx/TestProp.h"
#include "UI/Gx/View/CameraViewParameters.h"

/// A project with its bodies, and a lit view from +z of its middle.
class BodyFixture : public ProductFixture {
protected:
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using Vector3f = Core::Types::Composite::Vector3f;
    using Texels = std::vector<std::array<float, 4>>;

    static constexpr uint32_t Side = 64; ///< of the picture, in pixels

    BodyFixture() {
        view.style = UI::Gx::RenderStyle::Live;
        LookFrom({0, 0, 10});
    }

    /// At the origin. One metre there is 16 pixels when the eye is 10 m away.
    void LookFrom(const Vector3f& eye) {
        // At 10 m, 22.62 degrees span 2 * 10 * tan(11.31°) = 4 m, and 64 pixels over 4 m make 16
        // per metre.
        view.SetUpView({.eye = eye, .target = {}, .up = {0, 1, 0}, .fieldOfView = 22.62f});
    }

    TestProp& AddProp(const Core::Types::Ref<const Model::Base::BodyModel>& mesh,
                      const Matrix4f& place = {}) {
        auto prop = std::make_unique<TestProp>(*project, mesh);
        prop->transformation.Store(place);
        // The project's object is used from here on, as prop is empty after the move.
        auto& added = static_cast<TestProp&>(*project->objects.AppendWithoutUndo(std::move(prop)));
        bodies->AddInstance({.object = &added, .body = &added.body, .material = &added.material});
        return added;
    }

    /// Into the G-buffer.
    void DrawFrame() {
        using namespace UI::Gx;
        const GBuffer target(*renderer, Side, Side);
        bodies->Update();
        CommandBuffer& buffer = renderer->AcquireCommandBuffer();
        {
            // The encoder ends with this block, before the buffer is committed.
            RenderCommandEncoder encoder(buffer, target.pass);
            if (animationTime != 0)
                bodies->Animate(encoder, animationTime);
            bodies->Upload(encoder);
            const RenderCommandEncoder::View eye{view.view, view.projection};
            encoder.SetViews({&eye, 1});
            // Both phases draw within the same pass and so into the same surfaces.
            for (const DrawPhase phase : {DrawPhase::GBuffer, DrawPhase::ShiningGBuffer}) {
                view.phase = phase;
                bodies->Draw(encoder, view);
            }
        }
        buffer.Commit();
        surfaces = target.Read();
    }

    // Rows follow one another: x = 3, y = 2 is element 131.
    const Surface& GetSurface(uint32_t x, uint32_t y) const { return surfaces[y * Side + x]; }

    const DefaultConfiguration configuration;
    UI::Gx::ViewState view{configuration, {0, 0, Side, Side}};
    const std::unique_ptr<Model::Base::Project> project = Model::Base::Project::Create();
    const std::unique_ptr<UI::Gx::TextureCache> textures = std::make_unique<UI::Gx::TextureCache>(*renderer);
    const std::unique_ptr<UI::Gx::MaterialCache> materials =
        std::make_unique<UI::Gx::MaterialCache>(*renderer, *textures);
    // Declared after the project and the caches, so it is destroyed before them.
    std::unique_ptr<UI::Gx::BodyRenderer> bodies =
        std::make_unique<UI::Gx::BodyRenderer>(*resources, *materials);
    double animationTime = 0;      ///< seconds
    std::vector<Surface> surfaces; ///< what the last frame has left in each pixel
};
