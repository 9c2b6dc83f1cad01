// Lamps of all kinds, side by side on a floor and a wall.
#include "Gallery/Room.h"
#include "Model/Base/Fixtures/LightingShape.h"

#include <numbers>

namespace Gallery {
namespace {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Model::Base::LightBeam;

void DrawLights(const DrawnPage& page) {
    Room room(page.resources);
    room.AddBox({-7, 0.5f, -0.6f}, {0.5f, 1, 0.5f});
    room.AddTruss({-4.6f, 2.5f, -0.6f});
    // The lamps share height, tilt and the value 6000, and differ in definition, x, angle and
    // colours. The return type is spelled out because a lambda would otherwise return a copy, and
    // UpdateState would change that instead of the lamp in the room.
    const auto addLamp = [&](const LightBeam::Definition& definition, float x, float angle,
                             const std::vector<Vector3f>& colors) -> LightBeam& {
        // Down, and a little towards the wall.
        const Matrix4f place =
            Matrix4f::CreateRotation({1, 0, 0}, -0.2f) * Matrix4f::CreateTranslation(x, 6.6f, 0.5f);
        return room.AddLamp(definition, place, angle, 6000, colors);
    };
    addLamp(HandLamps::MakeLens(0, 0.15f, 0.15f), -7.5f, 18, {HandLamps::White}); // profile spot
    addLamp(HandLamps::MakeLens(2, 0.2f, 0.2f), -4.5f, 28, {HandLamps::White});   // fresnel
    addLamp(HandLamps::MakeLens(4, 0.25f, 0.25f), -1.8f, 26, {{0.2f, 0.3f, 1}});
    LightBeam::Definition bar{.kind = LightBeam::Kind::Light, .apertureType = 5, .lampTechnology = 1};
    std::vector<Vector3f> colors;
    for (uint32_t i = 0; i < 12; ++i) {
        // Divided by 11, so the twelve steps reach both ends: the centres run from -0.5 to 0.5 and
        // the colours from red to blue. Each aperture gets one colour in the same pass, which
        // keeps the two lists equally long.
        const float x = static_cast<float>(i) / 11;
        bar.apertures.Add({.cell = i + 1, .centre = {x - 0.5f, 0}, .dimensionA = 0.07f, .dimensionB = 0.07f});
        colors.push_back({1 - x, 0.05f, x});
    }
    addLamp(bar, 1, 14, colors);
    addLamp(HandLamps::MakeLens(9, 0.3f, 0.4f), 3.4f, 20, {{0.2f, 1, 0.4f}}); // ring
    addLamp(HandLamps::MakeLens(21, 0.04f, 0.04f), 5.6f, 360, {{1, 0.4f, 0.1f}})
        .UpdateState([](LightBeam::RealTimeState& state) { // tube
            state.isWideOpening = true;
            state.openingSize = {1, 0.02f};
            // The full circle in radians, matching the 360 degrees given to addLamp.
            state.openingAngle = 2 * std::numbers::pi_v<float>;
            // The tube has a place of its own: at height 1.5 instead of 6.6, and without the tilt,
            // as this is a plain translation.
            state.parameters.matrix = Matrix4f::CreateTranslation(5.6f, 1.5f, -1.5f);
        });
    // Same lens, angle and colour as the fresnel above, so the difference to be seen comes from
    // the barn doors.
    addLamp(HandLamps::MakeLens(2, 0.2f, 0.2f), 8, 28, {HandLamps::White})
        .UpdateState([](LightBeam::RealTimeState& state) {
            state.clipsAtBarnDoors = true;
            state.parameters.bladeInsertions = {0.3f, 0.6f, 0.3f, 0.6f};
        });
    auto& ball = room.GetBuilder().AddObject<Model::Base::LightingShape>();
    ball.diameter.Set(0.4f, false);
    ball.SetTransformation(Matrix4f::CreateTranslation(-9.8f, 1.2f, -1.5f), false);
    // The sphere's state is filled in separately from the shape, so place and size are given
    // twice. The radius of 0.2 is half the diameter of 0.4 above; change them together.
    ball.GetLightSphere()->UpdateState([](Model::Base::LightSphere::RealTimeState& state) {
        state.throwsLight = true;
        state.parameters.transformation = Matrix4f::CreateTranslation(-9.8f, 1.2f, -1.5f);
        state.parameters.color = {1, 0.8f, 0.5f};
        state.parameters.flux = 1500;
        state.parameters.radius = 0.2f;
    });
    // The up vector has length 1 and is at right angles to the view. The view runs along (0, -1.9,
    // -12), and -1.9 * 0.9877 + 12 * 0.1564 is about 0. A new eye or target needs a new up to keep
    // this.
    page.commands.Add(UI::Gx::CopyTextureCommand{room.Draw({.eye = {0, 4.5f, 12},
                                                            .target = {0, 2.6f, 0},
                                                            .up = {0, 0.9877f, -0.1564f},
                                                            .ambientStrength = 0.2f,
                                                            .ambientColor = HandLamps::White},
                                                           page.size, 4),
                                                 page.target});
}

const AddPage lights{{.name = "lights", .size = {1600, 720}, .draw = DrawLights}};

} // namespace
} // namespace Gallery
