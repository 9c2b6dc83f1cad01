#include "Gallery/Room.h"

#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Resources/Material.h"
#include "Model/Base/Scenery/Smoke.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Base/Scenery/Truss.h"
#include "UI/Gx/Frame/ViewportRenderer.h"
#include "UI/Gx/Scene/ProjectRenderer.h"

namespace Gallery {

using Model::Base::LightingFixture;

Room::Room(UI::Gx::RenderResources& resources) : resources_(resources) {
    AddBox({0, -0.5f, 0}, {60, 1, 40});
    AddBox({0, 5, -3.5f}, {60, 10, 1});
}

void Room::AddBox(const Vector3f& centre, const Vector3f& size) {
    Model::Base::BodyModelBuilder mesh;
    mesh.AddBox(size);
    auto& box = builder_.AddObject<Model::Base::Static>();
    box.body->model.Set(Model::Base::StoredBodyModel::Share(mesh.Finish(), GetProject().bodyModelStore.Get()),
                        false);
    box.SetTransformation(Matrix4f::CreateTranslation(centre), false);
    box.affectsLight.Set(true, false);
    auto grey = std::make_unique<Model::Base::Material>(&GetProject());
    grey->baseColor.Store(Core::Types::Color(0xFFA0A0A0));
    box.material.material.Set(std::move(grey), false);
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
    auto& fixture = static_cast<LightingFixture&>(*GetProject().objects.AppendWithoutUndo(
        LightingFixture::Create(&GetProject(), LightingFixture::FixtureTypes::Generic)));
    Model::Base::LightingFixtureOptics optics(&GetProject());
    optics.minimumField = optics.maximumField = {angle, angle, lumen};
    beams_.emplace_back().push_back(std::make_unique<LightBeam>(definition, broker));
    LightBeam& beam = *beams_.back()[0];
    beam.UpdateState([&](LightBeam::RealTimeState& state) {
        state.throwsLight = true;
        state.openingSize = {beam.GetExtent(), beam.GetExtent()};
        state.parameters.matrix = place;
        state.parameters.profiles = optics.ComputeBeamProfiles(definition.apertureType);
        state.parameters.cellColors.count = static_cast<uint32_t>(colors.size());
        for (uint32_t i = 0; i < colors.size(); ++i)
            state.parameters.cellColors[i] = colors[i];
    });
    UI::Gx::ProjectRenderer::Get(GetProject(), resources_)
        .GetLights()
        .AddLightingFixture(fixture, beams_.back());
    return beam;
}

UI::Gx::Ref<UI::Gx::TextureHandle> Room::Draw(const UI::Gx::CameraViewParameters& camera,
                                              const Platform::Drawing::Size& size, int quality) {
    using namespace UI::Gx;
    const Ref<TextureHandle> picture =
        resources_.GetRenderer().CreateTexture({.flags = TextureFlags::ShaderReadable | TextureFlags::Target,
                                                .format = TextureFormat::Bgra8Srgb,
                                                .width = static_cast<uint32_t>(size.width),
                                                .height = static_cast<uint32_t>(size.height)},
                                               {});
    ViewState view(configuration_, {0, 0, size.width, size.height});
    view.style = RenderStyle::Live;
    view.live = true;
    view.options = {.quality = quality, .adaptive = false};
    ViewportRenderer(GetProject(), resources_).Render(picture, view, camera);
    return picture;
}

Model::Base::LightBeam::Definition MakeLens(uint32_t apertureType, float width, float height) {
    Model::Base::LightBeam::Definition definition{.kind = Model::Base::LightBeam::Kind::Light,
                                                  .apertureType = apertureType};
    definition.apertures.Add({.cell = 1, .dimensionA = width, .dimensionB = height, .dimensionD = 360});
    return definition;
}

} // namespace Gallery
