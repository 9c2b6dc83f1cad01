/*
 * Builds a scene in a project and renders it into a texture. The constructor lays the floor and
 * the wall, and boxes, trusses, haze and lamps are then added to the same project in any number.
 * Draw shows what the project holds at that moment and can be called again after changes.
 */
#include "Gallery/Room.h"

#include "DemoProject/SampleFixtures.h"
#include "Model/Base/Resources/Material.h"
#include "Model/Base/Scenery/Smoke.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Base/Trusses/Truss.h"
#include "UI/Gx/Frame/ViewportRenderer.h"
#include "UI/Gx/Scene/ProjectRenderer.h"

namespace Gallery {

Room::Room(UI::Gx::RenderResources& resources) : resources_(resources) {
    // With a height of 1 and its centre at -0.5, the floor has its top at y = 0. The wall stands
    // on it, reaches up to 10 and has its front at z = -3.
    AddBox({0, -0.5f, 0}, {60, 1, 40});
    AddBox({0, 5, -3.5f}, {60, 10, 1});
}

Model::Base::Static& Room::AddBox(const Vector3f& centre, const Vector3f& size) {
    Model::Base::Static& box = builder_.AddBox(centre, size);
    box.affectsLight.Set(true, false);
    auto grey = std::make_unique<Model::Base::Material>(builder_.project.get());
    grey->baseColor.Store(Core::Types::Color(0xFFA0A0A0));
    // The box takes over a material of its own, so a caller can change one box through the
    // returned reference without touching the others.
    box.material.material.Set(std::move(grey), false);
    return box;
}

void Room::AddTruss(const Vector3f& centre) {
    auto& truss = builder_.AddObject<Model::Base::Truss>();
    truss.type.Set(Model::Base::TrussShape::Type::FourChords, false);
    truss.sectionLength.Set(2, false);
    truss.SetTransformation(Matrix4f::CreateTranslation(centre), false);
    truss.affectsLight.Set(true, false);
}

void Room::AddHaze(float density) {
    auto& haze = builder_.AddObject<Model::Base::Smoke>();
    haze.width.Set(30, false);
    haze.height.Set(16, false);
    haze.depth.Set(30, false);
    haze.density.Set(density, false);
}

Room::LightBeam& Room::AddLamp(const LightBeam::Definition& definition, const Matrix4f& place, float angle,
                               float lumen, const std::vector<Vector3f>& colors,
                               const Model::Base::MediaStreamBroker* broker) {
    // Asks for the lights with the same project and resources that Draw renders with, so the lamps
    // show up in its pictures.
    UI::Gx::LightSources& lights = UI::Gx::ProjectRenderer::Get(*builder_.project, resources_).GetLights();
    return lamps_.Add(*builder_.project, lights, definition, place, angle, lumen, colors, broker);
}

void Room::SetGobo(LightBeam& beam, uint32_t number) {
    // The head is created at the first call and then kept, so later calls take their gobos from
    // the same frame list.
    if (!head_)
        head_ = SampleFixtures::CreateMovingHead(builder_);
    const Model::Base::FrameList& gobos = *head_->wheels.At(0)->frameList.Get();
    beam.UpdateState([&](LightBeam::RealTimeState& state) {
        // Leaves the beam with exactly one wheel, whatever it had before, and puts the chosen gobo
        // into it.
        state.parameters.wheels.resize(1);
        state.parameters.wheels[0].current =
            Model::Base::LightBeamRealTimeParameters::Slot(gobos.frames.At(number));
    });
}

UI::Gx::Ref<UI::Gx::TextureHandle> Room::Draw(const UI::Gx::CameraViewParameters& camera,
                                              const Platform::Drawing::Size& size, int quality) {
    using namespace UI::Gx;
    // Each call makes a new texture, so pictures drawn earlier keep their content. It has to be a
    // target for the rendering and readable for whoever uses it afterwards.
    const Ref<TextureHandle> picture =
        resources_.GetRenderer().CreateTexture({.flags = TextureFlags::ShaderReadable | TextureFlags::Target,
                                                .format = TextureFormat::Bgra8Srgb,
                                                .width = static_cast<uint32_t>(size.width),
                                                .height = static_cast<uint32_t>(size.height)},
                                               {});
    ViewState view(configuration_, {0, 0, size.width, size.height});
    view.style = RenderStyle::Live;
    view.live = true;
    // Adaptive quality is off, so the picture is drawn with the quality that was asked for.
    view.options = {.quality = quality, .adaptive = false};
    ViewportRenderer(*builder_.project, resources_).Render(picture, view, camera);
    return picture;
}

} // namespace Gallery
