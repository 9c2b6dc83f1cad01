// Beams in haze, with and without gobos: from the side, from the front and from within a beam. Live pictures
// of the qualities 0, 2 and 4, and a still.
#include "Gallery/Room.h"

#include <cmath>

namespace Gallery {
namespace {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

constexpr int Width = 800;
constexpr int Height = 450;

/// At the place, looking at the target.
Matrix4f Aim(const Vector3f& place, const Vector3f& target) {
    const Vector3f way = (target - place).GetNormalized();
    const Vector3f side = way.Cross({0, 1, 0}).GetNormalized();
    const Vector3f front = side.Cross(way);
    const Vector3f back = way * -1;
    return {{side.x, side.y, side.z, 0, back.x, back.y, back.z, 0, -front.x, -front.y, -front.z, 0, place.x,
             place.y, place.z, 1}};
}

void DrawHaze(const DrawnPage& page) {
    Room room(page.resources);
    room.AddHaze(0.15f);
    room.AddBox({-1.2f, 1, 1.5f}, {0.3f, 2, 0.3f});
    room.AddBox({2.5f, 3, 5}, {0.12f, 6, 0.12f}); // a black pole, nearly
    const Vector3f colors[] = {{0.1f, 0.9f, 1}, {1, 0.1f, 0.5f}, {1, 0.6f, 0.1f}, {0.15f, 0.2f, 1}};
    for (int i = 0; i < 4; ++i) {
        const float x = static_cast<float>(i) * 1.5f - 2.25f;
        Room::LightBeam& beam =
            room.AddLamp(HandLamps::MakeLens(0, 0.15f, 0.15f), Aim({x, 5, -2.3f}, {-x * 0.8f, 0, 2.5f}), 18,
                         12'000, {colors[i]});
        if (i < 3)
            room.SetGobo(beam, static_cast<uint32_t>(i) + 1);
    }
    room.AddLamp(HandLamps::MakeLens(0, 0.15f, 0.15f), Aim({0, 5, -2.3f}, {0, 1.7f, 8}), 12, 12'000,
                 {HandLamps::White});

    const UI::Gx::CameraViewParameters cameras[] = {
        {.eye = {0, 2.2f, 11}, .target = {0, 2.2f, 0}},
        {.eye = {5, 1.7f, 7}, .target = {0, 1.7f, -1}},
        {.eye = {0, 1.7f, 8}, .target = {0, 1.7f, 0}},
    };
    for (uint32_t row = 0; row < std::size(cameras); ++row) {
        uint32_t column = 0;
        for (const int quality : {0, 2, 4, 5})
            page.commands.Add(
                UI::Gx::CopyTextureRegionCommand{room.Draw(cameras[row], {Width, Height}, quality),
                                                 page.target,
                                                 {0, 0, Width, Height},
                                                 column++ * Width,
                                                 row * Height});
    }
}

const AddPage haze{{.name = "haze", .size = {4 * Width, 3 * Height}, .draw = DrawHaze}};

} // namespace
} // namespace Gallery
