// Lamps of all kinds, side by side on a floor and a wall.
#include "DefaultConfiguration.h"
#include "DemoProject/Builder.h"
#include "Gallery/DrawnPage.h"
#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Resources/Material.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Base/Scenery/Truss.h"
#include "UI/Gx/Frame/CameraViewParameters.h"
#include "UI/Gx/Frame/ViewState.h"
#include "UI/Gx/Frame/ViewportRenderer.h"
#include "UI/Gx/Scene/ProjectRenderer.h"

#include <numbers>

namespace Gallery {
namespace {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Model::Base::LightBeam;
using Model::Base::LightingFixture;

class Room {
public:
    explicit Room(UI::Gx::RenderResources& resources)
        : lights_(UI::Gx::ProjectRenderer::Get(*builder_.project, resources).GetLights()) {
        AddBox({0, -0.5f, 0}, {60, 1, 40});
        AddBox({0, 5, -3.5f}, {60, 10, 1});
    }

    Model::Base::Project& GetProject() { return *builder_.project; }

    void AddBox(const Vector3f& centre, const Vector3f& size) {
        Model::Base::BodyModelBuilder mesh;
        mesh.AddBox(size);
        auto& box = builder_.AddObject<Model::Base::Static>();
        box.body->model.Set(
            Model::Base::StoredBodyModel::Share(mesh.Finish(), GetProject().bodyModelStore.Get()), false);
        box.SetTransformation(Matrix4f::CreateTranslation(centre), false);
        box.affectsLight.Set(true, false);
        auto grey = std::make_unique<Model::Base::Material>(&GetProject());
        grey->baseColor.Store(Core::Types::Color(0xFFA0A0A0));
        box.material.material.Set(std::move(grey), false);
    }

    void AddTruss(const Vector3f& centre) {
        auto& truss = builder_.AddObject<Model::Base::Truss>();
        truss.type.Set(Model::Base::TrussShape::Type::FourChords, false);
        truss.sectionLength.Set(2, false);
        truss.SetTransformation(Matrix4f::CreateTranslation(centre), false);
        truss.affectsLight.Set(true, false);
    }

    /// Shines down, and a little towards the wall.
    LightBeam& AddLamp(const LightBeam::Definition& definition, float x, float angle,
                       const std::vector<Vector3f>& colors) {
        auto& fixture = static_cast<LightingFixture&>(*GetProject().objects.AppendWithoutUndo(
            LightingFixture::Create(&GetProject(), LightingFixture::FixtureTypes::Generic)));
        Model::Base::LightingFixtureOptics optics(&GetProject());
        optics.minimumField = optics.maximumField = {angle, angle, 6000};
        beams_.emplace_back().push_back(std::make_unique<LightBeam>(definition));
        LightBeam& beam = *beams_.back()[0];
        beam.UpdateState([&](LightBeam::RealTimeState& state) {
            state.throwsLight = true;
            state.openingSize = {beam.GetExtent(), beam.GetExtent()};
            state.parameters.matrix =
                Matrix4f::CreateRotation({1, 0, 0}, -0.35f) * Matrix4f::CreateTranslation(x, 5, 0.5f);
            state.parameters.profiles = optics.ComputeBeamProfiles(definition.apertureType);
            state.parameters.cellColors.count = static_cast<uint32_t>(colors.size());
            for (uint32_t i = 0; i < colors.size(); ++i)
                state.parameters.cellColors[i] = colors[i];
        });
        lights_.AddLightingFixture(fixture, beams_.back());
        return beam;
    }

private:
    std::vector<std::vector<std::unique_ptr<LightBeam>>> beams_; ///< longer than the fixtures that show them
    Builder builder_;
    UI::Gx::LightSources& lights_;
};

/// Of one opening.
LightBeam::Definition MakeLens(uint32_t apertureType, float width, float height) {
    LightBeam::Definition definition{.kind = LightBeam::Kind::Light, .apertureType = apertureType};
    definition.apertures.Add({.cell = 1, .dimensionA = width, .dimensionB = height, .dimensionD = 360});
    return definition;
}

void DrawLights(const DrawnPage& page) {
    const Vector3f white{0.978f, 1.003f, 1.079f};
    Room room(page.resources);
    room.AddBox({-7, 0.5f, -0.6f}, {0.5f, 1, 0.5f});
    room.AddTruss({-4.6f, 2.5f, -0.6f});

    room.AddLamp(MakeLens(0, 0.15f, 0.15f), -7.5f, 22, {white}); // profile spot
    room.AddLamp(MakeLens(2, 0.2f, 0.2f), -4.5f, 35, {white});   // fresnel
    room.AddLamp(MakeLens(4, 0.25f, 0.25f), -1.8f, 30, {{0.2f, 0.3f, 1}});
    LightBeam::Definition bar{.kind = LightBeam::Kind::Light, .apertureType = 5, .lampTechnology = 1};
    std::vector<Vector3f> colors;
    for (uint32_t i = 0; i < 12; ++i) {
        const float x = static_cast<float>(i) / 11;
        bar.apertures.Add({.cell = i + 1, .centre = {x - 0.5f, 0}, .dimensionA = 0.07f, .dimensionB = 0.07f});
        colors.push_back({1 - x, 0.05f, x});
    }
    room.AddLamp(bar, 1, 20, colors);
    room.AddLamp(MakeLens(9, 0.3f, 0.4f), 3.4f, 25, {{0.2f, 1, 0.4f}}); // ring
    LightBeam::Definition tube = MakeLens(21, 0.04f, 0.04f);
    room.AddLamp(tube, 5.6f, 360, {{1, 0.4f, 0.1f}}).UpdateState([](LightBeam::RealTimeState& state) {
        state.isWideOpening = true;
        state.openingSize = {1, 0.02f};
        state.openingAngle = 2 * std::numbers::pi_v<float>;
        state.parameters.matrix = Matrix4f::CreateTranslation(5.6f, 1.5f, -1.5f);
    });
    room.AddLamp(MakeLens(2, 0.2f, 0.2f), 8, 35, {white}).UpdateState([](LightBeam::RealTimeState& state) {
        state.clipsAtBarnDoors = true;
        state.parameters.bladeInsertions = {0.3f, 0.6f, 0.3f, 0.6f};
    });

    const DefaultConfiguration configuration;
    UI::Gx::ViewState view(configuration, {0, 0, page.size.width, page.size.height});
    view.style = UI::Gx::RenderStyle::Live;
    view.live = true;
    view.options = {.quality = 4, .adaptive = false};
    UI::Gx::ViewportRenderer viewport(room.GetProject(), page.resources);
    viewport.Render(page.target, view,
                    {.eye = {0, 4.5f, 11},
                     .target = {0, 1.6f, 0},
                     .up = {0, 0.967f, -0.2549f},
                     .ambientStrength = 0.2f,
                     .ambientColor = {1, 1, 1}});
}

const AddPage lights{{.name = "lights", .size = {1600, 720}, .draw = DrawLights}};

} // namespace
} // namespace Gallery
